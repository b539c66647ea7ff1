#pragma once

#include "core/setting/GameQuality.h"
#include "core/state/GlobalConfig.h"
#include "engine/component.h"
#include "engine/node.h"

// A cornfield, which is shown only to some players.
class CornfieldActive : public engine::Component {
public:
  static constexpr std::string_view kName = "CornfieldActive";
  void OnStart() override {
    if (GlobalConfig::Ins().EnableHideArenaCornfield || GameSetting::Quality() == EQuality_Low) Node().SetActive(false);
  }
};

// Fire in a cornfield. It isn't shown while the camera follows a helicopter: from above, flames and smoke would hide
// the whole battlefield.
class CornfieldBurnActive : public engine::Component {
public:
  static constexpr std::string_view kName = "CornfieldBurnActive";
  static void ShowAll(bool Show);  // those of the running scenes
};
