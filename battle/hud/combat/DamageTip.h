#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/combat/DamageTipLooks.h"
#include "battle/vehicle/BattleEvents.h"

#include <deque>

class ScreenFollower;

// Numbers that rise from a vehicle when the player hits it, or when it is the player's own and is hit.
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
    bool followed = false;  // the vehicle that the camera follows: its numbers appear even if it isn't visible
    DamageTipType type = DamageTipType::Tip_Normal;
    int value = 0;
    std::string text = {};  // instead of the number
    bool concerns = true;   // the player; others' abilities are small
  };
  struct Line {
    Ref<engine::Label> label;
    Ref<ScreenFollower> follower;
    float time = 0;  // of its curves; below 0: unused
    float size = 1;
    float aside = 0, above = 0;  // units; offset of its start
    bool words = false;
    Tip tip = {};   // what it shows
    float age = 0;  // s
  };
  void OnHit(const BattleEvents::Hit& hit);
  void OnTip(Ref<VehicleBase> vehicle, const std::string& text);
  bool IsAside(const VehicleBase& vehicle) const;
  static bool IsPast(const Tip& tip);
  bool AddUp(const Tip& tip);
  void Start(Line& line);
  void MakeRoom(Line& next);
  void Play(Line& line, float seconds);

  Ref<VehicleBase> mFollowed;
  std::deque<Tip> mTips;  // tips that wait for their start
  std::vector<Line> mLines;
  float mTipDelay = 0;  // s until the next may start
};
