// The calendar of events: a whole year, a server that is offline for a week, and events for single players.
#include "localserver/activities/Activities.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/Chat.h"
#include "protocol/PROTO_TASK.h"
#include "rules/activities/TaskStatus.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/InTimeZone.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/Tables.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace calendar_test {

using namespace localserver;

using Clock::kDay;
// Each inner list is a ring whose events take turns, so the tests expect one running event from
// each. Order matters in the first one: after "treasure", the offline test expects "boxes".
const std::vector<std::vector<std::string>> kRings = {
    {"treasure", "boxes", "capsules", "lucky"},
    {"halfmonth", "pageant", "boardgame", "ranking", "medals", "campwar", "carnival", "peak"},
    {"drive", "sale", "collection", "vehicle", "marksmen"}};

// A server with its own calendar, which records which steps of which events were called.
struct EventCalendar : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  // Works on a copy of the calendar, since several tests append to activities.tsv or rewrite it.
  // The source path is relative, so the tests have to run in the folder that contains data/server.
  EventCalendar() {
    std::filesystem::copy("data/server", data,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    Restart();
  }
  ~EventCalendar() override { people.clear(); }

  // Builds a new server on the same two folders, so it finds the database and the calendar as the
  // last one left them. The clients go first, as they are built on the world. Handlers are
  // registered anew for the new world, while `calls` keeps its counts, so a step that is repeated
  // after a restart shows up as 2.
  void Restart() {
    people.clear();
    world.reset();
    world.emplace(std::make_shared<IoLoop>(), World::Options{.state = state, .data = data});
    const auto takePart = [&](const std::string& name) {
      const auto step = [this, name](int step) {
        // A run is known by its name, role and begin: role 0 for an event that is for everybody,
        // the player's own role for one such as "veteran". A second run of the same event gets its
        // own counters.
        return [this, name, step](const localserver::Run& run) { ++calls[{name, run.role, run.begin}][step]; };
      };
      Events().On(name, {.begun = step(0), .over = step(1), .ended = step(2)});
    };
    for (const auto& ring : kRings) std::ranges::for_each(ring, takePart);
    for (const char* name : {"drivegoods", "medalgoods", "newyear", "training", "veteran", "rankbag", "weekendbag",
                             "fortnight", "fuel", "late"})
      takePart(name);
    // On an empty database, this order gives the roles their numbers: Ann is role 1 and people[0],
    // Bob is role 2 and people[1].
    for (const char* name : {"Ann", "Bob", "Eve"}) people.emplace_back(*world, name);
    Pass(60);
  }
  Activities& Events() { return world->lobby.Part<Activities>(); }
  // The clock jumps in one go. Only the first client settles, so a test that looks at Bob's
  // messages has to settle his client itself.
  void Pass(double seconds) {
    clock.Advance(seconds);
    people.front().Settle();
  }
  // The temporary stream closes at the end of the statement, so the line is in the file before the
  // server looks at it again.
  void Write(const std::string& line) { std::ofstream(data / "activities.tsv", std::ios::app) << line << "\n"; }
  std::string OnFrom(const std::vector<std::string>& ring) {  // names of the running events, each followed by a space
    std::string on;
    for (const std::string& name : ring)
      if (const auto run = Events().Now(name); run && run->IsOn()) on += name + " ";
    return on;
  }
  void ExpectOnce() const {
    for (const auto& [run, steps] : calls)
      for (const int count : steps) EXPECT_LE(count, 1) << std::get<0>(run) << " at " << std::get<2>(run);
  }

  // Members are built in this order and destroyed in reverse: the clock and the folders have to be
  // there before the world and outlast it, and the clients have to go before it.
  Clock::Stepped clock{1767571200 + 12 * 3600};  // Monday, the 5th of January 2026
  const TempFolder data{"calendar_data"}, state{"calendar_state"};
  std::map<std::tuple<std::string, RoleId, std::int64_t>, std::array<int, 3>> calls;
  std::optional<World> world;
  std::deque<LobbyClient> people;
};

TEST_F(EventCalendar, HoldsThreeEventsEachDayOfAYear) {
  std::set<std::string> weeks, seen;
  world->db.Run("UPDATE role SET level = 13");  // events need players who can take part, some of them three
  for (int day = 0; day < 365; ++day, Pass(kDay)) {
    // From now on the first ring has a fifth event, which may fill a day on which none of the
    // other four runs. The weeks are therefore compared before this day only.
    if (day == 100) Write("late\t2999\t\tring draw\t7");
    std::string all;
    for (const auto& ring : kRings) {
      std::string on = OnFrom(ring);
      if (&ring == &kRings[0] && on.empty()) on = OnFrom({"late"});
      // Each name ends with a space, so one space means one running event: "boxes " passes, an
      // empty text or "boxes lucky " doesn't.
      EXPECT_EQ(std::ranges::count(on, ' '), 1) << "on day " << day << ": " << on;
      all += on;
    }
    // Day 0 is a Monday, so this compares days 0, 7 and so on up to 98: fifteen weeks, no two of
    // which may have the same three events.
    if (day < 100 && Clock::LocalDate().tm_wday == 1) {
      EXPECT_TRUE(weeks.insert(all).second) << all << "comes twice";
    }
    const auto drive = Events().Now("drive"), goods = Events().Now("drivegoods");
    if (drive) {
      EXPECT_TRUE(goods && goods->begin == drive->begin && goods->end == drive->end + 2 * kDay);
    }
    // Day 0 is the 5th of January, so days 0 and 1 still belong to the New Year's event, and day
    // 353 is the 24th of December.
    EXPECT_EQ(Events().Now("newyear").has_value(), day < 2 || day >= 353) << day;  // from Christmas Eve on
    EXPECT_TRUE(Events().Now("fuel"));
  }
  for (const auto& [run, steps] : calls) {
    seen.insert(std::get<0>(run));
    // Twenty days after its begin, a run must have gone through all three steps. Younger runs may
    // still be going on, so for them ExpectOnce just makes sure that no step came twice.
    const bool isOver = std::get<2>(run) + 20 * kDay < Clock::UnixTime();
    if (isOver) {
      EXPECT_EQ(steps, (std::array{1, 1, 1})) << std::get<0>(run) << " at " << std::get<2>(run);
    }
  }
  ExpectOnce();
  EXPECT_EQ(seen.count("late"), 1u) << "a line that was written meanwhile";
  for (const auto& ring : kRings)
    for (const std::string& name : ring) EXPECT_TRUE(seen.contains(name)) << name;
}

// With a server that only runs while they play, nobody has been there in the last week.
TEST_F(EventCalendar, AlsoHoldsAllEventsForPlayersWhoComeEveryTenDays) {
  std::set<std::string> seen;
  for (int visit = 0; visit < 30; ++visit) {
    world->db.Run("UPDATE role SET level = 13");
    // The world closes before the clock moves, so the server doesn't live through the ten days but
    // finds them gone when it starts. Thirty visits make 300 days.
    people.clear();
    world.reset();
    clock.Advance(10 * kDay);
    Restart();
    for (const auto& ring : kRings)
      for (const std::string& name : ring)
        if (Events().Now(name)) seen.insert(name);
  }
  for (const auto& ring : kRings)
    for (const std::string& name : ring) EXPECT_TRUE(seen.contains(name)) << name;
}

TEST_F(EventCalendar, WhatGoesWithAnEventAlsoBeginsWithADatedOne) {
  std::string calendar = GameUtil::GetStringFromFile(data / "activities.tsv");
  const std::string line = "medals\t2205\t\t", ring = "ring great";
  // The clock starts on a Monday, so "mon" in place of the ring lets the medals begin by date. The
  // line of their goods stays as it is, and yet they must begin at the same moment.
  calendar.replace(calendar.find(line) + line.size(), ring.size(), "mon");
  std::ofstream(data / "activities.tsv") << calendar;
  world->db.Run("UPDATE role SET level = 9");
  Pass(60);
  const auto medals = Events().Now("medals"), goods = Events().Now("medalgoods");
  ASSERT_TRUE(medals && goods);
  EXPECT_EQ(goods->begin, medals->begin);
}

// Rented machines begin with UTC; others move to another country.
TEST_F(EventCalendar, ContinuesInAnotherTimeZone) {
  // In these rules, the sign counts westwards: "AEST-10" is ten hours ahead of UTC, "PST8" eight
  // hours behind. Between the two, local time falls back by 18 hours.
  const char* const zones[] = {"UTC0", kBerlin, "AEST-10", "PST8", "UTC0"};
  std::optional<InTimeZone> zone;
  for (const char* const rules : zones) {
    zone.reset();
    zone.emplace(rules);
    for (int day = 0; day < 8; ++day, Pass(kDay)) {
      for (const auto& ring : kRings) EXPECT_NE(OnFrom(ring), "") << rules << ", " << day;
      EXPECT_TRUE(Events().Now("weekoffer")) << rules << ", " << day;
    }
  }
}

// Games count down to the end, and show what the event leaves behind when the server says that it is over.
TEST_F(EventCalendar, EndsEventsOnTime) {
  EXPECT_TRUE(Events().Start("sale", 40));
  // This leaves 9 of the 40 seconds. Older messages are then forgotten, so the one that counts has
  // to arrive between here and `kBehind` plus one second after the end.
  Pass(31);
  people[0].Forget();
  Pass(10 + kBehind);
  EXPECT_TRUE(people[0].Received(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, PROTO_ACTIVITY::SM_ACTIVITY_EXPIRED));
}

// The server's operator can disable chat and renaming for a while, also in the calendar.
TEST_F(EventCalendar, DisablesChatAndRenaming) {
  const Player ann = world->lobby.Online()[0];
  world->lobby.Do("a rank", [&] { ann.SetLevel(9); });
  const auto says = [&] {
    Pass(10);
    return world->lobby.Do("a line", [&] { world->lobby.Part<Chat>().Say(ann, Chat::World, 0, "Good evening"); });
  };
  const auto renames = [&](const std::string& name) {
    people[0].Send(PROTO_ROLE::TCM_CHANGE_ROLENAME{.RoleName = name});
    return people[0].Await<PROTO_ROLE::TSM_CHANGE_ROLENAME>().error;
  };
  EXPECT_TRUE(says());
  people[0].Forget();
  EXPECT_TRUE(Events().Start("nochat", 60));
  EXPECT_FALSE(says());
  const auto message = people[0].Await<PROTO_ACTIVITY::TSM_ACTIVITY_LIST>().activities;
  const auto closing = std::ranges::find(message, 1025u, &PROTO_ACTIVITY::TACTIVITY::activity_id);
  ASSERT_NE(closing, message.end());
  EXPECT_EQ(closing->tab_hide, 0u) << "clients only apply events that aren't hidden";
  Pass(90);
  EXPECT_TRUE(says());

  std::string calendar = GameUtil::GetStringFromFile(data / "activities.tsv");
  const std::string line = "norename\t1026\t\t";
  // 5 is the length of "never", so just that word is replaced in the line.
  calendar.replace(calendar.find(line + "never"), line.size() + 5, line + "always");
  std::ofstream(data / "activities.tsv") << calendar;
  people[0].Forget();
  Pass(60);
  EXPECT_EQ(std::ranges::count(people[0].Await<PROTO_ACTIVITY::TSM_ACTIVITY_LIST>().activities, 1026u,
                               &PROTO_ACTIVITY::TACTIVITY::activity_id),
            1);
  EXPECT_EQ(renames("Annabel"), eRoom_Closed);
}

TEST_F(EventCalendar, EndsEventsThatExpiredWhileTheServerWasOffline) {
  ASSERT_EQ(OnFrom(kRings[0]), "treasure ");
  const std::int64_t begun = Events().Now("treasure")->begin;
  Write("late\t2999\t\tring draw\t7");
  Restart();
  EXPECT_EQ(Events().Now("treasure")->begin, begun) << "a running event keeps its times";
  EXPECT_EQ((calls[{"treasure", 0, begun}]), (std::array{1, 0, 0}));
  // Eleven days go by without a server. Its next start has to make up for both missing steps and
  // then go on in the ring.
  clock.Advance(11 * kDay);
  Restart();
  EXPECT_EQ((calls[{"treasure", 0, begun}]), (std::array{1, 1, 1}));
  EXPECT_EQ(OnFrom(kRings[0]), "boxes ") << "the line after the one that ran last";
  ExpectOnce();
}

TEST_F(EventCalendar, AnnouncesEventsToAllAndChecksTheRank) {
  using PROTO_ACTIVITY::TSM_ACTIVITY_LIST;
  const Player ann = world->lobby.Of(1);
  EXPECT_FALSE(Events().Now(ann, "treasure")) << "her rank doesn't allow it yet";
  people[0].Forget();
  world->lobby.Do("a rank", [&] { ann.SetLevel(12); });
  EXPECT_TRUE(Events().Now(ann, "treasure"));
  EXPECT_EQ(people[0].Await<TSM_ACTIVITY_LIST>().activities.front().activity_id, 2101u);
  // Bob's client takes in what is still on its way before it forgets, or an older list could pass
  // for the new one.
  people[1].Settle();
  people[1].Forget();
  world->lobby.Do("a test", [&] { Events().Start("lucky", 600); });
  const auto isAnnounced = [&] {
    const auto all = people[1].Await<TSM_ACTIVITY_LIST>().activities;
    return std::ranges::find(all, 2104u, &PROTO_ACTIVITY::TACTIVITY::activity_id) != all.end();
  };
  EXPECT_TRUE(isAnnounced());
  people[1].Settle();
  people[1].Forget();
  Pass(630);
  EXPECT_EQ(people[1].Await<PROTO_ACTIVITY::TSM_ACTIVITY_EXPIRED>().activity_id, (std::vector{2104u}));
  EXPECT_FALSE(isAnnounced());
  EXPECT_FALSE(Events().Start("nothing", 600));
}

// Players who are online at midnight get the event's first day, too.
TEST_F(EventCalendar, BeginsAtMidnightBeforeTheNewDayCounts) {
  world->lobby.Do("a rank", [&] { world->lobby.Of(1).SetLevel(12); });
  const std::tm now = Clock::LocalDate();
  // tm_yday counts from 0, so the 24th of December is 357 in a year of 365 days. From the 5th of
  // January, which is 4, that is 353 days ahead.
  const std::int64_t christmasEve = LocalHour(357 - now.tm_yday, 0);  // the 24th of December
  clock.Advance(double(christmasEve - Clock::UnixTime() - 1));
  people[0].Settle();
  people[0].Settle();
  ASSERT_FALSE(Events().Now("newyear"));
  people[0].Forget();
  clock.Advance(1.5 + kBehind);
  people[0].Settle();
  ASSERT_TRUE(Events().Now("newyear"));
  PROTO_TASK::TSM_TASKNEWYEAR_LIST presents;
  // Later lists replace earlier ones. If none has come, the list stays empty and the size check
  // stops the test.
  for (const MessageObject& message : people[0].received)
    if (const auto received = message.Rec<PROTO_TASK::TSM_TASKNEWYEAR_LIST>()) presents = *received;
  ASSERT_EQ(presents.task.size(), 7u);
  // The first present can already be taken. If the new day were counted before the event began, it
  // would still be running.
  EXPECT_EQ(presents.task[0].status, std::uint32_t(kTaskWaits));
  EXPECT_EQ(presents.task[1].status, std::uint32_t(kTaskRuns));
}

TEST_F(EventCalendar, HasEventsForOnePlayerAlone) {
  const Player ann = world->lobby.Of(1), bob = world->lobby.Of(2);
  const auto rise = [&](std::uint32_t rank) { world->lobby.Do("a rank", [&] { ann.SetLevel(rank); }); };
  rise(2);
  EXPECT_TRUE(Events().Now(ann, "training")) << "her first week";
  EXPECT_FALSE(Events().Now(ann, "rankbag"));
  rise(7);
  EXPECT_EQ(Events().Now(ann, "rankbag")->param, 7);
  EXPECT_FALSE(Events().Now(bob, "rankbag"));
  Pass(4 * kDay);
  EXPECT_FALSE(Events().Now(ann, "rankbag"));
  people[0].Leave();
  people[1].Settle();
  for (int day = 0; day < 15; ++day) {
    // Pass would settle Ann's client, which has left, so the clock moves directly and Bob's client
    // settles instead.
    clock.Advance(kDay);
    people[1].Settle();
  }
  people[0].Login();
  people[0].Enter();
  const auto back = Events().Now(ann, "veteran");
  ASSERT_TRUE(back);
  EXPECT_EQ(back->param, 4);
  EXPECT_FALSE(Events().Now(bob, "veteran"));
  EXPECT_FALSE(Events().Now(ann, "training"));
  Pass(8 * kDay);
  EXPECT_EQ((calls[{"veteran", 1, back->begin}]), (std::array{1, 1, 1}));
}

}  // namespace calendar_test
