/*
 * Adds the joining conditions to the name window; Pay reads them at the moment of payment and
 * sends them with the name.
 */
#include "social/guild/screens/LegionCreatePanelUI.h"

#include "protocol/PROTO_ARMY_FRAME.h"
#include "tables/row_names.h"

void LegionCreatePanelUI::LoadResource() {
  GuildNameWindow::LoadResource();
  need("Condition", mConditions);
}

void LegionCreatePanelUI::ShowUI(const Param& param) {
  GuildNameWindow::ShowUI(param);
  // Rank 1 and VIP 0 mean no limit, until the player chooses otherwise.
  mConditions->Show(1, 0);
}

void LegionCreatePanelUI::ReloadDatas() { ShowPrice(OtherRow::GuildFoundingPrice, "ID_Legion_Create"); }

void LegionCreatePanelUI::Pay(const std::string& name) {
  using namespace PROTO_ARMY_FRAME;
  mCost->Send(TCM_ARMY_CREATE{
      .Name = name, .JoinLevel = mConditions->Rank(), .JoinVip = mConditions->Vip(), .JoinSet = eJoinSet_Immediate});
}
