/*
 * Keeps a level for each blueprint and each class skill a player has raised, and sells the next
 * level. PrintsOf and ClassSkillsOf read the two tables anew for each answer, check and vehicle
 * setup, so a stored level takes effect at once and no copy can become stale. Both raising
 * requests go the same way: check the limit, pay, store level + 1, then answer with the new level
 * and the blueprint values. The class skills depend on the blueprints, since a kind's blueprint
 * value decides whether its skills may be raised.
 */
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/garage/BluePrints.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using PROTO_BLUEPRINT::TCM_BLUEPRINT_ACTIVATE;
using PROTO_BLUEPRINT::TCM_BLUEPRINT_SKILL_INC;
using PROTO_BLUEPRINT::TSM_BLUEPRINT_RESULT;
using PROTO_BLUEPRINT::TSM_BLUEPRINT_SKILL_UPDATE;
using PROTO_BLUEPRINT::TSM_BLUEPRINT_UPDATE;

namespace {

// A blueprint that was never raised has no row and is missing here, which LevelIn reads as level
// 0. Rows whose id has no StdBluePrint entry are left out, so callers can rely on vehicleType and
// propertyID being filled from the tables.
std::vector<BluePrints::Print> PrintsOf(const Player& player) {
  std::vector<BluePrints::Print> prints;
  for (const auto& [id, level] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT id, level FROM blueprint WHERE role = ? ORDER BY id", player.role))
    if (const auto* row = GetMetaData<StdBluePrint>(id))
      prints.push_back({.stdID = id,
                        .vehicleType = std::uint32_t(row->VehicleType),
                        .level = level,
                        .propertyID = std::uint32_t(row->StdScienceid)});
  return prints;
}

// Works like PrintsOf: skills never raised are absent, and so are rows without a StdBluePrintSkill
// entry.
std::vector<BluePrints::ClassSkill> ClassSkillsOf(const Player& player) {
  std::vector<BluePrints::ClassSkill> skills;
  for (const auto& [id, level] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT id, level FROM blueprint_skill WHERE role = ? ORDER BY id", player.role))
    if (const auto* row = GetMetaData<StdBluePrintSkill>(id))
      skills.push_back({.stdID = id, .skillID = std::uint32_t(row->SkillID), .skillLevel = level});
  return skills;
}

// Each answer contains the value of the blueprints of all kinds.
template <class Record> Record WithValues(const Player& player, Record record) {
  // Reads the blueprints again instead of taking a list from the caller, so callers must store a
  // new level before they call this.
  const auto prints = PrintsOf(player);
  // The first argument is a vehicle kind, as in the VehicleType that RaiseClassSkill passes. The
  // fourth kind is number 8, not 4.
  record.valueRazi = BluePrints::BluePrintValue(1, prints);
  record.valueHelicopter = BluePrints::BluePrintValue(2, prints);
  record.valueVavova = BluePrints::BluePrintValue(3, prints);
  record.valueRocket = BluePrints::BluePrintValue(8, prints);
  return record;
}

// Sends both complete lists, on entering, on request and after the cheat. Single raises send only
// the changed entry.
void SendBluePrints(const Player& player) {
  player.Send(
      WithValues(player, TSM_BLUEPRINT_RESULT{.bluePrintList = PrintsOf(player), .skillList = ClassSkillsOf(player)}));
}

// The member pointer selects which field holds the level, because Print and ClassSkill name it
// differently. An id that isn't in the list gives 0, so the first purchase is priced from level 0
// and stores 1.
template <class T> std::uint32_t LevelIn(const std::vector<T>& all, std::uint32_t id, std::uint32_t T::* level) {
  const auto found = std::ranges::find(all, id, &T::stdID);
  return found == all.end() ? 0 : (*found).*level;
}

void RaiseBluePrint(Player& player, const TCM_BLUEPRINT_ACTIVATE& request) {
  player.Need(FunctionType::BluePrint);
  const StdBluePrint& row = NeedRow<StdBluePrint>(request.bluePrintID);
  const std::uint32_t level = LevelIn(PrintsOf(player), request.bluePrintID, &BluePrints::Print::level);
  // With a highest level of 10, a blueprint at 9 is priced for level 9 and becomes 10, and the
  // next request is refused here. This must come before Pay, or the player would be charged for
  // nothing.
  if (int(level) >= BluePrints::BluePrintMaxLevel(row)) throw Refused(eGarage_Highest);
  player.Pay(BluePrints::UpgradePrice(row, int(level)));
  // The primary key is (role, id), so the first raise inserts a row and later ones replace it.
  player.db.Run("INSERT OR REPLACE INTO blueprint VALUES (?, ?, ?)", player.role, request.bluePrintID, level + 1);
  TSM_BLUEPRINT_UPDATE message;
  const auto prints = PrintsOf(player);
  // The search can't come back empty: the row was stored just above, and its StdBluePrint entry
  // was needed to get this far.
  message.bluePrint.Make() = *std::ranges::find(prints, request.bluePrintID, &BluePrints::Print::stdID);
  player.Send(WithValues(player, std::move(message)));
}

void RaiseClassSkill(Player& player, const TCM_BLUEPRINT_SKILL_INC& request) {
  player.Need(FunctionType::BluePrint);
  const StdBluePrintSkill& row = NeedRow<StdBluePrintSkill>(request.stdBluePrintSkillID);
  // The value of the blueprints of the skill's own vehicle kind must reach ConsumeValue; an equal
  // value is enough. It is only compared here, and raising the skill doesn't lower it. cmp_less
  // compares the numbers correctly even if one type is signed and the other isn't.
  if (std::cmp_less(BluePrints::BluePrintValue(int(row.VehicleType), PrintsOf(player)), row.ConsumeValue))
    throw Refused(eScience_Closed);
  const std::uint32_t level =
      LevelIn(ClassSkillsOf(player), request.stdBluePrintSkillID, &BluePrints::ClassSkill::skillLevel);
  if (int(level) >= BluePrints::SkillMaxLevel(row)) throw Refused(eGarage_Highest);
  // Charged for the step from the present level, before the row is written, so that a refused
  // payment leaves the level as it was.
  player.Pay(BluePrints::SkillPrice(row, int(level)));
  player.db.Run("INSERT OR REPLACE INTO blueprint_skill VALUES (?, ?, ?)", player.role, request.stdBluePrintSkillID,
                level + 1);
  TSM_BLUEPRINT_SKILL_UPDATE message;
  // Filled from the values at hand, without reading the table again, so it must agree with the
  // level + 1 stored above.
  message.skill.Make() = {
      .stdID = request.stdBluePrintSkillID, .skillID = std::uint32_t(row.SkillID), .skillLevel = level + 1};
  player.Send(WithValues(player, std::move(message)));
}

// "@blueprint" completes all blueprints and their skills.
std::string CheatBluePrint(Player& player, const Lobby::Words&) {
  // Writes the highest levels directly, without payment and without the blueprint value that
  // RaiseClassSkill asks for.
  for (const StdBluePrint& row : GetMetaDataMap<StdBluePrint>())
    player.db.Run("INSERT OR REPLACE INTO blueprint VALUES (?, ?, ?)", player.role, row.ID,
                  BluePrints::BluePrintMaxLevel(row));
  for (const StdBluePrintSkill& row : GetMetaDataMap<StdBluePrintSkill>())
    player.db.Run("INSERT OR REPLACE INTO blueprint_skill VALUES (?, ?, ?)", player.role, row.ID,
                  BluePrints::SkillMaxLevel(row));
  SendBluePrints(player);
  return "finished";
}

}  // namespace

// Blueprints, which improve all vehicles of a kind (rules/garage/BluePrints.h). Battles give the points for them.
void BluePrintFeature(Lobby& lobby) {
  lobby.Tables("blueprint", {"CREATE TABLE blueprint (role INTEGER, id INTEGER, level INTEGER NOT NULL, PRIMARY KEY "
                             "(role, id)) WITHOUT ROWID",
                             "CREATE TABLE blueprint_skill (role INTEGER, id INTEGER, level INTEGER NOT NULL, PRIMARY "
                             "KEY (role, id)) WITHOUT ROWID"});
  lobby.OnEnter(SendBluePrints);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_BLUEPRINT, PROTO_BLUEPRINT::CM_BLUEPRINT_REQUEST,
           [](Player& player) { SendBluePrints(player); });
  lobby.On(RaiseBluePrint);
  lobby.On(RaiseClassSkill);
  // Gives the vehicle setup the player's current levels. Both lists are assigned, not appended, so
  // whatever the setup held of these two types is replaced.
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    setup.All<BluePrints::Print>() = PrintsOf(player);
    setup.All<BluePrints::ClassSkill>() = ClassSkillsOf(player);
  });
  lobby.Cheat("blueprint", CheatBluePrint);
}
