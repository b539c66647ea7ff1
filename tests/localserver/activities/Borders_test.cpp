// What players pay for or earn now, and can take later: midnight, Monday, the end of a month and of an event pass
// before they do, while they are in the hall, while they are away, and while the server is down after it was killed.
// Afterwards they have exactly as much as a player who took it in time. Random prizes, such as paid draws and medal
// boxes, have their own tests in economy/.
#include "localserver/activities/Activities.h"
#include "localserver/activities/CentreLines.h"
#include "localserver/activities/Passes.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Cards.h"
#include "localserver/economy/Vip.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Ladder.h"
#include "localserver/social/Comrades.h"
#include "localserver/social/Mails.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "protocol/PROTO_GIFT_PACK.h"
#include "protocol/PROTO_PAGEANT.h"
#include "protocol/PROTO_PEAK_CHALLENGE.h"
#include "protocol/PROTO_RICHMAN.h"
#include "protocol/PROTO_SEASON.h"
#include "protocol/PROTO_SHOP.h"
#include "protocol/PROTO_SIGNIN.h"
#include "protocol/PROTO_SNATCH_TREASURE.h"
#include "protocol/PROTO_SUBSCRIBE.h"
#include "protocol/PROTO_TASK.h"
#include "protocol/PROTO_TASKCARNIVAL.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "protocol/PROTO_TASK_VEHICLE_STUDY.h"
#include "protocol/PROTO_TENCENTBLUEVIP.h"
#include "protocol/PROTO_VEHICLE_FACTORY.h"
#include "protocol/PROTO_VIP.h"
#include "rules/activities/EventPlan.h"
#include "rules/economy/ItemKind.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <map>
#include <set>
#include <span>

namespace borders_test {

using namespace localserver;

// Sunday evening, the last of a month: the next midnight ends everything at once.
constexpr std::int64_t kLastEvening = 1780254000;  // the 31st of May 2026
constexpr std::uint32_t kRank = 20;

// A server with a clock and a folder of its own, and Ann as its player. It begins at 19:00 local
// time, five hours before the midnight that everything is about. The clock and the folder come
// before the world, so they survive when it is killed and started again.
struct Evening {
  Clock::Stepped clock{LocalHour(0, 19, kLastEvening)};
  const TempFolder folder{"borders"};
  std::optional<World> world;
  std::optional<LobbyClient> ann;
  // Requests that were granted so far. Refusals don't fail a test, since the takers below also ask
  // for things that may not be there; whoever needs a success compares this number before and
  // after.
  int granted = 0;  // requests

  Evening() { Start(); }
  ~Evening() { Kill(); }
  // Also serves as the restart after Kill: the folder still holds the database, so Ann comes back
  // to the same role.
  void Start() {
    world.emplace(std::make_shared<IoLoop>(), World::Options{.state = folder});
    ann.emplace(*world, "Ann");
    ann->Settle();
  }
  void Kill() {  // the players aren't let out of the lobby
    ann.reset();
    world.reset();
  }
  // Ann is the first to log in on an empty folder, so her role is 1. The Ask methods rely on that
  // number, too.
  Player Her() { return world->lobby.Of(1); }
  // Needs a client, as it settles Ann afterwards. Between Kill and Start there is none.
  void Do(const std::function<void(Player&)>& work) {
    Player player = Her();
    EXPECT_TRUE(world->lobby.Do("a test", [&] { work(player); }));
    ann->Settle();
  }
  template <class Record> void Ask(Record request) {
    granted += world->lobby.Serve(1, NetProtocolManager::MessageOf(std::move(request))).granted;
  }
  template <class Type, class Command> void Ask(Type type, Command command) {
    granted += world->lobby.Serve(1, MessageObject::New(type, command)).granted;
  }
  // Puts a run into the calendar directly, so it doesn't matter what the calendar itself has
  // planned for this evening. An event that would be shown after its end isn't here: `showEnd` is
  // the same midnight.
  void Begin(std::string_view event, int param = 1) {  // it ends at midnight, too
    Do([&](Player&) {
      const std::int64_t now = Clock::UnixTime(), end = Midnight(1);
      world->lobby.Part<Activities>().Put(event,
                                          {.shown = now, .begin = now, .end = end, .showEnd = end, .param = param});
    });
  }
  void Finish(std::string_view book) {
    Do([&](Player& player) { world->lobby.Part<TaskCounts>().Finish(player, book); });
  }
  // Jumps first and turns the loop afterwards, so the server notices midnight late, in one of
  // these turns. It doesn't use Ann's client, and so also works while she is away. It needs a
  // world, which rules it out after Kill.
  void Pass(double seconds) {
    clock.Advance(seconds);
    for (int i = 0; i < 60; ++i) world->loop->Turn(0);
  }
  // Goes through the whole table of items, so anything that was gained by mistake shows up as
  // well. Items she has none of are left out.
  std::map<std::int64_t, std::int64_t> Owned() {
    std::map<std::int64_t, std::int64_t> all;
    for (const StdItem& item : GetMetaDataMap<StdItem>())
      if (const std::int64_t count = Her().Count(std::uint32_t(item.id))) all[item.id] = count;
    return all;
  }
};

// One kind of reward: `earn` runs in the evening, and `take` claims whatever can be claimed at
// that moment. `take` must bear being called again, since a player who is in time calls it before
// midnight and once more after it.
struct Thing {
  const char* name;
  void (*earn)(Evening&);
  void (*take)(Evening&);
};

const Thing kThings[] = {
    {"daily tasks, and the boxes of the day and week", [](Evening& e) { e.Finish("daily"); },
     [](Evening& e) {
       // Claims all finished tasks with one request, and then tries each box in the table.
       e.Ask(PROTO_TASKDAILY::TCM_TASKDAILY_ONEKEY{});
       for (const StdTaskRate& box : GetMetaDataMap<StdTaskRate>())
         e.Ask(PROTO_TASKDAILY::TCM_GET_PROGRESS_REWARD{.reward_id = std::uint32_t(box.protoID)});
     }},
    {"challenges", [](Evening& e) { e.Finish("challenge"); },
     [](Evening& e) {
       for (const std::uint32_t slot : {1, 2, 3}) e.Ask(PROTO_TASKCHALLENGE::TCM_TASKCHALLENGE_GETREWARD{.idx = slot});
     }},
    {"boxes of the fundraising",
     [](Evening& e) {
       for (const StdGoldExchange& way : GetMetaDataMap<StdGoldExchange>())
         e.Ask(PROTO_EXCHANGE::TCM_GOLD_EXCHANGE{.exchange_id = std::uint32_t(way.ID)});
     },
     [](Evening& e) {
       for (const StdGoldExchangeTaskFor& box : GetMetaDataMap<StdGoldExchangeTaskFor>())
         e.Ask(PROTO_EXCHANGE::TCM_GOLD_EXCHANGE_REWARD{.reward_id = std::uint32_t(box.ID)});
     }},
    {"what cards bring each day and month",
     [](Evening& e) {
       e.Do([](Player& player) {
         for (const auto card : {Cards::kMonth, Cards::kSecondMonth, Cards::kWeapons}) BeginCard(player, card);
       });
     },
     [](Evening& e) {
       for (const auto card : {Cards::kMonth, Cards::kSecondMonth, Cards::kWeapons})
         e.Ask(PROTO_CARD::TCM_GET_CARD_REWARD{.cardname = std::string(card)});
       e.Ask(PROTO_CMD_TYPE::CMD_TYPE_CARD, PROTO_CARD::CM_GET_DOUBLE_CARD_REWARD);
     }},
    {"a subscription", [](Evening& e) { EXPECT_EQ(BuyAs(*e.ann, "subscription"), 0); },
     [](Evening& e) { e.Ask(PROTO_SUBSCRIBE::TCM_SUBSCRIBE_GETREWARD{.subuscribeId = 1}); }},
    {"the VIP gift of the day", [](Evening& e) { e.Do([](Player& player) { GainVip(player, 20000); }); },
     [](Evening& e) { e.Ask(PROTO_CMD_TYPE::CMD_TYPE_VIP, PROTO_VIP::CM_GET_DAY_AWARD); }},
    {"packs that were paid for, and the bonus of their week",
     [](Evening& e) { EXPECT_EQ(BuyAs(*e.ann, "pack11", "GiftPack:11"), 0); },
     [](Evening& e) {
       // The same seed before each claim gives the same contents whether the pack is opened in the
       // evening or the day after. Otherwise chance would look like a loss.
       e.world->lobby.Random.seed(1);  // for what may be in it besides
       e.Ask(PROTO_GIFT_PACK::TCM_GET_GIFT_PACK{.std_id = 11});
       e.Ask(PROTO_GIFT_PACK::TCM_GET_GIFT_EXTEND{.gift_type = PROTO_GIFT_PACK::emGiftPack_Week});
     }},
    {"a week of supplies",
     [](Evening& e) {
       e.Begin("recharge");
       EXPECT_EQ(BuyAs(*e.ann, "recharge7"), 0);
     },
     [](Evening& e) {
       for (const StdFirstrechargeAward& day : GetMetaDataMap<StdFirstrechargeAward>())
         e.Ask(PROTO_CARD::TCM_FIRST_RECHARGE_REWARD{.awardstdid = std::uint32_t(day.ID)});
     }},
    {"the reward for buying an offer several times",
     [](Evening& e) {
       // The event's parameter is the group on offer, so it has to equal the `group_id` of the
       // requests. Five purchases reach the highest of the rewards, for 1, 3 and 5.
       e.Begin("weekoffer", 5104);
       for (int time = 0; time < 5; ++time)
         e.Ask(PROTO_SHOP::TCM_SHOP_RECOMMEND_BUY{.shop_id = 5001, .group_id = 5104, .item_id = 51041, .count = 1});
     },
     [](Evening& e) {
       for (const std::uint32_t times : {1, 3, 5})
         e.Ask(PROTO_SHOP::TCM_SHOP_RECOMMEND_REWARD{.shop_id = 5001, .group_id = 5104, .reward_id = times});
     }},
    {"levels of the pass",
     [](Evening& e) {
       e.Do([&e](Player& player) {
         e.world->lobby.Part<Passes>().Set(player, PassKind::Battle, {.level = 9, .honour = true});
       });
     },
     [](Evening& e) {
       PROTO_BATTLEPASS::TCM_REWARD all;
       for (const StdBattlepassAward& row : GetMetaDataMap<StdBattlepassAward>())
         all.id_list.push_back(std::uint32_t(row.id));
       e.Ask(std::move(all));
     }},
    {"tasks of the career, whose levels bring rewards",
     [](Evening& e) {
       e.Do([&e](Player& player) { e.world->lobby.Part<Passes>().Set(player, PassKind::Career, {.honour = true}); });
       e.Finish("career");
     },
     [](Evening& e) { e.Ask(PROTO_CAREER::TCM_CAREER_ONEKEY{}); }},
    {"grades of the season",
     [](Evening& e) {
       // `kAlone` here and `.Single = 1` in the claims below have to mean the same ladder, or
       // there would be no grade to claim.
       e.Do([&e](Player& player) { e.world->lobby.Part<Ladder>().Change(player, Ladder::kAlone, 2000); });
     },
     [](Evening& e) {
       for (const StdSports& grade : GetMetaDataMap<StdSports>())
         e.Ask(PROTO_SEASON::TCM_GET_GRADE_AWARD{.Grade = std::uint32_t(grade.min), .Single = 1});
     }},
    {"an event's tasks and boxes",
     [](Evening& e) {
       // The parameter 2 chooses the plan. CarnivalPlan and the `group_id` of the claims have to
       // use the same number.
       e.Begin("carnival", 2);
       e.Finish("event");
     },
     [](Evening& e) {
       const EventPlan plan = CarnivalPlan(2);
       for (const EventPlan::Task& task : plan.tasks)
         e.Ask(PROTO_TASKCARNIVAL::TCM_TASKCARNIVAL_GETREWARD{.task_id = task.id, .group_id = 2});
       for (const EventPlan::Box& box : plan.boxes)
         e.Ask(PROTO_TASKCARNIVAL::TCM_TASKCARNIVAL_GET_ACT_REWARD{.active_id = box.id, .group_id = 2});
     }},
    {"tasks of the activity centre",
     [](Evening& e) {
       e.Begin("drive");
       e.Finish("centre");
     },
     [](Evening& e) {
       // Of is asked again in the second pass, so it finds a box that the first pass has opened.
       for (int time = 0; time < 2; ++time)  // the box opens last
         for (const CentreLines::Open& one : e.world->lobby.Part<CentreLines>().Of(e.Her()))
           if (one.line->activity == "drive")
             e.Ask(PROTO_ACTIVITY::TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = one.line->id});
     }},
    {"tasks of the board game",
     [](Evening& e) {
       e.Begin("boardgame");
       e.Finish("board");
     },
     [](Evening& e) {
       for (const StdRichmanTask& task : GetMetaDataMap<StdRichmanTask>())
         e.Ask(PROTO_RICHMAN::TCM_RICHMAN_TASK_REWARD{.TaskID = std::uint32_t(task.ID)});
     }},
    {"points of the pageant",
     [](Evening& e) {
       e.Begin("pageant");
       // Ten items, spent in two requests of five, so none are left over to differ later.
       e.Do([](Player& player) { player.Give({2305, 10}); });
       for (int time = 0; time < 2; ++time)
         e.Ask(PROTO_PAGEANT::TCM_ACTIVITY_PAGEANT_INC_SCORE{.item_list = {{.ItemID = 2305, .ItemCount = 5}}});
     },
     [](Evening& e) {
       for (const StdPageantpoints& row : GetMetaDataMap<StdPageantpoints>())
         e.Ask(PROTO_PAGEANT::TCM_ACTIVITY_PAGEANT_SCORE_REWARD{.reward_id = std::uint32_t(row.id)});
       // Each request takes at most the next step. Those beyond the last one are refused, which
       // does no harm.
       for (int step = 0; step < 10; ++step) e.Ask(PROTO_PAGEANT::TCM_ACTIVITY_PAGEANT_REWARD{});
     }},
    {"boxes of the treasure hunt",
     [](Evening& e) {
       e.Begin("treasure");
       // The draw has to name the run it belongs to by its begin, so this is read back after the
       // event was put into the calendar.
       const std::int64_t begun = e.world->lobby.Part<Activities>().Now("treasure")->begin;
       for (const StdSnatchTreasurecurrency& way : GetMetaDataMap<StdSnatchTreasurecurrency>())
         for (int time = 0; time < 5; ++time)
           e.Ask(PROTO_SNATCH_TREASURE::TCM_SNATCH_TREASURE_LOTTERY{
               .count = std::uint32_t(way.id), .activityID = 1, .begin_time = std::uint32_t(begun)});
     },
     [](Evening& e) {
       // After midnight the event may be gone. The request is then sent with a begin of 0.
       const auto run = e.world->lobby.Part<Activities>().Now("treasure");
       for (const StdSnatchTreasureRewards& box : GetMetaDataMap<StdSnatchTreasureRewards>())
         e.Ask(PROTO_SNATCH_TREASURE::TCM_SNATCH_TREASURE_REWARD{
             .reward_id = std::uint32_t(box.id), .activityID = 1, .begin_time = run ? std::uint32_t(run->begin) : 0});
     }},
    {"check-in: the month's last evening",
     [](Evening& e) {
       // Makes today the 30th day of check-in: the first was 29 days ago, and days 1 to 30 all get
       // a row. Rows from her login are deleted first, so that none is there twice.
       e.Do([](Player& player) {
         player.db.Run("INSERT OR REPLACE INTO sign_first VALUES (?, ?)", player.role, player.lobby.Day() - 29);
         player.db.Run("DELETE FROM sign WHERE role = ?", player.role);
         for (int day = 1; day <= 30; ++day) player.db.Run("INSERT INTO sign VALUES (?, 0, ?)", player.role, day);
       });
     },
     [](Evening& e) {
       // The rewards are numbered 100 plus their days, from 103 for three days to 130 for all
       // thirty.
       for (const std::uint32_t days : {3, 7, 15, 22, 30}) e.Ask(PROTO_SIGNIN::TCM_GET_REWARD{.reward_id = 100 + days});
     }},
    {"packages of a game hall's member",
     [](Evening& e) {
       // Membership ends at the coming midnight, together with everything else.
       e.Do([](Player& player) {
         player.db.Run("INSERT OR REPLACE INTO blue_vip VALUES (?, ?, 0, 0, 3)", player.role, Midnight(1));
       });
     },
     [](Evening& e) {
       for (const StdBlueDiamond& row : GetMetaDataMap<StdBlueDiamond>())
         e.Ask(PROTO_TENCENTBLUEVIP::TCM_TENCENTBLUEVIP_GETAWARD{.id = {std::uint32_t(row.indexid)}});
     }},
    {"New Year's presents",
     [](Evening& e) {
       e.Begin("newyear");
       e.Finish("newyear");
     },
     [](Evening& e) {
       for (const StdTaskNewYear& row : GetMetaDataMap<StdTaskNewYear>())
         e.Ask(PROTO_TASK::TCM_TASKNEWYEAR_GETREWARD{.taskstdid = std::uint32_t(row.ID), .show = 1});
     }},
};

// InTime claims before midnight and is what the others are measured against. Here and Away differ
// in whether the player is in the lobby at midnight. With Killed, no server is running then, and
// the next one has to catch up when it starts.
enum class Way { InTime, Here, Away, Killed };

// What the player owns two days later, after having taken everything that still waits.
std::map<std::int64_t, std::int64_t> OwnedAfter(std::span<const Thing> things, Way way) {
  // Six hours after 19:00 it is 1:00 on Monday, the first of the next month.
  constexpr double kSixHours = 6 * 3600, kADay = 86400;  // s
  Evening evening;
  evening.Do([](Player& player) {
    player.SetLevel(kRank);
    player.Give({{kGold, 50000}, {kSilver, 1000000}});
  });
  for (const Thing& thing : things) thing.earn(evening);
  if (way == Way::InTime)
    for (const Thing& thing : things) {
      // At least one request has to be granted for each thing. Otherwise nothing would have been
      // earned, and all ways would agree without having tested anything.
      const int before = evening.granted;
      thing.take(evening);
      EXPECT_GT(evening.granted, before) << thing.name << ": nothing to take";
    }
  if (way == Way::Away) {
    evening.ann->Leave();
    // Gives the server a turn to notice that she has left before the clock jumps.
    evening.Pass(1);
  }
  if (way == Way::Killed) evening.Kill();
  // Without a world there is no loop to turn, so just the clock moves.
  if (way == Way::Killed)
    evening.clock.Advance(kSixHours);
  else
    evening.Pass(kSixHours);
  if (way == Way::Killed) evening.Start();
  if (way == Way::Away) {
    evening.ann->Login();
    evening.ann->Enter();
  }
  evening.Pass(60);
  // All ways claim here, also InTime: a second claim must bring nothing, and what belongs to the
  // new day is the same for everybody.
  for (const Thing& thing : things) thing.take(evening);
  // After another midnight, rewards that are sent instead of claimed have arrived, and TakeAll
  // adds them to what she owns.
  evening.Pass(kADay);
  evening.Do([&](Player& player) { evening.world->lobby.Part<Mails>().TakeAll(player); });
  return evening.Owned();
}

// Lists what `is` has more or less than `was`; an empty text means that they are equal. With 3 of
// item 5 against 1, and none of item 7 against 2, it returns "2 × 5, -2 × 7, ".
std::string Difference(const std::map<std::int64_t, std::int64_t>& is,
                       const std::map<std::int64_t, std::int64_t>& was) {
  std::map<std::int64_t, std::int64_t> sums = is;
  // An item that is missing in `is` starts at 0 here and becomes negative, so losses are found as
  // well.
  for (const auto& [item, count] : was) sums[item] -= count;
  std::string text;
  for (const auto& [item, count] : sums)
    if (count) text += Format("{0} × {1}, ", count, item);
  return text;
}

TEST(Borders, LoseAndDoubleNothing) {
  UseTables();
  // Returns one line for each way whose result differs from that of a player who was in time.
  const auto compare = [](std::span<const Thing> things) {
    const auto inTime = OwnedAfter(things, Way::InTime);
    std::string all;
    for (const auto& [way, name] :
         {std::pair(Way::Here, "in the hall"), {Way::Away, "away"}, {Way::Killed, "after the server was killed"}})
      if (const std::string difference = Difference(OwnedAfter(things, way), inTime); !difference.empty())
        all += Format("{0}: {1}\n", name, difference);
    return all;
  };
  // All things share one evening at first, which takes four worlds. Only if something differs does
  // each thing get evenings of its own, to name the one at fault.
  if (compare(kThings).empty()) return;  // all in one evening
  for (const Thing& thing : kThings) EXPECT_EQ(compare({&thing, 1}), "") << thing.name;
  // Things may differ together although each of them is right alone, so the test has to fail here
  // in any case.
  ADD_FAILURE() << "something was lost or doubled";
}

// The first request of the new day comes before the server has noticed midnight.
TEST(Borders, ARequestRightAfterMidnightTakesNothingTwice) {
  UseTables();
  const auto take = [](Evening& e) { e.Ask(PROTO_CARD::TCM_GET_CARD_REWARD{.cardname = std::string(Cards::kMonth)}); };
  Evening evening;
  evening.Do([](Player& player) {
    player.SetLevel(kRank);
    BeginCard(player, Cards::kMonth);
  });
  const std::int64_t gold = evening.Her().Count(kGold);
  take(evening);
  // Half a second past midnight. The clock moves without a turn of the loop, so the next request
  // is served by a server that hasn't begun the new day.
  evening.clock.Advance(5 * 3600 + 0.5);
  take(evening);
  evening.Pass(60);
  evening.Do([&](Player& player) { evening.world->lobby.Part<Mails>().TakeAll(player); });
  // The card brings 5 gold per day: one share for the evening and one for the new day, no matter
  // whether it was claimed or came by mail.
  EXPECT_EQ(evening.Her().Count(kGold), gold + 2 * 5) << "once for each day";
}

// A battle ends after midnight, when its player has left: its progress doesn't replace what was done the day before.
TEST(Borders, ABattleThatEndsTomorrowKeepsTodaysTasks) {
  UseTables();
  std::int64_t silver[2];
  // The same evening twice, without and with the late battle. `late` is also the index of the
  // result.
  for (const bool late : {false, true}) {
    Evening evening;
    evening.Do([](Player& player) { player.SetLevel(kRank); });
    evening.Finish("daily");
    evening.ann->Leave();
    evening.Pass(1);
    // One second past midnight, together with the second above.
    evening.Pass(5 * 3600);
    if (late) evening.Do([](Player& player) { Did(player, PROTO_TASKCOND::ETaskCondType_FightCount, 1); });
    evening.Pass(86400);
    evening.ann->Login();
    evening.ann->Enter();
    evening.Do([&](Player& player) { evening.world->lobby.Part<Mails>().TakeAll(player); });
    silver[late] = evening.Her().Count(kSilver);
  }
  // The battle may bring something of its own, so more is fine, but less means that yesterday's
  // tasks were lost. The next line rules out that both are simply 0.
  EXPECT_GE(silver[1], silver[0]);
  EXPECT_GT(silver[0], 0);
}

TEST(Borders, MailsWithUnclaimedRewardsSayWhereTheseComeFrom) {
  UseTables();
  Evening evening;
  evening.Do([](Player& player) {
    player.SetLevel(kRank);
    player.Give({{kGold, 50000}, {kSilver, 1000000}});
  });
  for (const Thing& thing : kThings) thing.earn(evening);
  evening.Finish("");
  evening.Pass(6 * 3600);
  int mails = 0;
  for (const Mails::Record& mail : evening.world->lobby.Part<Mails>().Of(1)) {
    if (mail.template_ != kUnclaimedMail || mail.param_list.empty()) continue;  // of an event without a name
    ++mails;
    // The names are joined with "&". With one more at each end, an empty name shows as "&&"
    // wherever it stands: "a&" becomes "&a&&".
    EXPECT_EQ(("&" + mail.param_list[0] + "&").find("&&"), std::string::npos) << mail.param_list[0];
  }
  EXPECT_EQ(mails, 1);
}

// ---- claims

// How somebody is late, besides the midnight that ends the day, the week, the month, all events and the check-in:
enum class Late {
  Midnight,
  Alone
};  // their guild and their mentor dismiss them, and their newcomer's account is deleted

using Claims = std::map<OddRequests::Command, std::string>;

// Bob leads Ann's guild and is her mentor, and she guides Cid. All of them have what before.txt lists.
void Meet(Evening& e, OddRequests& odd) {
  // Bob and Cid log in after Ann, which makes them roles 2 and 3. BeAlone and OwnedAfter use these
  // numbers, so this has to run once, on a new server.
  e.Do([](Player& ann) {
    for (const char* name : {"Bob", "Cid"}) {
      Player one = ann.lobby.Of(ann.lobby.Part<Accounts>().Login(name, "secret"));
      ann.lobby.CreateRole(one, name);
    }
  });
  odd.Prepare(e.Her());
  e.Do([](Player& ann) {
    Lobby& lobby = ann.lobby;
    Player bob = lobby.Of(2);
    bob.SetLevel(kRank);
    bob.Give({{kGold, 50000}, {kSilver, 1000000}});
    // Each pair is a pupil and their mentor: Ann with Bob, and Cid, who is role 3, with Ann.
    lobby.db.Run("INSERT OR REPLACE INTO comrade VALUES (?, ?), (?, ?)", ann.role, bob.role, 3, ann.role);
    // What `kThings` buys, and tasks that before.txt lists as done.
    lobby.db.Run("DELETE FROM subscription");
    lobby.db.Run("DELETE FROM tally WHERE name GLOB 'claimed promotion*'");
    Guilds& guilds = lobby.Part<Guilds>();
    // With immediate joining from level 1, Ann's application makes her a member without Bob's
    // consent.
    guilds.Found(bob, {.Name = "Foxes", .JoinLevel = 1, .JoinSet = PROTO_ARMY_FRAME::eJoinSet_Immediate});
    guilds.Apply(ann, guilds.Of(bob.role)->id);
  });
}

// Undoes what Meet has tied. Bob acts as leader and mentor, and Cid's role is deleted before the
// account. What Ann has earned through them must still reach her.
void BeAlone(Evening& e) {
  e.Do([&](Player& ann) {
    Lobby& lobby = ann.lobby;
    Player bob = lobby.Of(2);
    lobby.Part<Guilds>().Expel(bob, ann.role);
    lobby.Part<Comrades>().LetGo(bob, ann.role);
    lobby.Delete(3);
    lobby.Part<Accounts>().Delete(3);
  });
}

// Requests that begin what brings a reward later.
const OddRequests::Command kBegin[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_TASK_VEHICLE_STUDY, PROTO_TASK_VEHICLE_STUDY::CM_QUERY_TASK},
    {PROTO_CMD_TYPE::CMD_TYPE_TASK_VEHICLE_STUDY, PROTO_TASK_VEHICLE_STUDY::CM_GET_TASK},
    {PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE, PROTO_PEAK_CHALLENGE::CM_TASK_SELECT},
    {PROTO_CMD_TYPE::CMD_TYPE_VEHICLEFACTORY, PROTO_VEHICLE_FACTORY::CM_SALVAGE_ORDER_BEGIN},
    {PROTO_CMD_TYPE::CMD_TYPE_VEHICLEFACTORY, PROTO_VEHICLE_FACTORY::CM_SALVAGE_REQUEST}};

// Sends all valid requests for these claims, and returns those that were granted.
Claims Take(Evening& e, OddRequests& odd, const Claims& claims) {
  Claims granted;
  for (int round = 0; round < 2; ++round)  // some rewards open others
    for (const auto& claim : claims)
      for (const MessageObject& request : odd.All(1, claim.first)) {
        // Before each request, not just once: the draws then don't depend on which other claims
        // came earlier.
        e.world->lobby.Random.seed(1);  // for what may be in it besides
        // A claim counts as granted if at least one of its requests was.
        if (odd.Try(1, request).granted) granted.insert(claim);
      }
  return granted;
}

// What Ann owns two days after an evening on which she had earned everything, and claimed some of it.
std::map<std::int64_t, std::int64_t> OwnedAfter(Late late, const Claims& inTime, Claims* granted = nullptr) {
  constexpr double kSixHours = 6 * 3600, kADay = 86400;  // s
  Evening evening;
  {
    OddRequests odd(*evening.world, 1);
    // Comes before the things are earned, since it clears the subscription and the tally that
    // would stand in the way of buying them.
    Meet(evening, odd);
    for (const Thing& thing : kThings) thing.earn(evening);
    for (const OddRequests::Command& begins : kBegin)
      for (const MessageObject& request : odd.All(1, begins)) odd.Try(1, request);
    evening.Do([&](Player& ann) {
      TaskCounts& tasks = ann.lobby.Part<TaskCounts>();
      Player cid = ann.lobby.Of(3);
      for (Player* one : {&ann, &cid}) tasks.Finish(*one, "");
    });
    // Claims in time are made before Ann is left alone and before midnight. An empty `inTime`
    // means that everything is claimed late.
    const Claims taken = Take(evening, odd, inTime);
    if (granted) granted->insert(taken.begin(), taken.end());
    if (late == Late::Alone) BeAlone(evening);
    evening.Pass(kSixHours);
    evening.Pass(60);
    // The late round tries all claims, also those already granted, so anything that is given twice
    // shows in the result.
    Take(evening, odd, OddRequests::LateClaims());
  }
  evening.Pass(kADay);
  evening.Do([&](Player& player) { evening.world->lobby.Part<Mails>().TakeAll(player); });
  return evening.Owned();
}

// Every request that gives goods and takes none, by the "late" lines of tests/rig/requests.
TEST(Borders, WhoeverIsLateGetsWhatTheyHaveEarned) {
  UseTables();
  const Claims all = OddRequests::LateClaims();
  for (const auto& [late, name] : {std::pair(Late::Midnight, "after midnight"), {Late::Alone, "alone"}}) {
    Claims granted;
    const auto inTime = OwnedAfter(late, all, &granted);
    for (const auto& claim : all) {
      // Claims can exclude each other, so one that was refused among the others gets an evening in
      // which it is the only one.
      if (!granted.contains(claim.first)) OwnedAfter(late, {claim}, &granted);  // another request may have claimed it
      EXPECT_TRUE(granted.contains(claim.first))
          << claim.second << ": nothing to claim. Let players earn it, in before.txt";
    }
    // Nothing is claimed in time here, so all has to come from late claims and the mail.
    const auto nothing = OwnedAfter(late, {});
    if (Difference(nothing, inTime).empty()) continue;
    for (const auto& claim : all)
      EXPECT_EQ(Difference(nothing, OwnedAfter(late, {claim})), "") << claim.second << ", " << name;
    ADD_FAILURE() << "something was lost or doubled " << name;
  }
}

// What a storage has no room for waits in the mail.
TEST(Borders, AFullStorageLosesNothing) {
  UseTables();
  // More than any of the storages below can hold, which the check of HasRoom confirms.
  constexpr std::int64_t kTooMany = 1100;
  Evening evening;
  std::set<std::int32_t> kinds;
  std::vector<std::uint32_t> items;
  for (const StdItem& item : GetMetaDataMap<StdItem>()) {
    const Lobby::Kind* kind = evening.world->lobby.BecomesAtOnce(&item);
    const bool isMoney = TurnsInto(&item, PROTO_ITEMPACK::ItemType_Currency);  // has room for much more
    // Takes one item for each kind of storage with limited room: insert succeeds only for the
    // first item with this `item_to_param1`. BecomesAtOnce may return null, so `kind` is tested
    // first.
    if (kind && kind->room && !isMoney && kinds.insert(item.item_to_param1).second)
      items.push_back(std::uint32_t(item.id));
  }
  EXPECT_EQ(items.size(), 3u) << "weapons, pieces of the command room, and the crew";
  Mails& mails = evening.world->lobby.Part<Mails>();
  for (const std::uint32_t item : items) {
    evening.Do([&](Player& player) { player.Give({item, kTooMany}); });
    const std::int64_t stored = evening.Her().Count(item);
    EXPECT_FALSE(evening.Her().HasRoom(item));
    ASSERT_EQ(mails.Of(1).front().items.size(), 1u);
    // What didn't fit has to be in the newest mail: both parts together make up the 1100.
    EXPECT_EQ(mails.Of(1).front().items[0].count + stored, kTooMany);
    const auto take = [&] {
      return evening.world->lobby.Serve(
          1, NetProtocolManager::MessageOf(PROTO_EMAIL::TCM_GETITEM{.EmailId = mails.Of(1).front().emailId}));
    };
    // The refusal has to leave the mail as it is, since the same one is taken again below.
    EXPECT_EQ(take().refusal, eRoom_StorageFull);
    // Empties all three tables, whichever of them this item is stored in.
    for (const char* table : {"equip", "command_piece", "crew"})
      evening.world->db.Run(Format("DELETE FROM {0} WHERE role = 1", table));
    EXPECT_TRUE(take().granted);
    // `stored` is also the room of the empty storage. If that were 1000, the 100 from the mail
    // would all fit; if it were 300, only 300 of the other 800 would.
    EXPECT_EQ(evening.Her().Count(item), std::min(kTooMany - stored, stored));
  }
}

}  // namespace borders_test
