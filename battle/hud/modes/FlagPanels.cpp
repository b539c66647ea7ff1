/*
 * Draws the flags of a battle as seen from the side of the vehicle the player follows.
 * FlagShares::Of turns a flag into two fills and two colours, and the panels read these anew in
 * each update. The centre panel lets two lines glide towards the fills, while the other two keep a
 * sign per flag, where sign i belongs to flag i of ArenaFlags. The panel of several flags also
 * writes each flag's state back to it, and the markers add place, bonus, distance and a warning
 * before TellApart thins out signs that overlap.
 */
#include "battle/hud/modes/FlagPanels.h"

#include "base/Format.h"
#include "battle/arena/ArenaFlag.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/visual/SideColors.h"
#include "core/util/Text.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr engine::Color kWhite{1, 1, 1, 1};
constexpr float kPausedAlpha = 0.4f;

// Of a spectator: that of the player they watch, as for the colours of vehicles.
int OwnCamp() {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  return followed ? followed->ArenaCamp : 0;
}

engine::Color ColorOf(int camp) {
  // Nobody is tested first, so a free flag stays white even if OwnCamp() should return the same
  // number, as it does with 0 when there is no vehicle to follow.
  return camp == ArenaFlag::kNobody ? kWhite : camp == OwnCamp() ? kFriendColor : kEnemyColor;
}

// Changes the alpha and leaves the sprite's other colour channels as they are. A missing sprite is
// skipped, so a sign may lack one of the fills.
void Fill(const Ref<engine::Sprite>& sprite, float share, bool paused) {
  if (!sprite) return;
  sprite->fillAmount = share;
  sprite->color.a = paused ? kPausedAlpha : 1;
}

// Fills a flag's icon, which has the objects "Ground", "TeamFlag", "EnemyFlag" and "FlagName" below it. Its rim tells
// whose the flag is while the other side captures it.
void ShowSign(const Ref<engine::Node>& sign, const ArenaFlag& flag, const FlagShares& shares) {
  if (const auto rim = UIBinding::GetUIComponet<engine::Sprite>(sign, "Ground")) rim->color = shares.holder;
  Fill(UIBinding::GetUIComponet<engine::Sprite>(sign, "TeamFlag"), shares.team, flag.Paused);
  Fill(UIBinding::GetUIComponet<engine::Sprite>(sign, "EnemyFlag"), shares.enemy, flag.Paused);
  // Indices count from 0, so the flag with index 0 is shown as "1". A single flag needs no number
  // and gets an empty text.
  const std::string name = GameArenaManager::IsMultiFlagMode() ? std::to_string(flag.ArenaFlagIndex + 1) : "";
  UISetters::UpdateLabel(UIBinding::GetUIComponet<engine::Label>(sign, "FlagName"), name, kWhite);
}

// Shows the buff that the flag gives to the side that holds it, and which side has it now.
void ShowBonus(const Ref<engine::Node>& sign, const ArenaFlag& flag) {
  // A BuffId of 0 skips the table, and an id without a row counts as no bonus, too. Both hide the
  // whole "Bonus" object.
  const auto* bonus = flag.BuffId ? GetMetaData<StdBattleEffect>(flag.BuffId) : nullptr;
  UISetters::UpdateActive(UIBinding::GetUIGameObject(sign, "Bonus"), bonus != nullptr);
  if (!bonus) return;
  const bool held = flag.OccupyCamp != ArenaFlag::kNobody, own = held && flag.OccupyCamp == OwnCamp();
  const char* state = !held ? "ID_OccupyCamp_Buff_State_0"
                      : own ? "ID_OccupyCamp_Buff_State_1"
                            : "ID_OccupyCamp_Buff_State_2";
  UISetters::UpdateSprite(UIBinding::GetUIComponet<engine::Sprite>(sign, "BuffIcon"), bonus->icon);
  UISetters::UpdateLabel(UIBinding::GetUIComponet<engine::Label>(sign, "BuffName"),
                         Format(L(state), L(bonus->buffer_name)), ColorOf(flag.OccupyCamp));
}

// Runs in each update, so flags that join the list after Bind get their signs as well. With 1 sign
// and 3 flags it makes two copies, and from then on the loop ends at once.
void MakeSigns(std::vector<Ref<engine::Node>>& signs, const Ref<engine::Node>& from) {
  while (from && signs.size() < ArenaFlags::Ins().all.size()) {
    signs.push_back(UIBinding::NewUIObjectInstance(from));
    signs.back()->SetActive(true);
  }
}

}  // namespace

FlagShares FlagShares::Of(const ArenaFlag& flag) {
  FlagShares shares{.taker = ColorOf(flag.Camp), .holder = ColorOf(flag.OccupyCamp)};
  // Fills the side in flag.Camp and leaves the other at 0, so at most one of the two is above 0.
  // With Prograss() at 0.4 for the own camp, team becomes 0.4 and enemy stays 0; once the flag is
  // held, team is 1.
  if (flag.Camp != ArenaFlag::kNobody)
    (flag.Camp == OwnCamp() ? shares.team : shares.enemy) = flag.IsHeld() ? 1 : flag.Prograss();
  return shares;
}

// A full flag is no longer being captured, and the limit just below 1 allows for rounding. An
// enemy share of 0.5 counts, while 0, 1 or a paused flag doesn't.
bool FlagShares::EnemyCaptures(const ArenaFlag& flag) const { return enemy > 0 && enemy < 0.9999f && !flag.Paused; }

// ---- BattleModeCenterFlag

void BattleModeCenterFlag::Bind() {
  need("TeamLine", mTeamLine);
  need("EnemyLine", mEnemyLine);
  need("Prograss", mPrograss);
}

void BattleModeCenterFlag::Update(float seconds) {
  const auto& flags = ArenaFlags::Ins().all;
  if (flags.empty() || !mTeamLine || !mEnemyLine) return;
  const ArenaFlag& flag = *flags.front();
  const FlagShares shares = FlagShares::Of(flag);
  const auto glide = [&](const Ref<engine::Sprite>& line, float share) {
    // The line covers a part of the remaining distance in each frame: after 0.05 s the step is
    // 0.5, so a line at 0.2 with a share of 0.8 moves to 0.5. The limit of 1 keeps a frame longer
    // than 0.1 s from overshooting. A share of 0 empties the line at once, so the side that lost
    // the flag doesn't linger beside the new one.
    const float step = std::min(1.f, seconds * 10);
    Fill(line, share > 0 ? line->fillAmount + (share - line->fillAmount) * step : 0, flag.Paused);
  };
  glide(mTeamLine, shares.team);
  glide(mEnemyLine, shares.enemy);
  // At most one share is above 0, so the larger one is that of the capturing side. The fraction is
  // cut off: 0.999 gives 99, and 100 appears when the share is full.
  const int percent = int(100 * std::max(shares.team, shares.enemy));
  UpdateLabel(mPrograss, flag.Camp == ArenaFlag::kNobody ? "" : GameUtil::GetProcessingStr(percent));
}

// ---- BattleModeMultiFlag

void BattleModeMultiFlag::Bind() {
  need("TeamLine", mTeamLine);
  need("EnemyLine", mEnemyLine);
  need("Flag", mFlagTemplate);
}

void BattleModeMultiFlag::Update(float) {
  MakeSigns(mFlags, mFlagTemplate);
  for (std::size_t i = 0; i < mFlags.size(); ++i) {
    ArenaFlag& flag = *ArenaFlags::Ins().all[i];
    ShowSign(mFlags[i], flag, FlagShares::Of(flag));
    // The flag itself gets the state as this player sees it, so the same holder is Friend for one
    // side and Enemy for the other.
    flag.UpdateFlagOccupyState(flag.OccupyCamp == ArenaFlag::kNobody ? EArenaFlagState::Normal
                               : flag.OccupyCamp == OwnCamp()        ? EArenaFlagState::Friend
                                                                     : EArenaFlagState::Enemy);
  }
  const ArenaRoster& roster = ArenaRoster::Ins();
  for (const GameScroe& score : roster.Scroes) {
    const bool team = score.Camp == OwnCamp();
    // These two lines show the score of the sides and not a flag's fill, so a paused flag doesn't
    // dim them.
    Fill(team ? mTeamLine : mEnemyLine, roster.WinPrograss(score), false);
  }
}

// ---- FlagMarkersUI

void FlagMarkersUI::Bind() { need("AFlag", mTemplate); }

void FlagMarkersUI::Update(float seconds) {
  constexpr float kAbove = 27.5f, kWarning = 5;  // metres; s between two warnings
  constexpr int kCaptured = 50010;               // StdBattleEffect
  constexpr float kScore = 200;  // units; height of the score, which would cover the sign of a near flag
  const auto& flags = ArenaFlags::Ins().all;
  MakeSigns(mFlags, mTemplate);
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  UpdateActive(mRoot, !followed || !followed->IsDie());  // the time until the respawn is there
  bool lost = false;
  for (std::size_t i = 0; i < mFlags.size(); ++i) {
    const ArenaFlag& flag = *flags[i];
    const FlagShares shares = FlagShares::Of(flag);
    // Collected over the flags, so two captures at the same time give one warning.
    lost |= shares.EnemyCaptures(flag);
    // The first update adds the follower and later ones find it again. TellApart relies on it to
    // compare distances.
    const auto follower = mFlags[i]->GetOrAdd<ScreenFollower>();
    follower->point = flag.Position;
    follower->above = kAbove;
    follower->top = kScore;
    ShowSign(mFlags[i], flag, shares);
    // Has to come before TellApart, which hides the bonus of covered signs. This call brings it
    // back once the sign is free again.
    ShowBonus(mFlags[i], flag);
    UpdateActive(GetUIGameObject(mFlags[i], "Icon"), !GameArenaManager::IsMultiFlagMode());
    // The distance is cut to a whole number before it is multiplied, so 12.7 gives 120 and the
    // text changes in steps of ten.
    UpdateLabel(GetUIComponet<engine::Label>(mFlags[i], "Distance"),
                Format(L("ID_UI_Distance"), int(flag.Distance()) * 10));
  }
  TellApart();
  // Without a capture the timer falls back to 0, so the next capture warns in its first update.
  // While one lasts, the timer runs down from kWarning between warnings. If there is no vehicle to
  // play the effect, it isn't set again, and the warning comes as soon as there is one.
  mTimerIntervalSound = lost ? mTimerIntervalSound - seconds : 0;
  if (!lost || mTimerIntervalSound > 0 || !followed) return;
  mTimerIntervalSound = kWarning;
  followed->EffectManager().PlayEffect(kCaptured);
}

// Of flags behind each other, only the nearest tells more than its number. Under the texts of a panel there are no
// others.
void FlagMarkersUI::TellApart() {
  constexpr float kWide = 120, kHigh = 70;  // units
  constexpr engine::Rect kTexts{-kWide / 2, -kHigh / 2, kWide, kHigh}, kNumber{-10, -10, 20, 20};
  const auto far = [](const Ref<engine::Node>& sign) { return sign->Get<ScreenFollower>()->Distance(); };
  for (const Ref<engine::Node>& sign : mFlags) {
    const auto covers = [&](const Ref<engine::Node>& other) {
      const engine::Vec3 apart = other->LocalPosition() - sign->LocalPosition();
      // The strict comparison keeps a sign from covering itself, and two flags at equal distance
      // from hiding each other. Both gaps must be small: signs 100 apart across and 50 in height
      // overlap, but with 80 in height they don't.
      return far(other) < far(sign) && std::abs(apart.x) < kWide && std::abs(apart.y) < kHigh;
    };
    const bool covered = HudPanels::Ins().TextsCover(*sign, kTexts) || std::ranges::any_of(mFlags, covers);
    // The number is judged by its own, smaller rectangle, so it can stay where the wider texts
    // have to go.
    const Ref<engine::Node> number = GetUIGameObject(sign, "FlagName");
    UpdateActive(number, !HudPanels::Ins().TextsCover(*number, kNumber));
    UpdateActive(GetUIGameObject(sign, "Distance"), !covered);
    if (!covered) continue;
    UpdateActive(GetUIGameObject(sign, "Bonus"), false);
    // The first sibling lies below the others, so the number of a covered sign doesn't cross the
    // nearer one.
    sign->SetSiblingIndex(0);
  }
}
