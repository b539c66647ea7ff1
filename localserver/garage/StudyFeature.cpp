/*
 * Keeps a level for each study node of a vehicle, raises these levels for a price and can wipe
 * them in exchange for returns. The study table is the only state: each handler reads a record
 * from it with StudyOf, checks that, writes, and tells the client. On entry the client gets all
 * studies that have begun, and a fitting puts the study into the vehicle's setup.
 */
#include "localserver/garage/Garage.h"
#include "localserver/garage/Study.h"
#include "rules/garage/VehicleStudy.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"

#include <algorithm>

using namespace localserver;
using StudyRecord = VehicleStudy::Record;

namespace {

// Collects the stored nodes and adds up their levels as the progress: nodes at levels 2 and 3 give
// 5. A vehicle without rows gives a record with no nodes.
StudyRecord StudyOf(const Player& player, std::uint32_t vehicle) {
  StudyRecord study{.vehicle_std_id = vehicle};
  for (const auto& [node, level] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT node, level FROM study WHERE role = ? AND vehicle = ? ORDER BY node", player.role, vehicle)) {
    study.node_list.push_back({.std_id = node, .level = level});
    study.cur_process += level;
  }
  return study;
}

void RaiseStudy(Player& player, const PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP& request) {
  NeedStudied(player, request.vehicle_std_id);
  const auto nodes = VehicleStudy::NodesOf(request.vehicle_std_id);
  // Searches only the nodes of this vehicle, so a node of another one is refused.
  const auto node = std::ranges::find(nodes, std::int64_t(request.std_id),
                                      [](const StdVehicleStudyNode* row) { return std::int64_t(row->ID); });
  if (node == nodes.end()) throw Refused(eRoom_NotForSale);
  const StudyRecord study = StudyOf(player, request.vehicle_std_id);
  const int level = VehicleStudy::LevelOfNode(study, request.std_id);
  if (!VehicleStudy::IsOpen(study, **node)) throw Refused(eScience_Closed);
  if (level >= VehicleStudy::MaxLevelOf(**node)) throw Refused(eGarage_Highest);
  // Priced by the level before the raise, and paid before the row is written.
  player.Pay(PriceOf(StudyNodeUpgradeCost(**node, level)));
  // The primary key is role, vehicle and node, so this replaces the node's earlier level instead
  // of adding a second row.
  player.db.Run("INSERT OR REPLACE INTO study VALUES (?, ?, ?, ?)", player.role, request.vehicle_std_id, request.std_id,
                level + 1);
  PROTO_VEHICLE_STUDY::TSM_STUDY_UPDATE message;
  // Read again after the write, so that the message has the new level and the new sum.
  message.info.Make() = StudyOf(player, request.vehicle_std_id);
  player.Send(std::move(message));
}

void ForgetStudy(Player& player, const PROTO_VEHICLE_STUDY::TCM_STUDY_RESET& request) {
  NeedStudied(player, request.vehicle_std_id);
  // Read before the rows are deleted, since the returns are worked out from it at the end.
  const StudyRecord study = StudyOf(player, request.vehicle_std_id);
  if (!VehicleStudy::HasBegun(study)) throw Refused(eRoom_NotForSale);
  player.db.Run("DELETE FROM study WHERE role = ? AND vehicle = ?", player.role, request.vehicle_std_id);
  player.Send(PROTO_VEHICLE_STUDY::TSM_STUDY_DELETE{.vehicle_std_id = request.vehicle_std_id});
  player.Give(VehicleStudy::ReturnsOfStudy(study));
}

// "@study 110061" completes the study of that vehicle.
std::string CheatStudy(Player& player, const Lobby::Words& words) {
  const std::uint32_t vehicle = Garage::Chosen(player, words.Number<std::uint32_t>(0)).vehicle;
  // For a vehicle without nodes the loop stores nothing, and the answer below says why.
  for (const StdVehicleStudyNode* node : VehicleStudy::NodesOf(vehicle))
    player.db.Run("INSERT OR REPLACE INTO study VALUES (?, ?, ?, ?)", player.role, vehicle, node->ID,
                  VehicleStudy::MaxLevelOf(*node));
  PROTO_VEHICLE_STUDY::TSM_STUDY_UPDATE message;
  message.info.Make() = StudyOf(player, vehicle);
  player.Send(std::move(message));
  return VehicleStudy::NodesOf(vehicle).empty() ? "only remoulded ones can be studied" : "finished";
}

}  // namespace

// The study of remoulded vehicles, which improves them (rules/garage/VehicleStudy.h). StudyTaskFeature.cpp gives the
// field notes for it.
void StudyFeature(Lobby& lobby) {
  // Both keys begin with role and vehicle, by which the queries select. The key of study_task
  // allows one task in each slot, whatever its day.
  lobby.Tables("study", {"CREATE TABLE study (role INTEGER, vehicle INTEGER, node INTEGER, level INTEGER NOT NULL, "
                         "PRIMARY KEY (role, vehicle, node)) WITHOUT ROWID",
                         "CREATE TABLE study_task (role INTEGER, vehicle INTEGER, slot INTEGER, task INTEGER, status "
                         "INTEGER, day INTEGER, "
                         "PRIMARY KEY (role, vehicle, slot)) WITHOUT ROWID"});
  lobby.OnEnter([](Player& player) {
    PROTO_VEHICLE_STUDY::TSM_STUDY_INFO all;
    for (const auto vehicle :
         player.db.Rows<std::uint32_t>("SELECT DISTINCT vehicle FROM study WHERE role = ?", player.role))
      all.info_list.push_back(StudyOf(player, vehicle));
    player.Send(std::move(all));
  });
  lobby.On(RaiseStudy);
  lobby.On(ForgetStudy);
  // The setup gets exactly one record, even if nothing has been studied yet.
  lobby.AddFitting(
      [](const Player& player, VehicleSetup& setup) { setup.All<StudyRecord>() = {StudyOf(player, setup.vehicle)}; });
  lobby.Cheat("study", CheatStudy);
}
