/*
 * Fills the general results screen with the ten forgings of one slot. The overrides supply the
 * slot's key, its current attribute and the price, and send the requests for rolling and keeping.
 * Rolled results arrive in EquipManager's mForged, from where ShowForged converts them for
 * display.
 */
#include "garage/equipment/forge/EquipForgeSelectUILogic.h"

#include "base/Format.h"
#include "garage/equipment/forge/ForgeAttributeItem.h"

using namespace PROTO_EQUIP_FORGE;

void EquipForgeSelectUILogic::ShowUI(const Param& param) {
  // Set before the base class is shown, because the overrides read it.
  if (const auto shown = param.As<EquipPlaceParam>()) mShown = *shown;
  AttributeResults::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveForgeResList, &EquipForgeSelectUILogic::ShowForged);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipForgeSelectUILogic::ReloadDatas);
  // Results may already be there when the screen opens, so it doesn't wait for the event alone.
  ShowForged();
}

std::string EquipForgeSelectUILogic::Owner() const { return Format("{0} {1}", mShown.equip, mShown.place); }

std::vector<AttributeData> EquipForgeSelectUILogic::Current() const {
  const auto* equip = mShown.Equip();
  const auto* place = equip ? EquipForging::PlaceOf(*equip, mShown.place) : nullptr;
  return place ? std::vector{ForgedAttribute(place)} : std::vector<AttributeData>();
}

std::optional<Items> EquipForgeSelectUILogic::Price() const {
  const auto* equip = mShown.Equip();
  if (!equip) return std::nullopt;
  // The price is for all ten forgings at once; no price becomes an empty list, while a missing
  // weapon gives no value at all.
  return EquipForging::PriceOfWork(*equip, EquipForging::Work::Forge, EquipForging::kTenTimes).value_or(Items());
}

// Text about results of another weapon or slot that are still waiting. For this very slot it is
// empty, since the screen shows those itself.
std::string EquipForgeSelectUILogic::Replaces() const {
  const EquipManager& equips = EquipManager::Ins();
  const bool same = equips.mForged.equip_id == mShown.equip && equips.mForged.slot_index == mShown.place;
  return same ? std::string() : equips.Forged();
}

void EquipForgeSelectUILogic::Roll() {
  mRolling.Send(TCM_FORGE_LEVEL{.equip_id = mShown.equip, .slot_index = mShown.place, .is_multi = true});
}
void EquipForgeSelectUILogic::Keep(std::uint32_t index) {
  mKeeping.Send(TCM_CHOOSE_FORGE_RES{.equip_id = mShown.equip, .slot_index = mShown.place, .chosen_index = index});
}

void EquipForgeSelectUILogic::ShowForged() {
  const TSM_LEVEL_FORGE_RES_LIST& rolled = EquipManager::Ins().mForged;
  // The event comes for each rolled slot, so results for another weapon or slot are ignored here.
  if (rolled.equip_id != mShown.equip || rolled.slot_index != mShown.place) return;
  if (EquipManager::Ins().Forged().empty()) {  // void, even if the slot has the same attribute as before
    Forget();
    return ReloadDatas();
  }
  std::vector<Result> results;
  for (const TForgeResult& one : rolled.prop_list) {
    // A result holds only a property, but ForgedAttribute takes a place, so a temporary one is
    // built around it.
    const EquipForging::Place place{.SlotIndex = rolled.slot_index, .Prop = *one.prop};
    results.push_back({.index = one.index, .attributes = {ForgedAttribute(&place)}});
  }
  ShowResults(std::move(results), {ForgedAttribute(&*rolled.from)});
}
