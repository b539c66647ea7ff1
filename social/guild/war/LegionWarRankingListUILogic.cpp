/*
 * Shows the war's rankings in two panels, one for guilds and one for players, of which ClickTab
 * keeps one visible. The tab's CustomID is the board: it decides the panel and is then handed to
 * that panel's Choose. A tap on a player's row opens the shared operate box, which is closed
 * whenever the tab changes or the screen hides.
 */
#include "social/guild/war/LegionWarRankingListUILogic.h"

#include "state/social/guild/war/LegionWarManger.h"
#include "state/social/share/ShareRequests.h"
#include "tables/row_names.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/PlayerOperateBox.h"

// The order here gives the tab indices, so index 0, where a fresh visit begins, is the guilds'
// weekly board. LegionWarAwardUILogic loads the same list for its rewards.
std::vector<CommonTabUILogic::Name> LegionWarBoards() {
  return {{"ID_Rank_Label47", BoardId::GuildWarWeek},
          {"ID_Rank_Label48", BoardId::GuildWarMonth},
          {"ID_Rank_Label45", BoardId::WarWeek},
          {"ID_Rank_Label46", BoardId::WarMonth}};
}

void LegionWarRankingListUILogic::LoadResource() {
  ClosesWith("CloseButton");
  mLegionRanking = AddSubUI<RankListUILogic>("LegionRanking");
  mLegionPersonRanking = AddSubUI<LegionPersonRankingUILogic>("LegionPersonRanking");
  mLegionPersonRanking->OnTap = {this, &LegionWarRankingListUILogic::OpenPopUpBox};
  need("OperateBox", mOperateBox);
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &LegionWarRankingListUILogic::ClickTab};
  mTabs.LoadNames(LegionWarBoards());
}

void LegionWarRankingListUILogic::ShowUI(const Param& param) {
  // Read before the base call, so that it tells how the screen was left.
  const bool returns = IsCovered();  // from a player's vehicles: keep the selected ranking
  Screen::ShowUI(param);
  mTabs.OnClickTabByIndex(returns ? mTab : 0);
}
void LegionWarRankingListUILogic::HideUI() {
  mOperateBox->Close();
  for (const auto& list : {mLegionRanking, mLegionPersonRanking})
    if (list->IsVisible()) list->HideUI();
  Screen::HideUI();
}

void LegionWarRankingListUILogic::ClickTab(std::shared_ptr<CommonTabData> tab) {
  mTab = tab->TabIndex;
  const bool guilds = RankBoards::IsOfGuilds(tab->CustomID);
  const auto& shown = guilds ? mLegionRanking : mLegionPersonRanking;
  const auto& other = guilds ? mLegionPersonRanking : mLegionRanking;
  // The box belongs to a row of the list that is being left.
  mOperateBox->Close();
  if (other->IsVisible()) other->HideUI();
  // From a week to a month of the same kind the panel is already visible, so it just gets another
  // board.
  if (!shown->IsVisible()) shown->ShowUI({});
  shown->Choose(tab->CustomID);
}

void LegionWarRankingListUILogic::OpenPopUpBox(const RankRow& row) {
  mOperateBox->Open(row.Person(), "", row.GetItemObj(),
                    {{"ID_RankViewOtherVehicle", &DepotStageEvent::SendToServerRankShareVehicle}});
}
