/*
 * Changes operators' files in a private copy of data/server and checks what players then get from
 * a world that runs on it. Some files are written before Ann logs in, others while she is online,
 * so the tests also show that a running server notices changes. Time passes by a stepped clock,
 * which lets minutes or days go by without waiting. Sheets here often lack columns or rows, and
 * the server must cope with that.
 */
#include "base/Files.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "localserver/activities/Activities.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_GIFT_PACK.h"
#include "protocol/PROTO_LOTTERY.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <algorithm>
#include <filesystem>
#include <sstream>
#include <string_view>
#include <vector>

namespace {

using namespace localserver;

// What operators write into files of data/server.
struct OperatorSettings : testing::Test {
  OperatorSettings() {
    std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
    world = std::make_unique<World>(std::make_shared<IoLoop>(), World::Options{.data = data});
  }
  void File(const char* name, const std::string& text) const { GameUtil::SaveStringToFile(data / name, text); }

  // Drops the lines that start with one of the beginnings and saves the rest. A beginning should
  // include the tab after the first cell: "boxes6" alone would also match a line that starts with
  // "boxes60".
  void RemoveLines(const char* name, const std::vector<std::string_view>& beginnings) const {
    std::istringstream sheet(GameUtil::GetStringFromFile(data / name));
    std::string rest;
    for (std::string line; std::getline(sheet, line);)
      if (std::ranges::none_of(beginnings, [&line](std::string_view one) { return line.starts_with(one); }))
        rest += line + "\n";
    File(name, rest);
  }

  // The order of these members matters: data is made from folder, and since destruction runs
  // backwards, the world ends before its folder and clock do.
  Clock::Stepped clock;
  const TempFolder folder{"operator_settings"};
  const std::filesystem::path data = folder / "data";
  std::unique_ptr<World> world;
};

TEST_F(OperatorSettings, MaintenanceIsAnnouncedAndThenAdmitsNobody) {
  LobbyClient ann(*world, "Ann");
  const auto gateway = [&] { return ann.Ask("/gateway", ann.gateway["login_data"]).value("error", 0); };
  // The format below drops the seconds, so the closing is 541 to 600 seconds away. The loop's 60
  // steps of 9 seconds make 540 and stay just before it; the 90 seconds after the loop make 630
  // and pass it.
  const std::tm date = Clock::LocalDate(Clock::UnixTime() + 10 * 60);
  char begin[20];
  std::strftime(begin, sizeof begin, "%Y-%m-%d %H:%M", &date);
  File("maintenance.txt", Format("# Soon\n{0}\n", begin));
  std::vector<int> warnings;
  for (int i = 0; i < 60; ++i) {
    EXPECT_EQ(gateway(), 0);
    clock.Advance(9);
    // Forgetting earlier messages first makes a warning count only in the step in which it came.
    ann.Forget();
    ann.Settle();
    for (const MessageObject& one : ann.received)
      if (const auto line = one.Rec<PROTO_CHAT::TSM_CHAT_SYSTEM_ROLLINGBULLETIN>())
        warnings.push_back(std::stoi(std::string(line->ParamList.at(0))));
  }
  // One warning each at 10, 5 and 1 minutes, although the loop looks many times within each
  // minute.
  EXPECT_EQ(warnings, (std::vector{10, 5, 1}));
  clock.Advance(90);
  EXPECT_EQ(gateway(), int(eHttp_LoginMaintain));
  // A file with nothing but a comment opens the server again, and the word "Now" closes it without
  // a date. Both work at the next request, with no restart and no step of the clock.
  File("maintenance.txt", "# No more\n");
  EXPECT_EQ(gateway(), 0);
  File("maintenance.txt", "Now\n");
  EXPECT_EQ(gateway(), int(eHttp_LoginMaintain));
}

TEST_F(OperatorSettings, AMistypedTimeClosesNothingAndIsLoggedOnce) {
  LobbyClient ann(*world, "Ann");
  // Static, because the lambda below captures nothing. It outlives the test, so it is cleared in
  // case the test is repeated.
  static std::string faults;
  faults.clear();
  SetExceptionReport(
      [](std::string_view place, std::string_view fault) { faults += Format("{0}: {1}\n", place, fault); });
  std::string expected;
  // In turn: the wrong order of the date, a dot instead of the colon, no time of day, and no date
  // at all.
  for (const char* time : {"31.12.2026 22:30", "2026-12-31 22.30", "2026-12-31", "tomorrow"}) {
    File("maintenance.txt", Format("{0}\n", time));
    EXPECT_FALSE(ann.Ask("/gateway", ann.gateway["login_data"]).contains("error")) << time;
    // Several turns with the same file must not log the fault again, so expected grows by one line
    // for each text.
    for (int i = 0; i < 3; ++i) {
      clock.Advance(6);
      ann.Turn();
    }
    expected += Format("maintenance.txt: \"{0}\" is no time like 2027-01-31 22:30, so the server stays open\n", time);
  }
  // Without this, faults of later tests would still be collected here.
  SetExceptionReport(nullptr);
  EXPECT_EQ(faults, expected);
}

TEST_F(OperatorSettings, NoticesHaveAPeriod) {
  File("notices.tsv", "record_id\tname\tfrom\tuntil\n1\tOld\t2020-01-01\t2020-01-02\n2\tAlways\t\t\n");
  LobbyClient ann(*world, "Ann");
  const auto notices = ann.Await<PROTO_ACTIVITY::TSM_NOTICE_LIST>().notice_list;
  ASSERT_EQ(notices.size(), 2u);
  // The last day counts in full: from the start of January 1 to the last second of January 2 is 2
  // * 86400 - 1 = 172799 seconds. The notice is sent although its period is long over.
  EXPECT_EQ(notices[0].end_time - notices[0].begin_time, 2u * 24 * 60 * 60 - 1);
  // An empty "from" becomes 0, and an empty "until" a time still to come.
  EXPECT_EQ(notices[1].begin_time, 0u);
  EXPECT_EQ(notices[1].notice_type, 1u) << "the board's first page";
  EXPECT_GT(notices[1].end_time, std::uint64_t(Clock::UnixTime()));
}

TEST_F(OperatorSettings, AdvertsWithoutAPictureAreLeftOut) {
  // Row 1 has show_type 0 and needs no picture. Of those with show_type 1, row 2 names none, row 3
  // names one that can't be found, and row 4 names page.css, which is enough to stay.
  File("notices.tsv",
       "record_id\tcontent\tbackground\tshow_type\n1\tText\t\t0\n2\tText\t\t1\n3\t\tmisspelt.jpg\t1\n4\t\tpage."
       "css\t1\n");
  LobbyClient ann(*world, "Ann");
  const auto notices = ann.Await<PROTO_ACTIVITY::TSM_NOTICE_LIST>().notice_list;
  ASSERT_EQ(notices.size(), 2u);
  EXPECT_EQ(notices[0].record_id, 1u);
  EXPECT_EQ(notices[1].record_id, 4u);
}

TEST_F(OperatorSettings, CardsAndBonusesCanBeLeftOut) {
  using namespace PROTO_CMD_TYPE;
  // One card and one bonus are left. The server must still send the prices and the card list at
  // each login, and the list of bonuses must shrink to one entry.
  File("cards.tsv", "name\tdays\tdaily\n98zhongshengka\t0\t2001|3\n");
  File("pack_bonuses.tsv", "gift_type\titems\n0\t2001|1\n");
  LobbyClient ann(*world, "Ann");
  world->lobby.Do("a rank", [&] { world->lobby.Online().at(0).SetLevel(12); });
  for (int login = 0; login < 4; ++login) {  // each time another card may be offered
    ann.Leave();
    ann.Settle();
    clock.Advance(86400);
    ann.Login();
    ann.Enter();
    EXPECT_TRUE(ann.Received(CMD_TYPE_CHARGE, PROTO_CHARGE::SM_CHARGE_ITEM)) << "the prices, at login " << login;
    EXPECT_TRUE(ann.Received(CMD_TYPE_CARD, PROTO_CARD::SM_CARD_LIST));
  }
  EXPECT_EQ(ann.Await<PROTO_GIFT_PACK::TSM_EXTEND_GIFT_PACK_INFO>().extend_list.size(), 1u);
}

TEST_F(OperatorSettings, PermanentCardsThatEndArentSold) {
  // A card like yueka may last 7 days. Of the two zhongshengka cards, the one with 30 days is left
  // out and the one with 0, which means no end, is sold.
  File("cards.tsv", "name\tdays\nyueka\t7\n68zhongshengka\t30\n98zhongshengka\t0\n");
  LobbyClient ann(*world, "Ann");
  std::string sold;
  for (const auto& card : ann.Await<PROTO_CARD::TSM_CARD_LIST>().List) sold += std::string(card.cardname) + " ";
  EXPECT_EQ(sold, "yueka 98zhongshengka ");
}

TEST_F(OperatorSettings, GoodsWithoutALimitArentSoldOutInOtherGames) {
  // The sheet has no column for a limit. The game would take a max_count of 0 for sold out, so the
  // server must send a larger number.
  File("activity_lines.tsv", "activity\tid\ttakes\tgives\nsale\t1201\t2001|5\t1001|1\n");
  LobbyClient ann(*world, "Ann");
  world->lobby.Do("a rank", [&] { world->lobby.Online().at(0).SetLevel(12); });
  ann.Settle();
  // What came before the event is dropped, so that the list awaited below is one sent after its
  // start.
  ann.Forget();
  world->lobby.Do("the event", [&] { world->lobby.Part<Activities>().Start("sale", 3600); });
  ann.Settle();
  const auto goods = ann.Await<PROTO_ACTIVITY::TSM_ACTIVITY_BUY>().buy_list;
  ASSERT_EQ(goods.size(), 1u);
  EXPECT_GT(goods[0].max_count, 0u);
}

TEST_F(OperatorSettings, PrizePoolsWithoutPrizesAreClosed) {
  RemoveLines("draws.tsv", {"boxes6\t", "lucky.2\t"});
  LobbyClient ann(*world, "Ann");
  world->lobby.Do("the events", [&] {
    world->lobby.Online().at(0).SetLevel(20);
    for (const char* event : {"boxes", "lucky"}) world->lobby.Part<Activities>().Start(event, 3600);
  });
  // Ann comes back once the events run, so what she receives on entering takes them into account.
  ann.Leave();
  ann.Settle();
  ann.Login();
  ann.Enter();
  EXPECT_EQ(ann.Await<PROTO_ACTIVITY::TSM_ACTIVITY_LUCKY_BUY_LIST>().lucky_buy_list.size(), 2u);
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_LOTTERY, PROTO_LOTTERY::CM_LOTTERY_REQUEST);
  EXPECT_EQ(ann.Await<PROTO_LOTTERY::TSM_LOTTERY_RESULT>().item_list.size(), 2u);
}

TEST_F(OperatorSettings, BoxesThatCantBeOpenedAnyMoreArePaidBack) {
  LobbyClient ann(*world, "Ann");
  const Player player = world->lobby.Online().at(0);
  world->lobby.Do("the event", [&] {
    player.SetLevel(20);
    world->lobby.Part<Activities>().Start("boxes", 3600);
  });
  // The price is measured as the loss of gold, so the test doesn't depend on the number in the
  // tables.
  const std::int64_t gold = player.Count(kGold);
  ann.Send(PROTO_LOTTERY::TCM_BUY_REQUEST{.lottery_id = 6, .lottery_mode = 2});
  ann.Settle();
  const std::int64_t price = gold - player.Count(kGold);
  // Stops here if nothing was bought, since a refund of 0 would otherwise equal a price of 0.
  ASSERT_GT(price, 0);
  RemoveLines("draws.tsv", {"boxes6\t"});
  // Five steps of 1000 seconds outlast the event's 3600. The gold comes by mail, so it is added up
  // from the mails and not from what the player holds.
  for (int i = 0; i < 5; ++i) {
    clock.Advance(1000);
    ann.Settle();
  }
  std::int64_t back = 0;
  for (const Mails::Record& mail : world->lobby.Part<Mails>().Of(player.role))
    for (const auto& one : mail.items)
      if (one.id == kGold) back += one.count;
  EXPECT_EQ(back, price);
}

TEST_F(OperatorSettings, TheTowerKeepsToTheCalendar) {
  LobbyClient ann(*world, "Ann");
  world->lobby.Do("a rank", [&] { world->lobby.Online().at(0).SetLevel(12); });
  PROTO_TEAM::TCM_TEAM_CREATE_PVE_ALONE floor{.StdModeID = 701, .LevelId = 1};
  floor.SelectedVehicle.Make().VehicleID = kKestrel;
  // Writes a calendar with one line for mode 7, asks for the floor and returns the refusal, 0 if
  // there is none. The opening fills three cells: "0\t24\t2" means begin 0, end 24, vehicles 2.
  // The 5 after it is runs.
  const auto refusal = [&](const char* opening, const char* days = "0,1,2,3,4,5,6") {
    File("calendar.tsv", Format("mode\tdays\tbegin\tend\tvehicles\truns\n7\t{0}\t{1}\t5\n", days, opening));
    return world->lobby.Serve(world->lobby.Online().at(0).role, NetProtocolManager::MessageOf(floor)).refusal;
  };
  // Begin and end are equal, so the mode is never open, even with all seven days listed.
  EXPECT_EQ(refusal("0\t0\t"), eTeam_Closed);
  EXPECT_EQ(refusal("0\t24\t1", ""), eTeam_Closed) << "on no day";
  EXPECT_EQ(refusal("0\t24\t2"), eTeam_Limits) << "only helicopters";
  EXPECT_EQ(refusal("0\t24\t1"), 0u);
}

TEST_F(OperatorSettings, TheLauncherShowsTheirNotice) {
  LobbyClient ann(*world, "Ann");
  // Written after the login, yet the next request shows it, without the comment line.
  File("launcher.txt", "# A comment\nBattle night!\n");
  const Json answer = ann.Ask("/notice_upgrade", Json::object());
  EXPECT_EQ(answer["Notice"], "Battle night!");
  EXPECT_EQ(ann.Ask("/platform/known", {{"uid", "Ann"}})["known"], 1);
  // One different letter makes the name unknown.
  EXPECT_EQ(ann.Ask("/platform/known", {{"uid", "Anm"}})["known"], 0);
}

}  // namespace
