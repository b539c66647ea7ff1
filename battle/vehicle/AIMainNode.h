#pragma once

#include "battle/nodegraph/NodeBase.h"
#include "engine/math/types.h"

#include <optional>

class VehicleBase;

// The graph that controls a vehicle. Each frame it runs again from every `AIBegin`; nodes store the state of longer
// tasks, such as driving somewhere. The graph only decides: orders go to the server, and all clients execute them when
// they come back.
class AIMainNode final : public NodeBase {
public:
  using NodeBase::NodeBase;
  AIMainNode(const AIMainNode& from, VehicleBase& ctrl) : NodeBase(from), AIVehicleBase(&ctrl) {}

  static constinit inline bool bRunAI = true;  // false pauses all graphs
  VehicleBase* AIVehicleBase = nullptr;        // null in the graph that the others are copies of

  bool UpdateOp() override;

  // Where a thicket or smoke hid its target, until it has searched there. A vehicle that doesn't see its target aims at
  // nobody.
  struct LostTarget {
    engine::Vec3 at;
    double time = 0;  // s
  };
  std::optional<LostTarget> lost;

  // "Graph 12 new AITimer_Wait value(GateTime=500);" changes a node of a vehicle that this client controls, to try
  // values in a running battle.
  static void RegisterCommand();

private:
  void LoseHiddenTarget();
};

// Base of the nodes that read the vehicle's state and control it. A position near 0, 0, 0 means none, and so does -1
// for a vehicle's id.
struct AINodeBase : OpBase {
protected:
  AIMainNode& Graph() const { return static_cast<AIMainNode&>(*ParentNode); }
  VehicleBase& AIVehicleBase() const { return *Graph().AIVehicleBase; }
};

// The start of each frame's run. If there are several, the last one in the file runs first.
struct AIBegin final : AINodeBase {
  static constexpr Ports kPorts{.in = {}, .bAutoActivateOuputLinks = true};
};
