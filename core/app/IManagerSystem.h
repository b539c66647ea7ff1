#pragma once

#include "base/Tracked.h"

#include <string>

class GameManager;

// Base of the lobby features' stores. Made after the subsystems, kept until exit, emptied at logout. Every hook is
// optional.
class IManagerSystem : public Tracked {
public:
  virtual void Init() {}
  virtual void SwitchSceneClearData() {}                // drop what belongs to the old scene
  virtual void OnSyncReceiveDepotServerDataFinish() {}  // the lobby has received the player's data
  virtual void DestroyClearUp() {}                      // logout or exit: forget everything
  virtual bool EnableUpdate() const { return false; }
  virtual void OnUpdate(float /*deltaTime*/) {}  // each frame while EnableUpdate; smoothed seconds

  std::string SystemName;
  GameManager* GManager = nullptr;
};
