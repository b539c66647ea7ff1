#pragma once

#include "core/app/ISubsystem.h"

#include <map>
#include <memory>
#include <string>

class AIMainNode;
class NodeBase;
class VehicleBase;

// Node graphs: one for each computer-controlled vehicle, and one for the level. A vehicle's graph is a copy of the one
// that is loaded from "AI/NAME" on first use.
class KismitSubsystem final : public ISubsystem {
public:
  KismitSubsystem();
  ~KismitSubsystem() override;

  // The graph of that name for this vehicle; null for an empty name. One whose file is missing does nothing. Throws
  // std::runtime_error for a damaged file.
  static std::unique_ptr<AIMainNode> InstanceAIRoot(VehicleBase& ctrl, const std::string& aiName);

  // The level's graph runs in battles while `IsEnableKismit`. No stage has one yet.
  void BeginPlay();
  void EndLevel();
  NodeBase* MainNode() const { return mMainNode.get(); }  // null when there is none
  bool IsEnableKismit = false;

  void Update() override;

private:
  std::map<std::string, std::unique_ptr<AIMainNode>> mAINodesTemplates;  // by name
  std::unique_ptr<NodeBase> mMainNode;
};
