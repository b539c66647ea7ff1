/*
 * Draws the calendar of daily rewards and the rewards for a number of days, and sends the player's
 * claims. Nothing is marked as claimed on a click: the request goes to the server, its record
 * arrives in SignDatas, and the callback there makes SignUILogic::ReloadDatas fill both lists
 * again. Each cell then derives its state from the new record. Making up a missed day goes through
 * a dialog first, and MadeUpDay keeps a second request back while one is waiting.
 */
#include "activities/sign/SignUILogic.h"

#include "base/Format.h"
#include "core/state/LoginDatas.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "state/activities/sign/SignDatas.h"
#include "tables/helpers.h"
#include "tables/ids.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <numeric>
#include <utility>

using namespace PROTO_SIGNIN;

namespace {

// A missed day that the player makes up. Until the answer, the next one still seems to have the same price.
struct MadeUpDay : LoginDatas<MadeUpDay> {
  AnswerWait answer;
};

}  // namespace

// ---- SignItem: one day

void SignItem::ReloadData(int day) {
  const SignDatas& sign = SignDatas::Ins();
  const int today = sign.GetNowMonthDay();
  mDay = day;
  // A signed day counts as Signed wherever it lies; only the others are compared with today. If
  // today is day 12, an unsigned day 9 is Missed, 12 is Today and 13 is Comes. The old state is
  // kept for the stamp's animation below.
  const Day before = std::exchange(mState, sign.CheckSignStateByDayNum(day) ? Day::Signed
                                           : day < today                    ? Day::Missed
                                           : day == today                   ? Day::Today
                                                                            : Day::Comes);
  // Without a row for this month and day, the cell is initialised with null instead of an item.
  const auto* row = GetMetaData<StdSign>(SignKey(sign.GetNowMonth(), day));
  Init(row ? ItemData::CreatItemData(row->item_id, std::uint32_t(row->item_count)) : nullptr);
  UpdateLabel(GetUIComponet<engine::Label>(RootObj, "DayLabel"),
              day == today ? L("ID_SignToday") : std::to_string(day));
  UpdateActive(GetUIGameObject(RootObj, "Today"), day == today);
  UpdateActive(GetUIGameObject(RootObj, "Chosen"), mState == Day::Today);
  const auto stamp = GetUIGameObject(RootObj, "SignOver");
  UpdateActive(stamp, mState == Day::Signed);
  // The stamp moves only when this cell itself sees Today turn into Signed. A new cell starts as
  // Comes, so days that were signed before the screen opened show their stamp without motion, and
  // so does a missed day that was made up.
  if (before == Day::Today && mState == Day::Signed) UICommonUtil::PlayTweenByTarget(stamp, UICommonUtil::kAllGroups);
  const bool due = mState == Day::Today;
  const auto does = GetUIGameObject(RootObj, "Does");  // instead of the number: what a click does
  UpdateActive(does, due || mState == Day::Missed);
  UpdateSprite(does->Get<engine::Sprite>(), due ? "button.main" : "sign.missed");
  UpdateLabel(GetUIComponet<engine::Label>(RootObj, "DoesLabel"), L(due ? "ID_Receive" : "ID_Supplement"),
              UICommonUtil::Ink(due ? "onmain" : "text"));
}

void SignItem::OnClickItem(Ref<engine::Node>) {
  // Signed and coming days send nothing. For a missed one, the dialog stays closed while an
  // earlier request waits, because fill_check, and with it the price, is still the old one.
  if (mState == Day::Today) NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, CM_SIGNIN);
  if (mState == Day::Missed && !MadeUpDay::Ins().answer.Waits()) OpenSureCheck();
}
void SignItem::OnPressCallbackItem(Ref<engine::Node> object, bool pressed) {
  // Today's cell keeps the press from PublicItemUI, but passes the release on. The cells of other
  // days pass on both.
  if (!pressed || mState != Day::Today) PublicItemUI::OnPressCallbackItem(object, pressed);
}

void SignItem::OpenSureCheck() const {
  // The number of the make-up on offer, which is also the key of its price: if fill_check is 2,
  // this is the third one and row 3 of StdSignPrice applies.
  const int times = int(SignDatas::Ins().signData.fill_check) + 1;
  std::string text = Format(L("ID_CheckSignTime"), times);
  if (const auto* price = GetMetaData<StdSignPrice>(times))  // without one, the server decides
    text += "\n" + (price->money_count == 0 ? L("ID_FreeCheckSign")
                                            : Format(L("ID_CaseCheckSign"),
                                                     UICommonUtil::NameOfMoney(price->money_type), price->money_count));
  // Copies the day instead of holding the cell, so the answer to the dialog still means this day
  // if the cell has since been given another one.
  const auto makeUp = [day = mDay] { MadeUpDay::Ins().answer.Send(TCM_FILL_CHECK{.day = std::uint32_t(day)}); };
  UIHelper::PushDialog({.Desc = text, .OKStr = L("ID_OK"), .OKCallback = makeUp, .CancelStr = L("ID_Cancel")});
}

// ---- SignGrandTotalAward: the reward for a number of days

void SignGrandTotalAward::LoadUI() { need("Grid", mItems); }

void SignGrandTotalAward::ReloadDatas(const StdSignTotle* award) {
  const SignDatas& sign = SignDatas::Ins();
  // The last two digits of the ID are the number of days: an ID of 107 would ask for 7.
  UpdateLabel("AwardTip", Format(L("ID_SIGN_COUNTAWARD"), award->id % 100));
  mItems.Show(ReadPairs(*award, "item_id{}", "item_count{}", PairRule::SkipEmptyIds), &PublicRewardItem::ShowReward);
  const bool due = sign.CanTake(*award);
  UpdateNormalSprite(Find<engine::Button>("GetAwardBut"), due ? "button.main" : "button");
  // Three cases: it can be taken now, it has been taken, or it shows the progress, such as 4/7
  // after 4 signed days of 7.
  UpdateLabel(Find<engine::Label>("Caption"),
              due ? L("ID_Receive")
              : sign.CheckSignAwardStateById(award->id)
                  ? L("ID_AlreadyReceive")
                  : Format("{0}/{1}", sign.GetThisMonthSignTime(), award->id % 100),
              UICommonUtil::Ink(due ? "onmain" : "text"));
  UIHelper::SetButtonEnabled(Find<engine::Button>("GetAwardBut"), due);
  UIHelper::SetWidgetClickCallback(Find<engine::Node>("GetAwardBut"), [id = award->id](const Ref<engine::Node>&) {
    NetSubsystem::Send(TCM_GET_REWARD{.reward_id = std::uint32_t(id)});
  });
}

// ---- SignUILogic

bool SignUILogic::IsOutdated() const {
  const SignDatas& sign = SignDatas::Ins();
  return !GetMetaData<StdSign>(SignKey(sign.GetNowMonth(), sign.GetNowMonthDay()));
}

void SignUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("SignGrid", mDays);
  need("Table", mAwards);
}

void SignUILogic::ShowUI(const Param& param) {
  Listen(SignDatas::Ins().OnReceiveDepotSignData, &SignUILogic::ReloadDatas);
  Screen::ShowUI(param);
  if (IsCovered()) return;  // the player returns to the days that they were looking at
  // Scrolls today's line to the top, if enough days follow.
  constexpr int kLine = 5;
  const auto view = Find<engine::ScrollView>("SignView");
  const auto content = view ? view->Content() : nullptr;
  // Lines count from 0. Day 12 gives (12 - 1) / 5 = 2, and the offset below becomes 2 * 5 / 30, a
  // third of the content's height.
  const int line = (SignDatas::Ins().GetNowMonthDay() - 1) / kLine;
  // The rewards for many days begin with the first one that the player doesn't have yet.
  const auto awards = SignDatas::Ins().Awards();
  const auto next = std::ranges::find_if(
      awards, [](const StdSignTotle* award) { return !SignDatas::Ins().CheckSignAwardStateById(award->id); });
  // The share of the list above the first reward not yet taken: 2 of 5 gives 0.4. If all are
  // taken, `next` is the end and the share is 1; an empty list must not reach the division.
  const float had = awards.empty() ? 0 : float(next - awards.begin()) / float(awards.size());
  const auto awardView = Find<engine::ScrollView>("SignAwardView");
  After(0.05, [=] {
    if (content) view->SetOffset({0, content->size.y * float(line) * kLine / SignDatas::DAY_COUNT});
    if (const auto list = awardView ? awardView->Content() : nullptr) awardView->SetOffset({0, list->size.y * had});
  });
}

void SignUILogic::ReloadDatas() {
  UpdateLabel("Tiplabel", Format(L("ID_SignTip"), SignDatas::Ins().GetThisMonthSignTime()));
  // Always the days 1 to 30, the same range that GetNowMonthDay returns.
  std::vector<int> days(SignDatas::DAY_COUNT);
  std::iota(days.begin(), days.end(), 1);
  mDays.Show(std::move(days), &SignItem::ReloadData, kKeepPlace);
  mAwards.Show(SignDatas::Ins().Awards(), &SignGrandTotalAward::ReloadDatas, kKeepPlace);
}
