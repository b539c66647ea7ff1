#pragma once

#include "battle/hud/BattleActions.h"
#include "battle/hud/HudPanel.h"
#include "core/setting/Setting.h"

#include <vector>

// The list of keys, from the table of actions: shown in the first battles, until the player has had some time to try
// them, and always in a test drive. Hidden for touch controls.
class KeyLegendUI final : public HudPanel {
public:
  static constexpr Setting<int> BattlesPlayed{"PrefsType_BattlesPlayed", 0, "battles that began on this device"};

  void Bind() override;
  void Update(float seconds) override;
  bool IsShown() const { return mKeys && mKeys->ActiveSelf(); }

private:
  struct Line {
    Ref<engine::Node> object;
    std::vector<std::pair<BattleAction, Ref<engine::Node>>> caps;
  };
  void AddLine(std::span<const BattleActionRow> rows);

  float mShownTime = 0;  // s, since the fight began, while it was visible
  bool mOver = false;
  Ref<engine::Node> mKeys, mLine;
  std::vector<Line> mLines;
};
