/*
 * Runs a board of prizes hidden in boxes: the player picks a box, pays and sees it open.
 * OnSwitchMedal lays a board out and starts a chain of animations: the prizes appear, a tap on
 * BgMask gathers them, the balls fly to the places, and CloseBox removes the mask. Callbacks bound
 * to run_ carry the chain, so run_.Restart() cancels it. Afterwards OnSelectShowIndex sets
 * selectID_, StartLottery moves it to opening_ and sends the request, and OnUpdateMedalLotterItem
 * shows the result.
 */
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

// Whether the next box costs nothing. Boards for in-game money say so by their price, whatever else they count.
bool IsPaidFor(const TMEDALDATA& board) { return board.expend_type ? !board.price : board.lottery_count > 0; }
}  // namespace

// Moves the origin to the centre of the places and shrinks the distance: a box at (247, 75, 0)
// lands at (80, 0, 0), and one at (147, 75, 0) at zero.
engine::Vec3 MedalLotteryUILogic::PlaceOf(const MedalLotteryBoxInfo& box) { return (box.mPosVec - kMiddle) * kBoard; }

void MedalLotteryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", playerCurrencyUI_, this);
  playerCurrencyUI_->ShowUsual({PROTO_ITEMPACK::CurrencyType_BlackGold});
  need("ProbabilityPromptBtn", odds_);
  tabs_.Init(Find<engine::Node>("Tabs"));
  tabs_.OnClickTabCallBack = {this, &MedalLotteryUILogic::OnTab};
  need("LotteryShow", lotteryShowList_);
  lotteryShowList_.OnNew(
      [this](MedlaLotteryShowItem& cell) { cell.OnClick = {this, &MedalLotteryUILogic::OnSelectShowIndex}; });
  need("BallAniPoint", aniBall_);
  need("WinLog", log_);
  need("IdentifyItem", currentIdentifyUI_);
  need("Ends", ends_);
  need("BgMask").click(this, &MedalLotteryUILogic::OnClickBgCallBack);
  need("Wallet", wallet_);
  need("BuyBtn", buyBtn_);
  buyBtn_->OnPay = {this, &MedalLotteryUILogic::OnBuyBtnCallBack};
}

void MedalLotteryUILogic::ShowUI(const Param& param) {
  // Read before anything is shown, because ShowBoard turns BgMask on again through OnSwitchMedal
  // while a closed box is left.
  const bool returns = IsCovered() && !Find<engine::Node>("BgMask")->ActiveSelf();
  const std::uint32_t before = currentSelectMedal_;
  Screen::ShowUI(param);
  ShowBoard();
  if (returns && currentSelectMedal_ == before) {  // from where gold is sold, for example: the boxes are closed already
    // Cancels the animation that ShowBoard has just started; CloseBox then goes straight to its
    // end.
    run_.Restart();
    CloseBox();
  }
  MedalLotteryEvents& events = MedalLotteryEvents::Ins();
  Listen(events.OnUpdataMedalLog, &MedalLotteryUILogic::ShowLog);
  Listen(events.OnUpdataMedal, &MedalLotteryUILogic::OnUpdateMedalLotterItem);
  Listen(events.OnRemoveMedal, &MedalLotteryUILogic::ShowBoard);
}

void MedalLotteryUILogic::HideUI() {
  run_.Restart();
  selectID_ = opening_ = 0;
  Screen::HideUI();
}

void MedalLotteryUILogic::ShowBoard() {
  const auto boards = MedalLotteryManager::Ins().GetMedalLotteryList();
  if (boards.empty()) return;
  // Keeps the player's board while it is still in the list; OnRemoveMedal also leads here, so it
  // may have vanished.
  if (std::ranges::find(boards, currentSelectMedal_, &TMEDALDATA::medal_id) == boards.end())
    currentSelectMedal_ = boards.front().medal_id;
  std::vector<CommonTabUILogic::Name> names;
  for (const TMEDALDATA& board : boards) names.push_back({board.activity_name, board.medal_id});
  tabs_.LoadSeveral(names, currentSelectMedal_);
  OnSwitchMedal();
}

void MedalLotteryUILogic::OnTab(std::shared_ptr<CommonTabData> tab) {
  if (std::exchange(currentSelectMedal_, tab->CustomID) != tab->CustomID) OnSwitchMedal();
}

void MedalLotteryUILogic::ReloadDatas() { SetBuyBtnState(); }

// The server only sends entries that the game doesn't have yet.
void MedalLotteryUILogic::EverySecond() {
  constexpr int kLogInterval = 6;  // s
  // Counts up to 6 before the first request and doesn't start again on a change of board; new
  // entries reach ShowLog through OnUpdataMedalLog.
  if (++seconds_ % kLogInterval == 0 && Board())
    NetSubsystem::Send(TCM_ACTIVITY_MEDAL_LOG{.medal_id = currentSelectMedal_});
}

void MedalLotteryUILogic::ShowLog() {
  constexpr std::uint32_t kBestWon = 1;  // TLOG::identify
  std::vector<WinLog::Win> wins;
  for (const TLOG& one : MedalLotteryManager::Ins().GetMedalLotteryLogList(currentSelectMedal_))
    wins.push_back(
        {.role = one.role_id, .item = one.std_id, .count = one.item_count, .great = one.identify == kBestWon});
  log_.ShowWins(std::move(wins));
}

// ---- the opening animation: shows the prizes, mixes them, and puts them into closed boxes

void MedalLotteryUILogic::OnSwitchMedal() {
  const auto* board = Board();
  if (!board) return;
  // Comes first so that no delayed step of the previous board can run on the new one. With
  // isPlanMove_ off, taps on the mask are ignored until the prizes have appeared.
  run_.Restart();
  aniBall_.RevertAni();
  isPlanMove_ = false;
  selectID_ = 0;
  UpdateLabel("BoardName", L(board->activity_name));
  UpdateLabel("ActivityDesLab", L(board->description));
  ends_->Until(std::int64_t(board->end_time));
  odds_->Show(Format("medalboard.{0}", board->medal_id));
  constexpr std::uint32_t kBest = 2;  // TMEDALITEM::identify
  const auto best = std::ranges::find(board->item_list, kBest, &TMEDALITEM::identify);
  currentIdentifyUI_->Init(best == board->item_list.end() ? nullptr
                                                          : ItemData::CreatItemData(best->item_id, best->item_count));
  UpdateActive("IdentifyLab", currentIdentifyUI_->ItemUIdata() != nullptr);
  ShowLog();
  SetBuyBtnState();
  ShowBoxes();
  // With every box open there is nothing to shuffle, so the mask stays off and no animation
  // starts.
  const bool closed = std::ranges::any_of(boxList_, [](const auto& box) { return !box.mIsOpen; });
  UpdateActive("BgMask", closed);
  UpdateActive("MaskTipsLab", false);
  if (!closed) return;
  // The cells animate side by side, but one callback is enough: exchange returns false for the
  // first closed box and true for the others. With boxes open, closed, closed, the second cell
  // reports the end.
  bool hasCallback = false;
  lotteryShowList_.Each([&](MedlaLotteryShowItem& cell, int index) {
    if (boxList_[std::size_t(index)].mIsOpen) return;
    cell.ShowLotteryAni(std::exchange(hasCallback, true)
                            ? VoidFunctionCallback()
                            : VoidFunctionCallback{run_, [this] { SetShowLotteryFinished(); }});
  });
}

void MedalLotteryUILogic::ShowBoxes() {
  // The list and the cells are filled together and in the same order. The loops with Each rely on
  // this when they use its index in boxList_, so neither may be changed alone.
  boxList_ = Board() ? MedalLotteryManager::GetShowItemDataList(*Board()) : std::vector<MedalLotteryBoxInfo>();
  lotteryShowList_.Show(boxList_, [this](MedlaLotteryShowItem& cell, const MedalLotteryBoxInfo& box) {
    cell.Show(box, PlaceOf(box), box.mClientPos == selectID_);
  });
}

void MedalLotteryUILogic::SetShowLotteryFinished() {
  isPlanMove_ = true;
  UpdateActive("MaskTipsLab", true);
}

void MedalLotteryUILogic::OnClickBgCallBack() {
  // Takes the flag away with the first tap, so that a second one can't start the shuffle twice.
  if (!std::exchange(isPlanMove_, false)) return;
  UpdateActive("MaskTipsLab", false);
  // With two or more closed boxes, the prizes meet at the origin and StartBallAni spreads them. A
  // single one goes to its own place, and CloseBox follows without a shuffle.
  const bool mixes = std::ranges::count(boxList_, false, &MedalLotteryBoxInfo::mIsOpen) > 1;
  bool hasCallback = false;
  lotteryShowList_.Each([&](MedlaLotteryShowItem& cell, int index) {
    const MedalLotteryBoxInfo& box = boxList_[std::size_t(index)];
    if (box.mIsOpen) return;
    // The last prize stays at its place.
    cell.MedalPosAni(mixes ? engine::Vec3() : PlaceOf(box),
                     std::exchange(hasCallback, true)
                         ? VoidFunctionCallback()
                         : VoidFunctionCallback{run_, [this, mixes] { mixes ? StartBallAni() : CloseBox(); }});
  });
}

void MedalLotteryUILogic::StartBallAni() {
  std::vector<engine::Vec3> targets;
  for (const MedalLotteryBoxInfo& box : boxList_)
    if (!box.mIsOpen) targets.push_back(PlaceOf(box));
  aniBall_.StartBallAni(std::move(targets), {}, {run_, [this] { CloseBox(); }});
}

void MedalLotteryUILogic::CloseBox() {
  aniBall_.RevertAni();
  ShowBoxes();  // a box that was paid for before the player left and returned may have opened meanwhile
  UpdateActive("BgMask", false);
}

// ---- opening a box

void MedalLotteryUILogic::OnSelectShowIndex(const MedalLotteryBoxInfo& box) {
  if (buyBtn_->wait.Waits()) return;
  // The choice must come before the click: Choose refreshes the button through SetBuyBtnState, so
  // that Click works with the state for this box.
  Choose(box.mClientPos);
  buyBtn_->Click();
}

void MedalLotteryUILogic::Choose(std::uint32_t box) {
  selectID_ = box;
  lotteryShowList_.Each(
      [&](MedlaLotteryShowItem& cell, int index) { cell.ShowChosen(boxList_[std::size_t(index)].mClientPos == box); });
  SetBuyBtnState();
}

// The order of the cases matters: a board with as many boxes as prizes is done, then comes a box
// that costs nothing, then a purchase by chargeitem_id (expend_type 0), and last a price in game
// money.
void MedalLotteryUILogic::SetBuyBtnState() {
  const auto* board = Board();
  if (!board) return;
  wallet_->ShowIf(!board->expend_type);
  if (board->box_list.size() >= board->item_list.size()) return buyBtn_->ShowDone(L("ID_DayGiftMedal_Button3"));
  const std::string choice = selectID_ ? "" : L("ID_DayGiftMedal_tips");
  if (IsPaidFor(*board)) return buyBtn_->Show({.caption = L("ID_DayGiftMedal_Button4"), .choice = choice});
  const std::string caption = L(board->charge_limit ? "ID_DayGiftMedal_consumeTip" : "ID_DayGiftMedal_Button4");
  if (!board->expend_type)
    return buyBtn_->Show({.tag = std::string(board->chargeitem_id),
                          .activity = Format("3|{0}", board->medal_id),
                          .caption = caption,
                          .choice = choice});
  const std::uint32_t money = MoneyItem(board->currency_type);
  const auto* item = GetMetaData<StdItem>(money);
  buyBtn_->Show({.items = {{money, board->price}},
                 .caption = caption,
                 .question = Format(L("ID_DayGiftMedal_consumeTip2"), board->price, item ? L(item->item_name) : ""),
                 .choice = choice});
}

void MedalLotteryUILogic::OnBuyBtnCallBack() { StartLottery(); }

void MedalLotteryUILogic::StartLottery() {
  // Saved before Choose(0) clears selectID_, otherwise the request would carry 0.
  opening_ = selectID_;
  Choose(0);
  buyBtn_->Send(TCM_ACTIVITY_MEDAL{.medal_id = currentSelectMedal_, .client_pos = opening_});
}

void MedalLotteryUILogic::OnUpdateMedalLotterItem(std::uint32_t medal) {
  if (medal != currentSelectMedal_) return;
  SetBuyBtnState();
  if (Board() && isPlanMove_) return OnSwitchMedal();                  // the prizes still lie open: shows the new ones
  if (!Board() || Find<engine::Node>("BgMask")->ActiveSelf()) return;  // the animation runs: it ends with closed boxes
  // Must come before the loop, which needs the new mIsOpen values.
  ShowBoxes();
  // Taken out once, so that a later update doesn't replay the opening.
  const std::uint32_t opened = std::exchange(opening_, 0);
  lotteryShowList_.Each([&](MedlaLotteryShowItem& cell, int index) {
    const MedalLotteryBoxInfo& box = boxList_[std::size_t(index)];
    if (box.mIsOpen && box.mClientPos == opened) cell.OpenBox();
  });
  // The player has just bought a draw: opens the chosen box.
  if (!Board()->expend_type && IsPaidFor(*Board()) && selectID_) StartLottery();
}
