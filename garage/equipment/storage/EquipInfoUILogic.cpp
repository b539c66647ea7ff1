#include "garage/equipment/storage/EquipInfoUILogic.h"

#include "battle/rules/EquipRules.h"
#include "garage/items/ItemData.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

void EquipInfoUILogic::LoadResource() {
  EquipPanel::LoadResource();
  need("Mask").click({*this, [this](const Ref<engine::Node>& clicked) { OnCloseUI(clicked); }});
  need("DecomposeGrid", mEquipDecomposeItemList);
  need("DecomposeButton").click(this, &EquipInfoUILogic::OnClickDecomposeButton);
  need("StuffButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(1); }});
  need("PartButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(2); }});
}

void EquipInfoUILogic::ReloadDatas() {
  EquipPanel::ReloadDatas();
  if (const auto* row = GetMetaData<StdEquip>(mCurEquipData.EquipStdID)) UpdateLabel("DescLabel", LParsed(row->desc));
  ResetDecomposeItem(SelectType);
}

void EquipInfoUILogic::ResetDecomposeItem(int plan) {
  SelectType = plan;
  UpdateEnabled(Find<engine::Button>("StuffButton"), plan != 1);
  UpdateEnabled(Find<engine::Button>("PartButton"), plan != 2);
  const auto* row = GetMetaData<StdEquip>(mCurEquipData.EquipStdID);
  if (!row) return;
  const auto returns = BreakReturns(*row, int(mCurEquipData.Rank), int(mCurEquipData.Level), plan);
  mEquipDecomposeItemList.Show(returns.value_or(Items()), [](PublicItemUI& cell, const ItemCount& one) {
    cell.Init(ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)));
  });
}

void EquipInfoUILogic::OnClickDecomposeButton() {
  UIHelper::PushDialog({.Desc = L("ID_FenJieQueRen"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, [this] {
                          NetSubsystem::Send(PROTO_VEHICLE::TCM_EQUIP_BREAK{.EquipID = mCurEquipData.EquipID, .Select = std::uint32_t(SelectType)});
                          UISubsystem::CloseUI(this);
                        }},
                        .CancelStr = L("ID_Cancel")});
}
