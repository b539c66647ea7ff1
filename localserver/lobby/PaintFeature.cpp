/*
 * Stores which paints each player's vehicles wear and tells the client about them. On entering, a
 * player gets the list of available paints and what his vehicles wear; later each request to put
 * on or take off a paint is checked, stored and answered with the vehicle's new list. Both ways
 * read the paints through WornBy, so what is sent is what the table holds.
 */
#include "battle/rules/PaintRules.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Garage.h"
#include "localserver/lobby/Paints.h"
#include "localserver/lobby/TaskCounts.h"
#include "protocol/PROTO_PAINTING.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <set>

using namespace localserver;
using namespace PROTO_PAINTING;

std::vector<std::uint32_t> localserver::WornBy(const Player& player, std::uint32_t vehicle) {
  auto worn = player.db.Rows<std::uint32_t>("SELECT paint FROM paint_worn WHERE role = ? AND vehicle = ? ORDER BY kind",
                                            player.role, vehicle);
  // The rows stay in the database and are only left out here, so callers can look up each id that
  // they get.
  std::erase_if(worn, [](std::uint32_t id) { return !GetMetaData<StdPaint>(id); });  // of a former edition of the tables
  return worn;
}

namespace {

// Everybody has them all.
bool IsOwn(const StdPaint& paint) { return paint.painting_display > 0 && paint.audit_id <= 0; }

TUsingPaintingInfo ListOf(const Player& player, std::uint32_t vehicle) {
  return {.vehicle_id = vehicle, .painting_id = WornBy(player, vehicle)};
}

void Enter(const Player& player) {
  TSM_SEND_PAINTINGS all;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
    if (IsOwn(paint)) all.paint_list.push_back({.painting_id = std::uint32_t(paint.id), .status = EPS_AlreadyHave});
  // Also those that wear nothing: his game may know better days.
  std::set<std::uint32_t> vehicles;
  // The set joins two sources: a vehicle that is owned and painted is listed once, and one with
  // stored paints is listed even if Garage::All doesn't name it.
  for (const Garage::Owned& owned : Garage::All(player)) vehicles.insert(owned.vehicle);
  for (const std::uint32_t vehicle :
       player.db.Rows<std::uint32_t>("SELECT DISTINCT vehicle FROM paint_worn WHERE role = ?", player.role))
    vehicles.insert(vehicle);
  for (const std::uint32_t vehicle : vehicles) all.using_list.push_back(ListOf(player, vehicle));
  player.Send(std::move(all));
}

void Dress(Player& player, const TCM_EQUIP_PAINTINGS& wish) {
  player.Need(FunctionType::Paint);
  const std::uint32_t vehicle = wish.painting->vehicle_id;
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  // This applies to taking off as well: both need a vehicle that exists in the tables and belongs
  // to the player.
  if (!row || !Garage::Find(player, vehicle)) throw Refused(eRoom_NotYourVehicle);
  const auto& ids = wish.painting->painting_id;
  // A request changes exactly one paint; none, several or an unknown one are refused.
  const auto* paint = ids.size() == 1 ? GetMetaData<StdPaint>(ids.front()) : nullptr;
  if (!paint) throw Refused(eRoom_NotForSale);
  // Taking off asks neither IsOwn nor PaintFits, so a paint that is no longer offered can still be
  // removed. If it isn't worn, nothing is deleted and the answer shows the unchanged list.
  if (wish.op == EOP_UNINSTALL) {
    player.db.Run("DELETE FROM paint_worn WHERE role = ? AND vehicle = ? AND paint = ?", player.role, vehicle, paint->id);
  } else {
    if (!IsOwn(*paint) || !PaintFits(*paint, *row)) throw Refused(eRoom_NotForSale);
    // The key is role, vehicle and kind, so this replaces a paint of the same type and leaves
    // those of other types on the vehicle.
    player.db.Run("INSERT OR REPLACE INTO paint_worn VALUES (?, ?, ?, ?)", player.role, vehicle, paint->type, paint->id);
    player.lobby.Part<TaskCounts>().Did(player, PROTO_TASKCOND::ETaskCondType_Painting);
  }
  player.Send(TSM_UPDATE_PAINTING{.paint_list = {ListOf(player, vehicle)}, .id_list = ids});
}

}  // namespace

// What players paint their vehicles with.
void PaintFeature(Lobby& lobby) {
  lobby.Tables("paint", {"CREATE TABLE paint_worn (role INTEGER, vehicle INTEGER, kind INTEGER, paint INTEGER, "
                         "PRIMARY KEY (role, vehicle, kind)) WITHOUT ROWID"});
  lobby.OnEnter([](Player& player) { Enter(player); });
  lobby.On([](Player& player, const TCM_EQUIP_PAINTINGS& wish) { Dress(player, wish); });
}
