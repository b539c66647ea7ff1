#include "battle/hud/modes/AreanRacePveUI.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/visual/BattleEffectManager.h"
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
    : mRoot(root), mTop(top) {
  constexpr int kTop = 1000;
  UISetters::UpdateActive(mRoot, true);
  UISetters::UpdateActive(UIBinding::GetUIGameObject(mRoot, "Self"), racer.IsLocalVehicle());
  if (racer.IsLocalVehicle()) mRoot->SetSiblingIndex(kTop);  // drawn over the lines that it passes
}

engine::Vec3 RacePlayerRankItem::PlaceOf(int rank) const { return {0, mTop - kLine * float(rank - 1), 0}; }

void RacePlayerRankItem::Update(const VehicleBase& racer, int rank, float seconds, bool ownOvertakes) {
  UISetters::UpdateLabel(mRoot, "Name", racer.Name);  // somebody may take over the vehicle
  if (const int before = std::exchange(mRank, rank); before != rank) {
    UISetters::UpdateLabel(mRoot, "Rank", std::to_string(rank));
    if (before) PlayTweenPosition(racer, ownOvertakes);
  }
  mPassed += seconds;
  const float way = mDuration > 0 ? std::clamp((mPassed - mDelay) / mDuration, 0.f, 1.f) : 1;
  if (way >= 1) mDuration = 0;
  const engine::Vec3 to = PlaceOf(mRank);
  mRoot->SetLocalPosition(mFrom + (to - mFrom) * (way * way * (3 - 2 * way)));
}

// The player's own line moves in from the left. The other lines move at once if the player's rank has changed,
// otherwise a little later.
void RacePlayerRankItem::PlayTweenPosition(const VehicleBase& racer, bool ownOvertakes) {
  constexpr float kShortest = 0.5f, kLongest = 1.2f, kFar = 280, kAside = 25, kLater = 0.5f;  // s, units
  mFrom = mRoot->LocalPosition();
  const engine::Vec3 to = PlaceOf(mRank);
  mDuration = std::lerp(kShortest, kLongest, std::min(std::abs(to.y - mFrom.y) / kFar, 1.f));
  mPassed = mDelay = 0;
  mFrom.x = to.x - (racer.IsLocalVehicle() ? kAside : 0);
  if (racer.IsLocalVehicle()) return;
  if (ownOvertakes)
    mDuration /= 2;
  else
    mDelay = kLater;
}

// ---- AreanRacePveUI

void AreanRacePveUI::Bind() {
  need("SpeedMun", mCurSpeed);
  need("CurCircleNum", mCurCircle);
  need("TimeTextM", mGameTimeTextM);
  need("TimeTextS", mGameTimeTextS);
  need("CountDown", mCounDownDes);
  need("GetItemDes", mGetItemDes);
  need("StateDes", mCurState);
  need("OffsetCT", mNewRecord);
  mHp = HpBar(GetUIGameObject(mRoot, "Hp"));
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "TotalCircleNum"),
              Format("/{0}", RaceRoadCheckPointManage::RaceTotalCircle()));
  BattleEvents::Ins().pickedUp += {this, &AreanRacePveUI::ShowGetItemAni};
  PlaceForFingers(GetUIGameObject(mRoot, "OffsetCB"), engine::Side::Bottom, {0, 12});
}

void AreanRacePveUI::Follow(const Ref<VehicleBase>& vehicle) {
  mVehicle = vehicle;
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "PlayerName"), vehicle->Name);
  mHp.Jump();
}

void AreanRacePveUI::Update(float seconds) {
  if (!mVehicle || !mVehicle->Race() || !GameArenaManager::Manager()) return;
  UpdateVehicleInfo(seconds);
  UpdateRecord(seconds);
  UpdateTime();
  UpdateRankInfo(seconds);
  if (mShowItemTime > 0 && (mShowItemTime -= seconds) <= 0) UpdateActive(mGetItemDes, false);
}

void AreanRacePveUI::UpdateVehicleInfo(float seconds) {
  UpdateActive(mCurState, mVehicle->Repairing);
  mHp.Show(mVehicle->IsDie() ? 0 : mVehicle->GetHP(), mVehicle->GetMaxHp(), seconds);
  const int speed = int(mVehicle->GetShownSpeed() * 36);  // tenths of km/h
  if (std::exchange(mCachedSpeed, speed) != speed) UpdateLabel(mCurSpeed, GameUtil::GetSpeedStr(speed, "{0:0.0}"));
  const int lap = mVehicle->Race()->RaceCircle() + (mVehicle->RaceCompleted ? 0 : 1);
  if (std::exchange(mCachedCircle, lap) != lap) UpdateLabel(mCurCircle, std::to_string(lap));
}

// Shows a new personal record once.
void AreanRacePveUI::UpdateRecord(float seconds) {
  constexpr float kShown = 3;  // s
  const VehicleRace& race = *mVehicle->Race();
  if (!bShowNewRrecord && race.IsRaceCompletedNewRecord()) {
    bShowNewRrecord = true;
    mShowNewRecordTime = kShown;
    UpdateLabel(GetUIComponet<engine::Label>(mNewRecord, "NesTime"),
                GameUtil::FormatTtimeToRaceString(race.RaceCompletedTime));
    const auto medal = GetUIComponet<engine::Sprite>(mNewRecord, "BG2");
    const int rank = race.RaceRealRank();
    if (rank <= 3) UpdateSprite(medal, "tp_js_" + std::to_string(rank));
    if (medal) medal->Node().SetActive(rank <= 3);
    UpdateActive(mNewRecord, true);
    UICommonUtil::PlayAnimation(mNewRecord);
  }
  if (mShowNewRecordTime > 0 && (mShowNewRecordTime -= seconds) <= 0) UpdateActive(mNewRecord, false);
}

void AreanRacePveUI::UpdateTime() {
  constexpr int kHurry = 30, kLast = 10;                          // s
  constexpr int kTick = 10020, kLastTick = 10021, kOver = 10022;  // of StdBattleEffect
  constexpr engine::Color kRed{1, 0.28f, 0.22f, 1};
  const GameArenaManager& arena = *GameArenaManager::Manager();
  const int left = arena.GetGameTime();
  if (!arena.IsGameStart() || left < 0 || std::exchange(mCachedGameTime, left) == left) return;
  UpdateLabel(mGameTimeTextM, GameUtil::GetTimeStr(left / 60));
  UpdateLabel(mGameTimeTextS, GameUtil::GetTimeStr(left % 60));
  // From the beginning, since the clock jumps when the first racer has finished.
  UpdateActive(GetUIGameObject(mRoot, "Ending"), arena.IsStartRaceCountDown());
  if (arena.IsStartRaceCountDown()) UpdateLabel(mCounDownDes, Format(L("ID_Race_CountDown_BattleOver_Des"), left));
  if (left > kHurry) return;
  for (const auto& text : {mGameTimeTextM, mGameTimeTextS}) {
    if (!text) continue;
    text->color = kRed;
    UICommonUtil::PlayAnimation(&text->Node());
  }
  mVehicle->EffectManager().PlayEffect(left > kLast ? kTick : left > 0 ? kLastTick : kOver);
}

void AreanRacePveUI::UpdateRankInfo(float seconds) {
  const GameArenaManager& arena = *GameArenaManager::Manager();
  const Ref<engine::Node> lines = GetUIGameObject(mRoot, "Lines");
  for (const auto& [id, racer] : arena.GetAllVehicles()) {
    if (!racer->Race() || std::ranges::find(mRacers, id) != mRacers.end()) continue;
    const Ref<engine::Node> line = GetUIGameObject(lines, "Line" + std::to_string(mRacers.size() + 1));
    if (!line) break;
    if (mRacers.empty()) mTop = line->LocalPosition().y;
    mRacers.push_back(id);
    mRacePlayerRankItems.emplace_back(line, *racer, mTop);
  }
  const Ref<VehicleBase> own = arena.GetLocalVehicle();
  const bool ownOvertakes = own && own->Race() && std::exchange(own->Race()->NeedPlayRaceRankAni, false);
  for (std::size_t i = 0; i < mRacers.size(); ++i) {
    const Ref<VehicleBase> racer = arena.GetVehicle(mRacers[i]);
    if (!racer) continue;
    const int rank = arena.IsGameReady() ? racer->Race()->RaceRealRank() : int(i + 1);  // no ranking before the start
    mRacePlayerRankItems[i].Update(*racer, rank, seconds, ownOvertakes);
  }
}

void AreanRacePveUI::ShowGetItemAni(const std::string& itemName) {
  constexpr float kShown = 2.3f;  // s
  if (itemName.empty()) return;
  UpdateLabel(mGetItemDes, Format(L("ID_Race_getitem"), itemName));
  UpdateActive(mGetItemDes, true);
  if (mGetItemDes) UICommonUtil::PlayAnimation(&mGetItemDes->Node());
  mShowItemTime = kShown;
}
