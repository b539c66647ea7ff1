// Custom rooms: two sides and spectators, with rules that the owner chooses. Rooms are teams: what all teams have in
// common is in Teams.cpp.
#include "localserver/match/Teams.h"

#include "base/Utf8.h"
#include "localserver/NetworkLimits.h"
#include "localserver/World.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/Names.h"
#include "rules/battle/RoomRules.h"
#include "rules/lobby/Errors.h"
#include "tables/store.h"

#include <algorithm>
#include <tuple>

namespace localserver {

using namespace PROTO_TEAM;

namespace {

constexpr std::size_t kMostListed = 50, kLongestPassword = 12;  // characters
constexpr int kLongestRoomName = 32;
constexpr std::uint32_t kRoomWaits = 0, kRoomFights = 1;  // TCUSTOMTEAM::TeamStatus

// Refuses a map whose team mode is missing from the tables, so callers can use the result without
// a test.
const StdTeamMode& ModeOf(const StdCustomMatchConfig& map) {
  const auto* mode = GetMetaData<StdTeamMode>(map.StdTeamModeid);
  if (!mode) throw Refused(eTeam_NoMode);
  return *mode;
}

// The projection says whether a member is a spectator, and the count is of members for whom that
// equals `guests`. So true counts spectators and false the others.
std::uint32_t CountOf(const Teams::Team& team, bool guests) {
  return std::uint32_t(
      std::ranges::count(team.members, guests, [](const auto& one) { return one.side == CAMP_WATCH; }));
}

}  // namespace

// ---- messages

bool Teams::IsFighting(const Team& team) const {
  // The room keeps the id of its battle after the end, so the id alone proves nothing: the battle
  // must still be found and not be over. Teams without a room are never fighting by this test.
  const Battle* battle = team.room ? lobby_.Part<Fights>().battles.Find(team.room->battle) : nullptr;
  return battle && !battle->Over();
}

// Needs a team with a room. The card carries the real password, so it is for members; CardFor
// covers it for others.
TCUSTOMTEAM Teams::CardOf(const Team& team) const {
  const Room& room = *team.room;
  return {.TeamMatchModeID = std::uint32_t(room.map->ID),
          .TeamID = room.number,
          .TeamName = room.name,
          .TeamMapID = LogicMapOf(*room.map, room.rules),
          .BattleMode = room.rules,
          .bWarchWar = room.guests,
          .Password = room.password,
          .TeamStatus = IsFighting(team) ? kRoomFights : kRoomWaits,
          .TeamFightRoleCount = CountOf(team, false),
          .TeamFightRoleCountMax = room.seats,
          .TeamWatchRoleCount = CountOf(team, true),
          .TeamWatchRoleCountMax = room.guests ? kRoomGuests : 0,
          .CaptainID = lobby_.Of(team.captain).Uid(),
          .fightInfo = TFightInfo{.fighting = 0}};
}

std::optional<PROTO_MATCH::TSM_ROOM_FIGHT_START> Teams::CallOfGuest(const Player& guest, const Team& team) const {
  // The battle must exist, as its pointer is used without a test: CardFor asks after the status
  // says that it runs, and FightInRoom right after the start. Computer seats have no role and are
  // skipped; the first player for whom a ticket is given decides, and without one the result is
  // empty.
  Fights& fights = lobby_.Part<Fights>();
  for (const Seat& seat : fights.battles.Find(team.room->battle)->Seats())
    if (!seat.role.empty())
      if (const auto ticket = fights.battles.WatchTicketOf(guest.Uid(), seat.role)) return fights.CallWith(*ticket);
  return {};
}

bool Teams::AdmitsGuests(RoleId role) const {
  const Team* team = Of(role);
  return team && team->room && team->room->guests && team->room->password.empty();
}

// What players outside of the room see: not its password. If anyone may watch its battle, they get a ticket.
TCUSTOMTEAM Teams::CardFor(const Player& stranger, const Team& team) const {
  constexpr std::uint32_t kRuns = 2;
  TCUSTOMTEAM card = CardOf(team);
  card.Password = team.room->password.empty() ? "" : "*";
  if (card.TeamStatus != kRoomFights) return card;
  TFightInfo& fight = card.fightInfo.Make();
  fight.fighting = kRuns;
  // Without a call the card still shows that the battle runs, but has no battle id, token or
  // address to watch it with.
  const auto call = AdmitsGuests(team.captain) ? CallOfGuest(stranger, team) : std::nullopt;
  if (!call) return card;
  fight.fightBattleID = call->battle_id;
  fight.fightToken = call->check_code;
  for (const PROTO_MATCH::TArenaAddress& at : call->addresss)
    fight.gateway.push_back({.unID = 1, .szAddress = at.address, .unPort = at.port, .unType = at.Type, .szInfo = ""});
  return card;
}

TSM_TEAM_CUSTOM_INFO Teams::RoomInfoOf(const Team& team) const {
  TSM_TEAM_CUSTOM_INFO info{.TeamInfo = CardOf(team)};
  for (const Member& member : team.members) info.Members.push_back(Describe(team, member));
  return info;
}

// Rooms that still wait for their battle come first.
void Teams::ListRooms(Player& player, std::uint32_t begin, std::uint32_t end) const {
  player.Need(FunctionType::FreedomMode);
  std::vector<const Team*> rooms;
  for (const auto& team : teams_)
    if (team->room) rooms.push_back(team.get());
  // The partition is stable, so within both groups the rooms keep the order of teams_, and pages
  // fit together as long as no room changes its state.
  std::ranges::stable_partition(rooms, [this](const Team* team) { return !IsFighting(*team); });
  TSM_TEAM_CUSTOM_LIST list;
  // `begin` counts from 0 and `end` is excluded. A request for 0 to 200 gets at most rooms 0 to
  // 49, and one that begins behind the last room gets an empty list rather than an error.
  for (std::size_t i = begin; i < std::min<std::size_t>(rooms.size(), end) && list.TeamInfo.size() < kMostListed; ++i)
    list.TeamInfo.push_back(CardFor(player, *rooms[i]));
  player.Send(std::move(list));
}

void Teams::SendRoom(Player& player, std::uint32_t number) const {
  player.Need(FunctionType::FreedomMode);
  for (const auto& team : teams_)
    if (team->room && team->room->number == number)
      return player.Send(TSM_TEAM_FIND_ROOM{.TeamInfo = CardFor(player, *team)});
  throw Refused(eRoom_Unknown);
}

// ---- creating and changing rooms

static void CheckPassword(std::string_view password) {
  std::size_t length = 0;
  // The limit is in characters, not bytes: NextCharacter moves `at` past one of them, so 12
  // Chinese characters pass although they take 36 bytes.
  for (std::size_t at = 0; at < password.size(); ++length) NextCharacter(password, at);
  if (length > kLongestPassword || !IsUtf8(password)) throw Refused(eRoom_PasswordLength);
}

// The logic map in the request is ignored: it follows from the rules.
template <class Request> Teams::Room Teams::RoomOf(const Request& request) const {
  // Checks the whole request before the caller changes anything. Map data is looked up here
  // because FightInRoom uses the result of the same search without a test. RoleNum is the number
  // per side. The number and battle of the room are left unset, so the caller has to give it a
  // number.
  std::string name = CheckName(request.RoomName, kLongestRoomName);
  CheckPassword(request.Password);
  const auto* map = GetMetaData<StdCustomMatchConfig>(request.MatchModeID);
  if (!map || !LogicMapOf(*map, request.BattleMode) ||
      !BattleMaps::Find(std::uint32_t(map->Mapid), lobby_.world.options.data))
    throw Refused(eTeam_NoMode);
  if (request.RoleNum < 1 || request.RoleNum > std::uint32_t(map->Teamsize)) throw Refused(eTeam_NoMode);
  return {.name = std::move(name),
          .password = request.Password,
          .map = map,
          .rules = request.BattleMode,
          .seats = request.RoleNum,
          .guests = request.bWarchWar};
}

void Teams::CreateRoom(Player& player, const TCM_TEAM_CREATE_CUSTOM& request) {
  if (Find(player.role) || matchmaker_.UnitOf(player.role)) throw Refused(eTeam_InTeam);
  player.Need(FunctionType::FreedomMode);
  Room room = RoomOf(request);
  const StdTeamMode& mode = ModeOf(*room.map);
  // The number is taken after the last check, so refused requests use none up.
  room.number = ++lastRoom_;
  Team team{.id = RoomTeamId(room.number), .mode = &mode, .captain = player.role, .room = std::move(room)};
  team.members.push_back({.role = player.role});
  teams_.push_back(std::make_unique<Team>(std::move(team)));
  Greet(player, *teams_.back());
}

// Members whose place no longer exists get another one, if possible on their side.
void Teams::ChangeRoom(Player& player, const TCM_TEAM_CHANGE_CUSTOM& request) {
  Team& team = NeedCaptain(player);
  if (!team.room) throw Refused(eTeam_NoMode);
  if (IsFighting(team)) throw Refused(eTeam_Busy);
  Room room = RoomOf(request);
  std::size_t places = 0;
  for (const std::uint32_t side : {CAMP_BULE, CAMP_RED, CAMP_WATCH}) places += PlacesOn(room, side);
  // This is what makes the unchecked result of PlaceIn below valid: if all members fit into the
  // new places together, a displaced one finds a place somewhere, even if not on the old side.
  if (team.members.size() > places) throw Refused(eRoom_NoSeat);
  room.number = team.room->number;
  // The number and the battle are left out, since they aren't choices of the owner. The comparison
  // has to come before the new room is moved into the team.
  const auto settings = [](const Room& of) {
    return std::tie(of.name, of.password, of.map, of.rules, of.seats, of.guests);
  };
  const bool same = settings(room) == settings(*team.room);
  team.mode = &ModeOf(*room.map);
  team.room = std::move(room);
  const Room& now = *team.room;
  const TSM_TEAM_CHANGE_CUSTOM change{.RoomName = now.name,
                                      .Password = now.password,
                                      .RoleNum = now.seats,
                                      .MatchModeID = std::uint32_t(now.map->ID),
                                      .MapID = LogicMapOf(*now.map, now.rules),
                                      .BattleMode = now.rules,
                                      .bWarchWar = now.guests};
  if (same) return player.Send(change);  // the owner has only looked at them: nobody has to get ready again
  Send(team, change);
  for (Member& member : team.members) SetReady(team, member, false);
  // When sides shrink from 5 to 3 seats, members at places 3 and 4 have to move, and those at 0 to
  // 2 stay. All displaced members give up their side first; then they are placed one by one, so
  // that each search sees the places just given. The pointers hold because team.members itself
  // doesn't grow or shrink here.
  std::vector<std::pair<Member*, std::uint32_t>> standing;  // and on which side they were
  for (Member& member : team.members)
    if (member.place >= PlacesOn(now, member.side))
      standing.emplace_back(&member, std::exchange(member.side, std::uint32_t(CAMP_ALL)));
  for (const auto& [member, side] : standing) {
    std::tie(member->side, member->place) = *PlaceIn(team, side);
    Send(team, TSM_TEAM_CHANGE_GROUP{.Members = Describe(team, *member)});
  }
}

// ---- joining, and choosing a seat

void Teams::JoinRoom(Player& player, std::uint32_t number, const std::string& password) {
  NeedFree(player, nullptr);
  // Searches prefer rooms in which the player can fight, and among them the fullest.
  const auto worth = [this](const Team& team) {
    const auto place = PlaceIn(team);
    return std::pair(place && place->first != CAMP_WATCH, team.members.size());
  };
  Team* chosen = nullptr;
  // Number 0 means a search. It passes over rooms that removed the player, while a room asked for
  // by number is still found, so that the player is told about the removal below. On equal worth
  // the earlier room stays chosen.
  for (const auto& team : teams_) {
    if (!team->room || (!number && team->removed.contains(player.role))) continue;
    if (number) {
      if (team->room->number == number) chosen = team.get();
    } else if (team->room->password.empty() && MayEnter(*team) && team.get() != Find(player.role)) {
      if (!chosen || worth(*team) > worth(*chosen)) chosen = team.get();
    }
  }
  if (!chosen) throw Refused(number ? eRoom_Unknown : eRoom_NoneOpen);
  if (chosen->removed.contains(player.role)) throw Refused(eTeam_Removed);
  NeedPassword(player, *chosen->room, password);
  Admit(player, *chosen);
}

// The player may have typed a password that the owner has removed.
void Teams::NeedPassword(const Player& player, const Room& room, const std::string& typed) const {
  if (room.password.empty()) return;
  // The try is counted before the comparison, so correct passwords use up the allowance too. It
  // belongs to the network, so players on the same one share it. Rooms without a password cost
  // nothing.
  if (!lobby_.Part<NetworkLimits>().passwords.Take(lobby_.NetworkOf(player.role))) throw Refused(eRoom_TooFast);
  if (room.password != typed) throw Refused(eRoom_Password);
}

void Teams::Sit(Player& player, std::uint32_t side, std::uint32_t place) {
  Team& team = Need(player);
  if (!team.room) throw Refused(eTeam_NoMode);
  Member& member = MemberOf(team, player.role);
  // The captain is exempt because FightInRoom doesn't ask the captain to be ready.
  if (member.ready && team.captain != player.role) throw Refused(eTeam_IsReady);
  const std::uint32_t places = PlacesOn(*team.room, side);
  // The player's own seat counts as taken too, so asking for the current place is refused.
  const bool taken =
      std::ranges::any_of(team.members, [&](const Member& one) { return one.side == side && one.place == place; });
  if (place >= places || taken) throw Refused(eRoom_NoSeat);
  member.side = side;
  member.place = place;
  Tell("seat", team, member,
       [this](const Team& in, const Member& of) { return TSM_TEAM_CHANGE_GROUP{.Members = Describe(in, of)}; });
}

// ---- the battle

// A side without players is controlled by the computer, with the same strength as the other one.
void Teams::FightInRoom(Team& team) {
  Fights& fights = lobby_.Part<Fights>();
  if (IsFighting(team)) throw Refused(eTeam_Busy);
  const Room& room = *team.room;
  BattlePlan plan{.map = *BattleMaps::Find(std::uint32_t(room.map->Mapid), lobby_.world.options.data),
                  .mode = EBattleMode(room.rules),
                  .matchMode = EMatchMode::EMatchModeCustom};
  plan.seconds = plan.map.seconds;
  int ranks = 0;
  // All refusals come before the battle starts, so a member who isn't ready or is busy leaves
  // nothing behind to undo. Spectators are passed over: they need neither a vehicle nor to be
  // ready.
  for (const Member& member : team.members) {
    if (member.side == CAMP_WATCH) continue;
    const Player player = lobby_.Of(member.role);
    if (!member.vehicle || (!member.ready && member.role != team.captain)) throw Refused(eTeam_NoVehicle);
    if (matchmaker_.IsBusy(player)) throw Refused(eTeam_Busy);
    plan.seats.push_back(SeatOf(player, Garage::Chosen(player, member.vehicle), member.side));
    ranks += int(player.Level());
  }
  // A copy is needed, because plan.seats grows while the loop below reads these seats, and the
  // plan is moved away before the undo step uses them.
  const std::vector<SeatPlan> people = plan.seats;
  if (people.empty()) throw Refused(eRoom_NobodyFights);
  // Only a side with nobody on it is filled: three players against an empty side meet three
  // computer seats with the same grades and vehicles. Uneven sides, such as 3 against 1, are left
  // as they are here.
  for (const std::uint32_t side : {CAMP_BULE, CAMP_RED})
    if (std::ranges::find(people, side, &SeatPlan::camp) == people.end())
      for (const SeatPlan& other : people)
        plan.seats.push_back(
            {.camp = side, .grade = other.grade, .vehicle = VehicleOf(other.vehicle.StdVehicleID, int(other.grade))});
  // The strength is the average level, rounded down: levels 10 and 11 give 21 / 2 = 10. The check
  // for an empty list above also prevents a division by zero.
  MakeOpponents(plan, ranks / int(people.size()), lobby_.Random, lobby_.world.options.data);
  // The id has to be stored before spectators are called, since CallOfGuest finds the battle
  // through the room.
  team.room->battle = fights.Start(std::move(plan));
  lobby_.IfUndone([&fights, people] {  // no player has been called into it yet
    for (const SeatPlan& seat : people) fights.battles.Leave(seat.role);
  });
  for (const Member& member : team.members) {
    const Player guest = lobby_.Of(member.role);
    // Players who watch another battle stay there.
    if (member.side != CAMP_WATCH || fights.battles.WatchedBy(guest.Uid())) continue;
    if (const auto call = CallOfGuest(guest, team)) guest.Send(*call);
  }
  // Members have to get ready again before the next battle in this room.
  for (Member& member : team.members) SetReady(team, member, false);
}

// ---- test rooms

void Teams::MakeUpRooms(int count) {
  constexpr RoleId kNobody = 1'000'000'000;  // no player has an id from here on
  constexpr const char* kNames[] = {"Steel Fox’s room", "铁狐狸的房间", "Okafor’s room", "HammerAmber99x’s room"};
  std::vector<const StdCustomMatchConfig*> maps;
  for (const StdCustomMatchConfig& row : GetMetaDataMap<StdCustomMatchConfig>()) maps.push_back(&row);
  if (maps.empty()) return;
  // Sorting makes the choice by index below independent of the order in which the table is walked.
  std::ranges::sort(maps, {}, &StdCustomMatchConfig::ID);
  // Every fifth test room is in this battle, which the server cancels after two minutes since nobody joins.
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeNormal, 0, lobby_.world.options.data),
                  .matchMode = EMatchMode::EMatchModeCustom};
  plan.seats = {{.role = std::to_string(kNobody), .camp = 0, .vehicle = VehicleOf(110024)},
                {.camp = 1, .vehicle = VehicleOf(110024)}};
  const std::string battle = lobby_.Part<Fights>().battles.Start(std::move(plan));
  for (int i = 0; i < count; ++i) {
    const StdCustomMatchConfig& map = *maps[std::size_t(i) % maps.size()];
    const std::vector<ItemCount> rules = RulesOf(map);
    // The remainders mix the cases: room 2 has a password, room 3 admits no spectators, and room 4
    // has neither limit, so its battle can be watched from the list. Rules use i / 2, so they
    // change more slowly than the maps.
    Room room{.number = ++lastRoom_,
              .name = kNames[i % 4],
              .password = i % 3 == 2 ? "12" : "",
              .map = &map,
              .rules = std::uint32_t(rules[std::size_t(i / 2) % rules.size()].id),
              .seats = std::uint32_t(1 + i % map.Teamsize),
              .guests = i % 4 != 3};
    Team team{.id = RoomTeamId(room.number), .mode = &ModeOf(map), .room = std::move(room)};
    // Room 1 asks for 50 people and stops when PlaceIn finds no more place; room 2 gets 1 + 2 = 3.
    // At most 50 people per room keep the ids apart with steps of 100: person 3 of room 2 is
    // 1,000,000,203. Nobody gets kNobody itself, which sits in the battle.
    for (int people = i % 6 == 1 ? 50 : 1 + i % 7; people > 0; --people) {
      const auto place = PlaceIn(team);
      if (!place) break;  // every sixth room is full
      team.members.push_back(
          {.role = kNobody + 100 * i + people, .vehicle = 110024, .side = place->first, .place = place->second});
    }
    // The list isn't empty, as a room has at least one seat per side and the loop asks for at
    // least one person.
    team.captain = team.members.front().role;
    if (i % 5 == 4) team.room->battle = battle;
    teams_.push_back(std::make_unique<Team>(std::move(team)));
  }
}

}  // namespace localserver
