#include "garage/advance/screens/AdPartEquipInfoUILogic.h"

#include "base/Format.h"
#include "battle/rules/EquipRules.h"
#include "garage/advance/AdvencePartManager.h"
#include "garage/items/ItemData.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_equip.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Quality.h"

class VehicleAdPartAttributeViewUILogic;

void AdPartEquipInfoUILogic::LoadResource() {
  ClosesWith("CloseButton", "Mask");
  need("AttriGrid", mAttrList);
  need("ActivationGrid", mActAttrlist);
  need("DecomposeGrid", mEquipDecomposeItemList);
  need("ViewBtnSprite").click(this, &AdPartEquipInfoUILogic::OnViewAttribute);
  need("DecomposeButton").click(this, &AdPartEquipInfoUILogic::OnClickDecomposeButton);
  need("StuffButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(1); }});
  need("PartButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(2); }});
}

void AdPartEquipInfoUILogic::ShowUI(const Param& param) {
  if (const auto part = param.As<AdvanceParts::Part>()) mEquipData = *part;
  Screen::ShowUI(param);
}

void AdPartEquipInfoUILogic::ReloadDatas() {
  const auto* row = GetMetaData<StdEquip>(mEquipData.AdvencePartStdID);
  if (!row) return;
  UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(row->equip_star));
  UpdateTexture("Icon", GamePathHelper::GetIconPath(Format("advance_{0}", row->Type % 10)));
  UpdateLabel("EquipName", L(row->name));
  UpdateLabel("Stars", Format(L("ID_AdPartStars"), row->equip_star, mEquipData.Rank));
  UpdateLabel("DescLabel", L(row->desc));
  mAttrList.Show(mEquipData.AdvencePartID, AttributesOf(mEquipData));
  mActAttrlist.Show(AdvanceParts::Suits(*row), [this, row](ActivationAttributeItem& cell, const AttributeSuit& suit) {
    cell.Init(suit, AdvanceParts::PlacesAt(*row, row->rank_max), AdvanceParts::IsActive(suit, mEquipData));
  });
  UpdateActive("DecomposeObj", !mEquipData.AdvencePartID.empty() && !mEquipData.AdvencePartSlotStdID);
  ResetDecomposeItem(SelectType);
}

void AdPartEquipInfoUILogic::ResetDecomposeItem(int type) {
  SelectType = type;
  UpdateEnabled(Find<engine::Button>("StuffButton"), type != 1);
  UpdateEnabled(Find<engine::Button>("PartButton"), type != 2);
  const auto* row = GetMetaData<StdEquip>(mEquipData.AdvencePartStdID);
  if (!row) return;
  const auto returns = BreakReturns(*row, int(mEquipData.Rank), 1, type);
  mEquipDecomposeItemList.Show(returns.value_or(Items()), [](PublicItemUI& cell, const ItemCount& one) {
    cell.Init(ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)));
  });
}

void AdPartEquipInfoUILogic::OnClickDecomposeButton() {
  UIHelper::PushDialog({.Desc = L("ID_FenJieQueRen"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, [this] {
                          NetSubsystem::Send(PROTO_VEHICLE::TCM_ADVENCEPART_BREAK{.AdvencePartID = mEquipData.AdvencePartID, .Select = std::uint32_t(SelectType)});
                          UISubsystem::CloseUI(this);
                        }},
                        .CancelStr = L("ID_Cancel")});
}

void AdPartEquipInfoUILogic::OnViewAttribute() { UISubsystem::PushUIPlugin<VehicleAdPartAttributeViewUILogic>(nullptr, mEquipData); }
