/*
 * Turns battle events into a kill list, a badge for the player's own kills, and arrows to the last
 * attacker and to hidden enemies. The event handlers store what happened, and Update lets it run
 * out and redraws rows and arrows; the badge is set directly by the handlers. Because OnStreak
 * removes a badge that is already there, a death has to be announced before its streak for the
 * banner to replace the badge.
 */
#include "battle/hud/combat/BattleHitInfoUI.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "battle/arena/ArenaTitles.h"
#include "battle/arena/KillList.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"
#include "core/util/Geometry.h"
#include "engine/ui/layout.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

void BattleHitInfoUI::Bind() {
  const auto object = [this](const char* name, std::size_t number) {
    // The nodes are numbered from 1: mRows[0] is HitItem1.
    return GetUIGameObject(mRoot, name + std::to_string(number + 1));
  };
  for (std::size_t i = 0; i < mRows.size(); ++i) mRows[i] = object("HitItem", i);
  for (std::size_t i = 0; i < mEnemyArrows.size(); ++i) mEnemyArrows[i] = DirectionArrow(object("EnemyDirection", i));
  mAttackerArrow = DirectionArrow(GetUIGameObject(mRoot, "HitActorDirection"));
  need("HitBadge", mBadge);
  if (const auto kills = GetUIComponet<engine::UIAnchor>(mRoot, "HitOffset")) {  // others may occupy the corner; units
    if (GameArenaManager::IsDriveMode()) kills->offset.y += 58;                  // the buttons of a test drive
    kills->ResetTrans();
    // With touch controls the vehicle's panel is below those buttons.
    if (GameArenaManager::IsDriveMode())
      PlaceForFingers(Ref<engine::Node>(&kills->Node()), engine::Side::TopRight, {22, 282});
  }
  BattleEvents::Ins().hit += {this, &BattleHitInfoUI::OnHit};
  BattleEvents::Ins().died += {this, &BattleHitInfoUI::OnDeath};
  BattleEvents::Ins().streak += {this, &BattleHitInfoUI::OnStreak};
}

void BattleHitInfoUI::Update(float seconds) {
  UpdateKills(seconds);
  UpdateArrows(seconds);
  // True only in the frame in which the time runs out, so the label is cleared once and not in
  // every frame.
  if (mBadgeTime > 0 && (mBadgeTime -= seconds) <= 0) UpdateLabel(mBadge, "");
}

// What happened to the vehicle before doesn't concern this one.
void BattleHitInfoUI::Follow(const Ref<VehicleBase>&) {
  // A search time of 0 makes the next Update look for hidden enemies at once, as their order and
  // directions depend on the own vehicle.
  mAttackerEnds = mSearchTime = 0;
  HideBadge();
}

// ---- events

void BattleHitInfoUI::OnHit(const BattleEvents::Hit& hit) {
  constexpr double kShown = 3;                                       // s
  const bool repairs = hit.change > 0 && hit.Slot() != hit.kShield;  // a shield's change is what it has absorbed
  // Each hit that passes replaces the attacker and restarts the 3 s, so the arrow shows the latest
  // one only.
  if (hit.vehicle != VehicleLocalPlayer::GetVehicle() || !hit.hitter || hit.hitter == hit.vehicle || repairs) return;
  mAttacker = hit.hitter;
  mAttackerEnds = Clock::Now() + kShown;
}

void BattleHitInfoUI::OnDeath(const BattleEvents::Death& death) {
  constexpr float kShown = 5;  // s
  if (!death.vehicle) return;
  const bool alone = !death.killer || death.killer == death.vehicle;
  const std::string killer = alone ? "" : NameInKills(*death.killer), victim = NameInKills(*death.vehicle);
  // Two kills are the same if both names match. A repeated announcement adds no row while the
  // first is still in mKills, whether shown or waiting.
  const auto same = [&](const Kill& kill) { return kill.killer == killer && kill.victim == victim; };
  if (ListsKills() && std::ranges::none_of(mKills, same)) {
    mKills.push_back({.killer = killer,
                      .victim = victim,
                      .icon = KillIconOf(alone ? nullptr : death.killer.get()),
                      .killerColor = alone ? engine::Color{} : SideColorOf(*death.killer),
                      .victimColor = SideColorOf(*death.vehicle),
                      .time = kShown});
    mRowsChanged = true;
  }
  // Testing alone first matters: it is also true without a killer, who is dereferenced here.
  if (!alone && death.killer == VehicleLocalPlayer::GetVehicle() && !death.killer->IsFreeView)
    ShowBadge(Format(L("ID_Kill_Badge"), victim));
}

// Special kills have a banner with the names (BattleKillEffectUI) instead of the badge; for players who have earned
// their own banner, all kills. Spectators only see the banners that players have earned.
void BattleHitInfoUI::OnStreak(const BattleEvents::Streak& streak) {
  constexpr int kPlain = 1;
  if (!streak.vehicle || streak.vehicle != VehicleLocalPlayer::GetVehicle()) return;
  // Effect 2 hides the badge if the vehicle is the local one; effect 1 does so only if the killer
  // has a banner of their own.
  const bool usual = streak.effect > kPlain && streak.vehicle->IsLocalVehicle();
  if (usual || KillBannerOf(*streak.vehicle)) HideBadge();
}

void BattleHitInfoUI::HideBadge() {
  mBadgeTime = 0;
  UpdateLabel(mBadge, "");
}

void BattleHitInfoUI::ShowBadge(const std::string& text) {
  constexpr float kShown = 2.5f;  // s
  if (!mBadge) return;
  mBadge->Node().SetActive(true);
  UpdateLabel(mBadge, text);
  UICommonUtil::PlayAnimation(Ref<engine::Node>(&mBadge->Node()));
  // A further kill within this time replaces the text and gets the full 2.5 s again.
  mBadgeTime = kShown;
  PlayHudSound("ui_target");
}

// ---- kill list and direction arrows

void BattleHitInfoUI::UpdateKills(float seconds) {
  // The time of waiting kills runs too. With kills at 0, 1, 2 and 3 s, the fourth gets a row when
  // the first one leaves at 5 s, and keeps it for the 3 s that it has left.
  for (Kill& kill : mKills) kill.time -= seconds;
  // Combined with the old value, because OnDeath may have set the flag since the last call.
  mRowsChanged |= std::erase_if(mKills, [](const Kill& kill) { return kill.time < 0; }) > 0;
  if (!std::exchange(mRowsChanged, false)) return;
  // The oldest ones, so that each can be read before the next takes its place.
  for (std::size_t i = 0; i < mRows.size(); ++i) {
    const bool shown = i < mKills.size();
    UpdateActive(mRows[i], shown);
    if (!shown) continue;
    Kill& kill = mKills[i];
    // Only the first showing is animated; a kill that moves to another row later just appears
    // there.
    if (std::exchange(kill.isNew, false)) UICommonUtil::PlayAnimation(mRows[i]);
    const auto killer = GetUIComponet<engine::Label>(mRows[i], "Killer"),
               victim = GetUIComponet<engine::Label>(mRows[i], "Victim");
    UpdateLabel(killer, kill.killer, kill.killerColor);
    UpdateLabel(victim, kill.victim, kill.victimColor);
    UpdateSprite(GetUIComponet<engine::Sprite>(mRows[i], "Image"), kill.icon);
  }
}

void BattleHitInfoUI::UpdateArrows(float seconds) {
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const bool flies = own && own->IsFreeView;  // a spectator's free camera
  if (mAttacker && Clock::Now() < mAttackerEnds && own && !own->IsDie() && !flies)
    mAttackerArrow.PointTo(mAttacker->GetPosition(), seconds);
  else
    mAttackerArrow.Hide();

  constexpr float kSearch = 2.5f;  // s
  const GameArenaManager* arena = GameArenaManager::Manager();
  // The time is reduced before the other tests, so without an arena or a vehicle it stays below
  // zero and the search runs as soon as both exist.
  if ((mSearchTime -= seconds) < 0 && arena && own) {
    mSearchTime = kSearch;
    mHiddenEnemies.clear();
    for (const auto& [id, vehicle] : arena->GetAllVehicles())
      if (!vehicle->IsDie() && !vehicle->IsTeam() && !vehicle->IsLocalVehicle() &&
          vehicle->GetVehicleView() == View_InView && !vehicle->HideInGrassViewFlag && !vehicle->IsRenderable(false))
        mHiddenEnemies.push_back(vehicle.get());
    // Nearest first: the filter below keeps the first enemy of each direction, and only the first
    // three that remain get an arrow.
    std::ranges::sort(mHiddenEnemies, {}, [&](const Ref<VehicleBase>& enemy) {
      return Distance(enemy->GetPosition(), own->GetPosition());
    });
    // One arrow, to the nearest, is enough for all in nearly the same direction.
    constexpr float kTogether = 18;  // degrees; arrows are 12 wide
    const auto way = [&](const Ref<VehicleBase>& enemy) {
      return GameUtil::Flat(enemy->GetPosition() - own->GetPosition());
    };
    std::vector<Ref<VehicleBase>> apart;
    // Compares only with enemies already kept. If the nearest is at 0 degrees and the next ones at
    // 10 and 25, the second is dropped and the third stays, although it is within 18 degrees of
    // the dropped one.
    for (const Ref<VehicleBase>& enemy : mHiddenEnemies)
      if (std::ranges::none_of(apart,
                               [&](const auto& nearer) { return engine::Angle(way(enemy), way(nearer)) < kTogether; }))
        apart.push_back(enemy);
    mHiddenEnemies = std::move(apart);
  }
  for (std::size_t i = 0; i < mEnemyArrows.size(); ++i) {
    // The list is renewed every 2.5 s, but the arrows follow the enemies' current positions in
    // each call. Arrows beyond the end of the list are hidden.
    const bool shown = own && !own->IsDie() && !flies && i < mHiddenEnemies.size() && mHiddenEnemies[i];
    if (shown)
      mEnemyArrows[i].PointTo(mHiddenEnemies[i]->GetPosition(), seconds);
    else
      mEnemyArrows[i].Hide();
  }
}
