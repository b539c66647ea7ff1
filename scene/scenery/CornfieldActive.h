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

// Fire in a cornfield. Pilots of helicopters don't see it.
class CornfieldBurnActive : public engine::Component {
public:
  static constexpr std::string_view kName = "CornfieldBurnActive";
  void SetActive(bool Show) { Node().SetActive(Show); }
};
