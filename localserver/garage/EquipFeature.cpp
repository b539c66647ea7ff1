/*
 * Handles the life of a weapon in the lobby: given as an item, raised in level and rank, turned
 * into its next version, and mounted on a vehicle. The requests load a weapon through Equips,
 * check it, take the payment, change the copy in memory and write it back with Equips::Set, which
 * also informs the game. A weapon's slot ties it to a vehicle, and slot 0 means the storage. On
 * entering, empty slots are filled before the list of weapons is sent.
 */
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/EquipSkillDraws.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/garage/AdvanceParts.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/StorageRoom.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;

namespace {

// Has no id yet: Equips::Add assigns one and returns the weapon with it.
stEquip NewEquip(std::uint32_t kind) {
  stEquip equip;
  equip.EquipStdID = kind;
  equip.Rank = equip.Level = 1;
  return equip;
}

// Weapons from rewards already have a skill in their first place, if that is open.
stEquip WithFirstSkill(const Player& player, stEquip equip) {
  // Draw changes only this copy, so the skill is lost unless the caller stores the result, as
  // GiveEquips does through Equips::Add. Kinds without places, or with a closed first place, stay
  // without a skill.
  const auto places = EquipSkills::PlacesOf(equip);
  if (!places.empty() && places.front().IsOpen(equip)) EquipSkillDraws::Draw(player, equip, places.front());
  return equip;
}

// Only pieces in slot 0 use up room, so mounted ones don't count. Weapons and advance parts lie in
// different tables, and each table has the full limit: 40 stored weapons leave kMostStored - 40
// for weapons and don't affect the parts.
std::int64_t RoomForEquips(const Player& player, const StdItem& item) {
  const bool part = AdvanceParts::IsPart(NeedRow<StdEquip>(item.item_to_param2));
  const auto stored = player.db.First<std::int64_t>(
      Format("SELECT COUNT(*) FROM {0} WHERE role = ? AND slot = 0", part ? "advance_part" : "equip"), player.role);
  return kMostStored - stored.value_or(0);
}

// Stores each piece separately, since each has its own id, rank and level. The first skill is
// drawn anew for each weapon, so three weapons from one item can have three different skills.
Lobby::Instead GiveEquips(Player& player, const StdItem& item, std::int64_t count) {
  const StdEquip& row = NeedRow<StdEquip>(item.item_to_param2);
  const auto kind = std::uint32_t(row.equip_id);
  for (std::int64_t i = 0; i < count; ++i)
    if (AdvanceParts::IsPart(row))
      AdvancePartStore::AddNew(player, row);
    else
      Equips::Add(player, WithFirstSkill(player, EquipIn(item)));
  // One report covers the whole gift: count pieces of this kind, for four task conditions.
  Did(player,
      {PROTO_TASKCOND::ETaskCondType_AppendEquip, PROTO_TASKCOND::ETaskCondType_GetEquip,
       PROTO_TASKCOND::ETaskCondType_OwnEquip, PROTO_TASKCOND::ETaskCondType_Total_Weapon},
      count, kind);
  return {};
}

// Mounted weapons count as well as stored ones. A kind without a StdEquip row is looked for among
// the weapons.
std::int64_t CountEquips(const Player& player, const StdItem& item) {
  const auto kind = std::uint32_t(item.item_to_param2);
  const auto* row = GetMetaData<StdEquip>(kind);
  return row && AdvanceParts::IsPart(*row)
             ? std::ranges::count(AdvancePartStore::All(player), kind, &stAdvencePart::AdvencePartStdID)
             : std::ranges::count(Equips::All(player), kind, &stEquip::EquipStdID);
}

// The begin and end messages enclose the list even if it is empty. With 400 weapons, the parts
// between them hold 150, 150 and 100.
void SendEquips(const Player& player) {
  using PROTO_CMD_TYPE::CMD_TYPE_VEHICLE;
  constexpr std::size_t kInOnePackage = 150;  // a small number, since all weapons may be forged
  player.Send(CMD_TYPE_VEHICLE, SM_EQUIP_LIST_BEGIN);
  player.SendInParts(TSM_EQUIP_LIST(), &TSM_EQUIP_LIST::Equip, Equips::All(player), kInOnePackage);
  player.Send(CMD_TYPE_VEHICLE, SM_EQUIP_LIST_END);
}

// Replaces the setup's weapons with the player's own, matched by slot. A slot without an own
// weapon keeps the one the setup already had, so the setup must contain its weapons before this
// runs.
void FitEquips(const Player& player, VehicleSetup& setup) {
  const std::vector<stEquip> mounted = Equips::Of(player, setup.vehicle);
  for (stEquip& equip : setup.All<stEquip>())
    if (const auto own = std::ranges::find(mounted, equip.EquipSlotStdID, &stEquip::EquipSlotStdID);
        own != mounted.end())
      equip = *own;
}

// ---- requests

void RaiseEquip(Player& player, stEquip equip, const std::optional<EquipStep>& step) {
  // RaiseByOne and RaiseAtOnce both end here. An empty step means that the weapon has nothing left
  // to raise.
  if (!step) throw Refused(eGarage_Highest);
  player.Pay(step->price);
  Did(player, PROTO_TASKCOND::ETaskCondType_EquipLevelUp, step->steps);
  // A step can span several ranks: from rank 2 to rank 4 it counts as two rank-ups. Must stand
  // before equip.Rank is overwritten, since it needs the old rank.
  if (step->rank > equip.Rank) Did(player, PROTO_TASKCOND::ETaskCondType_EquipRankUp, step->rank - equip.Rank);
  equip.Rank = step->rank;
  equip.Level = step->level;
  Equips::Set(player, equip);
}

// Levels and ranks have separate requests, so that a late tap can't buy the other one.
void RaiseByOne(Player& player, const std::string& id, bool rank) {
  const stEquip equip = Equips::FindToImprove(player, id);
  const auto next = NextStep(equip);
  // The next step is a rank-up if its rank differs from the present one, and that must agree with
  // the request. A weapon at rank 2 whose next step leads to rank 3 accepts only the rank request.
  // Without a next step this is skipped, and RaiseEquip refuses with eGarage_Highest.
  if (next && (next->rank != equip.Rank) != rank) throw Refused(eRoom_NotForSale);
  RaiseEquip(player, equip, next);
}

void RaiseAtOnce(Player& player, const TCM_EQUIP_LEVELUP_ONEKEY& request) {
  player.Need(FunctionType::OneKeyLevel);
  const stEquip equip = Equips::FindToImprove(player, request.EquipID);
  // Reach learns through the callback how many of each item the player has, and returns the
  // furthest step these pay for, with the price of the whole way.
  const auto reached = Reach(equip, [&player](std::uint32_t item) { return player.Count(item); });
  // If the player can't pay any step, the refusal of the next one shows what is missing.
  RaiseEquip(player, equip, reached ? reached : NextStep(equip));
}

// A mounted weapon must still fit its vehicle: versions with more stars need a higher rank.
void MakeNextVersion(Player& player, const TCM_EQUIP_REMOULD& request) {
  stEquip equip = Equips::FindToImprove(player, request.EquipID);
  const auto next = NextVersion(equip);
  const auto* row = next ? GetMetaData<StdEquip>(next->kind) : nullptr;
  // A weapon can change its version only when it is fully raised, so NextStep must have nothing
  // left to offer.
  if (!row || NextStep(equip)) throw Refused(eRoom_NotForSale);
  if (const auto* slot = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID)) {
    const auto vehicle = Garage::Find(player, std::uint32_t(slot->vehicle_id));
    // Checks the row of the new kind, not of the present one, against the vehicle's rank. It comes
    // before Pay, so a weapon that wouldn't fit costs nothing.
    if (!vehicle || !EquipFits(*row, *slot, int(vehicle->rank))) throw Refused(eGarage_VehicleFirst);
  }
  player.Pay(next->price);
  equip.EquipStdID = next->kind;
  // The new version starts again at rank 1 and level 1 but keeps its id, slot and skills. Its
  // forging stays too, because Equips::Set doesn't touch that table.
  equip.Rank = equip.Level = 1;
  Equips::Set(player, equip);
  Did(player, PROTO_TASKCOND::ETaskCondType_EquipRemould);
}

// Mounts a weapon from the storage, and sends the one that was in the slot back there.
void Mount(Player& player, const TCM_REPLACE_EQUIP& request) {
  stEquip equip = Equips::Find(player, request.EquipID);
  const auto* slot = GetMetaData<StdEquipSlot>(request.EquipSlotStdID);
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  const auto vehicle = Garage::Find(player, request.VehicleStdID);
  if (!vehicle) throw Refused(eRoom_NotYourVehicle);
  // The slot must belong to the vehicle named in the request, and the weapon must be in the
  // storage. To move a mounted weapon, the player has to replace it first.
  if (!slot || !row || std::uint32_t(slot->vehicle_id) != vehicle->vehicle || equip.EquipSlotStdID ||
      !EquipFits(*row, *slot, int(vehicle->rank)))
    throw Refused(eRoom_NotForSale);
  Equips::NeedNotLent(request.EquipSlotStdID);
  // The old weapon must leave before the new one is stored: the index equip_place permits one
  // weapon for each role and slot above 0, so the other order would fail. Slot 0 is outside this
  // index and can hold many weapons.
  for (stEquip& old : Equips::Of(player, vehicle->vehicle)) {
    if (old.EquipSlotStdID != request.EquipSlotStdID) continue;
    old.EquipSlotStdID = 0;
    Equips::Set(player, old);
  }
  equip.EquipSlotStdID = request.EquipSlotStdID;
  Equips::Set(player, equip);
}

// "@equip 23001" gives this weapon, "@equip full" upgrades the weapons of the first vehicle to the limit.
std::string CheatEquip(Player& player, const Lobby::Words& words) {
  if (words.Text(0) != "full") {
    const auto* row = GetMetaData<StdEquip>(words.Number(0));
    if (!row || AdvanceParts::IsPart(*row)) return "a weapon's number, or full";
    return Format("number {0}", Equips::Add(player, NewEquip(std::uint32_t(row->equip_id))).EquipID);
  }
  for (stEquip& equip : Equips::Of(player, Garage::Chosen(player, 0).vehicle)) {
    // Follows the same steps as a player would, but ignores their prices. The weapon is stored
    // once, after the last step, so the game gets one update for each weapon.
    while (const auto next = NextStep(equip)) {
      equip.Rank = next->rank;
      equip.Level = next->level;
    }
    Equips::Set(player, equip);
  }
  return "raised";
}

}  // namespace

// Players upgrade the weapons of their vehicles, and exchange them.
void EquipFeature(Lobby& lobby) {
  // Ids are never reused: a late request must not change another weapon.
  lobby.Tables(
      "equip",
      {"CREATE TABLE equip (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, kind INTEGER, rank INTEGER, "
       "level INTEGER, slot INTEGER)",
       "CREATE INDEX equip_role ON equip (role, slot)",
       "CREATE UNIQUE INDEX equip_place ON equip (role, slot) WHERE slot > 0",
       "CREATE TABLE equip_skill (equip INTEGER, place INTEGER, skill INTEGER, skill_level INTEGER, PRIMARY KEY "
       "(equip, place))",
       "CREATE TABLE equip_forge (equip INTEGER, place INTEGER, times INTEGER, attribute INTEGER, value INTEGER, "
       "colour INTEGER, PRIMARY KEY (equip, place))"});
  // Adds missing weapons to vehicles that are older than these tables, and to slots that a new version has opened.
  lobby.BeforeEnter([](Player& player) {
    // Runs before SendEquips, so the weapons added here are already in the list that the player
    // gets on entering.
    for (const Garage::Owned& owned : Garage::All(player)) Equips::Fill(player, owned.vehicle, owned.rank);
  });
  lobby.OnEnter(SendEquips, Lobby::Turn::Weapons);
  lobby.On([](Player& player, const TCM_EQUIP_RANKUP& request) { RaiseByOne(player, request.EquipID, true); });
  lobby.On([](Player& player, const TCM_EQUIP_LEVELUP& request) { RaiseByOne(player, request.EquipID, false); });
  lobby.On(RaiseAtOnce);
  lobby.On(MakeNextVersion);
  lobby.On(Mount);
  lobby.AddFitting(FitEquips);
  // Lets rewards and prices treat weapons and advance parts like other items, although they are
  // stored one by one and not as a count.
  lobby.Goods(PROTO_ITEMPACK::ItemType_Equip, {.give = GiveEquips, .count = CountEquips, .room = RoomForEquips});
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_Total_Weapon,
        [](const Player& player, auto&) { return std::int64_t(Equips::All(player).size()); });
  // ConditionP3 holds the weapon kind that the task asks for. The answer is the number owned now,
  // mounted ones included.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_OwnEquip, [](const Player& player, const StdTaskComplete& asked) {
    return std::int64_t(
        std::ranges::count(Equips::All(player), std::uint32_t(asked.ConditionP3), &stEquip::EquipStdID));
  });
  lobby.Cheat("equip", CheatEquip);
}
