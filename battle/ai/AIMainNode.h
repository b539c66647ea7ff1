#pragma once

#include "battle/nodegraph/NodeBase.h"

class VehicleBase;

// The graph that drives a vehicle. Each frame it runs again from every `AIBegin`; what takes longer, such as driving
// somewhere, is kept by the nodes. It only decides: orders go to the server, and all clients execute them when they
// come back.
class AIMainNode final : public NodeBase {
public:
  using NodeBase::NodeBase;
  AIMainNode(const AIMainNode& from, VehicleBase& ctrl) : NodeBase(from), AIVehicleBase(&ctrl) {}

  static constinit inline bool bRunAI = true;  // all graphs stand still while it is false
  VehicleBase* AIVehicleBase = nullptr;        // null in the graph that the others are copies of

  bool UpdateOp() override;

  // "Graph 12 new AITimer_Wait value(GateTime=500);" changes a node of a vehicle that this client drives, for designers
  // who try values in a running battle.
  static void RegisterCommand();
};

// Base of the nodes that look at the vehicle and act for it. Positions near 0, 0, 0 mean that there is none, and so
// does -1 for a vehicle's id.
struct AINodeBase : OpBase {
protected:
  VehicleBase& AIVehicleBase() const { return *static_cast<AIMainNode&>(*ParentNode).AIVehicleBase; }
};

// Where each frame begins. Of several, the last one in the file runs first.
struct AIBegin final : AINodeBase {
  static constexpr Ports kPorts{.in = {}, .bAutoActivateOuputLinks = true};
};
