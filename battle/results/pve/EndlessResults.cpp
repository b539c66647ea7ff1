/*
 * Shows the result of an endless battle on two tabs, the awards and the table of players. The main
 * screen answers its frame's questions from one slot in BattleReportDataManager: what to show,
 * whether there is a report, and how to drop it. The award panel picks the player's own rewards
 * out of the report and hands one to each of three lists, which write their title and items
 * themselves.
 */
#include "battle/results/pve/EndlessResults.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/RewardReveal.h"
#include "battle/results/pvp/PlayersTable.h"
#include "core/util/TimeText.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// An extra reward never names its waves. The others do unless begin_round is 0: rounds 5 to 5 give
// "5", and 1 to 5 give "1–5".
std::string TitleOf(const TEndlessReward& reward) {
  if (reward.reward_type == EReward_extra) return L("ID_PVEInterminable_ExtraReward");
  const std::string kind =
      L(reward.reward_type == EReward_first ? "ID_PVEInterminableReward_0" : "ID_PVEInterminableReward_1");
  if (!reward.begin_round) return kind;
  const std::string waves = reward.begin_round == reward.end_round
                                ? std::to_string(reward.begin_round)
                                : Format("{0}–{1}", reward.begin_round, reward.end_round);
  return Format(L("ID_EndLess_Waves"), kind, waves);
}

}  // namespace

void PVEInterminableBattleResultMainUILogic::LoadResource() {
  ResultFrame::LoadResource();
  // The order counts: PanelOf takes tab 0 for the awards and any other for the players.
  for (const char* tab : {"AwardStatisticsBtn", "WarStatisticsBtn"}) AddTab(tab);
  mAwards = AddSubUI<PVEIntermainableResultAwardUILogic>("PVEEscortModeAward");
  mPlayers = AddPlayers<BattleNormalModeAwardLogic>("PVEEscortModeBattle");
}
Ref<UIBase> PVEInterminableBattleResultMainUILogic::PanelOf(std::size_t tab) const {
  return tab == 0 ? mAwards : mPlayers;
}
ReportPanel::Shown PVEInterminableBattleResultMainUILogic::Report() const {
  return BattleReportDataManager::Ins().ShownEndless();
}
bool PVEInterminableBattleResultMainUILogic::HasReport() const {
  return BattleReportDataManager::Ins().EndlessReportData.has_value();
}
// Afterwards HasReport is false, and ShowBattleResultPveIntermainaleUI no longer opens this
// screen.
void PVEInterminableBattleResultMainUILogic::Forget() { BattleReportDataManager::Ins().EndlessReportData.reset(); }

void PVEIntermainableRewardList::ReloadDatas(Reward reward) {
  UpdateLabel("ExtraTitleLabel", TitleOf(reward));
  std::vector<TItemReward> items = KnownItems({reward.items.begin(), reward.items.end()});
  // Goes by the items that KnownItems returns, not by those in the report, and must come before
  // the list is moved away.
  UpdateActive("NoRewardLabel", items.empty());
  mItems.Show(std::move(items), [](PublicRewardItem& cell, const TItemReward& item) {
    cell.RefreshRewardInfo(int(item.itemId), item.count);
  });
  // Comes last because it gives the reward away, which the title and the items above still need.
  Cell<Reward>::ReloadDatas(std::move(reward));
}

void PVEIntermainableResultAwardUILogic::LoadResource() {
  need("VehicleInfo", mVehicle, kOwnVehicle);
  need("FirstObj", mFirstObj);
  need("ChallengeObj", mChallengeObj);
  need("ExtraObj", mExtraObj);
}

void PVEIntermainableResultAwardUILogic::ReloadDatas() {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  if (!reports.EndlessReportData) return;
  const TSM_ENDLESS_FIGHT_REPORT& report = *reports.EndlessReportData;
  // The report may have no entry for the player. The vehicle is then left as it is, while the
  // times and rewards below are still filled in.
  if (const auto* own = reports.MySelfEndlessReport()) {
    PlayerFacts facts = PlayerFacts::Of(*own, 0, own->camp);
    facts.own = false;  // no highlight, since there are no other players here
    mVehicle->ReloadDatas(std::move(facts));
  }
  UpdateLabel("RecordLabel", Format(L("ID_Endless_ChallengeResultProgress"), report.endless_round));
  UpdateLabel("CompleteTimeValue", GameUtil::FormatTimerToStringClockFixed(report.use_seconds));
  const auto lists = {std::pair(EReward_first, mFirstObj), std::pair(EReward_normal, mChallengeObj),
                      std::pair(EReward_extra, mExtraObj)};
  for (const auto& [type, list] : lists) {
    // Begins with the type alone, so a list without a reward is reloaded as empty and does not
    // keep an old one. If the player has two rewards of one type, the later one is shown.
    TEndlessReward shown{.reward_type = type};
    for (const TRoleEndlessReward& role : report.role_reward)
      if (GlobalDatas::Datas().IsSelf(role.role_id))
        for (const TEndlessReward& reward : role.reward_list)
          if (reward.reward_type == type) shown = reward;
    list->ReloadDatas(std::move(shown));
  }
  // Only the challenge list gets a reason, and only after the loop has filled it.
  if (const auto* own = reports.MySelfEndlessReport())
    mChallengeObj->ShowReasonForNoReward(WhyNoItems(*own, "ID_NoRewardItem"));
}
