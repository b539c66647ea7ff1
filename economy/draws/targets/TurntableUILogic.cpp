/*
 * Runs the shooting range from the click to the last hit. StartShoot sets mShotsLeft, NextShot
 * sends one shot, and OnShot starts the sweep, whose callbacks mark the targets. Then Rest either
 * waits for a new board or goes through Ready to the next shot. mShooting stays true from the
 * answer until Ready, which blocks further shots, closing and the log. mBoard is the board on show
 * and can lag behind TurntableDatas while a shot plays.
 */
#include "economy/draws/targets/TurntableUILogic.h"

#include "base/Format.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Items.h"
#include "rules/economy/TargetRules.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/items/PublicItemUI.h"

#include <algorithm>

using namespace PROTO_SHOOTING;

namespace {

std::uint32_t Fuel() { return MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals); }

// Widened before the multiplication, so that large prices don't overflow.
std::int64_t FuelFor(int shots) { return std::int64_t(shots) * TargetRules::FuelPerShot(); }

void RequestBoard() { NetSubsystem::Send(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_SHOOTING, CM_SHOOTING_REQUEST)); }

}  // namespace

// One target on the board. ReloadDatas fills it with a prize and clears the mark; Hit changes the
// hole count and marks it but leaves the prize as it was.
class TurntableUILogic::TurntableItem : public Cell<TTarget> {
public:
  using Cell<TTarget>::Cell;
  void LoadUI() override { need("Prize", mPrize); }
  void ReloadDatas(TTarget target) override {
    mTData = std::move(target);
    mPrize->Init(ItemData::CreatItemData(mTData.std_id, mTData.item_count));
    Select(false);
    ShowHoles();
  }
  void Hit(const TTarget& target) {
    mTData = target;
    Select(true);
    ShowHoles();
    UIHelper::PlayTweenWithGroup(RootObj, 1);
  }
  void Select(bool selected) {
    UpdateActive("Selected", selected);
    UIHelper::PlayParitcle(Find<engine::Node>("HitEffect"), selected);
  }

private:
  void ShowHoles() {
    UpdateActive("ShootCount", mTData.hit_count > 0);
    UpdateLabel("MultipleShootCountLabel", Format("×{0}", mTData.hit_count));
  }
  std::shared_ptr<PublicItemUI> mPrize;
};

void TurntableUILogic::LoadResource() {
  ClosesWith("CloseButton", &TurntableUILogic::OnClickCloseButton);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ReloadDatas({PROTO_ITEMPACK::CurrencyType_Medals, PROTO_ITEMPACK::CurrencyType_Silver});
  need("ProbabilityPromptBtn", mOdds);
  mOdds->Show("targets", L("ID_Target_help_content"));
  need("TurntableParent", mGrid);
  need("ExtraItems", mExtra);
  // The same part serves as the grid of cells and as the node that converts coordinates and turns
  // over.
  need("TurntableParent", mBoardObject);
  need("BulletHoleParticle", mHole);
  need("GunTexture", mGunPicture);
  need("WinLog", mWinLog);
  need("OneDraw", mOneDraw);
  need("TenDraws", mTenDraws);
  mTenDraws->SetQuiet();
  mOneDraw->OnDraw = {*this, [this] { StartShoot(1); }};
  mTenDraws->OnDraw = {*this, [this] { StartShoot(TargetRules::ShotsAtOnce()); }};
  for (const auto& offer : {mOneDraw, mTenDraws}) mWait.Holds(GetUIGameObject(offer->GetItemObj(), "Button"));
  mSweep.TargetOnShootHandler = {this, &TurntableUILogic::TurntableItemOnShoot};
  mSweep.AnimationOnMoveHandler = {this, &TurntableUILogic::AnimationOnMove};
  mSweep.AnimationOnStopHandler = {this, &TurntableUILogic::TurntableShootOnStop};
}

void TurntableUILogic::ShowUI(const Param& param) {
  // State left by a closing in the middle of a shot would block the buttons.
  mShooting = mWaitsForBoard = mHasNewBoard = false;
  mShotsLeft = 0;
  mShot.reset();
  // The known board is shown at once; RequestBoard below brings a newer one through OnBoard.
  mBoard = TurntableDatas::Ins().TargetList;
  Screen::ShowUI(param);
  Listen(TurntableEvents::Ins().OnBoard, &TurntableUILogic::OnBoard);
  Listen(TurntableEvents::Ins().OnShot, &TurntableUILogic::OnShot);
  Listen(TurntableEvents::Ins().OnCounts, &TurntableUILogic::OnCounts);
  Listen(TurntableEvents::Ins().OnLogs, &TurntableUILogic::ShowLogs);
  Listen(TurntableEvents::Ins().OnRefused, &TurntableUILogic::OnRefused);
  UpdateActive(mHole, false);
  UpdateLabel("HitLabel", "");
  ShowBoard();
  ShowLogs();
  mGun.Show(mGunPicture);
  RequestBoard();
}

void TurntableUILogic::HideUI() {
  mShotsLeft = 0;          // no more shots while the screen is closed
  if (mSweep.IsRunning())  // the main screen shows what the gun hasn't reached yet
    ObtainedEarlier::Ins().Add(mShot->item_list, &TItemInfo::item_id, &TItemInfo::item_count);
  // Comes after the check above, which needs the sweep still running. mShot is set whenever it
  // runs, because OnShot stores the shot first.
  mSweep.Reset();
  mGun.Hide();
  Screen::HideUI();
}

// ---- display between the shots

void TurntableUILogic::ReloadDatas() {
  const TurntableDatas& datas = TurntableDatas::Ins();
  UpdateLabel("ResidueCountLabel", Format(L("ID_Number_of_hits"), datas.ShootCount));
  UpdateLabel("ShootUpperLimitLabel", datas.RemainObtainShootCount
                                          ? Format(L("ID_Shots_to_earn"), datas.RemainObtainShootCount)
                                          : L(datas.ShootCount ? "ID_Shots_earned" : "ID_Shooting_ceiling"));
  ShowOffer(*mOneDraw, 1);
  const int several = TargetRules::ShotsAtOnce();
  UpdateActive(mTenDraws->GetItemObj(), several > 1);
  if (several > 1) ShowOffer(*mTenDraws, several);
  UpdateActive("Extra", !datas.ExtraList.empty());
  if (datas.ExtraList.empty()) return;
  Items extra;
  for (const TItemInfo& one : datas.ExtraList) extra.push_back({one.item_id, one.item_count});
  mExtra.Show(extra, &PublicItemUI::ShowReward);
  UpdateLabel("ExtraPremiumTitle", extra.size() > 1 ? L("ID_Target_Extras")
                                                    : Format(L("ID_This_extra_time"),
                                                             UICommonUtil::GetItemName(extra[0].id), extra[0].count));
}

void TurntableUILogic::ShowOffer(DrawOffer& offer, int shots) {
  // With three shots left, one shot is offered and five are blocked with a reason.
  const bool enough = TurntableDatas::Ins().ShootCount >= std::uint32_t(shots);
  offer.Show({.caption = shots == 1 ? L("ID_Shooting") : Format(L("ID_Shooting_5_rounds"), shots),
              .price = {{Fuel(), FuelFor(shots)}},
              .blocked = enough ? "" : L("ID_Shooting_is_insufficient")});
}

void TurntableUILogic::ShowBoard() { mGrid.Show(mBoard, &TurntableItem::ReloadDatas); }

void TurntableUILogic::ShowLogs() {
  if (mShooting) return;  // it would reveal what the gun is about to hit
  // Built anew from the server's list, which replaces the wins that TurntableItemOnShoot added by
  // itself.
  mWins.clear();
  for (const TLog& log : TurntableDatas::Ins().LogList) mWins.push_back({log.role_id, log.std_id, log.item_count});
  mWinLog.ShowWins(mWins);
}

void TurntableUILogic::EverySecond() {
  constexpr int kLogSeconds = 10;
  if (++mLogSeconds < kLogSeconds) return;
  mLogSeconds = 0;
  NetSubsystem::Send(TCM_LOG_ADD{.log_time = TurntableDatas::Ins().LastLogTime()});
}

// ---- shooting

void TurntableUILogic::StartShoot(int shots) {
  if (mShooting || mWait.Waits()) return;
  mShotsLeft = shots;
  NextShot();
}

// Sends a single shot, also within a series, so shots and fuel are checked again before each. It
// is called after a click, a rest and a new board.
void TurntableUILogic::NextShot() {
  if (mShotsLeft <= 0 || mShooting || mWait.Waits()) return;
  if (!TurntableDatas::Ins().CanShoot() || ItemManager::HowMany(Fuel()) < FuelFor(1)) {
    mShotsLeft = 0;
    return;
  }
  // The count drops only when Send accepts the message, so a shot that couldn't be sent stays for
  // the next call.
  if (mWait.Send(TCM_SHOOT{.count = 1})) --mShotsLeft;
}

void TurntableUILogic::OnRefused() { mShotsLeft = 0; }

// After a reconnect the server may repeat its last answer.
static bool IsSame(const TSM_TARGET_UPDATE& a, const TSM_TARGET_UPDATE& b) {
  return a.shoot_count == b.shoot_count && a.refresh == b.refresh &&
         std::ranges::equal(a.target_list, b.target_list, [](const TTarget& one, const TTarget& other) {
           return one.idx == other.idx && one.hit_count == other.hit_count && one.std_id == other.std_id;
         });
}

void TurntableUILogic::OnShot(const Shot& shot) {
  if (mShot && IsSame(*mShot, shot)) return;
  mSweep.Reset();
  mShot = shot;
  mShooting = true;
  mWaitsForBoard = mHasNewBoard = false;
  ReloadDatas();
  // The first and last cell mark the ends of the sweep. Both are empty without a board, but then
  // no target has a cell either, and the return below comes before they are used.
  const auto first = CellOf(0), last = CellOf(int(mBoard.size()) - 1);
  std::vector<NewTurntableAnimation::Target> targets;
  for (const TTarget& hit : shot.target_list)
    if (const auto cell = CellOf(int(hit.idx)))
      targets.push_back({int(hit.idx), {cell->LocalPosition().x, cell->LocalPosition().y}});
  // The pause and the steps after it are still needed, because they set mShooting back.
  if (targets.empty()) return TurntableShootOnStop();  // no board has arrived yet
  UpdateActive(mHole, true);
  mGun.PlayGunAnimation(true);
  mSweep.StartAnimation(std::move(targets), {first->LocalPosition().x, first->LocalPosition().y},
                        {last->LocalPosition().x, last->LocalPosition().y});
}

void TurntableUILogic::OnUpdate(float DeltaTime) {
  constexpr float kRounds = 0.1f;  // s between the gun's rounds
  mSweep.Update(DeltaTime);
  // This goes on falling between sweeps, so the next sweep starts with a sound at once.
  mNextRound -= DeltaTime;
  if (mSweep.IsRunning() && mNextRound <= 0) {
    mNextRound = kRounds;
    SoundReplace::PlayUISound("打靶机枪开火");
  }
  HoldButtons(mShooting || mShotsLeft > 0 || mWait.Waits());
}

void TurntableUILogic::HoldButtons(bool holds) {
  // Called in each frame, so only a change is passed on to the buttons.
  if (std::exchange(mHolds, holds) == holds) return;
  for (const auto& offer : {mOneDraw, mTenDraws}) {
    const auto button = GetUIGameObject(offer->GetItemObj(), "Button")->GetOrAdd<HeldButton>();
    if (holds)
      button->Hold();
    else
      button->Release();
  }
}

void TurntableUILogic::AnimationOnMove(engine::Vec2 aim) {
  // The aim is in the board's coordinates, like the cells' positions. The hole needs it in world
  // coordinates, and the gun's position is brought into the board's so that the two can be
  // subtracted.
  mHole->SetPosition(mBoardObject->PointToWorld({aim.x, aim.y, 0}));
  const engine::Vec3 from = mBoardObject->PointToLocal(mGunPicture->Node().Position());
  mGun.Aim({aim.x - from.x, aim.y - from.y});
}

void TurntableUILogic::TurntableItemOnShoot(int target) {
  const auto hit = std::ranges::find(mShot->target_list, std::uint32_t(target), &TTarget::idx);
  if (hit == mShot->target_list.end()) return;
  mBoard[std::size_t(target)] = *hit;
  mGrid.Each([&](TurntableItem& cell, int index) {
    if (index == target) cell.Hit(*hit);
  });
  SoundReplace::PlayUISound("打靶打中目标");
  if (!hit->std_id) return;  // an empty target
  UpdateLabel("HitLabel", Format(L("ID_Reward_for"), UICommonUtil::GetItemName(hit->std_id), hit->item_count));
  // Added here because ShowLogs does nothing during a shot.
  mWins.push_back({GlobalDatas::Datas().Uid, hit->std_id, hit->item_count});
  mWinLog.ShowWins(mWins);
}

void TurntableUILogic::TurntableShootOnStop() {
  constexpr double kRest = 1, kShortRest = 0.35;  // s: the latter within a series
  mGun.PlayGunAnimation(false);
  UpdateActive(mHole, false);
  // A timer may outlive its shot. The captured count and the check of the sweep keep an old one
  // from ending a newer shot early.
  After(mShotsLeft ? kShortRest : kRest, [this, shot = mShot->shoot_count] {
    if (IsVisible() && mShot && mShot->shoot_count == shot && !mSweep.IsRunning()) Rest();
  });
}

void TurntableUILogic::Rest() {
  mGrid.Each([](TurntableItem& cell, int) { cell.Select(false); });
  // The board came during the sweep or the pause, so it can be shown at once.
  if (mShot->refresh && mHasNewBoard) return ShowNewBoard();
  mWaitsForBoard = mShot->refresh && mShot->shoot_count;  // without shots there may be no new one
  // mShooting stays true here; OnBoard carries on when the board arrives.
  if (mWaitsForBoard) return;
  if (!mShotsLeft) NetSubsystem::Send(TCM_LOG_ADD{.log_time = TurntableDatas::Ins().LastLogTime()});
  Ready();
}

void TurntableUILogic::Ready() {
  // Has to come before NextShot, which returns at once while this is true.
  mShooting = false;
  ReloadDatas();
  if (!TurntableDatas::Ins().CanShoot()) UIHelper::ShowToast({.mDesc = L("ID_Number_of_hits_out")});
  NextShot();
}

// ---- boards

void TurntableUILogic::OnBoard() {
  // A board that arrives during the sweep or pause is only remembered for Rest; one that Rest
  // waits for turns over now; an idle screen takes it without the animation.
  mHasNewBoard = true;
  if (mWaitsForBoard) return ShowNewBoard();
  if (mShooting) return;
  mHasNewBoard = false;
  mBoard = TurntableDatas::Ins().TargetList;
  ShowBoard();
  ShowLogs();
  ReloadDatas();
  NextShot();  // continues a series of shots that a lost connection has interrupted
}

void TurntableUILogic::ShowNewBoard() {
  constexpr double kTurns = 0.35;  // s
  mWaitsForBoard = mHasNewBoard = false;
  mBoard = TurntableDatas::Ins().TargetList;
  SoundReplace::PlayUISound("一轮结束后靶牌翻面");
  UpdateLabel("HitLabel", L("ID_Award_refreshed"));
  ShowBoard();
  UIHelper::PlayTweenWithGroup(mBoardObject, 3);
  // Shots resume only after the turn. Ready comes before ShowLogs, which shows nothing until
  // mShooting is false.
  After(kTurns, [this] {
    if (!IsVisible()) return;
    Ready();
    ShowLogs();
  });
}

void TurntableUILogic::OnCounts() {
  ReloadDatas();
  if (TurntableDatas::Ins().TargetList.empty()) RequestBoard();  // not always: some servers answer with the counts, too
}

// An index without a cell, such as -1 for an empty board, gives an empty reference.
Ref<engine::Node> TurntableUILogic::CellOf(int target) const {
  Ref<engine::Node> found;
  mGrid.Each([&](TurntableItem& cell, int index) {
    if (index == target) found = cell.GetItemObj();
  });
  return found;
}

void TurntableUILogic::OnClickCloseButton() {
  // This also refuses during the pause and while a new board is awaited.
  if (!mShooting) UISubsystem::CloseUI(this);
}
