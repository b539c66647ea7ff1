/*
 * Runs the main screen of the guild war: scores, battle records, the countdown and the way into a
 * fight. ShowUI subscribes to the managers and requests fresh data; their change events lead to
 * ReloadDatas, which redraws from the managers' state. EverySecond keeps the time and the fight
 * bar current and asks the server again. The records are numbered cards, two to a page, so mPage
 * alone decides what the two CBattleRecordInfo panels show. The windows for rewards and member
 * scores are sub-panels of this screen, while rankings and tasks are screens of their own.
 */
#include "social/guild/war/LegionWarUILogic.h"

#include "base/Format.h"
#include "core/util/AskAgain.h"
#include "core/util/ServerCalendar.h"
#include "core/util/TimeText.h"
#include "rules/lobby/Errors.h"
#include "social/guild/war/LegionWarRankingListUILogic.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/PersonName.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/rewards/PveDrops.h"

#include <algorithm>
#include <functional>
#include <utility>

class LegionWarRankingListUILogic;
class LegionWarTaskUILogic;

using PROTO_ARMY_FRAME::TMember;
using WarRecord = LegionWarManger::Record;

namespace {

// The enum value is the index into the manager's lists. The result is a reference to the manager's
// own list, not a copy.
const std::vector<WarRecord>& RecordsOf(PROTO_ARMY_FRAME::EArmyBattleData type) {
  return LegionWarManger::Ins().LegionArmyScores[std::uint32_t(type)];
}
const WarRecord* Latest(PROTO_ARMY_FRAME::EArmyBattleData type) {
  const auto& records = RecordsOf(type);
  // The front record is taken as the current one. The pointer leads into the manager's list, so
  // use it at once and don't keep it across an update.
  return records.empty() ? nullptr : &records.front();
}

std::string WonAndLost(std::uint32_t won, std::uint32_t fought) {
  // The second number is the battles that weren't won: 5 won of 8 gives "5/3". The min keeps the
  // unsigned subtraction from wrapping if the wins exceed the battles: 4 of 3 gives "4/0".
  return Format("{0}/{1}", won, fought - std::min(won, fought));
}

}  // namespace

// The scores of this week and month.
struct WarScores {
  // Takes the scores from the abstract that OtherRoles has for this role. They are copied, so a
  // WarScores doesn't follow later changes.
  explicit WarScores(const std::string& role) : WarScores(OtherRoles::Ins().Follow(role)->about) {}
  explicit WarScores(const PROTO_ROLEABSTRACT::stRoleAbstract& about)
      : week(about.armybattle_score_week), month(about.armybattle_score_month) {}
  std::uint32_t week, month;
};

// ---- CBattleRecordInfo: the results of a week or month

void CBattleRecordInfo::LoadUI() { OtherRoles::Ins().changed += {this, &CBattleRecordInfo::OnRole}; }

// The values must come in the order of kLabels: points, rank, kills, record. The captions are a
// pattern for text ids: "ID_ArmyBattle_WeekendHistory{0}" with "Point" becomes
// "ID_ArmyBattle_WeekendHistoryPoint", which L then looks up.
void CBattleRecordInfo::Fill(const std::string& title, const std::array<std::string, 4>& values, const char* captions) {
  static constexpr std::array<std::array<const char*, 3>, 4> kLabels{{{"IntegralValue", "IntegralLable", "Point"},
                                                                      {"RankValue", "RankLable", "Rank"},
                                                                      {"SmashValue", "SmashLable", "Kill"},
                                                                      {"SorFValue", "SorFLable", "Record"}}};
  UpdateLabel("Title", title);
  // ShowBest comes here without passing the switch in Show, and the same card may have shown "no
  // data" on another page.
  UpdateActive("DataNullLable", false);
  UpdateActive("BattleRPanel", true);
  for (std::size_t i = 0; i < values.size(); ++i) {
    UpdateLabel(kLabels[i][0], values[i]);
    UpdateLabel(kLabels[i][1], L(Format(captions, kLabels[i][2])));
  }
}

void CBattleRecordInfo::Show(std::string title, const WarRecord* record, const char* captions) {
  UpdateLabel("Title", title);
  UpdateActive("BattleRPanel", record != nullptr);
  UpdateActive("DataNullLable", record == nullptr);
  // The title is set above because this return skips Fill, and an empty card needs its heading
  // too.
  if (!record) return;
  Fill(title,
       {std::to_string(record->Score), record->Rank ? std::to_string(record->Rank) : "-", std::to_string(record->Kill),
        WonAndLost(record->WinCount, record->BattleCount)},
       captions);
  // The name of the best player may not be known yet. The line is emptied first, so that it
  // doesn't keep the name from the previous record, and OnRole fills it now or when that role's
  // data arrives.
  mBest = record->ScoreRoleID;
  UpdateLabel("FirstDesc", "");
  OnRole(mBest);
}

// The best values of all months. The week isn't counted, since it belongs to a month.
void CBattleRecordInfo::ShowBest(const std::vector<const WarRecord*>& all) {
  // max_element needs at least one record, since its result is dereferenced below.
  if (all.empty()) return Show(L("ID_ArmyBattle_History"), nullptr);
  // Takes a pointer to a member, so one search serves points, kills and wins. Each maximum is
  // found by itself, so the values on this card may come from different months.
  const auto most = [&](std::uint32_t WarRecord::* value) {
    return std::to_string(
        (*std::ranges::max_element(all, {}, [&](const WarRecord* one) { return one->*value; }))->*value);
  };
  std::uint32_t place = 0, won = 0, fought = 0;
  for (const WarRecord* one : all) {
    // A lower rank is better, but 0 means no rank and must not win. Ranks 0, 7 and 3 give 3; if
    // all are 0, place stays 0 and the card shows "-".
    if (one->Rank && (!place || one->Rank < place)) place = one->Rank;
    won += one->WinCount;
    fought += one->BattleCount;
  }
  // Without a best player OnRole leaves the card alone. Otherwise a late role update would write a
  // name over the totals set below.
  mBest.clear();
  Fill(L("ID_ArmyBattle_History"),
       {most(&WarRecord::Score), place ? std::to_string(place) : "-", most(&WarRecord::Kill),
        most(&WarRecord::WinCount)},
       "ID_ArmyBattle_MonthHighHistory{0}");
  UpdateLabel("FirstDesc", Format(L("ID_ArmyBattle_HistoryRecord"), WonAndLost(won, fought)));
}

void CBattleRecordInfo::OnRole(const std::string& role) {
  // This hears of every changed role, not just the one on the card.
  if (mBest.empty() || role != mBest) return;
  const std::string name = PersonName(*OtherRoles::Ins().Follow(mBest));
  if (!name.empty()) UpdateLabel("FirstDesc", Format(L("ID_ArmyBattle_WeekendHistoryPlayer"), name));
}

// ---- the windows with rewards and scores

void LegionWarAwardUILogic::LoadResource() {
  RankRewardUILogic::LoadResource();
  ClosesWith("CloseButton");
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &LegionWarAwardUILogic::ClickTab};
  mTabs.LoadNames(LegionWarBoards());
}
void LegionWarAwardUILogic::ShowUI(const Param& param) {
  RankRewardUILogic::ShowUI(param);
  // Each visit begins with the first board. The tab's click also sets mBoard, from which the
  // rewards are then loaded.
  mTabs.OnClickTabByIndex(0);
}
void LegionWarAwardUILogic::ClickTab(std::shared_ptr<CommonTabData> tab) {
  // The board must be set before the reload.
  mBoard = tab->CustomID;
  MyReloadData();
}

void LegionWarIntegralUILogic::LoadResource() {
  GuildWindow::LoadResource();
  need("ItGrid", mItItem);
}
void LegionWarIntegralUILogic::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().changed, &LegionWarIntegralUILogic::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &LegionWarIntegralUILogic::OnRole);
  // The scores are part of the role data, which can arrive after the member list. Each arrival may
  // change the order as well as the numbers, so the whole list is built again.
  mItItem.Clear();  // begins with the first member again
  GuildWindow::ShowUI(param);
}

void LegionWarIntegralUILogic::OnRole(const std::string&) { ReloadDatas(); }

void LegionWarIntegralUILogic::ReloadDatas() {
  // A copy, because it is extended and sorted here and the guild's own list must keep its order.
  std::vector<TMember> all = LegionDataMod::Ins().LegionMeberList;
  // The player's own entry is held apart from the member list and has to be added to be ranked
  // with the others.
  if (LegionDataMod::Ins().SelfLegionMember) all.push_back(*LegionDataMod::Ins().SelfLegionMember);
  // The month decides and the week breaks ties, highest first: (30, 9) comes before (30, 5), and
  // both before (12, 12). The sort is stable, so members with equal scores don't swap places
  // between reloads.
  std::ranges::stable_sort(all, std::ranges::greater(), [](const TMember& one) {
    const WarScores scores(one.RoleID);
    return std::pair(scores.month, scores.week);
  });
  mItItem.Show(
      std::move(all),
      [](IntegralItem& row, const TMember& member) {
        row.ReloadDatas(member.RoleID);
        const WarScores scores(member.RoleID);
        row.UpdateLabel("WeekIntegral", std::to_string(scores.week));
        row.UpdateLabel("MonthIntegral", std::to_string(scores.month));
      },
      kKeepPlace);
}

// ---- LegionWarUILogic: the screen

void LegionWarUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("TimeDescLable", mTimeDescLable);
  need("BattleRecordL", mLBrInfo);
  need("BattleRecordR", mRBrInfo);
  need("AwardScrollView", mAwards);
  mLegionWarAwardUILogic = AddSubUI<LegionWarAwardUILogic>("AwardPanel");
  mLegionWarIntegralUILogic = AddSubUI<LegionWarIntegralUILogic>("IntegralPanel");
  mFight = AddSubUI<FightBar>("Bottom");
  // The fight bar asks this screen for permission through the callback.
  mFight->Allows = [this] { return ActivityOpenLimit(); };
  // Wraps a plain function as a click handler, since these buttons have no use for the clicked
  // node.
  const auto click = [this](const char* button, std::function<void()> work) {
    need(button).click({*this, [work = std::move(work)](const Ref<engine::Node>&) { work(); }});
  };
  click("Br_L_Btn", [this] { Turn(-1); });
  click("Br_R_Btn", [this] { Turn(1); });
  click("SortButton", [] { UISubsystem::PushUIPlugin<LegionWarRankingListUILogic>(); });
  click("TaskButton", [] { UISubsystem::PushUIPlugin<LegionWarTaskUILogic>(); });
  click("IntegralButton", [this] { PushUIBase(mLegionWarIntegralUILogic); });
  click("AwardButton", [this] { PushUIBase(mLegionWarAwardUILogic); });
  click("RaiseButton",
        [] { UIHelper::ShowRuleDes({.Title = L("ID_LegionWarRaiseHelpTitle"), .Rule = L("ID_LegionWarRaiseHelp")}); });
}

void LegionWarUILogic::ShowUI(const Param& param) {
  // Without a guild there is nothing to show, and ReloadDatas would find no guild name. This comes
  // before the listeners, so none are added for a screen that closes.
  if (!LegionDataMod::Ins().Exist()) return UISubsystem::CloseUI(this);
  Listen(LegionWarManger::Ins().changed, &LegionWarUILogic::ReloadDatas);
  Listen(LegionWarManger::Ins().Tasks.changed, &LegionWarUILogic::ReloadDatas);
  Listen(LegionDataMod::Ins().changed, &LegionWarUILogic::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &LegionWarUILogic::OnRole);
  // A fresh visit begins with the current week and month. Coming back from a screen that covered
  // this one keeps the page.
  if (!IsCovered()) mPage = 0;
  // The day from which EverySecond notices a change.
  mToday = ServerCalendar::Today();
  Screen::ShowUI(param);
  mFight->Offer(LegionWarManger::kMode);
  mFight->ShowUI({});
  if (const auto* mode = GetMetaData<StdPveMode>(LegionWarManger::kMode))
    mAwards->RefreshRewardItemInfo(PveDrops(mode->Difficulty1Drop));
  DepotStageEvent::CheckLegionInfoExist();  // for the name
  Request();
}
void LegionWarUILogic::HideUI() {
  // On a real exit the open sub-panels are closed, so the next visit begins with the main screen.
  if (!IsCovered()) PopAllUI();  // otherwise they return to the rewards that they were reading
  if (mFight) mFight->HideUI();
  Screen::HideUI();
}

void LegionWarUILogic::Request() {
  DepotStageEvent::RequestLegionArmyInfo();
  DepotStageEvent::SendLegionMemberListToServer();
  // The tasks are asked for here too, since the red mark on this screen depends on them.
  DepotStageEvent::RequestLegionArmyTasks();
}

void LegionWarUILogic::OnRole(const std::string& role) {
  // Just the player's own scores are drawn from role data here. The cards listen for their best
  // players themselves.
  if (GlobalDatas::Datas().IsSelf(role)) ReloadDatas();
}

void LegionWarUILogic::EverySecond() {
  ShowTime();
  // A new week or month may have begun, and other members fight meanwhile.
  if (std::exchange(mToday, ServerCalendar::Today()) != ServerCalendar::Today())
    Request();
  else if (IsTimeToAsk())
    DepotStageEvent::RequestLegionArmyInfo();
}

void LegionWarUILogic::ShowTime() {
  const LegionWarManger& war = LegionWarManger::Ins();
  UIBase::UpdateLabel(mTimeDescLable, war.Countdown());
  // A closed war comes first: while it is closed, the waiting time of a new member doesn't matter.
  if (!war.IsOpenActivity()) return mFight->Wait(UICommon::TextOfRefusal(eTeam_Closed));
  const auto& own = LegionDataMod::Ins().SelfLegionMember;
  // The player's own member data may still be missing. They aren't treated as new then, and the
  // bar gets an empty text.
  const bool isNew = own && !war.IsLongEnough(*own);
  mFight->Wait(isNew ? Format(L("ID_War_FightIn"), GameUtil::IntervalTimer(war.MayFightFrom(*own))) : "");
}

void LegionWarUILogic::ReloadDatas() {
  // Checked again because the player may lose the guild while the screen is open, and the guild's
  // info is dereferenced below.
  if (!LegionDataMod::Ins().Exist()) return UISubsystem::CloseUI(this);
  const LegionWarManger& war = LegionWarManger::Ins();
  UpdateLabel("DescLable",
              war.mArmyBattleTimerInfo ? Format(L("ID_ArmyBattle_tip10"), war.mArmyBattleTimerInfo->lastCount) : "");
  UpdateActive("RedPoint", war.Tasks.Waits());
  UpdateLabel("LegionName", LegionDataMod::Ins().Info->Name);
  const WarScores own(GlobalDatas::Datas().Uid);
  UpdateLabel("PlayerWeekValue", Format(L("ID_ArmyBattle_MyWeekendPoint"), own.week));
  UpdateLabel("PlayerMonthValue", Format(L("ID_ArmyBattle_MyMOnthPoint"), own.month));
  ShowRecords();
  ShowTime();
}

// ---- records, two per page: this week and month, then the best of all months and the earlier months

std::size_t LegionWarUILogic::Pages() const {
  // The cards are numbered 0 for this week, 1 for this month, 2 for the best values and from 3 on
  // for the past months.
  const std::size_t past = RecordsOf(PROTO_ARMY_FRAME::EArmyBattleData_History).size();
  const bool none =
      past == 0 && !Latest(PROTO_ARMY_FRAME::EArmyBattleData_Week) && !Latest(PROTO_ARMY_FRAME::EArmyBattleData_Month);
  // Half of the cards, rounded up: with 2 past months there are 5 cards, so (3 + 2 + 1) / 2 = 3
  // pages. With no records at all, one page with two empty cards is enough.
  return none ? 1 : (3 + past + 1) / 2;
}

void LegionWarUILogic::Turn(int pages) {
  // Calculated with int, because one page back from page 0 would wrap around in std::size_t. Here
  // -1 becomes 0.
  const std::size_t next = std::size_t(std::clamp(int(mPage) + pages, 0, int(Pages()) - 1));
  // At either end the page stays the same, and neither the cards nor the animation are started
  // again.
  if (std::exchange(mPage, next) == next) return;
  ShowRecords();
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("BattleRecordPanel"), 1);
}

void LegionWarUILogic::ShowRecords() {
  const auto& past = RecordsOf(PROTO_ARMY_FRAME::EArmyBattleData_History);
  const WarRecord* month = Latest(PROTO_ARMY_FRAME::EArmyBattleData_Month);
  const auto show = [&](CBattleRecordInfo& card, std::size_t number) {
    // Must agree with the count in Pages. With 2 past months the last page holds card 4, and card
    // 5 is hidden.
    const bool exists = number < 3 + past.size();
    card.SetActive(exists);  // the last page may have only one
    if (!exists) return;
    if (number == 0)
      return card.Show(L("ID_ArmyBattle_WeekendHistory"), Latest(PROTO_ARMY_FRAME::EArmyBattleData_Week),
                       "ID_ArmyBattle_WeekendHistory{0}");
    if (number == 1) return card.Show(L("ID_ArmyBattle_MonthHistory"), month);
    if (number == 2) {
      std::vector<const WarRecord*> all;
      // Pointers into the manager's lists, used just for this call. The current month goes in with
      // the past ones, so a new record counts at once.
      for (const WarRecord& one : past) all.push_back(&one);
      if (month) all.push_back(month);
      return card.ShowBest(all);
    }
    // tm_year counts from 1900 and tm_mon from 0, so 124 and 4 are shown as 2024 and 5. The first
    // past month is card 3, hence the offset.
    const std::tm date = ServerCalendar::Date(past[number - 3].BeginTime);
    card.Show(Format(L("ID_ArmyBattle_MonthNum"), date.tm_year + 1900, date.tm_mon + 1), &past[number - 3]);
  };
  // New data may have fewer pages than the one being viewed. Pages is at least 1, so the
  // subtraction can't wrap. This has to come before the card numbers are taken from mPage.
  mPage = std::min(mPage, Pages() - 1);
  show(*mLBrInfo, 2 * mPage);
  show(*mRBrInfo, 2 * mPage + 1);
  // Players count pages from 1, mPage from 0.
  UpdateLabel("PageNumLabel", Format("{0}/{1}", mPage + 1, Pages()));
  UpdateActive("PageButtons", Pages() > 1);
  UpdateActive("Br_L_Btn", mPage > 0);
  UpdateActive("Br_R_Btn", mPage + 1 < Pages());
}

// ---- entering the battle

bool LegionWarUILogic::ActivityOpenLimit() const {
  const LegionWarManger& war = LegionWarManger::Ins();
  const auto refuse = [](const std::string& why) { UIHelper::ShowToast({.mDesc = why, .mTime = 0.75f}); };
  // The comma shows the message first and then returns false. Missing member data doesn't refuse
  // here, as in ShowTime.
  if (const auto& own = LegionDataMod::Ins().SelfLegionMember; own && !war.IsLongEnough(*own))
    return refuse(L("ID_LegionWarPeopleLimit")), false;
  // The check also hands back the reason in why, which is shown as it is.
  if (std::string why; !war.IsArmyBattleActiveTime(why)) return refuse(why), false;
  if (war.mArmyBattleTimerInfo->lastCount == 0) refuse(L("ID_ArmyBattle_notimesTip"));
  return true;
}
