/*
 * Keeps the players' vehicles in the `vehicle` table, their parts in `part` and the raised
 * abilities in `vehicle_skill`, and reports changes to the player. Reading goes to the database,
 * so an Owned is a copy that later writes don't update. Bought and lent vehicles both come in
 * through AddOne and go through Remove, which also involve weapons, shops and task counts.
 * Functions that change a row write it first and then call Send, which reads it again.
 */
#include "localserver/garage/Garage.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Shops.h"
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Loans.h"
#include "localserver/match/Matchmaker.h"
#include "localserver/match/Teams.h"
#include "rules/garage/VehicleAbilities.h"
#include "rules/garage/VehicleWays.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using namespace PROTO_VEHICLE;

namespace localserver {
namespace {

// Sends the stored state, so it must follow the database update. It does nothing if the player
// doesn't have the vehicle.
void Send(const Player& player, std::uint32_t vehicle, VEHICLE_UPDATE_REASON reason) {
  const auto owned = Garage::Find(player, vehicle);
  if (!owned) return;
  TSM_VEHICLE_UPDATE update{.Reason = reason};
  update.Vehicle.Make() = Garage::RecordOf(player, *owned);
  player.Send(std::move(update));
}

// Refuses if the player has no other vehicle of their own that can fight.
void NeedAnother(const Player& player, std::uint32_t vehicle) {
  const auto all = Garage::All(player);
  // The other vehicle must be in the battle list and not lent, as a loan can end and leave the
  // player with nothing to fight with.
  if (std::ranges::none_of(all, [=](const Garage::Owned& one) {
        return one.vehicle != vehicle && one.battle && !Garage::IsLent(one.vehicle);
      }))
    throw Refused(eGarage_LastVehicle);
}

// Tables may give 0 as the first rank; ranks here start at 1.
std::uint32_t FirstRank(const StdVehicle& row) { return std::uint32_t(std::max(row.rank_begin, 1)); }

// Serves for new and changed parts alike, since a part that is already stored is replaced with the
// new rank.
void StorePart(const Player& player, const stBasePart& part) {
  player.db.Run("INSERT OR REPLACE INTO part VALUES (?, ?, ?)", player.role, part.PartStdID, part.Rank);
}

}  // namespace

stVehicle Garage::RecordOf(const Player& player, const Owned& owned) {
  constexpr std::int64_t kSoonest = kOver + 1;
  // The player gets the remaining time counted from the login, not a clock time: a login at
  // 1000000 and a due time of 1003600 give 3600. The signed type lets a due time before the login
  // become negative instead of huge.
  const std::int64_t left = std::int64_t(owned.due) - player.lobby.LoginOf(player.role);
  // A remaining time that is too small is raised to kSoonest, so that it can't be mistaken for
  // kOver or 0. Due values up to kOver are marks, not times, and are sent unchanged.
  return {.VehicleStdID = owned.vehicle,
          .IsGet = true,
          .IsBattleList = owned.battle,
          .Rank = owned.rank,
          .DueTime = owned.due > kOver ? std::uint32_t(std::max(left, kSoonest)) : owned.due,
          .UseCount = owned.uses,
          .UseEquipPaintStyle = owned.ownPaints,
          .UsePaintTheme = owned.theme};
}

std::vector<Garage::Owned> Garage::All(const Player& player) {
  std::vector<Owned> all;
  // The order by rowid is the order in which the vehicles were added, and decides which one Chosen
  // finds first.
  for (const auto& [vehicle, rank, ownPaints, theme, battle, due, uses] :
       player.db.Rows<std::uint32_t, std::uint32_t, int, int, int, std::uint32_t, std::uint32_t>(
           "SELECT vehicle, rank, own_paints, theme, battle, due, uses FROM vehicle WHERE role = ? ORDER BY rowid",
           player.role))
    all.push_back({vehicle, rank, ownPaints != 0, theme != 0, battle != 0, due, uses});
  return all;
}

std::optional<Garage::Owned> Garage::Find(const Player& player, std::uint32_t vehicle) {
  const auto all = All(player);
  const auto found = std::ranges::find(all, vehicle, &Owned::vehicle);
  return found == all.end() ? std::nullopt : std::optional(*found);
}

// ---- adding and removing vehicles

static bool AddOne(const Player& player, Garage::Owned added) {
  using namespace Garage;
  const auto* row = GetMetaData<StdVehicle>(added.vehicle);
  if (!row || WayOf(*row) == VehicleWay::None) throw std::invalid_argument("there is no such vehicle");
  if (Find(player, added.vehicle)) return false;
  // Rank 0 stands for the first rank of the vehicle. It must be replaced before the insert, the
  // parts and the weapons, which use it.
  if (!added.rank) added.rank = FirstRank(*row);
  player.db.Run("INSERT INTO vehicle (role, vehicle, rank, due, uses) VALUES (?, ?, ?, ?, ?)", player.role,
                added.vehicle, added.rank, added.due, added.uses);
  for (const stBasePart& part : FactorySetup(added.vehicle, int(added.rank)).All<stBasePart>()) {
    StorePart(player, part);
    TSM_BASEPART_ADD record;
    record.Part.Make() = part;
    player.Send(std::move(record));
  }
  Equips::Fill(player, added.vehicle, added.rank);
  TSM_VEHICLE_ADD record;
  record.Vehicle.Make() = RecordOf(player, added);
  player.Send(std::move(record));
  // Sends the abilities of all the player's vehicles, so the new row has to be in the database by
  // now.
  SendAbilities(player);
  player.lobby.Part<Shops>().Owned(player);
  Did(player,
      {PROTO_TASKCOND::ETaskCondType_AppendVehicle, PROTO_TASKCOND::ETaskCondType_GetVehicle,
       PROTO_TASKCOND::ETaskCondType_OwnVehicle, PROTO_TASKCOND::ETaskCondType_Total_Vehicle},
      1, added.vehicle);
  return true;
}

bool Garage::Add(const Player& player, std::uint32_t vehicle, std::uint32_t rank) {
  return AddOne(player, {vehicle, rank});
}

bool Garage::IsLent(std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  return row && WayOf(*row) == VehicleWay::Lent;
}

// Several lent vehicles can stand for the same one; the smallest id wins, so the answer doesn't
// depend on the table's order: 30 and 12 give 12. Returns 0 if there is none.
std::uint32_t Garage::LentFor(std::uint32_t vehicle) {
  std::uint32_t first = 0;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (WayOf(row) == VehicleWay::Lent && std::cmp_equal(row.fight_convert_id, vehicle))
      first = first ? std::min(first, std::uint32_t(row.id)) : std::uint32_t(row.id);
  return first;
}

void Garage::Lend(const Player& player, std::uint32_t vehicle, std::uint32_t seconds, std::uint32_t uses) {
  const auto now = std::uint32_t(Clock::UnixTime());
  // For a vehicle that the player doesn't have yet, this starts with rank 0, which AddOne turns
  // into the first rank.
  Owned lent = Find(player, vehicle).value_or(Owned{vehicle, 0});
  // Time is added to a running loan, but starts from now for one that has ended. With now = 1500
  // and 600 seconds, a due time of 2000 becomes 2600, and one of 1000 becomes 2100. A loan by uses
  // alone clears the kOver mark, since Chosen would still refuse the vehicle.
  if (seconds)
    lent.due = std::max(lent.due, now) + seconds;
  else if (lent.due == kOver)
    lent.due = 0;
  lent.uses += uses;
  // A new vehicle is stored with its time and uses right here. Below, the player had it already,
  // and only these two values change.
  if (AddOne(player, lent)) return;
  SetLoan(player, vehicle, lent.due, lent.uses);
  TSM_VEHICLE_ADD record;  // the game's screens read the new time from it
  record.Vehicle.Make() = RecordOf(player, lent);
  player.Send(std::move(record));
}

// Takes the final values, not amounts to add.
void Garage::SetLoan(const Player& player, std::uint32_t vehicle, std::uint32_t due, std::uint32_t uses) {
  player.db.Run("UPDATE vehicle SET due = ?, uses = ? WHERE role = ? AND vehicle = ?", due, uses, player.role, vehicle);
  Send(player, vehicle, UPDATE_DEFAULT);
}

Garage::Owned Garage::FindToImprove(const Player& player, std::uint32_t vehicle) {
  const auto owned = Find(player, vehicle);
  // Ownership is checked first, so a vehicle that the player lacks is refused as such even if it
  // is a lent kind.
  if (!owned) throw Refused(eRoom_NotYourVehicle);
  if (IsLent(vehicle)) throw Refused(eRoom_NotForSale);
  return *owned;
}

// Refuses players who wait for a battle, since they are registered with the vehicle in its current state.
Garage::Owned Garage::FindToReplace(const Player& player, std::uint32_t vehicle) {
  const Owned owned = FindToImprove(player, vehicle);
  if (player.lobby.Part<Matchmaker>().IsBusy(player)) throw Refused(eGarage_InBattle);
  return owned;
}

void Garage::AddOfRank(const Player& player, std::uint32_t rank) {
  // Compares for equality, so a player who gains several ranks at once needs a call for each.
  // Repeating a call is harmless, as Add skips vehicles that the player has.
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (ComesWithRank(row) && row.unlock_level == int(rank)) Add(player, std::uint32_t(row.id));
}

void Garage::Remove(const Player& player, std::uint32_t vehicle) {
  if (!Find(player, vehicle)) throw Refused(eRoom_NotYourVehicle);
  // A loan may end even if it is the only vehicle left, because NeedAnother doesn't count lent
  // ones.
  if (!IsLent(vehicle)) NeedAnother(player, vehicle);
  Equips::Unmount(player, vehicle);
  AdvancePartStore::Unmount(player, vehicle);
  player.db.Run("DELETE FROM vehicle WHERE role = ? AND vehicle = ?", player.role, vehicle);
  // The ids must be read before the next statement deletes them. A part's id is the vehicle's id
  // followed by one digit for the part: 12343 / 10 = 1234.
  for (const stBasePart& part : PartsOf(player, vehicle)) player.Send(TSM_BASEPART_DEL{.PartID = part.PartStdID});
  player.db.Run("DELETE FROM part WHERE role = ? AND part / 10 = ?", player.role, vehicle);
  // A table name can't be bound as a parameter, so it is put into the text; these are fixed names.
  for (const char* table : {"vehicle_skill", "paint_worn"})
    player.db.Run(Format("DELETE FROM {0} WHERE role = ? AND vehicle = ?", table), player.role, vehicle);
  player.Send(TSM_VEHICLE_DEL{.VehicleID = vehicle});
  // Comes after the deletions, so that teams, shops and tasks find the vehicle gone if they look
  // it up.
  player.lobby.Part<Teams>().LoseVehicle(player, vehicle);
  player.lobby.Part<Shops>().Owned(player);
  Did(player, {PROTO_TASKCOND::ETaskCondType_OwnVehicle, PROTO_TASKCOND::ETaskCondType_Total_Vehicle}, 1, vehicle);
}

// Takes the vehicle back to its first rank with the factory parts of that rank. Abilities, paints,
// the battle list and loan values aren't touched.
void Garage::Reset(const Player& player, std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  if (!row || !Find(player, vehicle)) throw Refused(eRoom_NotYourVehicle);
  const std::uint32_t rank = FirstRank(*row);
  Equips::Unmount(player, vehicle);  // the reset vehicle may not be able to carry the best ones
  AdvancePartStore::Unmount(player, vehicle);
  // The last digit of the id is the part's number on the vehicle: 12343 % 10 = 3. SetPart
  // overwrites the stored rank and reports it.
  for (const stBasePart& part : FactorySetup(vehicle, int(rank)).All<stBasePart>())
    SetPart(player, vehicle, int(part.PartStdID % 10), part.Rank);
  player.db.Run("UPDATE vehicle SET rank = ? WHERE role = ? AND vehicle = ?", rank, player.role, vehicle);
  // Runs after the unmounting, so the places are empty and are filled as the first rank allows.
  Equips::Fill(player, vehicle, rank);
  Send(player, vehicle, UPDATE_RESET);
}

// ---- abilities

std::vector<stRemouldSkill> Garage::AbilitiesOf(const Player& player, std::uint32_t vehicle) {
  // Only raised abilities have rows. If the vehicle has abilities 7 and 8 and only 7 is stored,
  // with level 3, the result is 7 at level 3 and 8 at level 1.
  std::map<std::uint32_t, std::uint32_t> raised;
  for (const auto& [skill, level] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT skill, level FROM vehicle_skill WHERE role = ? AND vehicle = ?", player.role, vehicle))
    raised[skill] = level;
  std::vector<stRemouldSkill> all;
  // The vehicle's own list decides what is returned, so a stored ability that isn't on it is left
  // out.
  for (const ProtoVehicleSkill& skill : VehicleAbilities::Of(vehicle)) {
    const auto own = raised.find(std::uint32_t(skill.SkillID));
    all.push_back({.VehicleStdID = vehicle,
                   .SkillID = std::uint32_t(skill.SkillID),
                   .SkillLV = own == raised.end() ? 1 : own->second});
  }
  return all;
}

// Stores the given level as it is; checking the ability and its limit is left to the caller.
void Garage::SetAbility(const Player& player, const stRemouldSkill& ability) {
  player.db.Run("INSERT OR REPLACE INTO vehicle_skill VALUES (?, ?, ?, ?)", player.role, ability.VehicleStdID,
                ability.SkillID, ability.SkillLV);
  player.Send(TSM_VEHICLE_REMOULD_UPDATE{.RemouldSkillList = {ability}});
}

void Garage::SendAbilities(const Player& player) {
  TSM_VEHICLE_REMOULD_LIST list;
  for (const Owned& owned : All(player))
    for (const stRemouldSkill& ability : AbilitiesOf(player, owned.vehicle)) list.RemouldSkillList.push_back(ability);
  player.Send(std::move(list));
}

// ---- the vehicles for battles

Garage::Owned Garage::Chosen(const Player& player, std::uint32_t vehicle) {
  // Vehicle 0 means any, which gives the earliest added one that fits. Vehicles outside the battle
  // list and loans marked kOver don't count, even when asked for by id.
  for (const Owned& one : All(player))
    if (one.battle && one.due != kOver && (vehicle == 0 || one.vehicle == vehicle)) return one;
  throw Refused(eRoom_NotYourVehicle);
}

void Garage::SetBattle(const Player& player, std::uint32_t vehicle, bool battle) {
  const auto owned = Find(player, vehicle);
  if (!owned) throw Refused(eRoom_NotYourVehicle);
  if (IsLent(vehicle)) throw Refused(eRoom_NotForSale);  // the player can find it only in the list
  // Checked before the update, so that the battle list keeps at least one vehicle of the player's
  // own.
  if (!battle) NeedAnother(player, vehicle);
  player.db.Run("UPDATE vehicle SET battle = ? WHERE role = ? AND vehicle = ?", int(battle), player.role, vehicle);
  Send(player, vehicle, UPDATE_BATTLELIST);
  // Only leaving the battle list concerns the teams; joining it takes nothing from them.
  if (!battle) player.lobby.Part<Teams>().LoseVehicle(player, vehicle);
}

// ---- upgrades

VehicleSetup Garage::SetupOf(const Player& player, const Owned& vehicle) {
  // The factory state of this rank is the base, and the lobby then fits the player's own changes
  // onto it, so the order matters.
  VehicleSetup setup = FactorySetup(vehicle.vehicle, int(vehicle.rank));
  player.lobby.Fit(player, setup);
  return setup;
}

// The rank isn't checked here. Parts keep their ranks, unlike in Reset.
void Garage::SetRank(const Player& player, std::uint32_t vehicle, std::uint32_t rank) {
  player.db.Run("UPDATE vehicle SET rank = ? WHERE role = ? AND vehicle = ?", rank, player.role, vehicle);
  // A higher rank may unlock more weapon places, and an unlocked one must hold a weapon.
  Equips::Fill(player, vehicle, rank);
  Send(player, vehicle, UPDATE_DEFAULT);
}

void Garage::SetPart(const Player& player, std::uint32_t vehicle, int part, std::uint32_t rank) {
  const auto* row = GetMetaData<StdFightparts>(VehiclePart(vehicle, part));
  // The part's number is turned into its id, and the table confirms that this vehicle has such a
  // part before anything is stored.
  if (!row) throw std::invalid_argument("there is no such part");
  TSM_BASEPART_UPDATE update;
  update.Part.Make() = {.PartStdID = std::uint32_t(row->id), .Rank = rank};
  StorePart(player, *update.Part);
  player.Send(std::move(update));
}

// Integer division by 10 drops the part's digit, so this finds the parts of one vehicle without a
// column for it.
std::vector<stBasePart> Garage::PartsOf(const Player& player, std::uint32_t vehicle) {
  std::vector<stBasePart> parts;
  for (const auto& [part, rank] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT part, rank FROM part WHERE role = ? AND part / 10 = ? ORDER BY part", player.role, vehicle))
    parts.push_back({.PartStdID = part, .Rank = rank});
  return parts;
}

}  // namespace localserver
