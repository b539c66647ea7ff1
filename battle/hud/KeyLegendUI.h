#pragma once

#include "battle/hud/BattleActions.h"
#include "battle/hud/HudPanel.h"
#include "core/setting/Setting.h"

#include <array>
#include <vector>

// The list of keys, from the table of actions: shown in the first battles, until the player has had some time to try
// them, and always in a test drive. Helicopters, artillery and nights, which have keys of their own, count apart.
// A vehicle that is held up brings back the keys that free it. Hidden for touch controls.
class KeyLegendUI final : public HudPanel {
public:
  static constexpr Setting<int> BattlesPlayed{"PrefsType_BattlesPlayed", 0, "battles that began on this device"};
  static constexpr Setting<int> InHelicopters{"PrefsType_BattlesInHelicopters", 0, "… in helicopters"};
  static constexpr Setting<int> WithArtillery{"PrefsType_BattlesWithArtillery", 0, "… with artillery"};
  static constexpr Setting<int> AtNight{"PrefsType_BattlesAtNight", 0, "… at night"};

  void Bind() override;
  void Update(float seconds) override;
  bool IsShown() const { return mKeys && mKeys->ActiveSelf(); }

private:
  struct Line {
    Ref<engine::Node> object;
    std::vector<std::pair<BattleAction, Ref<engine::Node>>> caps;
  };
  void AddLine(std::span<const BattleActionRow> rows);
  bool IsNew(const VehicleBase& own) const;
  bool IsHeldUp(const VehicleBase& own, float seconds);

  std::array<float, 4> mShownTime{};  // s, since the fight began, while it was visible; by what the keys are new for
  float mHeldUpTime = 0;              // s
  Ref<engine::Node> mKeys, mLine;
  std::vector<Line> mLines;
};
