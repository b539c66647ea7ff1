#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>

// How far the player has come in the function guide.
struct GuideDatas : LoginDatas<GuideDatas> {
  std::uint32_t ServerSyncGuideStep = 0;  // last entered or received; 0: not started
  std::uint32_t CacehNextGuideStep = 0;   // the one after it

  // The guide is over: the lobby may show its battle button's effect and its pop-ups.
  bool EnabledCheckDepotBattleButtonClickEffectShow = false;
  bool EnabledDepotPopWindows = false;
};
