#include "social/guild/war/LegionWarRankingListUILogic.h"

#include "social/guild/war/LegionWarManger.h"
#include "social/people/PlayerOperateBox.h"
#include "social/share/ShareRequests.h"
#include "ui/language/StringMessageLoc.h"

void LegionWarRankingListUILogic::LoadResource() {
  ClosesWith("CloseButton");
  mLegionRanking = AddSubUI<RankListUILogic>("LegionRanking");
  mLegionPersonRanking = AddSubUI<RankListUILogic>("LegionPersonRanking");
  mLegionPersonRanking->OnTap = {this, &LegionWarRankingListUILogic::OpenPopUpBox};
  need("OperateBox", mOperateBox);
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &LegionWarRankingListUILogic::ClickTab};
  constexpr std::pair<std::uint32_t, const char*> kTabs[] = {{LegionWarManger::LegionWeek, "ID_Rank_Label47"},
                                                             {LegionWarManger::LegionMonth, "ID_Rank_Label48"},
                                                             {LegionWarManger::PersonWeek, "ID_Rank_Label45"},
                                                             {LegionWarManger::PersonMonth, "ID_Rank_Label46"}};
  std::vector<CommonTabUILogic::Entry> tabs;
  for (const auto& [board, text] : kTabs)
    tabs.push_back(std::make_shared<CommonTabData>(CommonTabData{.TabIndex = int(tabs.size()), .CustomID = board, .TabName = L(text)}));
  mTabs.LoadGrid(std::move(tabs));
}

void LegionWarRankingListUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mTabs.OnClickTabByIndex(0);
}
void LegionWarRankingListUILogic::HideUI() {
  mOperateBox->Close();
  for (const auto& list : {mLegionRanking, mLegionPersonRanking})
    if (list->IsVisible()) list->HideUI();
  Screen::HideUI();
}

void LegionWarRankingListUILogic::ClickTab(std::shared_ptr<CommonTabData> tab) {
  const bool guilds = RankBoards::IsOfGuilds(tab->CustomID);
  const auto& shown = guilds ? mLegionRanking : mLegionPersonRanking;
  const auto& other = guilds ? mLegionPersonRanking : mLegionRanking;
  mOperateBox->Close();
  if (other->IsVisible()) other->HideUI();
  if (!shown->IsVisible()) shown->ShowUI({});
  shown->Choose(tab->CustomID);
}

void LegionWarRankingListUILogic::OpenPopUpBox(const RankRow& row) {
  mOperateBox->Open(row.ItemDatas().who, "", false, row.GetItemObj(), {{"ID_RankViewOtherVehicle", &DepotStageEvent::SendToServerRankShareVehicle}});
}
