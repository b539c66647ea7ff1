/*
 * Lists the spare parts that fit the selected slot and has the server mount the chosen one. Each
 * AdPartEquipItem keeps a copy of its part and hands it to onReplace or onView, which LoadResource
 * connects to the screen. OnReplace only sends the request; the update event then leads to
 * OnUpdated, which refills the list or closes it.
 */
#include "garage/advance/screens/VehicleAdPartReplaceUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "tables/rows_equip.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

// A declaration is enough, as the class serves only as a template argument for PushUIPlugin.
class AdPartEquipInfoUILogic;

void AdPartEquipItem::LoadUI() {
  need("AttriGrid", mAttrList);
  need("ActivationGrid", mActAttrlist);
  need("ChangeButton").click({*this, [this](const Ref<engine::Node>&) { onReplace(mAdPD); }});
  need("Head").click({*this, [this](const Ref<engine::Node>&) { onView(mAdPD); }});
}

void AdPartEquipItem::Init(const AdvanceParts::Part& part) {
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  if (!row) return;
  mAdPD = part;
  UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(row->equip_star));
  UpdateTexture("Icon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(*row)));
  UpdateLabel("EquipName", L(row->name));
  UpdateLabel("Stars", Format(L("ID_AdPartStars"), row->equip_star, part.Rank));
  std::vector<AttributeData> open = AttributesOf(part);
  // Places without a kind hold no attribute yet and would leave blank rows.
  std::erase_if(open, [](const AttributeData& one) { return !one.kind; });
  mAttrList.Show(std::move(open), &AttributeItem::Init);
  mActAttrlist.Show(AdvanceParts::Suits(*row), [&](ActivationAttributeItem& cell, const AttributeSuit& suit) {
    // The number of places is that of the highest rank, while the active state is judged by the
    // part as it is now.
    cell.Init(suit, AdvanceParts::PlacesAt(*row, row->rank_max), AdvanceParts::IsActive(suit, part));
  });
}

void VehicleAdPartReplaceUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("EquipReGrid", mReplaceEquipItemList);
  mReplaceEquipItemList.OnNew([this](AdPartEquipItem& cell) {
    cell.onReplace = {this, &VehicleAdPartReplaceUILogic::OnReplace};
    cell.onView = [](const AdvanceParts::Part& part) {
      UISubsystem::PushUIPlugin<AdPartEquipInfoUILogic>(nullptr, part);
    };
  });
}

void VehicleAdPartReplaceUILogic::ShowUI(const Param& param) {
  const auto shown = param.As<AdvancePartParam>();
  // Shown again without a parameter, the screen stays on the slot it had.
  if (shown) mShown = *shown;
  Screen::ShowUI(param);
  if (shown) UpdateScrollViewReposition("EquipReScrollView");  // it may have shown another slot's parts before
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &VehicleAdPartReplaceUILogic::OnUpdated);
}

void VehicleAdPartReplaceUILogic::ReloadDatas() {
  if (!mShown.slot) return;
  auto spare = AdvencePartManager::Ins().GetAdPartList(*mShown.slot);
  UpdateActive("EmptyLabel", spare.empty());
  mReplaceEquipItemList.Show(std::move(spare), &AdPartEquipItem::Init, kKeepPlace);
}

// Closes the list when the last spare part has been mounted.
void VehicleAdPartReplaceUILogic::OnUpdated() {
  ReloadDatas();
  // The manager is asked again because ReloadDatas has moved its own list into the grid.
  const bool empty = mShown.slot && AdvencePartManager::Ins().GetAdPartList(*mShown.slot).empty();
  // Closes only while this list is the top screen of its owner, so that a screen above it isn't
  // disturbed.
  if (empty && GetOwner()->GetSubTopUI() == Ref<UIBase>(this)) OnCloseUI({});
}

void VehicleAdPartReplaceUILogic::OnReplace(const AdvanceParts::Part& part) {
  // Vehicle and slot are named by their table rows, but the part by its own ID, since several
  // parts can share one kind.
  NetSubsystem::Send(PROTO_VEHICLE::TCM_REPLACE_ADVENCEPART{.VehicleStdID = std::uint32_t(mShown.vehicle->Id()),
                                                            .PartSlotStdID = std::uint32_t(mShown.slot->id),
                                                            .PartID = part.AdvencePartID});
}
