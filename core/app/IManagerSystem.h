#pragma once

#include "base/Tracked.h"

#include <string>

class GameManager;

// For systems that know when the player has entered or left the lobby. Made after the subsystems, kept until exit.
// Every hook is optional. The game itself has none: its features use stores (core/state/LoginDatas.h).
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
