#pragma once

#include "battle/arena/BattleEvents.h"
#include "battle/hud/HudPanel.h"
#include "battle/hud/combat/DamageTipLooks.h"

#include <deque>

class ScreenFollower;

// Numbers that rise from a vehicle where it was hit: of the player's own shots, and of those that hit the player.
class DamageTip final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override { mFollowed = vehicle; }
  void PushTip(const VehicleBase& vehicle, DamageTipType type, int value);

private:
  struct Tip {
    int vehicle = 0;
    engine::Vec3 place;
    bool followed = false;  // the camera's own vehicle: its numbers show even when it isn't seen itself
    DamageTipType type = DamageTipType::Tip_Normal;
    int value = 0;
    std::string text = {};  // instead of the number
    float waited = 0;       // s
  };
  struct Line {
    Ref<engine::Label> label;
    Ref<ScreenFollower> follower;
    float time = 0;  // of its curves; while it is free, below 0
    float size = 1;
    float aside = 0, above = 0;  // units, where it starts
    bool words = false;
  };
  void OnHit(const BattleEvents::Hit& hit);
  void OnTip(Ref<VehicleBase> vehicle, const std::string& text);
  void Start(Line& line);
  float RoomBelowWords() const;
  void Play(Line& line, float seconds);

  Ref<VehicleBase> mFollowed;
  std::deque<Tip> mTips;  // that wait
  std::vector<Line> mLines;
  float mTipDelay = 0;  // s until the next may start
};
