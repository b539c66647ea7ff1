/*
 * Reads and writes the weapons of a player, which are spread over one table for the weapon, one
 * for its skills and one for its forging. ReadEquips puts complete weapons together from the
 * three, and the finding methods differ only in the condition they give it. The writing methods
 * also send the change to the game, so callers need no message of their own. Set leaves the
 * forging alone, and SetForging writes nothing else. Slot numbers are the vehicle's number times
 * 100 plus the place, and 0 is the storage.
 */
#include "localserver/garage/Equips.h"

#include "base/Format.h"
#include "localserver/garage/Loans.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "rules/garage/EquipForging.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using namespace PROTO_VEHICLE;

namespace localserver {
namespace {

// The text in which follows "role = ?" directly, so it must start with AND or ORDER BY. It is used
// in all three queries, and values must match its question marks in number and order.
template <class... V>
std::vector<stEquip> ReadEquips(const Player& player, std::string_view which, const V&... values) {
  std::vector<stEquip> all;
  // Maps a weapon's id to its index in all. Pointers wouldn't do, since the vector moves its
  // elements as it grows.
  std::map<std::int64_t, std::size_t> places;
  for (const auto& [id, kind, rank, level, slot] :
       player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           Format("SELECT id, kind, rank, level, slot FROM equip WHERE role = ? {0}", which), player.role, values...)) {
    stEquip& equip = all.emplace_back();
    equip.EquipID = std::to_string(id);
    equip.EquipStdID = kind;
    equip.Rank = rank;
    equip.Level = level;
    equip.EquipSlotStdID = slot;
    places[id] = all.size() - 1;
  }
  // A cross join, because SQLite would read the skills of all players for `IN (SELECT … LIMIT 1)`.
  const auto of = [which](std::string_view table) {
    // Repeats the condition with its order and limit, so that skills and forging are read for
    // exactly the weapons found above. The lookups with places.at rely on this.
    return Format("(SELECT id FROM equip WHERE role = ? {0}) CROSS JOIN {1} ON equip = id ORDER BY equip, place", which,
                  table);
  };
  for (const auto& [id, place, skill, level] :
       player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           "SELECT equip, place, skill, skill_level FROM " + of("equip_skill"), player.role, values...))
    all[places.at(id)].Equipskill.push_back(
        {.EquipSkillSlot = place, .EquipSkillStdID = skill, .EquipSkillLevel = level});
  for (const auto& [id, place, times, attribute, value, colour] :
       player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t, int, int>(
           "SELECT equip, place, times, attribute, value, colour FROM " + of("equip_forge"), player.role, values...)) {
    const auto* row = GetMetaData<StdEquipcastPropertyGroup>(attribute);
    // Forging whose attribute has no row in the tables is left out of the weapon, but stays stored
    // until StoreForging rewrites it.
    if (!row) continue;
    const AttributeKind kind = KindOf(*row);
    all[places.at(id)].EquipForge.push_back(
        {.SlotIndex = place, .ForgeCount = times, .Prop = EquipForging::PropOf(kind, {kind.number, value, colour})});
  }
  return all;
}

// Replaces all skills of the weapon, so the list must be complete: a skill missing from it is
// deleted.
void StoreSkills(const Player& player, const stEquip& equip) {
  player.db.Run("DELETE FROM equip_skill WHERE equip = ?", equip.EquipID);
  for (const stEquipSkill& skill : equip.Equipskill)
    player.db.Run("INSERT INTO equip_skill VALUES (?, ?, ?, ?)", equip.EquipID, skill.EquipSkillSlot,
                  skill.EquipSkillStdID, skill.EquipSkillLevel);
}

void SendNew(const Player& player, const stEquip& equip) {
  TSM_EQUIP_ADD record;
  record.Equip.Make() = equip;
  player.Send(std::move(record));
}

// Also replaces the whole list. Each entry must have its Prop set, since it is read without a
// check.
void StoreForging(const Player& player, const stEquip& equip) {
  player.db.Run("DELETE FROM equip_forge WHERE equip = ?", equip.EquipID);
  for (const stEquipForge& place : equip.EquipForge)
    player.db.Run("INSERT INTO equip_forge VALUES (?, ?, ?, ?, ?, ?)", equip.EquipID, place.SlotIndex, place.ForgeCount,
                  place.Prop->StdID, place.Prop->Value, place.Prop->Color);
}

}  // namespace

std::vector<stEquip> Equips::All(const Player& player) { return ReadEquips(player, "ORDER BY id"); }

std::vector<stEquip> Equips::Of(const Player& player, std::uint32_t vehicle) {
  // Vehicle 23 has the slots 2300 to 2399.
  return ReadEquips(player, "AND slot BETWEEN ? AND ? ORDER BY slot", vehicle * 100, vehicle * 100 + 99);
}

// A weapon of another player isn't found, because ReadEquips asks for the role too, and is refused
// like an unknown id.
stEquip Equips::Find(const Player& player, const std::string& id) {
  const auto found = ReadEquips(player, "AND id = ?", id);
  if (found.empty()) throw Refused(eRoom_NotForSale);
  return found.front();
}

void Equips::NeedNotLent(std::uint32_t slot) {
  if (Garage::IsLent(slot / 100)) throw Refused(eRoom_NotForSale);
}

// For requests that change a weapon: those on lent vehicles are refused. Find alone is enough for
// reading.
stEquip Equips::FindToImprove(const Player& player, const std::string& id) {
  stEquip equip = Find(player, id);
  NeedNotLent(equip.EquipSlotStdID);
  return equip;
}

// Works on a copy, so only the returned weapon has the new id. The skills are stored with it, but
// forging is not.
stEquip Equips::Add(const Player& player, stEquip equip) {
  player.db.Run("INSERT INTO equip (role, kind, rank, level, slot) VALUES (?, ?, ?, ?, ?)", player.role,
                equip.EquipStdID, equip.Rank, equip.Level, equip.EquipSlotStdID);
  // Must be read before StoreSkills, whose inserts would change the last id.
  equip.EquipID = std::to_string(player.db.LastId());
  StoreSkills(player, equip);
  SendNew(player, equip);
  return equip;
}

// Takes a number from the weapons' sequence without keeping a weapon. AUTOINCREMENT doesn't give
// out a number again after its row is deleted, so no later weapon can get this id.
std::int64_t Equips::NewId(const Player& player) {
  player.db.Run("INSERT INTO equip (role, slot) VALUES (?, 0)", player.role);
  const std::int64_t id = player.db.LastId();
  player.db.Run("DELETE FROM equip WHERE id = ?", id);
  return id;
}

void Equips::Set(const Player& player, const stEquip& equip) {
  player.db.Run("UPDATE equip SET kind = ?, rank = ?, level = ?, slot = ? WHERE role = ? AND id = ?", equip.EquipStdID,
                equip.Rank, equip.Level, equip.EquipSlotStdID, player.role, equip.EquipID);
  StoreSkills(player, equip);
  PROTO_VEHICLE::TSM_EQUIP_UPDATE record;
  record.Equip.Make() = equip;
  player.Send(std::move(record));
}

void Equips::SetForging(const Player& player, const stEquip& equip) {
  // Has to be counted before StoreForging, because Find reads the stored state.
  const std::size_t before = Find(player, equip.EquipID).EquipForge.size();
  StoreForging(player, equip);
  // From three forged places to two, the weapon is deleted and added again in the game. From two
  // to three, the new list is enough.
  if (equip.EquipForge.size() < before) {  // games keep what a list of attributes lacks, so the weapon comes anew
    player.Send(TSM_EQUIP_DEL{.EquipID = equip.EquipID, .IsBreak = 1});
    return SendNew(player, equip);
  }
  player.Send(PROTO_EQUIP_FORGE::TSM_UPDATE_EQUIP_FORGE{.equip_id = equip.EquipID, .forge_list = equip.EquipForge});
}

// Skills and forging go first, by the weapon's id alone, since their tables have no role. Callers
// must therefore pass a weapon that they have read for this player.
void Equips::Remove(const Player& player, const stEquip& equip) {
  for (const char* table : {"DELETE FROM equip_skill WHERE equip = ?", "DELETE FROM equip_forge WHERE equip = ?"})
    player.db.Run(table, equip.EquipID);
  player.db.Run("DELETE FROM equip WHERE role = ? AND id = ?", player.role, equip.EquipID);
  player.Send(TSM_EQUIP_DEL{.EquipID = equip.EquipID});
}

void Equips::Fill(const Player& player, std::uint32_t vehicle, std::uint32_t rank) {
  const std::vector<stEquip> mounted = Of(player, vehicle);
  for (const stEquip& first : FactorySetup(vehicle, int(rank)).All<stEquip>()) {
    // Slots that already have a weapon are left alone, so this can run at each entry without
    // adding anything twice.
    if (std::ranges::count(mounted, first.EquipSlotStdID, &stEquip::EquipSlotStdID)) continue;
    // Picks the player's best stored weapon of the factory kind: highest rank, then level, then
    // the oldest. It is read anew for each slot, so a weapon mounted in the round before isn't
    // found again.
    auto spare =
        ReadEquips(player, "AND kind = ? AND slot = 0 ORDER BY rank DESC, level DESC, id LIMIT 1", first.EquipStdID);
    // A lent vehicle gets new weapons even if a spare exists, because Unmount deletes its weapons
    // and would take the player's own along.
    if (spare.empty() || Garage::IsLent(vehicle)) {
      Add(player, first);
    } else {
      spare.front().EquipSlotStdID = first.EquipSlotStdID;
      Set(player, spare.front());
    }
  }
}

void Equips::Unmount(const Player& player, std::uint32_t vehicle) {
  for (stEquip& equip : Of(player, vehicle)) {
    if (Garage::IsLent(vehicle)) {  // they belong to the lent vehicle
      Remove(player, equip);
      continue;
    }
    // The player keeps the weapons of an own vehicle: they go to the storage with rank, level and
    // skills.
    equip.EquipSlotStdID = 0;
    Set(player, equip);
  }
}

}  // namespace localserver
