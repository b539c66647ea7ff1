/*
 * Stores the players' equipment, one row of equip for each piece, and tells the client what was
 * added or changed. Reading goes through ReadEquips, which the callers narrow with conditions of
 * their own. Slot 0 means that a piece isn't mounted; otherwise the slot is the vehicle's id times
 * 100 plus a place up to 99. Fill and Unmount move pieces with Set, so that a move is both stored
 * and sent.
 */
#include "localserver/lobby/Equips.h"

#include "base/Format.h"
#include "battle/rules/VehicleSetup.h"
#include "localserver/lobby/Errors.h"

#include <algorithm>

using PROTO_VEHICLE::stEquip;

namespace localserver {
namespace {

// `which` becomes part of the SQL itself, so it must be fixed text. Anything variable belongs in
// `values`, which fill the placeholders after the role's in their order.
template <class... V> std::vector<stEquip> ReadEquips(const Player& player, std::string_view which, const V&... values) {
  std::vector<stEquip> all;
  for (const auto& [id, kind, rank, level, slot] :
       player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           Format("SELECT id, kind, rank, level, slot FROM equip WHERE role = ? {0}", which), player.role, values...)) {
    stEquip& equip = all.emplace_back();
    equip.EquipID = std::to_string(id);
    equip.EquipStdID = kind;
    equip.Rank = rank;
    equip.Level = level;
    equip.EquipSlotStdID = slot;
  }
  return all;
}

}  // namespace

std::vector<stEquip> Equips::All(const Player& player) { return ReadEquips(player, "ORDER BY id"); }

// Vehicle 12 has the slots 1200 to 1299.
std::vector<stEquip> Equips::Of(const Player& player, std::uint32_t vehicle) {
  return ReadEquips(player, "AND slot BETWEEN ? AND ? ORDER BY slot", vehicle * 100, vehicle * 100 + 99);
}

// Another player's piece is refused like a missing one, since ReadEquips also asks for the role.
stEquip Equips::Find(const Player& player, const std::string& id) {
  const auto found = ReadEquips(player, "AND id = ?", id);
  if (found.empty()) throw Refused(eRoom_NotForSale);
  return found.front();
}

// The EquipID that is passed in doesn't matter: the returned piece, and the one the client gets,
// have the new row's id.
stEquip Equips::Add(const Player& player, stEquip equip) {
  player.db.Run("INSERT INTO equip (role, kind, rank, level, slot) VALUES (?, ?, ?, ?, ?)", player.role, equip.EquipStdID, equip.Rank,
                equip.Level, equip.EquipSlotStdID);
  equip.EquipID = std::to_string(player.db.LastId());
  PROTO_VEHICLE::TSM_EQUIP_ADD record;
  record.Equip.Make() = equip;
  player.Send(std::move(record));
  return equip;
}

// The row is stored only to get a number from the database and is deleted at once. LastId must be
// read before any other insert.
std::int64_t Equips::NewId(const Player& player) {
  player.db.Run("INSERT INTO equip (role, slot) VALUES (?, 0)", player.role);
  const std::int64_t id = player.db.LastId();
  player.db.Run("DELETE FROM equip WHERE id = ?", id);
  return id;
}

void Equips::Set(const Player& player, const stEquip& equip) {
  player.db.Run("UPDATE equip SET kind = ?, rank = ?, level = ?, slot = ? WHERE role = ? AND id = ?", equip.EquipStdID, equip.Rank,
                equip.Level, equip.EquipSlotStdID, player.role, equip.EquipID);
  PROTO_VEHICLE::TSM_EQUIP_UPDATE record;
  record.Equip.Make() = equip;
  player.Send(std::move(record));
}

// Fills only the empty slots of the factory's setup: what is mounted stays, even if it is weaker.
// The best spare piece of the same kind is preferred, by rank and then by level; a new one is
// added only when there is no spare.
void Equips::Fill(const Player& player, std::uint32_t vehicle, std::uint32_t rank) {
  const std::vector<stEquip> mounted = Of(player, vehicle);
  for (const stEquip& first : Factory(vehicle, int(rank)).All<stEquip>()) {
    if (std::ranges::count(mounted, first.EquipSlotStdID, &stEquip::EquipSlotStdID)) continue;
    auto spare = ReadEquips(player, "AND kind = ? AND slot = 0 ORDER BY rank DESC, level DESC, id LIMIT 1", first.EquipStdID);
    if (spare.empty()) {
      Add(player, first);
    } else {
      spare.front().EquipSlotStdID = first.EquipSlotStdID;
      Set(player, spare.front());
    }
  }
}

void Equips::Unmount(const Player& player, std::uint32_t vehicle) {
  for (stEquip& equip : Of(player, vehicle)) {
    equip.EquipSlotStdID = 0;
    Set(player, equip);
  }
}

}  // namespace localserver
