// Players who stay in the hall learn by themselves what others only learn because they log in: at midnight, when an
// event begins or ends.
#include "base/Format.h"
#include "base/Split.h"
#include "localserver/activities/Activities.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/OddRequests.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace staying_players_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;

// Of these, a login tells everything in one message, and later ones only tell what has changed.
constexpr int kInParts[] = {CMD_TYPE_EMAIL,
                            CMD_TYPE_ITEM,
                            CMD_TYPE_VIP,
                            CMD_TYPE_FLASHSALEGIFT,
                            CMD_TYPE_SWITCH,
                            CMD_TYPE_BATTLEPASS,
                            CMD_TYPE_SOCIAL_ARMY_FRAME};

class StayingPlayers : public testing::Test {
protected:
  using Id = std::pair<std::uint32_t, std::uint32_t>;  // type and number of a message
  using Words = std::vector<std::string>;              // "price=300"
  using Told = std::map<Id, Words>;

  Player Her() { return world.lobby.Of(1); }
  void Do(const std::function<void(Player&)>& work) {
    EXPECT_TRUE(world.lobby.Do("a test", [&] {
      Player player = Her();
      work(player);
    }));
    ann.Settle();
  }
  void Pass(double seconds) {
    clock.Advance(seconds);
    ann.Settle();
  }
  Told LogIn() {
    constexpr double kPause = 2;  // s; the server answers no more often
    Pass(kPause);
    ann.Forget();
    ann.Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
    ann.Settle();
    EXPECT_TRUE(ann.Received(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END));
    Told all;
    for (const MessageObject& one : ann.received) {
      const std::string text = OddRequests::Describe(one, proto::Sender::Server);
      Words& words = all[{one.CmdType, one.Cmd}];
      ForEachPart(text, " ", [&words](std::string_view word) { words.emplace_back(word); });
    }
    return all;
  }
  static std::string NameOf(const std::string& word) { return word.substr(0, word.rfind('=')); }
  // Learns which values change by themselves, such as the seconds until an offer ends.
  void Begin() {
    Told first = LogIn();
    Pass(61);
    told = LogIn();
    for (const auto& [id, words] : told)
      for (std::size_t i = 0; i < std::min(words.size(), first[id].size()); ++i)
        if (words[i] != first[id][i]) clocks[id].insert(NameOf(words[i]));
  }
  void ExpectNews(const std::string& when, const std::function<void()>& happen) {
    ann.Forget();
    happen();
    ann.Settle();
    const auto heard = std::exchange(ann.received, {});
    Told before = std::exchange(told, LogIn());
    for (const auto& [id, words] : told) {
      const auto steady = [&](Words all) {
        std::erase_if(all, [&](const std::string& word) { return clocks[id].contains(NameOf(word)); });
        return all;
      };
      const Words was = steady(before[id]), is = steady(words);
      if (was == is || id.first == CMD_TYPE_TASKACH) continue;  // games ask for achievements when they show them
      ++changes;
      const bool inParts = std::ranges::count(kInParts, int(id.first));
      if (std::ranges::any_of(heard, [&](const MessageObject& one) {
            return one.CmdType == id.first && (inParts || one.Cmd == id.second);
          }))
        continue;
      const auto [old, now] = std::ranges::mismatch(was, is);
      ADD_FAILURE() << Format("{0}: only a login tells {1}/{2}, in which {3} is {4} now", when, id.first, id.second,
                              old == was.end() ? "nothing" : *old, now == is.end() ? "nothing" : *now);
    }
  }

  Clock::Stepped clock{Midnight(1, 1780254000) - 600};  // Sunday, the 31st of May 2026
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Told told;
  std::map<Id, std::set<std::string>> clocks;
  int changes = 0;
};

TEST_F(StayingPlayers, HearOfTheNextDay) {
  OddRequests odd(world, 1);
  odd.Prepare(Her());
  for (const OddRequests::Command& command : odd.Commands())  // uses up what there is each day
    if (!odd.IsRare(command))
      if (const auto request = odd.NextOf(command, 1)) odd.Try(1, *request);
  ann.Settle();
  Begin();
  ExpectNews("midnight", [&] { Pass(900); });
  EXPECT_GT(changes, 15);
}

TEST_F(StayingPlayers, HearOfEvents) {
  constexpr std::int64_t kLasts = 2 * Activities::kLook;
  Do([](Player& player) { player.SetLevel(60); });
  Begin();
  std::string last = "nothing";
  for (const DataRow& row : ServerRows(world.lobby, "activities.tsv")) {
    const std::string name = row.Text("name");
    ExpectNews(Format("{0} has ended, and {1} begins", last, name), [&] {
      Pass(kLasts);
      Do([&](Player&) { world.lobby.Part<Activities>().Start(name, kLasts); });
      Pass(Activities::kLook + 1);
    });
    last = name;
  }
  EXPECT_GT(changes, 50);
}

}  // namespace staying_players_test
