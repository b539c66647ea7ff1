/*
 * Handles the requests that open, replace, reroll and move the forged attributes of weapons. A
 * handler works on a copy of the weapon, and the change counts only once Equips::SetForging stores
 * it. Where a request has a price, it is paid after the weapon and the place were checked and
 * before attributes are drawn. Forging many times at once takes two requests: Forge offers the
 * results and leaves the weapon as it is, then KeepForged applies the one that the player chose.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/activities/OwnTaskConditions.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "tables/rows_equip.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_EQUIP_FORGE;
using namespace PROTO_ERROR;
using PROTO_VEHICLE::stEquip;
using PROTO_VEHICLE::stEquipForge;

namespace {

// Places are numbered from 1 up to the number that this weapon has. Whether the place is open is
// left to the caller, since OpenForging needs a closed one.
stEquip EquipToForge(const Player& player, const std::string& id, std::uint32_t place) {
  stEquip equip = Equips::FindToImprove(player, id);
  if (place < 1 || int(place) > EquipForging::Places(equip)) throw Refused(eRoom_EquipForge_IndexInvalid);
  return equip;
}

// The reference points into the weapon's vector, so it is valid only until a place is added or
// removed, or the list is sorted.
stEquipForge& OpenForgePlace(stEquip& equip, std::uint32_t place) {
  const auto found = std::ranges::find(equip.EquipForge, place, &stEquipForge::SlotIndex);
  if (found == equip.EquipForge.end()) throw Refused(eRoom_EquipForge_SlotLocked);
  return *found;
}

// `times` is the forge count of the place, so the odds of the colours can change as it is forged
// more often.
ColourOdds OddsAt(const stEquip& equip, std::uint32_t times) {
  return OddsOf(EquipForging::RowOf(equip)->StdEquipcastWeight, int(times));
}

// An attribute that the weapon doesn't have yet, in this colour or in a random one.
PROTO_VEHICLE::stEquipForgeProp NewAttribute(const Player& player, const stEquip& equip, std::uint32_t times,
                                             std::optional<int> colour = {}) {
  // A reference, so that the draws advance the lobby's generator. A copy would repeat the same
  // numbers on the next call.
  std::mt19937& random = player.lobby.Random;
  std::vector<int> has;
  // Includes the attribute that is about to be replaced, so ChangeForged passes its old kind as
  // one that the weapon already has.
  for (const stEquipForge& one : equip.EquipForge)
    if (const auto kind = EquipForging::KindOf(*one.Prop)) has.push_back(kind->number);
  const auto library = EquipForging::Library(equip);
  if (library.empty()) throw Refused(eRoom_NotForSale);
  const AttributeKind& kind = DrawKind(library, has, random);
  return EquipForging::PropOf(kind, Roll(kind, colour ? *colour : DrawColour(OddsAt(equip, times), random), random));
}

// The same attribute with another colour and value.
PROTO_VEHICLE::stEquipForgeProp Forged(const Player& player, const stEquip& equip, const stEquipForge& place) {
  // An attribute without a known kind can't be rolled again, and is refused like a closed place.
  const auto kind = EquipForging::KindOf(*place.Prop);
  if (!kind) throw Refused(eRoom_EquipForge_SlotLocked);
  std::mt19937& random = player.lobby.Random;
  return EquipForging::PropOf(*kind, Roll(*kind, DrawColour(OddsAt(equip, place.ForgeCount), random), random));
}

// ---- requests

void OpenForging(Player& player, const TCM_UNLOCK_SLOT& request) {
  stEquip equip = EquipToForge(player, request.equip_id, request.slot_index);
  // Checked before the payment, and keeps a place from getting two entries.
  if (EquipForging::PlaceOf(equip, request.slot_index)) throw Refused(eRoom_EquipForge_SlotUnlocked);
  player.Pay(EquipForging::PriceOfWork(equip, EquipForging::Work::Open));
  equip.EquipForge.push_back(
      {.SlotIndex = request.slot_index, .ForgeCount = 1, .Prop = NewAttribute(player, equip, 1)});
  // The new place was appended: opening place 1 when 3 is open gives 3, 1, which this turns into
  // 1, 3.
  std::ranges::sort(equip.EquipForge, {}, &stEquipForge::SlotIndex);
  Equips::SetForging(player, equip);
}

void ChangeForged(Player& player, const TCM_CHANGE_PROP& request) {
  stEquip equip = EquipToForge(player, request.equip_id, request.slot_index);
  stEquipForge& place = OpenForgePlace(equip, request.slot_index);
  player.Pay(EquipForging::PriceOfWork(
      equip, request.is_protected ? EquipForging::Work::ProtectedChange : EquipForging::Work::Change));
  // A protected change keeps the colour of the old attribute, which is read before the assignment
  // overwrites it. The forge count stays the same in both cases.
  place.Prop = NewAttribute(player, equip, place.ForgeCount,
                            request.is_protected ? std::optional(int(place.Prop->Color)) : std::nullopt);
  Equips::SetForging(player, equip);
}

void Forge(Player& player, const TCM_FORGE_LEVEL& request) {
  using EquipForging::kTenTimes;
  stEquip equip = EquipToForge(player, request.equip_id, request.slot_index);
  stEquipForge& place = OpenForgePlace(equip, request.slot_index);
  player.Pay(EquipForging::PriceOfWork(equip, EquipForging::Work::Forge, request.is_multi ? kTenTimes : 1));
  // Counts when the results are rolled, whether or not the player keeps one of them later.
  Did(player, kForged, request.is_multi ? kTenTimes : 1);
  if (!request.is_multi) {
    // Drawn with the old count, then counted: a place at 4 rolls with the odds for 4 and is stored
    // with 5.
    place.Prop = Forged(player, equip, place);
    ++place.ForgeCount;
    return Equips::SetForging(player, equip);
  }
  // `from` is a copy of the place as it is now, by which KeepForged recognises whether the place
  // has changed since.
  TSM_LEVEL_FORGE_RES_LIST rolled{.equip_id = equip.EquipID, .slot_index = place.SlotIndex, .from = place};
  // The results are alternatives, so they share the unchanged forge count: for a place at 4, each
  // is drawn with the odds for 4.
  for (std::uint32_t i = 1; i <= kTenTimes; ++i)
    rolled.prop_list.push_back({.index = i, .prop = Forged(player, equip, place)});
  player.Offer(std::move(rolled));
}

void KeepForged(Player& player, const TCM_CHOOSE_FORGE_RES& request) {
  stEquip equip = EquipToForge(player, request.equip_id, request.slot_index);
  stEquipForge& place = OpenForgePlace(equip, request.slot_index);
  const auto rolled = player.Offered<TSM_LEVEL_FORGE_RES_LIST>();
  // The offer holds only for the same weapon with the place still as it was rolled. After a change
  // or another single forge, the old results are refused.
  if (!rolled || rolled->equip_id != equip.EquipID || !EquipForging::SameForged(*rolled->from, place))
    throw Refused(eRoom_EquipForge_InvalidRes);
  const auto chosen = std::ranges::find(rolled->prop_list, request.chosen_index, &TForgeResult::index);
  if (chosen == rolled->prop_list.end()) throw Refused(eRoom_EquipForge_InvalidRes);
  place.Prop = *chosen->prop;
  // The whole series is added here, not when it was rolled, so results that aren't kept don't
  // raise the count.
  place.ForgeCount += EquipForging::kTenTimes;
  Equips::SetForging(player, equip);
  // Withdrawn so that the same offer can't be applied again.
  player.Withdraw<TSM_LEVEL_FORGE_RES_LIST>();
}

// No attribute comes twice on a weapon. Another place that already has this one gets the old attribute of the new one's
// place; if that place was closed, the other one gets a new attribute of its colour, and stays open.
void PutForged(const Player& player, stEquip& equip, const stEquipForge& one) {
  auto& all = equip.EquipForge;
  const auto place = std::ranges::find(all, one.SlotIndex, &stEquipForge::SlotIndex);
  const auto twin =
      std::ranges::find(all, one.Prop->StdID, [](const stEquipForge& other) { return other.Prop->StdID; });
  if (place != all.end()) {
    // With A on place 1 and B on place 2, putting A on place 2 moves B to place 1. If the twin is
    // the place itself, the swap changes nothing.
    if (twin != all.end()) std::swap(place->Prop, twin->Prop);
    *place = one;
    return;
  }
  // Must come before push_back, which may move the vector's elements and leave `twin` dangling.
  if (twin != all.end()) twin->Prop = NewAttribute(player, equip, twin->ForgeCount, int(twin->Prop->Color));
  all.push_back(one);
}

// Moves the attributes of a weapon in the storage to another weapon, as far as that has places for them.
void TakeOverForged(Player& player, const TCM_FORGE_INHERIT& request) {
  stEquip to = Equips::FindToImprove(player, request.target_equip_id),
          from = Equips::Find(player, request.source_equip_id);
  if (!CanTransfer(from, to)) throw Refused(eRoom_EquipForge_TargetInvalid);
  // If the target has 2 places, the attributes of places 1 and 2 move, and one on place 3 stays on
  // the source.
  const auto fits = [places = EquipForging::Places(to)](const stEquipForge& one) {
    return int(one.SlotIndex) <= places;
  };
  if (std::ranges::none_of(from.EquipForge, fits)) throw Refused(eRoom_EquipForge_TargetInvalid);
  player.Pay(EquipForging::PriceOfWork(to, EquipForging::Work::TakeOver));
  for (const stEquipForge& one : from.EquipForge)  // the other places of `to` keep theirs
    if (fits(one)) PutForged(player, to, one);
  std::ranges::sort(to.EquipForge, {}, &stEquipForge::SlotIndex);
  // The moved attributes leave the source, so they don't exist on both weapons. Both are then
  // stored.
  std::erase_if(from.EquipForge, fits);
  Equips::SetForging(player, from);
  Equips::SetForging(player, to);
  player.Send(TSM_FORGE_INHERIT_SUCCESS{});
}

// "@forge" fills all places of the first vehicle's weapons with red attributes, "@forge 2" with those of another
// colour.
std::string CheatForge(Player& player, const Lobby::Words& words) {
  // Without a number the default is kRed; numbers outside 0 to kRed are brought into that range.
  const int colour = std::clamp(words.Number(0, kRed), 0, kRed);
  int places = 0;
  for (stEquip& equip : Equips::Of(player, Garage::Chosen(player, 0).vehicle)) {
    // Emptied first, so that NewAttribute compares only with the attributes added in this run.
    equip.EquipForge.clear();
    for (int place = 1; place <= EquipForging::Places(equip); ++place, ++places) {
      equip.EquipForge.push_back(
          {.SlotIndex = std::uint32_t(place), .ForgeCount = 1, .Prop = NewAttribute(player, equip, 1, colour)});
    }
    Equips::SetForging(player, equip);
  }
  return std::to_string(places) + " places";
}

}  // namespace

// Players forge attributes onto their weapons.
void ForgeFeature(Lobby& lobby) {
  lobby.On(OpenForging);
  lobby.On(ChangeForged);
  lobby.On(Forge);
  lobby.On(KeepForged);
  lobby.On(TakeOverForged);
  lobby.Cheat("forge", CheatForge);
}
