#pragma once

#include "core/app/ISubsystem.h"

// Knows whether the lobby's scene has been loaded since the player entered the lobby.
class DepotResReplaceSubSystem final : public ISubsystem {
public:
  void SceneLoadFinished(bool bDepot = false) { bInited = bInited || bDepot; }
  void Clear() override { bInited = false; }  // the lobby is left
  bool bInited = false;
};
