#include "economy/draws/medals/MedalLotteryUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

namespace {
constexpr float kBoard = 0.8f;               // scale of the board
constexpr engine::Vec3 kMiddle{147, 75, 0};  // centre of the places
}  // namespace

engine::Vec3 MedalLotteryUILogic::PlaceOf(const MedalLotteryBoxInfo& box) { return (box.mPosVec - kMiddle) * kBoard; }

void MedalLotteryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  mPlayerCurrencyUI->ShowUsual({PROTO_ITEMPACK::CurrencyType_BlackGold});
  need("ProbabilityPromptBtn", mOdds);
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &MedalLotteryUILogic::OnTab};
  need("LotteryShow", mLotteryShowList);
  mLotteryShowList.OnNew([this](MedlaLotteryShowItem& cell) {
    cell.OnClick = {this, &MedalLotteryUILogic::OnSelectShowIndex};
  });
  need("BallAniPoint", mAniBall);
  need("WinLog", mLog);
  need("IdentifyItem", mCurrentIdentifyUI);
  need("Ends", mEnds);
  need("BgMask").click(this, &MedalLotteryUILogic::OnClickBgCallBack);
  need("Wallet", mWallet);
  need("BuyBtn", mBuyBtn);
  mBuyBtn->OnPay = {this, &MedalLotteryUILogic::OnBuyBtnCallBack};
}

void MedalLotteryUILogic::ShowUI(const Param& param) {
  const bool returns = IsCovered() && !Find<engine::Node>("BgMask")->ActiveSelf();
  const std::uint32_t before = mCurrentSelectMedal;
  Screen::ShowUI(param);
  ShowBoard();
  if (returns && mCurrentSelectMedal == before) {  // from where gold is sold, for example: the boxes are closed already
    mRun.Restart();
    CloseBox();
  }
  MedalLotteryEvents& events = MedalLotteryEvents::Ins();
  Listen(events.OnUpdataMedalLog, &MedalLotteryUILogic::ShowLog);
  Listen(events.OnUpdataMedal, &MedalLotteryUILogic::OnUpdateMedalLotterItem);
  Listen(events.OnRemoveMedal, &MedalLotteryUILogic::ShowBoard);
}

void MedalLotteryUILogic::HideUI() {
  mRun.Restart();
  mSelectID = mOpening = 0;
  Screen::HideUI();
}

void MedalLotteryUILogic::ShowBoard() {
  const auto boards = MedalLotteryManager::Ins().GetMedalLotteryList();
  if (boards.empty()) return;
  if (std::ranges::find(boards, mCurrentSelectMedal, &TMEDALDATA::medal_id) == boards.end())
    mCurrentSelectMedal = boards.front().medal_id;
  std::vector<CommonTabUILogic::Name> names;
  for (const TMEDALDATA& board : boards) names.push_back({board.activity_name, board.medal_id});
  mTabs.LoadSeveral(names, mCurrentSelectMedal);
  OnSwitchMedal();
}

void MedalLotteryUILogic::OnTab(std::shared_ptr<CommonTabData> tab) {
  if (std::exchange(mCurrentSelectMedal, tab->CustomID) != tab->CustomID) OnSwitchMedal();
}

void MedalLotteryUILogic::ReloadDatas() { SetBuyBtnState(); }

// The server only sends entries that the game doesn't have yet.
void MedalLotteryUILogic::EverySecond() {
  constexpr int kLogInterval = 6;  // s
  if (++mSeconds % kLogInterval == 0 && Board())
    NetSubsystem::Send(TCM_ACTIVITY_MEDAL_LOG{.medal_id = mCurrentSelectMedal});
}

void MedalLotteryUILogic::ShowLog() {
  constexpr std::uint32_t kBestWon = 1;  // TLOG::identify
  std::vector<WinLog::Win> wins;
  for (const TLOG& one : MedalLotteryManager::Ins().GetMedalLotteryLogList(mCurrentSelectMedal))
    wins.push_back(
        {.role = one.role_id, .item = one.std_id, .count = one.item_count, .great = one.identify == kBestWon});
  mLog.ShowWins(std::move(wins));
}

// ---- the opening animation: shows the prizes, mixes them, and puts them into closed boxes

void MedalLotteryUILogic::OnSwitchMedal() {
  const auto* board = Board();
  if (!board) return;
  mRun.Restart();
  mAniBall.RevertAni();
  isPlanMove = false;
  mSelectID = 0;
  UpdateLabel("BoardName", L(board->activity_name));
  UpdateLabel("ActivityDesLab", L(board->description));
  mEnds->Until(std::int64_t(board->end_time));
  mOdds->Show(Format("medalboard.{0}", board->medal_id));
  constexpr std::uint32_t kBest = 2;  // TMEDALITEM::identify
  for (const TMEDALITEM& prize : board->item_list)
    if (prize.identify == kBest) mCurrentIdentifyUI->Init(ItemData::CreatItemData(prize.item_id, prize.item_count));
  ShowLog();
  SetBuyBtnState();
  ShowBoxes();
  const bool closed = std::ranges::any_of(mBoxList, [](const auto& box) { return !box.mIsOpen; });
  UpdateActive("BgMask", closed);
  UpdateActive("MaskTipsLab", false);
  if (!closed) return;
  bool hasCallback = false;
  mLotteryShowList.Each([&](MedlaLotteryShowItem& cell, int index) {
    if (mBoxList[std::size_t(index)].mIsOpen) return;
    cell.ShowLotteryAni(std::exchange(hasCallback, true)
                            ? VoidFunctionCallback()
                            : VoidFunctionCallback{mRun, [this] { SetShowLotteryFinished(); }});
  });
}

void MedalLotteryUILogic::ShowBoxes() {
  mBoxList = Board() ? MedalLotteryManager::GetShowItemDataList(*Board()) : std::vector<MedalLotteryBoxInfo>();
  mLotteryShowList.Show(mBoxList, [this](MedlaLotteryShowItem& cell, const MedalLotteryBoxInfo& box) {
    cell.Show(box, PlaceOf(box), box.mClientPos == mSelectID);
  });
}

void MedalLotteryUILogic::SetShowLotteryFinished() {
  isPlanMove = true;
  UpdateActive("MaskTipsLab", true);
}

void MedalLotteryUILogic::OnClickBgCallBack() {
  if (!std::exchange(isPlanMove, false)) return;
  UpdateActive("MaskTipsLab", false);
  const bool mixes = std::ranges::count(mBoxList, false, &MedalLotteryBoxInfo::mIsOpen) > 1;
  bool hasCallback = false;
  mLotteryShowList.Each([&](MedlaLotteryShowItem& cell, int index) {
    const MedalLotteryBoxInfo& box = mBoxList[std::size_t(index)];
    if (box.mIsOpen) return;
    // The last prize stays at its place.
    cell.MedalPosAni(mixes ? engine::Vec3() : PlaceOf(box),
                     std::exchange(hasCallback, true)
                         ? VoidFunctionCallback()
                         : VoidFunctionCallback{mRun, [this, mixes] { mixes ? StartBallAni() : CloseBox(); }});
  });
}

void MedalLotteryUILogic::StartBallAni() {
  std::vector<engine::Vec3> targets;
  for (const MedalLotteryBoxInfo& box : mBoxList)
    if (!box.mIsOpen) targets.push_back(PlaceOf(box));
  mAniBall.StartBallAni(std::move(targets), {}, {mRun, [this] { CloseBox(); }});
}

void MedalLotteryUILogic::CloseBox() {
  mAniBall.RevertAni();
  ShowBoxes();  // a box that was paid for before the player left and returned may have opened meanwhile
  UpdateActive("BgMask", false);
}

// ---- opening a box

void MedalLotteryUILogic::OnSelectShowIndex(const MedalLotteryBoxInfo& box) {
  if (mBuyBtn->wait.Waits()) return;
  Choose(box.mClientPos);
  mBuyBtn->Click();
}

void MedalLotteryUILogic::Choose(std::uint32_t box) {
  mSelectID = box;
  mLotteryShowList.Each(
      [&](MedlaLotteryShowItem& cell, int index) { cell.ShowChosen(mBoxList[std::size_t(index)].mClientPos == box); });
  SetBuyBtnState();
}

void MedalLotteryUILogic::SetBuyBtnState() {
  const auto* board = Board();
  if (!board) return;
  mWallet->ShowIf(!board->expend_type);
  if (board->box_list.size() >= board->item_list.size()) return mBuyBtn->ShowDone(L("ID_DayGiftMedal_Button3"));
  const std::string choice = mSelectID ? "" : L("ID_DayGiftMedal_tips");
  if (board->lottery_count) return mBuyBtn->Show({.caption = L("ID_DayGiftMedal_Button4"), .choice = choice});
  const std::string caption = L(board->charge_limit ? "ID_DayGiftMedal_consumeTip" : "ID_DayGiftMedal_Button4");
  if (!board->expend_type)
    return mBuyBtn->Show({.tag = std::string(board->chargeitem_id),
                          .activity = Format("3|{0}", board->medal_id),
                          .caption = caption,
                          .choice = choice});
  const std::uint32_t money = MoneyItem(board->currency_type);
  const auto* item = GetMetaData<StdItem>(money);
  mBuyBtn->Show({.items = {{money, board->price}},
                 .caption = caption,
                 .question = Format(L("ID_DayGiftMedal_consumeTip2"), board->price, item ? L(item->item_name) : ""),
                 .choice = choice});
}

void MedalLotteryUILogic::OnBuyBtnCallBack() { StartLottery(); }

void MedalLotteryUILogic::StartLottery() {
  mOpening = mSelectID;
  Choose(0);
  mBuyBtn->Send(TCM_ACTIVITY_MEDAL{.medal_id = mCurrentSelectMedal, .client_pos = mOpening});
}

void MedalLotteryUILogic::OnUpdateMedalLotterItem(std::uint32_t medal) {
  if (medal != mCurrentSelectMedal) return;
  SetBuyBtnState();
  if (!Board() || Find<engine::Node>("BgMask")->ActiveSelf()) return;  // the animation runs: it ends with closed boxes
  ShowBoxes();
  const std::uint32_t opened = std::exchange(mOpening, 0);
  mLotteryShowList.Each([&](MedlaLotteryShowItem& cell, int index) {
    const MedalLotteryBoxInfo& box = mBoxList[std::size_t(index)];
    if (box.mIsOpen && box.mClientPos == opened) cell.OpenBox();
  });
  // The player has just bought a draw: opens the chosen box.
  if (Board()->lottery_count && mSelectID) StartLottery();
}
