/*
 * Shows a race to its driver: speed, lap, health, time, items picked up, a new record, and a list
 * of ranks whose lines glide to their new places. Follow chooses the vehicle. Update does nothing
 * until there is one that races in an arena, and the methods that it calls rely on this check
 * instead of repeating it. Speed and lap are compared with the last value shown, so their labels
 * change only when needed; the messages count down their own time.
 */
#include "battle/hud/modes/AreanRacePveUI.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float kLine = 40;  // units between two ranks
}

// ---- RacePlayerRankItem: one racer's line

RacePlayerRankItem::RacePlayerRankItem(const Ref<engine::Node>& root, const VehicleBase& racer, float top)
    : root_(root), top_(top) {
  UISetters::UpdateActive(root_, true);
  UISetters::UpdateActive(UIBinding::GetUIGameObject(root_, "Self"), racer.IsLocalVehicle());
  if (!racer.IsLocalVehicle()) root_->SetSiblingIndex(0);  // the player's own is drawn over those that it passes
}

// Ranks start at 1 and run downwards: with the top at 100, rank 3 lies at 100 - 40 * 2 = 20.
engine::Vec3 RacePlayerRankItem::PlaceOf(int rank) const { return {0, top_ - kLine * float(rank - 1), 0}; }

void RacePlayerRankItem::Update(const VehicleBase& racer, int rank, float seconds, bool ownOvertakes) {
  UISetters::UpdateLabel(root_, "Name", racer.Name);  // somebody may take over the vehicle
  if (const int before = std::exchange(rank_, rank); before != rank) {
    UISetters::UpdateLabel(root_, "Rank", std::to_string(rank));
    // Without an earlier rank the line is new, and has no old place from which it could glide.
    if (before) PlayTweenPosition(racer, ownOvertakes);
  }
  passed_ += seconds;
  // The clamp holds the line at its start during the delay. With a delay of 0.5 s and a duration
  // of 1 s, it has gone a quarter of the way after 0.75 s. Without a duration it is at its goal.
  const float way = duration_ > 0 ? std::clamp((passed_ - delay_) / duration_, 0.f, 1.f) : 1;
  if (way >= 1) duration_ = 0;
  const engine::Vec3 to = PlaceOf(rank_);
  // Starts and ends gently: a quarter of the time covers only 0.0625 * 2.5, about 16 % of the
  // distance.
  root_->SetLocalPosition(from_ + (to - from_) * (way * way * (3 - 2 * way)));
}

// The player's own line moves in from the left. The other lines move at once if the player's rank has changed,
// otherwise a little later.
void RacePlayerRankItem::PlayTweenPosition(const VehicleBase& racer, bool ownOvertakes) {
  constexpr float kShortest = 0.5f, kLongest = 1.2f, kFar = 280, kAside = 25, kLater = 0.5f;  // s, units
  // Starts from where the line is now, which may be halfway through an earlier glide, so a second
  // change of rank doesn't make it jump up or down.
  from_ = root_->LocalPosition();
  const engine::Vec3 to = PlaceOf(rank_);
  // Longer ways take longer, up to a limit: one rank is 40 of 280 units and takes 0.6 s, seven
  // ranks or more take 1.2 s.
  duration_ = std::lerp(kShortest, kLongest, std::min(std::abs(to.y - from_.y) / kFar, 1.f));
  passed_ = delay_ = 0;
  from_.x = to.x - (racer.IsLocalVehicle() ? kAside : 0);
  if (racer.IsLocalVehicle()) return;
  if (ownOvertakes)
    duration_ /= 2;
  else
    delay_ = kLater;
}

// ---- AreanRacePveUI

void AreanRacePveUI::Bind() {
  need("SpeedMun", curSpeed_);
  need("CurCircleNum", curCircle_);
  need("CountDown", countdownDes_);
  need("GetItemDes", getItemDes_);
  need("StateDes", curState_);
  need("OffsetCT", newRecord_);
  need("Line", line_);
  clock_ = MatchClock(GetUIGameObject(mRoot, "Clock"));
  hp_ = HpBar(GetUIGameObject(mRoot, "Hp"));
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "TotalCircleNum"),
              Format("/{0}", RaceRoadCheckPointManage::RaceTotalCircle()));
  BattleEvents::Ins().pickedUp += {this, &AreanRacePveUI::ShowGetItemAni};
  PlaceForFingers(GetUIGameObject(mRoot, "OffsetCB"), engine::Side::Bottom, {0, 12});
}

void AreanRacePveUI::Follow(const Ref<VehicleBase>& vehicle) {
  vehicle_ = vehicle;
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "PlayerName"), vehicle->Name);
  hp_.Jump();
}

void AreanRacePveUI::Update(float seconds) {
  if (!vehicle_ || !vehicle_->Race() || !GameArenaManager::Manager()) return;
  UpdateVehicleInfo(seconds);
  UpdateRecord(seconds);
  UpdateTime();
  UpdateRankInfo(seconds);
  // Counts only while time is left, so the message is hidden once and not in each later frame.
  if (showItemTime_ > 0 && (showItemTime_ -= seconds) <= 0) UpdateActive(getItemDes_, false);
}

void AreanRacePveUI::UpdateVehicleInfo(float seconds) {
  UpdateActive(curState_, vehicle_->Repairing);
  hp_.Show(vehicle_->IsDie() ? 0 : vehicle_->GetHP(), vehicle_->GetMaxHp(), seconds);
  // Whole tenths make the comparison below ignore changes that nobody could read: 12.34 m/s
  // becomes 444, shown as 44.4.
  const int speed = int(vehicle_->GetShownSpeed() * 36);  // tenths of km/h
  if (std::exchange(cachedSpeed_, speed) != speed) UpdateLabel(curSpeed_, GameUtil::GetSpeedStr(speed, "{0:0.0}"));
  // The lap being driven is one more than those completed. After the finish nothing is added, or a
  // race of three laps would end with a 4.
  const int lap = vehicle_->Race()->RaceCircle() + (vehicle_->RaceCompleted ? 0 : 1);
  if (std::exchange(cachedCircle_, lap) != lap) UpdateLabel(curCircle_, std::to_string(lap));
}

// Shows a new personal record once.
void AreanRacePveUI::UpdateRecord(float seconds) {
  constexpr float kShown = 3;  // s
  const VehicleRace& race = *vehicle_->Race();
  if (!showNewRecord_ && race.IsRaceCompletedNewRecord()) {
    showNewRecord_ = true;
    showNewRecordTime_ = kShown;
    UpdateLabel(GetUIComponet<engine::Label>(newRecord_, "NesTime"),
                GameUtil::FormatTtimeToRaceString(race.RaceCompletedTime));
    const auto medal = GetUIComponet<engine::Sprite>(newRecord_, "BG2");
    const int rank = race.RaceRealRank();
    if (rank <= 3) UpdateSprite(medal, "tp_js_" + std::to_string(rank));
    if (medal) medal->Node().SetActive(rank <= 3);
    UpdateActive(newRecord_, true);
    UICommonUtil::PlayAnimation(newRecord_);
  }
  // showNewRecord_ stays set when the time is up, which keeps the message from starting again.
  if (showNewRecordTime_ > 0 && (showNewRecordTime_ -= seconds) <= 0) UpdateActive(newRecord_, false);
}

void AreanRacePveUI::UpdateTime() {
  const GameArenaManager& arena = *GameArenaManager::Manager();
  const int left = arena.GetGameTime();
  // Before the start the clock isn't even asked, as the first test ends the condition.
  if (!arena.IsGameStart() || !clock_.Show(left)) return;
  // From the beginning, since the clock jumps when the first racer has finished.
  UpdateActive(GetUIGameObject(mRoot, "Ending"), arena.IsStartRaceCountDown());
  if (arena.IsStartRaceCountDown()) UpdateLabel(countdownDes_, Format(L("ID_Race_CountDown_BattleOver_Des"), left));
}

void AreanRacePveUI::UpdateRankInfo(float seconds) {
  const GameArenaManager& arena = *GameArenaManager::Manager();
  for (const auto& [id, racer] : arena.GetAllVehicles()) {
    if (!racer->Race() || std::ranges::find(racers_, id) != racers_.end() || !line_) continue;
    // racers_ and racePlayerRankItems_ grow together and share their indices. That is why a
    // missing line_ is tested before either gets an entry. Vehicles without a race never get in,
    // on which the loop below relies.
    racers_.push_back(id);
    racePlayerRankItems_.emplace_back(NewUIObjectInstance(line_), *racer, line_->LocalPosition().y);
  }
  const Ref<VehicleBase> own = arena.GetLocalVehicle();
  // Reads the request and clears it, so that one change of rank affects one update. This happens
  // before the loop, because all lines need the same answer.
  const bool ownOvertakes = own && own->Race() && std::exchange(own->Race()->NeedPlayRaceRankAni, false);
  for (std::size_t i = 0; i < racers_.size(); ++i) {
    const Ref<VehicleBase> racer = arena.GetVehicle(racers_[i]);
    if (!racer) continue;
    const int rank = arena.IsGameReady() ? racer->Race()->RaceRealRank() : int(i + 1);  // no ranking before the start
    racePlayerRankItems_[i].Update(*racer, rank, seconds, ownOvertakes);
  }
}

void AreanRacePveUI::ShowGetItemAni(const std::string& itemName) {
  constexpr float kShown = 2.3f;  // s
  if (itemName.empty()) return;
  UpdateLabel(getItemDes_, Format(L("ID_Race_getitem"), itemName));
  UpdateActive(getItemDes_, true);
  if (getItemDes_) UICommonUtil::PlayAnimation(&getItemDes_->Node());
  // Another item within this time replaces the text and starts the time afresh.
  showItemTime_ = kShown;
}
