/*
 * Makes lists of vehicles to show and sets them up in rows before a given one. ShowParade takes
 * each row of the vehicle table, ShowPaints repeats the first vehicle with other paints and hit
 * points. Both hand their list to PlaceInRows, which works out the places and asks the arena for
 * remote vehicles; place, hit points and wreck state follow in the callback, once there is a
 * vehicle.
 */
#include "battle/stage/Parade.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "rules/garage/PaintRules.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <map>

using engine::Vec3;

namespace {

struct ParadeVehicle {
  const StdVehicle* row;
  std::vector<PROTO_ARENA_LOGIC::TPainting> paints = {};
  float health = 1;  // share of the hit points; 0: a wreck
};

struct Order {
  int columns;
  float apart = 9, ahead = 14;  // metres between vehicles; metres before the first row
};

void PlaceInRows(GameArenaManager& arena, VehicleBase& first, const std::vector<ParadeVehicle>& vehicles,
                 const Order& order) {
  constexpr int kFirstID = 20000;
  // `before` is the field `ahead` of Order, the way to the first row; the `ahead` in the loop is
  // the number of the row.
  const auto& [columns, apart, before] = order;
  const engine::Quat heading = engine::AngleAxis(first.GetAngle(), engine::kUp);
  int index = 0;
  for (const ParadeVehicle& shown : vehicles) {
    // Centres the rows on `first`: with 7 columns, side runs from -3 to 3, and index 7 begins the
    // second row.
    const float side = float(index % columns) - float(columns - 1) / 2, ahead = float(index / columns);
    // Rows are 1.3 times as far apart as columns: with the defaults the first is 14 m ahead, the
    // second 14 + 11.7 = 25.7 m.
    const Vec3 place = first.GetPosition() + heading * Vec3{side * apart, 0, before + ahead * apart * 1.3f};
    const float turned = first.GetAngle() + 155;  // shows the front and one side
    arena.CreateRemoteVehicle({.ArenaCamp = first.ArenaCamp + 1,
                               .VehicleID = kFirstID + index++,
                               .Name = shown.row->res_id,
                               .StdVehicleID = shown.row->id,
                               .PaintIDs = shown.paints,
                               .ResFinishedCallback = [shown, place, turned](Ref<VehicleBase> vehicle) {
                                 // The captures are copies, because this may run after PlaceInRows
                                 // has returned and the caller's list is gone.
                                 if (!vehicle) return;
                                 vehicle->SetMaxHp(int(shown.row->max_hp));
                                 vehicle->SetHp(int(float(shown.row->max_hp) * shown.health));
                                 vehicle->SetLogicPosition({place.x, vehicle->GetVehicleTerrainHeight(place), place.z});
                                 vehicle->SetLogicAngle(turned);
                                 vehicle->SetInitFireAngle(turned);
                                 vehicle->SynVheicleStateImmediate(0);
                                 if (shown.health <= 0) vehicle->OnDie(0, false, 0);
                               }});
  }
}

}  // namespace

void ShowParade(GameArenaManager& arena, VehicleBase& first) {
  std::vector<ParadeVehicle> all;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>()) all.push_back({.row = &row});
  PlaceInRows(arena, first, all, {.columns = 7});
}

void ShowPaints(GameArenaManager& arena, VehicleBase& first) {
  constexpr std::size_t kPaints = 8;  // the newest ones
  const StdVehicle& row = *first.Data().StdVehicle();
  std::map<std::int64_t, std::vector<std::uint32_t>> small;  // by kind: coats, flags, pictures, mascots
  std::vector<ParadeVehicle> all, large;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>()) {
    if (!PaintFits(paint, row)) continue;
    const std::vector<std::uint32_t> suit = SuitOf(paint);
    // A suit of several paints turns up once for each of them, but only its first paint adds a
    // vehicle. The code relies on SuitOf giving at least one id, since front() needs one.
    if (paint.type < Num(EPaintType::Theme) && suit.size() == 1) {
      small[paint.type].push_back(suit.front());
    } else if (suit.front() == std::uint32_t(paint.id)) {
      ParadeVehicle& shown = large.emplace_back(ParadeVehicle{.row = &row});
      for (const std::uint32_t id : suit) shown.paints.push_back({.stdID = id});
    }
  }
  for (const float health : {1.f, 0.2f, 0.f})
    for (std::size_t i = 0; i < kPaints; ++i) {
      ParadeVehicle& shown = all.emplace_back(ParadeVehicle{.row = &row, .health = health});
      for (const auto& [kind, paints] : small)
        shown.paints.push_back({.stdID = paints.rbegin()[long(i % paints.size())]});
    }
  all.insert(all.begin(), large.begin(), large.end());
  // Fills up the last row of suits with plain vehicles, so that each state of health gets a row to
  // itself: 13 suits need (8 - 5) % 8 = 3 more, 16 need none.
  all.insert(all.begin() + long(large.size()), (kPaints - large.size() % kPaints) % kPaints,
             ParadeVehicle{.row = &row});
  PlaceInRows(arena, first, all, {.columns = int(kPaints), .apart = 7, .ahead = 20});
}
