// Players who join and leave teams and rooms and lose their connection at random moments:
//
//   attack_rooms SECONDS SEED
//
// After each step, the messages that a member has received must add up to the server's team.
#include "base/Clock.h"
#include "localserver/match/Teams.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_match.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tools/attacks/RealTime.h"

#include <cstdio>
#include <cstdlib>

using namespace localserver;
using namespace PROTO_TEAM;

namespace {

// The team as one member's client knows it.
struct KnownTeam {
  struct Member {
    std::uint32_t vehicle = 0, side = 0, place = 0;
    bool ready = false;
  };
  std::map<std::string, Member> members;
  std::string captain;
  std::uint32_t mode = 0;

  void Take(const stTeamMember& one) {
    members[one.MemberID] = {one.VehicleID, one.unGroup, one.UMemberID, one.IsReady != 0};
    if (one.IsCaptain) captain = one.MemberID;
  }
  void Receive(const MessageObject& message) {
    if (const auto all = message.Rec<TSM_TEAM_INFO>()) {
      *this = {}, mode = all->StdModeID;
      for (const auto& one : all->Members) Take(one);
    } else if (const auto room = message.Rec<TSM_TEAM_CUSTOM_INFO>()) {
      *this = {};
      for (const auto& one : room->Members) Take(one);
    } else if (const auto come = message.Rec<TSM_TEAM_ADD>())
      Take(*come->Members);
    else if (const auto gone = message.Rec<TSM_TEAM_DEL>())
      members.erase(gone->MemberID);
    else if (const auto next = message.Rec<TSM_TEAM_CAPTAIN_CHG>()) {
      if (members.contains(captain)) members[captain].ready = false;
      captain = next->MemberID, members[captain].ready = true;
    } else if (const auto says = message.Rec<TSM_TEAM_READY>())
      members[says->MemberID].ready = says->IsReady != 0;
    else if (const auto drives = message.Rec<TSM_TEAM_CHANGE_VEHICLE>())
      members[drives->MemberID].vehicle = drives->VehicleID;
    else if (const auto sits = message.Rec<TSM_TEAM_CHANGE_GROUP>())
      Take(*sits->Members);
    else if (const auto mode = message.Rec<TSM_TEAM_CHANGE_MODE>()) {
      this->mode = mode->StdModeID;
      for (auto& [id, one] : members) one.ready = id == captain;
    } else if (message.Is(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT) ||
               message.Is(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXPEL))
      *this = {};
  }
};

struct Client {
  std::unique_ptr<LobbyClient> client;
  std::string name;
  RoleId role = 0;
  KnownTeam known;
  bool here = true;
};

}  // namespace

int main(int count, char** texts) {
  if (count < 3) return std::puts("attack_rooms SECONDS SEED"), 2;
  UseTables();
  const double seconds = std::atof(texts[1]);
  std::mt19937 random(std::uint32_t(std::atoi(texts[2])));
  const auto below = [&](std::uint32_t end) { return std::uint32_t(random() % end); };
  const double end = RealTime() + seconds;
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  std::vector<Client> all;
  for (const char* name : {"Ann", "Bob", "Cid", "Dan", "Eve", "Fay"}) {
    Client one{std::make_unique<LobbyClient>(world, name), name};
    one.role = *world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name);
    world.lobby.Do("a rank", [&] { world.lobby.Of(one.role).SetLevel(60); });
    all.push_back(std::move(one));
  }
  const Teams& teams = world.lobby.Part<Teams>();
  const auto settle = [&] {
    for (int quiet = 0; quiet < 3; ++quiet)
      for (Client& one : all)
        if (one.here) {
          const std::size_t before = one.client->received.size();
          one.client->Turn();
          if (one.client->received.size() != before) quiet = 0;
        }
    for (Client& one : all) {
      if (!one.here) continue;
      for (const MessageObject& message : one.client->received) one.known.Receive(message);
      one.client->Forget();
    }
  };
  settle();
  long steps = 0, largest = 0;
  std::map<std::string, long> wrong;
  std::string last;
  while (RealTime() < end) {
    Client& one = all[below(std::uint32_t(all.size()))];
    const Client& other = all[below(std::uint32_t(all.size()))];
    const std::string target = std::to_string(other.role);
    ++steps;
    const std::uint32_t what = one.here ? below(20) : 99;
    last = std::to_string(what);
    const auto say = [&](auto record) { one.client->Send(std::move(record)); };
    const auto plain = [&](int command) { one.client->Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, command); };
    const auto room = [&]<class Request>(const char* name) {
      return Request{.RoomName = name,
                     .Password = "",
                     .TeamModeID = 0,
                     .RoleNum = 1 + below(3),
                     .MatchModeID = 208,
                     .MapID = 0,
                     .BattleMode = 1,
                     .bWarchWar = below(2) != 0};
    };
    constexpr std::uint32_t kModes[] = {101, 201, 401, 402, 501, 601, 901};
    switch (what) {
      case 0: plain(CM_TEAM_CREATE); break;
      case 1: say(TCM_TEAM_CREATE_2{.StdModeID = kModes[below(7)]}); break;
      case 2:
      case 3: say(TCM_TEAM_INVITATION{.TargetRoles = {target}}); break;
      case 4:
      case 5:
      case 6: say(TCM_TEAM_JOIN{.InvitationRoleID = target, .Token = 0, .Password = ""}); break;
      case 7: say(TCM_TEAM_EXPEL{.MemberID = target}); break;
      case 8: say(TCM_TEAM_CAPTAIN_CHG{.MemberID = target}); break;
      case 9: say(TCM_TEAM_CHANGE_MODE{.StdModeID = kModes[below(7)]}); break;
      case 10:
      case 11: say(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = below(3) ? 110024u : 0}); break;
      case 12:
      case 13: plain(CM_TEAM_READY); break;
      case 14: say(room.template operator()<TCM_TEAM_CREATE_CUSTOM>("Room")); break;
      case 15: say(TCM_TEAM_CUSTOM_JOIN{.TeamID = 0, .Password = ""}); break;
      case 16: say(room.template operator()<TCM_TEAM_CHANGE_CUSTOM>("Other")); break;
      case 17:
        say(TCM_TEAM_CHANGE_GROUP{
            .MemberID = target, .curGroupID = 0, .curSlot = 0, .joinGroupID = below(4), .joinSlot = below(4)});
        break;
      case 18: below(3) ? plain(CM_TEAM_EXIT) : plain(CM_TEAM_MATCH_ENTER); break;
      case 19: one.client->Leave(), one.here = false; break;
      default: one.client->Login(), one.client->Enter(), one.known = {}, one.here = true;
    }
    if (below(8) == 0)
      clock.Advance(below(4) ? 0.3 : 70);  // long enough for the server to remove some disconnected members
    else
      clock.Advance(0.02);
    settle();
    for (const Client& member : all) {
      if (!member.here || !world.lobby.Online(member.role)) continue;
      const Teams::Team* team = teams.Of(member.role);
      std::string fault;
      if (!team) {
        if (!member.known.members.empty()) fault = "still sees a team";
      } else {
        largest = std::max<long>(largest, long(team->members.size()));
        if (member.known.members.size() != team->members.size()) fault = "sees another number of members";
        if (member.known.captain != std::to_string(team->captain)) fault = "sees another captain";
        if (!team->room && member.known.mode != std::uint32_t(team->mode->mode_id)) fault = "sees another mode";
        for (const Teams::Member& real : team->members) {
          const auto shown = member.known.members.find(std::to_string(real.role));
          if (shown == member.known.members.end())
            fault = "misses a member";
          else if (shown->second.vehicle != real.vehicle)
            fault = "sees another vehicle";
          else if (shown->second.side != real.side || shown->second.place != real.place)
            fault = "sees a member in another place";
          else if (real.role != team->captain && shown->second.ready != real.ready)
            fault = "is wrong about who is ready";
        }
      }
      if (fault.empty()) continue;
      if (++wrong["after " + last + " a member " + fault] == 1)
        std::printf("step %ld, %s did %s: %s %s\n", steps, one.name.c_str(), last.c_str(), member.name.c_str(),
                    fault.c_str());
    }
  }
  std::printf("%ld steps, teams of up to %ld\n", steps, largest);
  for (const auto& [what, count] : wrong) std::printf("%6ld %s\n", count, what.c_str());
  std::fflush(stdout);
  std::_Exit(!wrong.empty());
}
