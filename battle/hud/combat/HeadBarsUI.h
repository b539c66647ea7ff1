#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/BuffIcons.h"
#include "battle/hud/parts/HpBar.h"

#include <map>

class ScreenFollower;

// A bar above each visible vehicle except the player's own: its player's name, hit points and distance.
class HeadBarsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  struct Bar {
    static constexpr float kHalf = 54;  // units; half its width without texts
    Ref<VehicleBase> vehicle;
    Ref<engine::Node> object, typeName, hitPoints, number, title, call;
    Ref<ScreenFollower> follower;
    Ref<engine::Panel> panel;
    Ref<engine::Label> name, distance;
    HpBar hp;
    BuffIcons buffs;
    bool titled = false;                // its player displays a title
    bool repairing = false;             // a racer; shown instead of their name
    float aimed = 0;                    // s for which it still counts as aimed at
    bool covered = false;               // a nearer one or a panel is in front of it: their texts would overlap
    bool underTarget = false;           // the aimed one's texts are there
    float aside = 0;                    // units to the right, to make room for them
    enum { Hp, Name, All } wants = Hp;  // what it shows, unless it is covered
    float size = 1;                     // its scale then
  };
  Bar Make(VehicleBase& vehicle);
  void Update(Bar& bar, VehicleBase& vehicle, float seconds);
  void Place(Bar& bar, const VehicleBase& vehicle, float distance, bool behind);
  static void ShowTexts(Bar& bar, const VehicleBase& vehicle, bool named, bool all);
  static float HalfWidth(const Bar& bar);  // of what it wants to show, in units
  static void ShowDistance(Bar& bar, const VehicleBase& vehicle, float distance);
  void Sort();
  void PlayLockSound();

  Ref<engine::Node> mTemplate;
  std::map<int, Bar> mBars;  // by vehicle
  Ref<VehicleBase> mAimed;   // under the crosshair
  float mSortTime = 0;       // s
  double mLockSound = 0;     // Clock::Now() when it was last played
};
