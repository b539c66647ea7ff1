/*
 * Shows what an item on sale does before the player buys it: values for equipment, attributes for
 * advance parts, a card for crew members. ReloadDatas lets the base class refresh the question,
 * reads the item's row as equipment and as a crew member, and hands the result to the method or
 * widget for that kind. Everything works from mData, which can be null while no item is shown.
 */
#include "economy/shop/screens/BuyConfirmUILogic.h"

#include "base/Format.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/VehicleWays.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/crew/MemberBigCard.h"

#include <algorithm>

class VehicleAdPartAttributeViewUILogic;

using PROTO_VEHICLE::stEquip;

// Takes over only the ID and the rank. The attribute list and the view button both use it, so they
// describe the same part.
static AdvanceParts::Part PartOf(const stEquip& equip) {
  return {.AdvencePartStdID = equip.EquipStdID, .Rank = equip.Rank};
}

void BuyConfirmUILogic::LoadResource() {
  BuyConfirmShopMaterialsBuyUILogic::LoadResource();
  need("PropertyGrid", mEquipPropertyItemUI);
  need("Effects", mEffects);
  need("AttriGrid", mAttrList);
  need("ActivationGrid", mActAttrlist);
  need("MemberCard", mMember, false);
  need("ViewBtnSprite").click(this, &BuyConfirmUILogic::OnViewAttribute);
}

void BuyConfirmUILogic::ReloadDatas() {
  BuyConfirmShopMaterialsBuyUILogic::ReloadDatas();
  if (!mData) return;
  // EquipIn is asked before the kind of item is known. An ID without a row in StdEquip means that
  // the item isn't equipment.
  const stEquip equip = EquipIn(Row());
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  const bool part = row && AdvanceParts::IsPart(*row);
  const auto member = MemberData::CreateMemberData(&Row(), false);
  // All three bodies are switched on every reload, so that none is left over from another item.
  UpdateActive("EquipBody", row && !part);
  UpdateActive("PartBody", part);
  UpdateActive("MemberBody", member != nullptr);
  // Advance parts have a row in StdEquip too, so they must be tested before other equipment.
  if (part) {
    ReloadAdPartEquipData(equip);
  } else if (row) {
    ReloadEquipData(equip);
    WelfarePops::SaveState(WelfarePops::kSawWeapon);
  } else if (member) {
    mMember->ReloadDatas(member);
  }
}

namespace {

// The vehicles that can carry the equipment, the player's own first.
std::string FitsText(const StdEquip& equip) {
  // With six fitting vehicles of which one is owned, the text names the owned one, three others,
  // and then the ellipsis.
  constexpr std::size_t kNamed = 4;
  std::vector<const StdVehicle*> own, others;
  for (const StdEquipSlot& slot : GetMetaDataMap<StdEquipSlot>()) {
    const auto* vehicle = EquipFits(equip, slot, kAnyVehicleRank) ? GetMetaData<StdVehicle>(slot.vehicle_id) : nullptr;
    if (!vehicle || WayOf(*vehicle) == VehicleWay::None || WayOf(*vehicle) == VehicleWay::Lent) continue;
    auto& list = VehicleDatas::Ins().IsOwnVehicleById(vehicle->id) ? own : others;
    // The loop runs over slots, and a vehicle with two fitting slots would otherwise be named
    // twice.
    if (!std::ranges::count(list, vehicle)) list.push_back(vehicle);
  }
  own.insert(own.end(), others.begin(), others.end());
  std::string names;
  for (std::size_t i = 0; i < std::min(own.size(), kNamed); ++i) AppendAnd(names, L(own[i]->name));
  if (own.size() > kNamed) names += " …";
  return names.empty() ? "" : Format(L("ID_Shop_Fits"), names);
}

}  // namespace

// Shows the effects of the equipment, and what it would change on the vehicle that it fits.
void BuyConfirmUILogic::ReloadEquipData(const stEquip& equip) {
  const VehicleEquipParam place = VehicleEquipParam::OfSpare(equip);
  const auto mounted = place.Mounted();
  // Null if nothing is mounted, or if the mounted piece has no row; the label is empty then.
  const auto* old = mounted ? GetMetaData<StdEquip>(mounted->EquipStdID) : nullptr;
  UpdateLabel("InsteadLabel",
              old ? Format(L("ID_Shop_InsteadOf"), L(place.vehicle->VehicleData()->name), LParsed(old->name)) : "");
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  UpdateLabel("FitsLabel", row ? FitsText(*row) : "");
  mEffects->Show(equip, EquipEffects::Which::OfItsKind);
  // Without an old piece the equipment is compared with itself.
  mEquipPropertyItemUI.Show(place.Changes(old ? *mounted : equip, equip));
}

void BuyConfirmUILogic::ReloadAdPartEquipData(const stEquip& equip) {
  // The row exists, since ReloadDatas has found it under the same ID.
  const auto& row = *GetMetaData<StdEquip>(equip.EquipStdID);
  mAttrList.Show("", AttributesOf(PartOf(equip)));
  mActAttrlist.Show(AdvanceParts::Suits(row), [&row](ActivationAttributeItem& cell, const AttributeSuit& suit) {
    // The places are those at the highest rank, not at the rank on sale.
    cell.Init(suit, AdvanceParts::PlacesAt(row, row.rank_max), false);
  });
}

void BuyConfirmUILogic::OnViewAttribute() {
  if (mData) UISubsystem::PushUIPlugin<VehicleAdPartAttributeViewUILogic>(nullptr, PartOf(EquipIn(Row())));
}
