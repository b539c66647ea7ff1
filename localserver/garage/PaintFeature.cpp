/*
 * Stores which paints players own, which ones their vehicles wear and which other paint each looks
 * like, and tells the game about every change. Ownership is always read through OwnedUntil, whose
 * result separates permanent, leased and missing paints. OwnPaint and RemovePaint are the common
 * paths for gaining and losing a paint, whether by purchase, reward, breaking up or expiry. A
 * leased paint remembers the permanent one that it covers, so that the vehicle can wear that again
 * later. Expiry is handled by a schedule and before a player enters; players who can't be reached
 * then are told when they enter.
 */
#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Shops.h"
#include "localserver/garage/Garage.h"
#include "localserver/garage/Paints.h"
#include "protocol/PROTO_PAINTING.h"
#include "rules/economy/ItemSums.h"
#include "rules/garage/PaintRules.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
using namespace PROTO_PAINTING;

std::vector<std::uint32_t> localserver::WornBy(const Player& player, std::uint32_t vehicle) {
  auto worn = player.db.Rows<std::uint32_t>("SELECT paint FROM paint_worn WHERE role = ? AND vehicle = ? ORDER BY kind",
                                            player.role, vehicle);
  // Only the result is filtered: the row stays in the database, and the paint appears again if the
  // tables get it back.
  std::erase_if(worn, [](std::uint32_t id) { return !GetMetaData<StdPaint>(id); });  // removed from the tables
  return worn;
}

// Follows one step only: the look of a look isn't resolved. Without an entry, or if its target has
// left the tables, a paint looks like itself.
static std::uint32_t LookOf(const Player& player, std::uint32_t paint) {
  const auto look =
      player.db.First<std::uint32_t>("SELECT look FROM paint_look WHERE role = ? AND paint = ?", player.role, paint);
  return look && GetMetaData<StdPaint>(*look) ? *look : paint;
}
std::vector<std::uint32_t> localserver::LooksOf(const Player& player, std::uint32_t vehicle) {
  auto worn = WornBy(player, vehicle);
  for (std::uint32_t& paint : worn) paint = LookOf(player, paint);
  return worn;
}

namespace {

// A paint that isn't shown can still be owned, and SendPaints lists it then. But it can't be
// bought and doesn't count as free.
bool IsShown(const StdPaint& paint) { return paint.painting_display > 0 && paint.audit_id <= 0; }

// Until when the player has the paint, in Unix time; 0: permanently. Nothing if they don't have it.
std::optional<std::int64_t> OwnedUntil(const Player& player, const StdPaint& paint) {
  // Free paints have no row of their own, so they are answered before the query. Callers must tell
  // three results apart: `== 0` means permanent, `!= 0` is true for a lease and also for no paint
  // at all, and `!OwnedUntil(…)` is true only for none.
  if (IsShown(paint) && IsFree(paint)) return 0;
  return player.db.First<std::int64_t>(
      "SELECT until FROM paint WHERE role = ? AND paint = ? AND (until = 0 OR until > ?)", player.role, paint.id,
      Clock::UnixTime());
}

bool WasBroken(const Player& player, const StdPaint& paint) {
  return player.db.First<int>("SELECT 1 FROM paint_broken WHERE role = ? AND paint = ?", player.role, paint.id)
      .has_value();
}

TPaintingInfo RecordOf(const Player& player, const StdPaint& paint) {
  const auto until = OwnedUntil(player, paint);
  // An exp_time of 0 stands for a permanent paint and for a missing one alike; the status
  // separates them. Ownership goes first, because a broken paint that the player got again is
  // still in paint_broken.
  return {.painting_id = std::uint32_t(paint.id),
          .exp_time = std::uint32_t(until.value_or(0)),
          .status = until                      ? EPS_AlreadyHave
                    : WasBroken(player, paint) ? EPS_Breaked
                                               : EPS_NotHave,
          .buyMode_list = BuyModesOf(paint),
          .show_id = LookOf(player, std::uint32_t(paint.id))};
}

TUsingPaintingInfo ListOf(const Player& player, std::uint32_t vehicle) {
  // Lists the real paints, not their looks, which the game learns from `show_id`.
  return {.vehicle_id = vehicle, .painting_id = WornBy(player, vehicle)};
}

void SendPaints(const Player& player) {
  TSM_SEND_PAINTINGS all;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
    if (IsShown(paint) || OwnedUntil(player, paint)) all.paint_list.push_back(RecordOf(player, paint));
  // Includes vehicles without paint, since the game may still have an old list of them.
  std::set<std::uint32_t> vehicles;
  // A set, since a painted vehicle in the garage comes from both sources but may be listed only
  // once.
  for (const Garage::Owned& owned : Garage::All(player)) vehicles.insert(owned.vehicle);
  for (const std::uint32_t vehicle :
       player.db.Rows<std::uint32_t>("SELECT DISTINCT vehicle FROM paint_worn WHERE role = ?", player.role))
    vehicles.insert(vehicle);
  for (const std::uint32_t vehicle : vehicles) all.using_list.push_back(ListOf(player, vehicle));
  player.Send(std::move(all));
}

// The permanent paint that the vehicle wears again when this one expires; 0: none.
std::uint32_t CoveredBy(const Player& player, const StdPaint& paint, std::uint32_t vehicle) {
  // Only a lease covers something. If permanent paint 10 is worn, lease 20 stores 10; lease 30 put
  // over 20 also stores 10, because 20 isn't permanent and passes on what it covers itself.
  // Putting 20 on twice keeps the 10 for the same reason.
  const auto worn = player.db.First<std::uint32_t, std::uint32_t>(
      "SELECT paint, before FROM paint_worn WHERE role = ? AND vehicle = ? AND kind = ?", player.role, vehicle,
      paint.type);
  if (!worn || OwnedUntil(player, paint) == 0) return 0;
  const auto& [current, before] = *worn;
  const auto* row = GetMetaData<StdPaint>(current);
  return row && OwnedUntil(player, *row) == 0 ? current : before;
}

void ApplyPaint(Player& player, const TCM_EQUIP_PAINTINGS& request) {
  player.Need(FunctionType::Paint);
  const std::uint32_t vehicle = request.painting->vehicle_id;
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  if (!row || !Garage::Find(player, vehicle)) throw Refused(eRoom_NotYourVehicle);
  const auto& ids = request.painting->painting_id;
  const auto* paint = ids.size() == 1 ? GetMetaData<StdPaint>(ids.front()) : nullptr;
  if (!paint) throw Refused(eRoom_NotForSale);
  if (request.op == EOP_UNINSTALL) {
    // Deletes the row with its `before`, so a covered paint doesn't come back as it does after an
    // expiry. Nothing happens if the vehicle doesn't wear this paint.
    player.db.Run("DELETE FROM paint_worn WHERE role = ? AND vehicle = ? AND paint = ?", player.role, vehicle,
                  paint->id);
  } else {
    if (!OwnedUntil(player, *paint) || !PaintFits(*paint, *row)) throw Refused(eRoom_NotForSale);
    // The key is role, vehicle and kind, so this replaces the worn paint of the same kind and
    // leaves other kinds alone. CoveredBy reads the old row before the statement overwrites it.
    player.db.Run("INSERT OR REPLACE INTO paint_worn VALUES (?, ?, ?, ?, ?)", player.role, vehicle, paint->type,
                  paint->id, CoveredBy(player, *paint, vehicle));
    Did(player, PROTO_TASKCOND::ETaskCondType_Painting, 1, std::uint32_t(paint->id));
  }
  player.Send(TSM_UPDATE_PAINTING{.paint_list = {ListOf(player, vehicle)}, .id_list = ids});
}

// Gives the paint for some more hours; 0: permanently.
void OwnPaint(const Player& player, const StdPaint& paint, std::int64_t hours) {
  // A running lease is extended from its end: with 5 hours left, 24 more make 29 from now. Must
  // not be called with hours for a permanent paint, whose 0 would lose against the current time
  // and turn it into a lease; the callers check this.
  const std::int64_t from = std::max(OwnedUntil(player, paint).value_or(0), Clock::UnixTime());
  player.db.Run("INSERT OR REPLACE INTO paint VALUES (?, ?, ?)", player.role, paint.id,
                hours ? from + hours * Clock::kHour : 0);
  TSM_ADD_PAINTING added;
  added.paint.Make() = RecordOf(player, paint);
  player.Send(std::move(added));
  player.lobby.Part<Shops>().Owned(player);
}

void BuyPaint(Player& player, const TCM_BUY_PAINTINGS& request) {
  player.Need(FunctionType::Paint);
  const auto* paint = GetMetaData<StdPaint>(request.id);
  // A leased paint passes, so that the player can extend it or make it permanent.
  if (!paint || !IsShown(*paint) || OwnedUntil(player, *paint) == 0) throw Refused(eRoom_NotForSale);
  const auto modes = BuyModesOf(*paint);
  // The mode is an index into the same list that RecordOf sends as buyMode_list. Its valid_time is
  // in hours, with 0 for a permanent purchase.
  if (request.mode >= modes.size()) throw Refused(eRoom_NotForSale);
  player.Pay(PaintPrice(modes[request.mode]));
  OwnPaint(player, *paint, modes[request.mode].valid_time);
}

// Removes the paint from the player and from their vehicles, which wear what it covered again. The record lists these
// vehicles.
TSM_UPDATE_PAINTING RemovePaint(const Player& player, std::uint32_t id) {
  TSM_UPDATE_PAINTING update{.id_list = {id}};
  // Must be read first, since the updates below take the paint's id out of these rows.
  const auto vehicles =
      player.db.Rows<std::uint32_t>("SELECT vehicle FROM paint_worn WHERE role = ? AND paint = ?", player.role, id);
  // When 20 is removed, a vehicle with 30 over 20 must forget the 20, or it would wear a missing
  // paint once 30 expires. One with 20 over 10 wears 10 again. One with 20 over nothing gets paint
  // 0, and the DELETE then drops that row.
  player.db.Run("UPDATE paint_worn SET before = 0 WHERE role = ? AND before = ?", player.role, id);
  player.db.Run("UPDATE paint_worn SET paint = before, before = 0 WHERE role = ? AND paint = ?", player.role, id);
  player.db.Run("DELETE FROM paint_worn WHERE role = ? AND paint = 0", player.role);
  // Deletes the look of this paint only. Other paints that look like it keep that look, which a
  // broken paint may still provide.
  for (const char* table : {"paint", "paint_look"})
    player.db.Run(Format("DELETE FROM {0} WHERE role = ? AND paint = ?", table), player.role, id);
  for (const std::uint32_t vehicle : vehicles) update.paint_list.push_back(ListOf(player, vehicle));
  player.lobby.Part<Shops>().Owned(player);
  return update;
}

// Only permanent paints, since breaking up those that are lent for silver would give tins for silver.
void BreakPaints(Player& player, const TCM_BREAK_PAINTINGS& request) {
  player.Need(FunctionType::Paint);
  // A set, so that an id which the request repeats is broken up and paid for once.
  const std::set<std::uint32_t> ids(request.id_list.begin(), request.id_list.end());
  Items returns;
  for (const std::uint32_t id : ids) {
    const auto* paint = GetMetaData<StdPaint>(id);
    const auto one = paint ? BreakReturns(*paint) : std::nullopt;
    // Free paints count as permanently owned even after RemovePaint, so without their own test
    // they could be broken up for materials again and again.
    if (!one || OwnedUntil(player, *paint) != 0 || IsFree(*paint)) throw Refused(eRoom_NotForSale);
    AddTo(returns, one);
    player.Send(RemovePaint(player, id));
    // Comes before RecordOf, which reads this table for the status EPS_Breaked. IGNORE covers a
    // paint that was broken before and obtained again.
    player.db.Run("INSERT OR IGNORE INTO paint_broken VALUES (?, ?)", player.role, id);
    player.Send(TSM_UPDATE_PAINTING_INFO{.paint_list = {RecordOf(player, *paint)}});
  }
  player.Give(returns);
}

// Makes a paint look like another one that the player owns permanently, or has broken up.
void ChangePaintLook(Player& player, const TCM_CHANGE_SHOW_PAINTINGS& request) {
  player.Need(FunctionType::Paint);
  const auto& ids = request.painting->painting_id;
  const auto& looks = request.painting->show_painting_id;
  const auto* paint = ids.size() == 1 ? GetMetaData<StdPaint>(ids.front()) : nullptr;
  if (!paint || OwnedUntil(player, *paint) != 0) throw Refused(eRoom_NotForSale);
  if (request.op == EOP_UNINSTALL) {
    // Going back to the paint's own look costs nothing.
    player.db.Run("DELETE FROM paint_look WHERE role = ? AND paint = ?", player.role, paint->id);
  } else {
    const auto* look = looks.size() == 1 ? GetMetaData<StdPaint>(looks.front()) : nullptr;
    // A leased paint isn't enough as a look. One that was broken up stays available for this.
    const bool own = look && (OwnedUntil(player, *look) == 0 || WasBroken(player, *look));
    // Also refuses the look that the paint has already, including its own if none is set, so that
    // nobody pays for no change.
    if (!own || !CanLookLike(*paint, *look) || LookOf(player, ids.front()) == looks.front())
      throw Refused(eRoom_NotForSale);
    player.Pay(PaintLookPrice());
    player.db.Run("INSERT OR REPLACE INTO paint_look VALUES (?, ?, ?)", player.role, paint->id, look->id);
  }
  // A look belongs to the paint and not to a vehicle, hence vehicle_id 0.
  player.Send(TSM_UPDATE_PAINTING{
      .paint_list = {{.vehicle_id = 0, .painting_id = ids, .show_painting_id = {LookOf(player, ids.front())}}},
      .id_list = ids});
}

// Not 0, which would mean permanent, and so far in the past that OwnedUntil never counts it as
// owned. RemoveExpiredPaints asks for larger values, so it doesn't process such a row again.
constexpr std::int64_t kOver = 1;  // the column `until` of a paint that expired while its player was away

// Removes expired paints. Players can buy them again.
void RemoveExpiredPaints(Lobby& lobby) {
  const auto over = lobby.db.Rows<RoleId, std::uint32_t>("SELECT role, paint FROM paint WHERE until > ? AND until <= ?",
                                                         kOver, Clock::UnixTime());
  for (const auto& [role, id] : over) {
    const Player player = lobby.Of(role);
    TSM_UPDATE_PAINTING update = RemovePaint(player, id);
    if (!lobby.Reaches(role)) {
      // RemovePaint has just deleted the row, so this INSERT meets no conflict. The new row keeps
      // nothing but the news for TellExpiredPaints.
      player.db.Run("INSERT INTO paint VALUES (?, ?, ?)", role, id, kOver);
      continue;
    }
    player.Send(std::move(update));
    if (const auto* paint = GetMetaData<StdPaint>(id))
      player.Send(TSM_SEND_PAINTINGS{.paint_list = {RecordOf(player, *paint)}});
  }
}

// The game says that a paint's time is over if it has known the paint.
void TellExpiredPaints(const Player& player) {
  const auto over =
      player.db.Rows<std::uint32_t>("SELECT paint FROM paint WHERE role = ? AND until = ?", player.role, kOver);
  // Deleted as soon as they are read, so each expiry is told once, and rows of paints that have
  // left the tables go as well.
  player.db.Run("DELETE FROM paint WHERE role = ? AND until = ?", player.role, kOver);
  for (const std::uint32_t id : over) {
    const auto* paint = GetMetaData<StdPaint>(id);
    if (!paint) continue;
    const TPaintingInfo now = RecordOf(player, *paint);
    // First the paint is shown as owned until this moment, then as it really is. The time must not
    // be 0, since that would read as permanent.
    TPaintingInfo before = now;
    before.status = EPS_AlreadyHave;
    before.exp_time = std::uint32_t(Clock::UnixTime());
    for (const TPaintingInfo& record : {before, now}) player.Send(TSM_SEND_PAINTINGS{.paint_list = {record}});
  }
}

// Gives a paint as a reward, for a number of hours or permanently. Players who own it permanently get the materials of
// a broken one.
Lobby::Instead GivePaint(const Player& player, const StdItem& item, std::int64_t count) {
  const auto* paint = GetMetaData<StdPaint>(item.item_to_param2);
  if (!paint) throw std::invalid_argument("there is no such paint");
  if (OwnedUntil(player, *paint) != 0) {
    // Leases add up: 3 items of 24 hours give 72 hours, and none is left over. Of 3 permanent
    // ones, the first gives the paint and 2 become materials. For a permanent owner all 3 become
    // materials, whether they are leases or not.
    const std::int64_t hours = item.item_to_param3;
    OwnPaint(player, *paint, hours * count);
    count = hours ? 0 : count - 1;
  }
  return {count, Times(DuplicateReturns(*paint).value_or(Items()), count)};
}

}  // namespace

// The paints of vehicles.
void PaintFeature(Lobby& lobby) {
  // The statements build on each other in this order. ApplyPaint inserts its five values by
  // position, so it relies on `before` being the last column of paint_worn.
  lobby.Tables(
      "paint",
      {"CREATE TABLE paint_worn (role INTEGER, vehicle INTEGER, kind INTEGER, paint INTEGER, "
       "PRIMARY KEY (role, vehicle, kind)) WITHOUT ROWID",
       "CREATE TABLE paint (role INTEGER, paint INTEGER, until INTEGER, PRIMARY KEY (role, paint)) WITHOUT ROWID",
       // Paints used to be free: players keep those that their vehicles had.
       "INSERT INTO paint SELECT DISTINCT role, paint, 0 FROM paint_worn",
       "CREATE TABLE paint_broken (role INTEGER, paint INTEGER, PRIMARY KEY (role, paint)) WITHOUT ROWID",
       "CREATE TABLE paint_look (role INTEGER, paint INTEGER, look INTEGER, PRIMARY KEY (role, paint)) WITHOUT ROWID",
       "CREATE INDEX paint_until ON paint (until) WHERE until > 0",
       "ALTER TABLE paint_worn ADD COLUMN before INTEGER NOT NULL DEFAULT 0"});
  // Goes through the expired paints of all players, not only of the one who enters.
  lobby.BeforeEnter([](Player& player) { RemoveExpiredPaints(player.lobby); });
  lobby.OnEnter([](const Player& player) {
    TellExpiredPaints(player);
    SendPaints(player);
  });
  lobby.On(ApplyPaint);
  lobby.On(BuyPaint);
  lobby.On(BreakPaints);
  lobby.On(ChangePaintLook);
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    // Battles get the worn paints themselves; their looks aren't applied here.
    setup.All<TUsingPaintingInfo>() = {ListOf(player, setup.vehicle)};
  });
  lobby.schedule.Every(1, [&lobby] { RemoveExpiredPaints(lobby); });
  lobby.Goods(PROTO_ITEMPACK::ItemType_Painting,
              {.give = GivePaint, .count = [](const Player& player, const StdItem& item) {
                 const auto* paint = GetMetaData<StdPaint>(item.item_to_param2);
                 return std::int64_t(paint && OwnedUntil(player, *paint) == 0);  // a leased one can still be bought
               }});
  // "@paint 1108" gives this paint, "@paint" all.
  lobby.Cheat("paint", [](Player& player, const Lobby::Words& words) {
    // Leased paints become permanent, and those that are permanent already aren't counted, so a
    // second "@paint" reports 0. Paints that aren't shown are given too.
    int given = 0;
    for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
      if ((words.empty() || words.front() == std::to_string(paint.id)) && OwnedUntil(player, paint) != 0) {
        OwnPaint(player, paint, 0);
        ++given;
      }
    return Format("{0} paints", given);
  });
}
