#include "social/guild/screens/LegionCreatePanelUI.h"

#include "state/social/guild/GuildRequests.h"
#include "tables/row_names.h"

void LegionCreatePanelUI::LoadResource() {
  GuildNameWindow::LoadResource();
  need("Condition", mConditions);
}

void LegionCreatePanelUI::ShowUI(const Param& param) {
  GuildNameWindow::ShowUI(param);
  mConditions->Show(1, 0);
}

void LegionCreatePanelUI::ReloadDatas() { ShowPrice(OtherRow::GuildFoundingPrice, "ID_Legion_Create"); }

void LegionCreatePanelUI::Pay(const std::string& name) {
  DepotStageEvent::SendLegionCreateToServer(name, mConditions->Rank(), mConditions->Vip(),
                                            PROTO_ARMY_FRAME::eJoinSet_Immediate);
}
