/*
 * Shows one advance part with its attributes, its suits and the means to break it down. ShowUI
 * copies the part, and ReloadDatas fills the page from that copy and its table row. Breaking the
 * part down sends a request and closes the page at once; an update also closes it when the
 * player's list no longer has the part.
 */
#include "garage/advance/screens/AdPartEquipInfoUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "tables/rows_equip.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

// Named only as a template argument, so a declaration is enough.
class VehicleAdPartAttributeViewUILogic;

void AdPartEquipInfoUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("AttriGrid", mAttrList);
  need("ActivationGrid", mActAttrlist);
  need("ViewBtnSprite").click(this, &AdPartEquipInfoUILogic::OnViewAttribute);
  need("DecomposeObj", mBreak);
  mBreak->OnBreak = {*this, [this](std::uint32_t plan) {
                       SoundReplace::PlayUISound("点击分解");
                       NetSubsystem::Send(PROTO_VEHICLE::TCM_ADVENCEPART_BREAK{
                           .AdvencePartID = mEquipData.AdvencePartID, .Select = plan});
                       UISubsystem::CloseUI(this);
                     }};
}

void AdPartEquipInfoUILogic::ShowUI(const Param& param) {
  // A param of another kind leaves the last part in place.
  if (const auto part = param.As<AdvanceParts::Part>()) mEquipData = *part;
  Screen::ShowUI(param);
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &AdPartEquipInfoUILogic::OnChange);
}

// The player may open a part that they have just broken down, before the answer has come.
void AdPartEquipInfoUILogic::OnChange() {
  const std::string& id = mEquipData.AdvencePartID;
  // A part without an id is not looked up, so an update doesn't close its page.
  if (!id.empty() && !AdvencePartManager::Ins().GetAdPart(id)) UISubsystem::CloseUI(this);
}

void AdPartEquipInfoUILogic::HideUI() {
  if (CurHideUIType == HideUIType::Back) SoundReplace::PlayUISound("关闭物品信息");
  Screen::HideUI();
}

void AdPartEquipInfoUILogic::ReloadDatas() {
  const auto* row = GetMetaData<StdEquip>(mEquipData.AdvencePartStdID);
  // Without a table row the widgets keep what they showed before.
  if (!row) return;
  UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(row->equip_star));
  UpdateTexture("Icon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(*row)));
  UpdateLabel("EquipName", L(row->name));
  UpdateLabel("Stars", Format(L("ID_AdPartStars"), row->equip_star, mEquipData.Rank));
  UpdateLabel("DescLabel", L(row->desc));
  mAttrList.Show(mEquipData.AdvencePartID, AttributesOf(mEquipData));
  mActAttrlist.Show(AdvanceParts::Suits(*row), [this, row](ActivationAttributeItem& cell, const AttributeSuit& suit) {
    // Places are counted at the highest rank, but activity goes by the part as it is now.
    cell.Init(suit, AdvanceParts::PlacesAt(*row, row->rank_max), AdvanceParts::IsActive(suit, mEquipData));
  });
  // Only a part that has an id and is in no slot can be broken down.
  UpdateActive("DecomposeObj", !mEquipData.AdvencePartID.empty() && !mEquipData.AdvencePartSlotStdID);
  mBreak->Show({mEquipData});
}

void AdPartEquipInfoUILogic::OnViewAttribute() {
  UISubsystem::PushUIPlugin<VehicleAdPartAttributeViewUILogic>(nullptr, mEquipData);
}
