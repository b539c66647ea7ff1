// Players who join and leave teams and rooms and lose their connection at random moments:
//
//   attack_rooms [SECONDS] [SEED]
//
// The messages that a member has received must add up to the server's team, once a second has passed: others hear of
// quick changes that late.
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
  // By role ID as text, the form in which messages name members; FaultOf converts the server's
  // numbers to match.
  std::map<std::string, Member> members;
  std::string captain;
  std::uint32_t mode = 0;

  // Adds a member or replaces all that was known of them. It can name a new captain but doesn't
  // remove one: that is left to the messages that change the captain or the whole team.
  void Take(const stTeamMember& one) {
    members[one.MemberID] = {one.VehicleID, one.unGroup, one.UMemberID, one.IsReady != 0};
    if (one.IsCaptain) captain = one.MemberID;
  }
  void Receive(const MessageObject& message) {
    // A full list replaces everything, so nobody from an earlier team remains. The list of a room
    // brings no mode, and FaultOf doesn't compare the mode of rooms.
    if (const auto all = message.Rec<TSM_TEAM_INFO>()) {
      *this = {};
      mode = all->StdModeID;
      for (const auto& one : all->Members) Take(one);
    } else if (const auto room = message.Rec<TSM_TEAM_CUSTOM_INFO>()) {
      *this = {};
      for (const auto& one : room->Members) Take(one);
    } else if (const auto come = message.Rec<TSM_TEAM_ADD>())
      Take(*come->Members);
    else if (const auto gone = message.Rec<TSM_TEAM_DEL>())
      members.erase(gone->MemberID);
    else if (const auto next = message.Rec<TSM_TEAM_CAPTAIN_CHG>()) {
      // The old captain may have left already, and the [] operator would bring them back as an
      // empty member. The order matters too: `captain` must still name the old one here.
      if (members.contains(captain)) members[captain].ready = false;
      captain = next->MemberID;
      // An unknown member would be created here, as in the branches below. The number of members
      // is then wrong, so a message about somebody who was never announced shows up as a fault.
      members[captain].ready = true;
    } else if (const auto says = message.Rec<TSM_TEAM_READY>())
      members[says->MemberID].ready = says->IsReady != 0;
    else if (const auto drives = message.Rec<TSM_TEAM_CHANGE_VEHICLE>())
      members[drives->MemberID].vehicle = drives->VehicleID;
    else if (const auto sits = message.Rec<TSM_TEAM_CHANGE_GROUP>())
      Take(*sits->Members);
    else if (const auto mode = message.Rec<TSM_TEAM_CHANGE_MODE>()) {
      this->mode = mode->StdModeID;
      // A new mode takes back everyone's readiness except the captain's.
      for (auto& [id, one] : members) one.ready = id == captain;
    } else if (message.Is(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT) ||
               message.Is(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXPEL))
      *this = {};
  }
};

struct Client {
  // Held by pointer, so that the client keeps its address when the vector moves its elements.
  std::unique_ptr<LobbyClient> client;
  std::string name;
  RoleId role = 0;
  KnownTeam known;
  // Whether the player is connected. Act alone changes it, and the rest skips players who aren't
  // here.
  bool here = true;
};

class Crowd {
public:
  Crowd(World& world, std::uint32_t seed) : world_(world), random_(seed) {
    for (const char* name : {"Ann", "Bob", "Cid", "Dan", "Eve", "Fay"}) {
      Client one{std::make_unique<LobbyClient>(world, name), name};
      one.role = *world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name);
      world.lobby.Do("a rank", [&] { world.lobby.Of(one.role).SetLevel(60); });
      all_.push_back(std::move(one));
    }
    Settle();
  }

  // Lets players do some things, and then compares what all of them know with the server's teams.
  void Step(Clock::Stepped& clock) {
    std::string done;
    for (std::uint32_t left = 1 + Below(4); left > 0; --left) done += ActOnce(clock);
    // More than the second after which the others must have heard of quick changes; a comparison
    // before that could report faults that are only delays.
    clock.Advance(1.1);
    Settle();
    for (const Client& member : all_) {
      if (!member.here || !world_.lobby.Online(member.role)) continue;
      const std::string fault = FaultOf(member);
      // A fault is counted again in each step in which it lasts, but only its first appearance is
      // printed, with the actions that led to it. The key has no player's name, so the same fault
      // of different players is one entry.
      if (!fault.empty() && ++faults["a member " + fault] == 1)
        std::printf("step %ld,%s: %s %s\n", steps, done.c_str(), member.name.c_str(), fault.c_str());
    }
  }

  // `steps` counts single actions, of which a call of Step does one to four.
  long steps = 0, largest = 0;  // largest: the members of a team
  std::map<std::string, long> faults;

private:
  // Lies outside the actions 0 to 19, so that it reaches the default case of Act.
  static constexpr std::uint32_t kReturn = 99;

  std::uint32_t Below(std::uint32_t end) { return std::uint32_t(random_() % end); }

  // " Ann does 7": see Act.
  std::string ActOnce(Clock::Stepped& clock) {
    ++steps;
    Client& one = all_[Below(std::uint32_t(all_.size()))];
    // May be the same player, who then invites, joins or expels themselves, or one who isn't
    // connected.
    const Client& other = all_[Below(std::uint32_t(all_.size()))];
    // A player who has left can do nothing but return.
    const std::uint32_t action = one.here ? Below(20) : kReturn;
    Act(one, std::to_string(other.role), action);
    // One action in eight is followed by a longer pause: 0.3 s in three of four cases, and
    // otherwise 70 s. After the others only 0.02 s pass, so that changes come in quick succession.
    if (Below(8) == 0)
      clock.Advance(Below(4) ? 0.3 : 70);  // long enough for the server to remove some disconnected members
    else
      clock.Advance(0.02);
    Settle();
    return " " + one.name + " does " + std::to_string(action);
  }

  // Receives messages until none come any more.
  void Settle() {
    // What one client sends can bring messages to others who had their turn already, so one silent
    // round isn't enough. After a message the counter goes on from 1, and two more rounds must
    // stay silent.
    for (int quiet = 0; quiet < 3; ++quiet)
      for (Client& one : all_)
        if (one.here) {
          const std::size_t before = one.client->received.size();
          one.client->Turn();
          if (one.client->received.size() != before) quiet = 0;
        }
    for (Client& one : all_) {
      if (!one.here) continue;
      // Applied in the order of arrival and then forgotten, so that none is applied twice.
      for (const MessageObject& message : one.client->received) one.known.Receive(message);
      one.client->Forget();
    }
  }

  // Creating a room and changing it take records with the same fields, so one template fills both.
  // RoleNum is 1 to 3.
  template <class Request> Request Room(const char* name) {
    return {.RoomName = name,
            .Password = "",
            .TeamModeID = 0,
            .RoleNum = 1 + Below(3),
            .MatchModeID = 208,
            .MapID = 0,
            .BattleMode = 1,
            .bWarchWar = Below(2) != 0};
  }

  void Act(Client& one, const std::string& target, std::uint32_t action) {
    constexpr std::uint32_t kModes[] = {101, 201, 401, 402, 501, 601, 901};
    const auto send = [&](auto record) { one.client->Send(std::move(record)); };
    const auto command = [&](int number) { one.client->Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, number); };
    // Actions with several numbers are drawn more often: joining has three of 20 and inviting two,
    // so that teams fill up despite those who leave. Nothing checks whether an action makes sense
    // at the moment; the server has to cope with it.
    switch (action) {
      case 0: command(CM_TEAM_CREATE); break;
      case 1: send(TCM_TEAM_CREATE_2{.StdModeID = kModes[Below(7)]}); break;
      case 2:
      case 3: send(TCM_TEAM_INVITATION{.TargetRoles = {target}}); break;
      case 4:
      case 5:
      case 6: send(TCM_TEAM_JOIN{.InvitationRoleID = target, .Token = 0, .Password = ""}); break;
      case 7: send(TCM_TEAM_EXPEL{.MemberID = target}); break;
      case 8: send(TCM_TEAM_CAPTAIN_CHG{.MemberID = target}); break;
      case 9: send(TCM_TEAM_CHANGE_MODE{.StdModeID = kModes[Below(7)]}); break;
      case 10:
      // The vehicle in two of three cases, and 0 in the third.
      case 11: send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = Below(3) ? 110024u : 0}); break;
      case 12:
      case 13: command(CM_TEAM_READY); break;
      case 14: send(Room<TCM_TEAM_CREATE_CUSTOM>("Room")); break;
      case 15: send(TCM_TEAM_CUSTOM_JOIN{.TeamID = 0, .Password = ""}); break;
      case 16: send(Room<TCM_TEAM_CHANGE_CUSTOM>("Other")); break;
      case 17:
        send(TCM_TEAM_CHANGE_GROUP{
            .MemberID = target, .curGroupID = 0, .curSlot = 0, .joinGroupID = Below(4), .joinSlot = Below(4)});
        break;
      case 18: command(Below(3) ? int(CM_TEAM_EXIT) : int(CM_TEAM_MATCH_ENTER)); break;
      case 19:
        one.client->Leave();
        one.here = false;
        break;
      default:
        one.client->Login();
        one.client->Enter();
        // The returned player knows nothing of the time before. Messages that arrived during the
        // login aren't lost, since Settle applies them only after this.
        one.known = {};
        one.here = true;
    }
  }

  // Empty if the member knows their team as it is.
  std::string FaultOf(const Client& member) {
    const Teams::Team* team = world_.lobby.Part<Teams>().Of(member.role);
    const KnownTeam& known = member.known;
    if (!team) return known.members.empty() ? "" : "still sees a team";
    // Lets main see whether teams came about at all.
    largest = std::max<long>(largest, long(team->members.size()));
    // With equal numbers, finding each real member below is enough to show that the member sees
    // nobody else.
    if (known.members.size() != team->members.size()) return "sees another number of members";
    if (known.captain != std::to_string(team->captain)) return "sees another captain";
    if (!team->room && known.mode != std::uint32_t(team->mode->mode_id)) return "sees another mode";
    for (const Teams::Member& real : team->members) {
      const auto found = known.members.find(std::to_string(real.role));
      if (found == known.members.end()) return "misses a member";
      const KnownTeam::Member& shown = found->second;
      if (shown.vehicle != real.vehicle) return "sees another vehicle";
      if (shown.side != real.side || shown.place != real.place) return "sees a member in another place";
      // The captain's readiness isn't compared.
      if (real.role != team->captain && shown.ready != real.ready) return "is wrong about who is ready";
    }
    return "";
  }

  World& world_;
  std::mt19937 random_;
  std::vector<Client> all_;
};

}  // namespace

int main(int count, char** texts) {
  UseTables();
  // In real time, since Clock stands still except where Crowd advances it.
  const double end = RealTime() + (count > 1 ? std::atof(texts[1]) : 20);
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  Crowd crowd(world, count > 2 ? std::uint32_t(std::atoi(texts[2])) : 1);
  while (RealTime() < end) crowd.Step(clock);
  for (const auto& [what, times] : crowd.faults) std::printf("%6ld %s\n", times, what.c_str());
  std::printf("%ld steps, teams of up to %ld, %zu faults\n", crowd.steps, crowd.largest, crowd.faults.size());
  // _Exit writes no buffered output, so this has to happen first.
  std::fflush(stdout);
  // A run in which no team ever had two members fails as well, because it has compared next to
  // nothing.
  std::_Exit(!crowd.faults.empty() || crowd.largest < 2);
}
