/*
 * Keeps each player's crew in the table crew and answers the requests that activate, train,
 * promote and dismiss its members. Each request reads the crew afresh through CrewOf, which joins
 * the database rows with the static member tables. A change goes both to the database and, in a
 * message, to the client. The column place carries the central rule that a player has at most one
 * active member for a place, and UNIQUE (role, place) enforces it. The function at the end
 * connects all this with the lobby, the vehicle setup, the goods and the task counts.
 */
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/crew/CrewRoom.h"
#include "localserver/crew/Lessons.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MEMBER.h"
#include "rules/crew/MemberRules.h"
#include "rules/economy/ItemSums.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
using namespace PROTO_MEMBER;

namespace {

constexpr int kRecruitStars = 2;

// A member's place: one for each kind of vehicle and position; NULL if they are inactive.
int PlaceOf(const StdMember& row) { return row.ship_type * 10 + row.membertype; }

// The row points into the static tables and isn't owned here. CrewOf leaves out members without a
// row, so it is never NULL.
struct CrewMember {
  TMember record;
  const StdMember* row;
};

// Members come in the order in which they joined, since the ids ascend. A member whose table row
// is gone stays in the database, where CrewRoom still counts it, but the requests can't find it.
std::vector<CrewMember> CrewOf(const Player& player) {
  std::vector<CrewMember> crew;
  for (const auto& [id, member, exp, level, stage, place] :
       player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t, int>(
           "SELECT id, member, exp, level, stage, place FROM crew WHERE role = ? ORDER BY id", player.role))
    if (const auto* row = GetMetaData<StdMember>(member)) {  // else removed from the tables
      TMember record{.MemberID = std::to_string(id), .MemberStdID = member, .Exp = exp, .Level = level, .Stage = stage};
      // An inactive member has NULL in this column, and the test relies on NULL being read as 0.
      record.Select = place != 0;
      crew.push_back({std::move(record), row});
    }
  return crew;
}

// Searches only this player's crew, so finding the member also proves that the player has it. An
// unknown id or one of another player ends in Refused.
CrewMember MemberOf(const Player& player, const std::string& id) {
  for (CrewMember& one : CrewOf(player))
    if (one.record.MemberID == id) return std::move(one);
  throw Refused(eRoom_NotForSale);
}

// Writes only what training and promotion change. Select isn't stored here: the place of an
// existing member changes in SelectMember alone.
void StoreMember(const Player& player, const TMember& member) {
  player.db.Run("UPDATE crew SET exp = ?, level = ?, stage = ? WHERE role = ? AND id = ?", member.Exp, member.Level,
                member.Stage, player.role, member.MemberID);
}

// The first member for a place is active at once.
void JoinCrew(const Player& player, const StdMember& row, int level, int stage) {
  const int place = PlaceOf(row);
  const bool vacant =
      !player.db.First<std::int64_t>("SELECT id FROM crew WHERE role = ? AND place = ?", player.role, place);
  TMember member{.MemberStdID = std::uint32_t(row.memberid),
                 .Level = std::uint32_t(std::clamp(level, 1, row.max_level)),
                 .Stage = std::uint32_t(std::clamp(stage, 1, row.max_stage)),
                 .Select = vacant};
  // NULLIF turns the 0 of an inactive member into NULL. SQLite treats NULLs as distinct in a
  // UNIQUE constraint, so a player can have many inactive members.
  player.db.Run("INSERT INTO crew (role, member, exp, level, stage, place) VALUES (?, ?, 0, ?, ?, NULLIF(?, 0))",
                player.role, member.MemberStdID, member.Level, member.Stage, vacant ? place : 0);
  member.MemberID = std::to_string(player.db.LastId());
  TSM_MEMBER_ADD added;
  added.Member.Make() = std::move(member);
  player.Send(std::move(added));
}

// Checks nothing about the member: callers must have made sure that it isn't active.
void LeaveCrew(const Player& player, const std::string& id) {
  player.db.Run("DELETE FROM crew WHERE role = ? AND id = ?", player.role, id);
  player.Send(TSM_MEMBER_DEL{.MemberID = id});
}

// Gives the player a recruit for each place without an active member. Crews are newer than some players.
void FillPlaces(const Player& player) {
  std::set<int> served;
  for (const CrewMember& one : CrewOf(player))
    if (one.record.Select) served.insert(PlaceOf(*one.row));
  for (const StdMember& row : GetMetaDataMap<StdMember>())
    if (row.memberstar == kRecruitStars && !served.contains(PlaceOf(row)))
      JoinCrew(player, row, row.start_level, row.start_stage);
}

void SendCrew(const Player& player) {
  std::vector<TMember> all;
  for (CrewMember& one : CrewOf(player)) all.push_back(std::move(one.record));
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_MEMBER, SM_MEMBER_LIST_BEGIN);
  player.SendInParts(TSM_MEMBER_LIST{.most = MemberRules::kMostMembers}, &TSM_MEMBER_LIST::List, all);
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_MEMBER, SM_MEMBER_LIST_END);
}

// ---- requests

void SelectMember(Player& player, const TCM_MEMBER_SELECT& request) {
  player.Need(FunctionType::MemberSystem);
  const int place = PlaceOf(*MemberOf(player, request.MemberID).row);
  // The present holder must step down first, since two members with the same place would break
  // UNIQUE (role, place). Selecting the active member again just clears and restores its place.
  player.db.Run("UPDATE crew SET place = NULL WHERE role = ? AND place = ?", player.role, place);
  player.db.Run("UPDATE crew SET place = ? WHERE role = ? AND id = ?", place, player.role, request.MemberID);
  player.Send(TSM_MEMBER_SELECT{.MemberID = request.MemberID});
}

// Takes no more lessons than the member can learn from.
void TrainMember(Player& player, const TCM_MEMBER_LEVELUP& request) {
  player.Need(FunctionType::MemberSystem);
  auto [member, row] = MemberOf(player, request.MemberID);
  const Learning now{int(member.Level), member.Exp};
  if (now.level >= row->max_level) throw Refused(eGarage_Highest);
  const Lessons lessons(request.List, PROTO_ITEMPACK::ItemType_MemberExp, MemberRules::ExpToHighest(*row, now));
  player.Pay(lessons.price);
  const Learning next = MemberRules::Learned(*row, now, lessons.exp);
  // Counts the levels gained, not the request: going from level 5 to 8 counts 3, and lessons too
  // small for a level count 0.
  Did(player, PROTO_TASKCOND::ETaskCondType_MemberLevelUp, next.level - now.level);
  member.Level = std::uint32_t(next.level);
  member.Exp = std::uint32_t(next.exp);
  StoreMember(player, member);
  player.Send(TSM_MEMBER_LEVELUP{.MemberID = member.MemberID, .Exp = member.Exp, .Level = member.Level});
}

// Costs badges, or other members of the same kind.
void PromoteMember(Player& player, const TCM_MEMBER_STAGEUP& request) {
  player.Need(FunctionType::MemberSystem);
  auto [member, row] = MemberOf(player, request.MemberID);
  if (member.Stage >= std::uint32_t(row->max_stage)) throw Refused(eGarage_Highest);
  const MemberRules::PromotionPrice promotion = MemberRules::PriceOfPromotion(*row, int(member.Stage));
  // The list of ids chooses the way to pay. A way that has no price at this stage is refused.
  const auto& price = request.MemberIDs.empty() ? promotion.withBadges : promotion.withOthers;
  if (!price) throw Refused(eRoom_NotForSale);
  if (!request.MemberIDs.empty()) {
    const std::set<std::string> spent(request.MemberIDs.begin(), request.MemberIDs.end());
    // The set drops duplicates, so a size below that of the list means that a member was offered
    // twice: with two others needed, the ids 7 and 7 leave a set of one. The promoted member can't
    // pay for itself.
    if (spent.size() != request.MemberIDs.size() || int(spent.size()) != promotion.others ||
        spent.contains(request.MemberID))
      throw Refused(eRoom_ItemNotEnough);
    for (const std::string& id : spent) {
      const CrewMember other = MemberOf(player, id);
      // Members of the same kind share one table row, so comparing the pointers is enough. Neither
      // an active member nor one of a higher stage than the promoted one can be spent.
      if (other.row != row || other.record.Select || other.record.Stage > member.Stage)
        throw Refused(eRoom_ItemNotEnough);
      LeaveCrew(player, id);
    }
  }
  player.Pay(*price);
  ++member.Stage;
  Did(player, PROTO_TASKCOND::ETaskCondType_MemberRankUp);
  StoreMember(player, member);
  player.Send(TSM_MEMBER_STAGEUP{.MemberID = member.MemberID, .Stagr = member.Stage});
}

void DismissMembers(Player& player, const TCM_MEMBER_DISMISS& request) {
  player.Need(FunctionType::MemberSystem);
  Items returns;
  // Duplicates collapse here, so a member named twice is dismissed once and returns its items
  // once.
  std::set<std::string> ids(request.MemberID.begin(), request.MemberID.end());
  for (const auto& [member, row] : CrewOf(player)) {
    // Each match leaves ids, so what remains after the loop was not found in the crew. The loop
    // runs over a copy of the crew, which deleting rows doesn't disturb.
    if (!ids.erase(member.MemberID)) continue;
    if (member.Select) throw Refused(eRoom_NotForSale);  // active
    AddTo(returns, MemberRules::ReturnsOfDismissal(*row, int(member.Level), int(member.Stage)));
    LeaveCrew(player, member.MemberID);
  }
  if (!ids.empty()) throw Refused(eRoom_NotForSale);  // the player doesn't have these
  if (!returns.empty()) player.Give(returns);
}

// "@crew" gives all members, "@crew 10 3" sets all of the player's members to this level and stage, as far as possible.
std::string CheatCrew(Player& player, const Lobby::Words& words) {
  if (words.empty())
    for (const StdMember& row : GetMetaDataMap<StdMember>()) JoinCrew(player, row, row.start_level, row.start_stage);
  std::vector<CrewMember> crew = CrewOf(player);
  for (auto& [member, row] : crew) {
    if (words.empty()) break;
    member.Exp = 0;
    member.Level = std::uint32_t(std::clamp(words.Number(0, 1), 1, row->max_level));
    // A member whose max_stage is 2 gets stage 2 from "@crew 10 3".
    member.Stage = std::uint32_t(std::clamp(words.Number(1, 1), 1, row->max_stage));
    StoreMember(player, member);
    player.Send(TSM_MEMBER_LEVELUP{.MemberID = member.MemberID, .Exp = member.Exp, .Level = member.Level});
    player.Send(TSM_MEMBER_STAGEUP{.MemberID = member.MemberID, .Stagr = member.Stage});
  }
  return Format("{0} people", crew.size());
}

}  // namespace

// The crews of the player's vehicles.
void CrewFeature(Lobby& lobby) {
  lobby.Tables(
      "crew",
      {"CREATE TABLE crew (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER NOT NULL, member INTEGER NOT NULL, "
       "exp INTEGER NOT NULL, level INTEGER NOT NULL, stage INTEGER NOT NULL, place INTEGER, UNIQUE (role, place))"});
  // Recruits must join before SendCrew builds the list for the entering player, or the list would
  // lack them.
  lobby.BeforeEnter(FillPlaces);
  lobby.OnEnter(SendCrew);
  lobby.On(SelectMember);
  lobby.On(TrainMember);
  lobby.On(PromoteMember);
  lobby.On(DismissMembers);
  // A vehicle gets the active members for its own type; an unknown vehicle gets none.
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
    for (CrewMember& one : CrewOf(player))
      if (vehicle && one.record.Select && one.row->ship_type == vehicle->type)
        setup.All<TMember>().push_back(std::move(one.record));
  });
  lobby.Goods(PROTO_ITEMPACK::ItemType_Member,
              {.give = [](Player& player, const StdItem& item, std::int64_t count) -> Lobby::Instead {
                 const StdMember& row = NeedRow<StdMember>(item.item_to_param2);
                 // Each copy becomes a crew row of its own, and only the first can take a vacant
                 // place.
                 for (std::int64_t i = 0; i < count; ++i)
                   JoinCrew(player, row, item.item_to_param3, item.item_to_param4);
                 Did(player,
                     {PROTO_TASKCOND::ETaskCondType_AppendMember, PROTO_TASKCOND::ETaskCondType_GetMember,
                      PROTO_TASKCOND::ETaskCondType_OwnMember, PROTO_TASKCOND::ETaskCondType_Total_Member},
                     count, std::uint32_t(row.memberid));
                 return {};
               },
               .count =
                   [](const Player& player, const StdItem& item) {
                     const auto crew = CrewOf(player);
                     return std::int64_t(std::ranges::count(crew, item.item_to_param2,
                                                            [](const CrewMember& one) { return one.row->memberid; }));
                   },
               .room = [](const Player& player, const StdItem&) { return CrewRoom(player); }});
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_Total_Member,
        [](const Player& player, auto&) { return std::int64_t(CrewOf(player).size()); });
  // ConditionP3 is compared with the member's table id, and copies count one by one.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_OwnMember, [](const Player& player, const StdTaskComplete& asked) {
    return std::int64_t(std::ranges::count_if(
        CrewOf(player), [&](const CrewMember& one) { return one.row->memberid == asked.ConditionP3; }));
  });
  lobby.Cheat("crew", CheatCrew);
}
