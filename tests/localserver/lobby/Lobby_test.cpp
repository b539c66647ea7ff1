/*
 * Tests the lobby from login to stored state: accounts, names, bans, rate limits, rollback, timed
 * work, purchases and recovery after a crash. Tests run a World in this process and talk to it
 * through LobbyClient, where Await waits for one kind of message and Settle lets pending traffic
 * finish. State is prepared and checked directly through the lobby and its database. Where time
 * matters, a stepped clock is moved by hand, and the loop has to turn afterwards for due work to
 * run. The crash tests close, kill or damage a world and open its folder again.
 */
#include "localserver/lobby/Lobby.h"

#include "base/Files.h"
#include "base/Guard.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Names.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_SETTING.h"
#include "rules/economy/Prices.h"
#include "rules/lobby/Errors.h"
#include "rules/social/RenameCard.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <deque>

namespace {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_ROLE;
using namespace PROTO_SETTING;

// The loop is declared before the world that uses it, and is shared so that a test can run a
// second world with other options on it. Of looks a role up by its current name, so after a rename
// the new name is needed. An unknown name gives role 0.
struct LobbyTest : testing::Test {
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  Player Of(const char* name) {
    return world.lobby.Of(world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name).value_or(0));
  }
};

TEST_F(LobbyTest, NewPlayerChoosesANameAndFindsEverythingAgain) {
  LobbyClient ann(world, "Ann");
  const TcltRoleInfo role = *ann.Await<TSM_ROLE_INFO>().RoleInfo;
  EXPECT_EQ(role.Name, "Ann");
  EXPECT_EQ(role.Gold, 1000u);
  ann.Send(TCM_SETTING{.Settings = {{.Id = 2, .nValue = 7, .sValue = "seven"}}});
  ann.Settle();
  ann.Connect();
  ann.Enter();
  EXPECT_EQ(ann.Await<TSM_SETTING>().Settings[0].sValue, "seven");
}

// A server behind a router doesn't know its own address. Battles are at the one that the player has logged in to.
TEST_F(LobbyTest, PlayersStayAtTheAddressThatTheyUse) {
  LobbyClient ann(world, "Ann");
  EXPECT_EQ(world.lobby.HostFor(ann.OnServer().role), "127.0.0.1");
  // The same login data is sent again, now through another host name. The gateway's answer names
  // that host as the gate, and the lobby takes it over for battles once Ann has connected and
  // entered with this answer.
  HttpRequest request{.path = "/gateway", .body = ann.gateway["login_data"].dump(), .host = "tanks.example"};
  ann.gateway = ReadJson(world.lobby.Answer(request).body);
  EXPECT_EQ(ann.gateway["gates"][0]["ip"], "tanks.example");
  ann.Connect();
  ann.Enter();
  EXPECT_EQ(world.lobby.HostFor(ann.OnServer().role), "tanks.example");
}

// UDP knows only IPv4 addresses, and limits count each network once.
TEST_F(LobbyTest, PlayersHaveTheSameIPv4AddressAtAServerForIPv6) {
  World::Options options;
  options.lobby.ip = "::";
  World open(loop, options);
  LobbyClient ann(open, "Ann");
  // A socket for IPv6 reports an IPv4 client in the mapped form ::ffff:127.0.0.1. The prefix has
  // to go.
  EXPECT_EQ(open.lobby.NetworkOf(ann.OnServer().role), "127.0.0.1");
}

TEST_F(LobbyTest, LinksHaveIPv6AddressesInBrackets) {
  const HttpRequest request{.path = "/notice_upgrade", .host = "2001:db8::7", .fromSameMachine = false};
  const Json answer = ReadJson(world.lobby.Answer(request).body);
  // A port follows the address after a colon, and without brackets it would read as one more group
  // of the address.
  EXPECT_EQ(answer["Code"], Format("[2001:db8::7]:{0}", world.LauncherPort()));
  EXPECT_EQ(answer["downloadLink"], Format("http://[2001:db8::7]:{0}/pull/index.html", world.LauncherPort()));
}

TEST_F(LobbyTest, PlayersReconnectWhileAnotherDeviceOfTheirsWaitsAtTheLogin) {
  LobbyClient ann(world, "Ann");
  // The answer is dropped, as by a device that gets no further than the login. Connect still uses
  // the gateway data from before, which this login mustn't make invalid.
  ann.Ask("/account_login", {{"login_data", {{"uid", "Ann"}, {"token", "secret of Ann"}}}});
  ann.Connect();
  ann.Enter();
}

TEST_F(LobbyTest, DeletedAccountsCantCreateARole) {
  LobbyClient ann(world, "Ann");
  ann.DeleteAccount();
  // The connection outlives the account, so the request does arrive. The check for any role at all
  // also shows that deletion removed the old one.
  ann.Send(TCM_CREATE_ROLE{.RoleName = "Ann"});
  ann.Settle();
  EXPECT_FALSE(world.db.First<int>("SELECT 1 FROM role"));
  EXPECT_TRUE(world.lobby.Online().empty());
}

TEST_F(LobbyTest, NamesAreFreeAndFit) {
  LobbyClient ann(world, "Ann"), eve(world, "Eve");
  // Seven of the names below are accepted. With nine more cards, none is refused for lack of a
  // card.
  Of("Ann").Give({kRenameCard, 9});
  // The limit is 14 columns, and a Chinese character takes two: seven make 14 and fit, eight make
  // 16 and don't. Spaces at the ends are cut off first, so the last name counts as 13. Names are
  // compared without regard to case, width or look-alike letters. Invisible characters, a mark
  // without a letter before it and three marks on one letter are invalid, while two marks are
  // normal in Thai. The order matters: "ANN" is free because she is called "Eve 2" by then.
  const std::pair<const char*, std::uint32_t> kNames[] = {{"  ", eRoom_NameLength},
                                                          {"eve", eRoom_NameTaken},
                                                          {"\u0415v\u0435", eRoom_NameTaken},       // two are Cyrillic
                                                          {"\uff25\uff36\uff25", eRoom_NameTaken},  // wide letters
                                                          {"Eve 2", 0},
                                                          {"ANN", 0},
                                                          {"fifteen letters", eRoom_NameLength},
                                                          {"a\tb", eRoom_NameInvalid},
                                                          {"[ff0000]Bob", eRoom_NameInvalid},
                                                          {"Ann\u200b", eRoom_NameInvalid},
                                                          {"\u202eBob", eRoom_NameInvalid},
                                                          {"a BITCH", eRoom_NameForbidden},
                                                          {"\u0301nn", eRoom_NameInvalid},
                                                          {"\u0e01\u0e49\u0e4a\u0e49", eRoom_NameInvalid},
                                                          {"\u0e01\u0e35\u0e49\u0e27", 0},
                                                          {"<Bob> 1*", 0},
                                                          {"坦克坦克坦克坦", 0},
                                                          {"坦克坦克坦克坦克", eRoom_NameLength},
                                                          {"четырнадцатькк", 0},
                                                          {" Four teen let ", 0}};
  for (const auto& [name, error] : kNames) {
    ann.Send(TCM_CHANGE_ROLENAME{.RoleName = name});
    EXPECT_EQ(ann.Await<TSM_CHANGE_ROLENAME>().error, error) << name;
  }
  EXPECT_EQ(Of("Four teen let").Level(), 1u);
}

// Players see some random numbers, such as in proposed names: the next ones, such as of a prize, mustn't follow from
// them.
TEST(LobbyChance, NobodyCanComputeIt) {
  World world(std::make_shared<IoLoop>(), {.seed = 0});
  std::mt19937 known(7);
  // Seeds the lobby's generator with a known value. If its state simply carried over, the next
  // request would draw the first number of mt19937(7), which is what known() returns.
  world.lobby.Do("one request", [&] { world.lobby.Random.seed(7); });
  world.lobby.Do("the next", [&] { EXPECT_NE(world.lobby.Random(), known()); });
}

// Nobody can seem to speak for the game, however they write it.
TEST(LobbyNames, TheGamesOwnAreReserved) {
  // The list mixes Latin, Cyrillic and Greek look-alikes, wide and accented letters, and digits or
  // signs used as letters: in "5y$t3m 7", 5 and $ stand for s and 3 for e. Both functions have to
  // agree on each name.
  for (const char* name :
       {"Admin",    "TheAdmin", "Admin Bob", "\u0410dm1n_7", "\u0391dmin", "G\u039c", "ADMÍN",    "ａｄｍｉｎ",
        "GM",       "gm.Bob",   "Bob-GM",    "system",       "SERVER 3",   "Сервер",  "АДМИН",    "Система",
        "系统公告", "官方小王", "Hệ Thống",  "ทีมงาน",        "4dmin",      "5erver",  "5y$t3m 7", "Th3 @dm!n",
        "News 7",   "Новости",  "Tin Tức",   "最新公告",     "ข่าว 7",      "ข่่าว"}) {
    EXPECT_TRUE(IsReserved(name)) << name;
    EXPECT_THROW(CheckPublicName(name), Refused) << name;
  }
  // A plain search for the reserved words would refuse these: "Badminton" contains "admin",
  // "Observer" contains "server" and "Sigma" contains "gm". Digits alone or beside ordinary words
  // are fine too.
  for (const char* name : {"Badminton", "Admiral", "Observer", "Gman", "Ecosystem", "Sigma", "Staff Sgt Bob", "Nazir",
                           "777", "_", "4", "Server4U", "Mods 4 fun", "ขาว", "ข้าว"})
    EXPECT_EQ(CheckPublicName(name), name);
}

// Combining marks are drawn on top of each other, and could cover the lines above.
TEST(LobbyNames, CombiningMarksAreLimited) {
  // Of the five marks on the first letter, two stay. The zero-width space among them is removed
  // and doesn't start the count again, whereas the accent on the e is within the limit.
  EXPECT_EQ(VisiblePart("\u0e01\u0e35\u0e49\u0e49\u200b\u0e49\u0e49 e\u0301!"), "\u0e01\u0e35\u0e49 e\u0301!");
}

TEST_F(LobbyTest, EachNewNameTakesACard) {
  LobbyClient ann(world, "Ann");
  const std::pair<const char*, std::uint32_t> kNames[] = {
      {"Ann", 0}, {"a\tb", eRoom_NameInvalid}, {"Marta", 0}, {"Ann", eRoom_ItemNotEnough}};
  // The cards have to run out exactly at the last entry: "Marta" still goes through, and the way
  // back to "Ann" doesn't.
  for (const auto& [name, error] : kNames) {
    ann.Send(TCM_CHANGE_ROLENAME{.RoleName = name});
    EXPECT_EQ(ann.Await<TSM_CHANGE_ROLENAME>().error, error) << name;
  }
  EXPECT_EQ(Of("Marta").Count(kRenameCard), 0);
}

TEST_F(LobbyTest, ForbiddenMarkupIsRemovedFromOldNames) {
  const TempFolder folder("names");
  {
    // The names go directly into the table, past the checks for new ones. The block closes this
    // world before the next one opens the same folder and cleans them.
    World before(loop, {.state = folder});
    before.db.Execute(
        "INSERT INTO role (id, name) VALUES (1, 'Ann'), (2, '[ff0000]Ann'), (3, '[b]Bob[/b]'), (4, 'Eve')");
  }
  World after(loop, {.state = folder});
  const auto name = [&](RoleId role) { return after.lobby.Of(role).Name(); };
  EXPECT_EQ(name(1) + name(3) + name(4), "AnnBobEve");
  // Without its markup this name would be "Ann", which role 1 has already. The test therefore
  // leaves open what it becomes and only rules out brackets.
  EXPECT_EQ(name(2).find_first_of("[]"), std::string::npos);
}

// Behind a tunnel or relay on the server's machine, all players seem to be there.
TEST_F(LobbyTest, OnlyOperatorsMayCheatOrHaveAnOperatorsName) {
  constexpr struct {
    const char *player, *address;
    bool machineCheats, may;
  } kCases[] = {{"Eve", "127.0.0.1", true, true},
                {"Eve", "127.0.0.2", true, false},
                {"Eve", "127.0.0.1", false, false},
                {"Ann", "127.0.0.1", false, true},
                {"Ann", "127.0.0.2", false, true}};
  for (const auto& [player, address, machineCheats, may] : kCases) {
    SCOPED_TRACE(Format("{0} from {1}, {2}", player, address, machineCheats));
    World::Options options{.cheats = {"Ann", "Admin"}, .machineCheats = machineCheats};
    options.lobby.ip = "0.0.0.0";
    World open(loop, options);
    LobbyClient one(open, "Eve", address);
    // The client always logs in as Eve, and the role is renamed in the database afterwards. The
    // list is thus compared with the name that the role has when the command comes.
    open.db.Run("UPDATE role SET name = ?", std::string(player));
    one.Send(PROTO_GM::TCM_GM{.TextContent = "@rank 3"});
    EXPECT_EQ(one.Await<PROTO_GM::TSM_GM>().TextContent, may ? "Rank set" : "You may not cheat here");
    // "Admin" is on the list, so whoever took that name in any spelling would become an operator.
    // Others are told that it is taken.
    one.Send(TCM_CHANGE_ROLENAME{.RoleName = "aDMIN"});
    EXPECT_EQ(one.Await<TSM_CHANGE_ROLENAME>().error, may ? 0u : std::uint32_t(eRoom_NameTaken));
  }
}

TEST_F(LobbyTest, AFailedStepIsUndoneInMemoryToo) {
  std::string undone;
  // The handlers run after this loop has ended, so each keeps its own copy of step. The first
  // handler succeeds and its undo work is dropped; the second throws, and its undo work alone
  // runs.
  for (const std::string step : {"first", "second"})
    world.lobby.OnEnter([&, step](Player&) {
      world.lobby.IfUndone([&undone, step] { undone += step; });
      if (step == "second") throw std::runtime_error("a test");
    });
  LobbyClient ann(world, "Ann");
  EXPECT_EQ(undone, "second");
}

TEST_F(LobbyTest, OthersHearOfQuickChangesOnceASecond) {
  Clock::Stepped clock;
  World server(loop, {});
  std::string told;
  int state = 0;
  for (int i = 0; i < 100; ++i) {
    state = i;
    // The first call for a key runs at once, while state is 0. The other 99 become one call a
    // second later, which reads state only then and so tells 99. "another" has its own key and
    // doesn't wait for the first.
    server.lobby.schedule.TellOthers("a state", [&] { told += Format("{0} ", state); });
    if (i == 50) server.lobby.schedule.TellOthers("another", [&] { told += "other "; });
  }
  for (int i = 0; i < 5; ++i) {
    clock.Advance(0.5);
    loop->Turn(0);
    loop->Turn(0);
  }
  EXPECT_EQ(told, "0 other 99 ");
}

TEST_F(LobbyTest, BannedPlayersAreDisconnectedAndCantLogIn) {
  Clock::Stepped clock;
  // A copy of the data, named after the process, lets the test rewrite the list of bans without
  // touching the shared files or another run's copy.
  const auto data = std::filesystem::temp_directory_path() / ("bans_" + std::to_string(getpid()));
  std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
  World server(loop, {.data = data});
  LobbyClient ann(server, "Ann");
  GameUtil::SaveStringToFile(data / "banned.tsv", "name\tuntil\nann\t2999-01-01\n");
  // The file is read again on a timer, so it takes a step of the clock and a turn of the loop
  // before a change has any effect. The ban on "ann" applies to "Ann".
  clock.Advance(6);
  EXPECT_EQ(ann.Await<PROTO_ROOM_MAIN::TSM_REFUSED_LOGIN>().RefuseLoginReason, 1u);
  EXPECT_TRUE(server.lobby.Online().empty());
  EXPECT_EQ(ann.Ask("/gateway", ann.gateway["login_data"])["error"], eHttp_BannedLogin);
  GameUtil::SaveStringToFile(data / "banned.tsv", "name\tuntil\n");
  clock.Advance(6);
  ann.Turn();
  ann.Turn();
  EXPECT_FALSE(ann.Ask("/gateway", ann.gateway["login_data"]).contains("error"));

  // The lambda below captures nothing, so it can reach this string only because it is static. It
  // would keep its text if the test ran again in the same process, hence the clear.
  static std::string faults;
  faults.clear();
  SetExceptionReport(
      [](std::string_view place, std::string_view fault) { faults += Format("{0}: {1}\n", place, fault); });
  GameUtil::SaveStringToFile(data / "banned.tsv", "# Bans\r\n\r\nname\tuntil\r\nbobb\t\r\nann\t1.1.2999\r\n");
  clock.Advance(6);
  ann.Turn();
  ann.Turn();
  SetExceptionReport(nullptr);
  const std::string file = (data / "banned.tsv").string();
  EXPECT_EQ(faults, file + ":5: until: \"1.1.2999\" is no day like 2027-01-31\n" + file +
                        ":4: name: \"bobb\" is no player's name\n");
  // Ann wasn't banned before this file. Her row counts although its date can't be read, so a
  // typing error doesn't let a banned player in.
  EXPECT_EQ(ann.Ask("/gateway", ann.gateway["login_data"])["error"], eHttp_BannedLogin);
  // A file that is empty, has no header or has a header without tabs is not taken as a list
  // without bans. The bans read before stay in force.
  for (const char* damaged : {"", "# Bans\n", "name until\nann\n"}) {
    GameUtil::SaveStringToFile(data / "banned.tsv", damaged);
    clock.Advance(6);
    ann.Turn();
    ann.Turn();
    EXPECT_EQ(ann.Ask("/gateway", ann.gateway["login_data"])["error"], eHttp_BannedLogin) << damaged;
  }
  std::filesystem::remove_all(data);
}

TEST_F(LobbyTest, SecondLoginEndsTheFirst) {
  LobbyClient first(world, "Ann"), second(world, "Ann");
  EXPECT_EQ(first.Await<PROTO_ROOM_MAIN::TSM_REFUSED_LOGIN>().RefuseLoginReason, 2u);
  // Cleared after the refusal, so that any answer to the next request would show. The old
  // connection must get none.
  first.received.clear();
  first.Send(TCM_GET_ROLENAME{.lang_id = 1});
  first.Settle();
  EXPECT_TRUE(first.received.empty());
  EXPECT_EQ(world.lobby.Online().size(), 1u);
  // The old login data has ended too, or the first client could come straight back and push out
  // the second.
  EXPECT_EQ(first.Ask("/gateway", first.gateway["login_data"])["error"], eHttp_LoginNotAllowed);
}

TEST_F(LobbyTest, WrongSecretIsRefused) {
  LobbyClient ann(world, "Ann");
  const Json answer = ann.Ask("/account_login", {{"login_data", {{"uid", "Ann"}, {"token", "guessed"}}}});
  EXPECT_EQ(answer["error"], eHttp_TokenCheckID_PWD_WRONG);
  EXPECT_FALSE(answer.contains("login_data"));
}

TEST(LobbyStrangers, AreThoseWhoseLastLoginFailed) {
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {.lobby = {.loginSeconds = 30}});
  LobbyClient ann(world, "Ann"), eve(world, "Eve");
  // Eve was logged in until this failed attempt. Her connection stays open, but once the 30
  // seconds for logging in are over, it no longer keeps the server busy. Ann leaves first because
  // a player would.
  eve.Send(PROTO_ROOM_MAIN::TCM_LOGIN{.login_data = "{}"});
  EXPECT_NE(eve.Await<PROTO_ROOM_MAIN::TSM_LOGIN>().Error, 0u);
  EXPECT_TRUE(world.Busy());
  ann.Leave();
  clock.Advance(31);
  eve.Settle();
  EXPECT_FALSE(world.Busy());
}

TEST_F(LobbyTest, NewAccountsAreLimitedByNetwork) {
  Clock::Stepped clock;
  const auto create = [&](int count, const std::string& network) {
    int created = 0;
    for (int i = 0; i < count; ++i) {
      HttpRequest request{.path = "/account_login", .network = network};
      // The clock's time in the name makes the accounts of the second batch new ones. The same
      // names would be logins to accounts that exist already and wouldn't count as created.
      const std::string name = network + " " + std::to_string(i) + " " + std::to_string(Clock::Now());
      request.body = Json{{"login_data", {{"uid", name}, {"token", "secret"}}}}.dump();
      created += ReadJson(world.lobby.Answer(request).body).contains("login_data");
    }
    return created;
  };
  // Of 150 attempts 100 succeed, and the other network isn't affected. A day later the full 100
  // are available again.
  EXPECT_EQ(create(150, "near"), 100);
  EXPECT_EQ(create(3, "far"), 3);
  clock.Advance(24 * 60 * 60);
  EXPECT_EQ(create(150, "near"), 100);
}

TEST(LobbyPasswords, GuessingIsRateLimited) {
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  const auto attempt = [&](const char* name, const std::string& secret) {
    return ann.Ask("/account_login", {{"login_data", {{"uid", name}, {"token", secret}}}}).value("error", 0u);
  };
  for (int i = 0; i < 20; ++i) attempt("Bob", "guess " + std::to_string(i));
  const std::string right = "secret of Bob";
  // After 20 wrong guesses even the right secret is refused, so the answer tells a guesser
  // nothing. Ann's login from the same client still works, which shows that the limit belongs to
  // the account. The last two attempts show that a right secret doesn't bring the block back.
  EXPECT_EQ(attempt("Bob", right), eHttp_LoginNotAllowed);
  EXPECT_EQ(attempt("Ann", "secret of Ann"), 0u);
  clock.Advance(1.1);
  EXPECT_EQ(attempt("Bob", right), 0u);
  EXPECT_EQ(attempt("Bob", right), 0u);
}

TEST_F(LobbyTest, AnExceptionOnEnteringAffectsOneFeatureOnly) {
  world.lobby.OnEnter([](Player& player) {
    player.db.Run("UPDATE role SET level = 9 WHERE id = ?", player.role);
    player.Send(TSM_LEVEL_UPDATE{.level = 9});
    throw std::runtime_error("a bad cell");
  });
  world.lobby.OnEnter([](Player& player) { player.Send(TSM_GET_ROLENAME{.name = "after it"}); });
  LobbyClient ann(world, "Ann");
  // This message comes from the later handler, so by now the level update of the failed one would
  // have arrived as well. Neither its message nor its change to the table may remain.
  EXPECT_EQ(ann.Await<TSM_GET_ROLENAME>().name, "after it");
  EXPECT_FALSE(ann.Received(PROTO_CMD_TYPE::CMD_TYPE_ROLE, SM_LEVEL_UPDATE));
  EXPECT_EQ(Of("Ann").Level(), 1u);
}

// They would wait on the loading screen for ever.
TEST_F(LobbyTest, PlayersWhoseDataCannotBeStoredAreLoggedOut) {
  LobbyClient ann(world, "Ann");
  ann.Connect();
  world.db.Execute("PRAGMA query_only = ON");  // like a full disk
  ann.Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
  EXPECT_EQ(ann.Await<PROTO_ROOM_MAIN::TSM_ERROR>().error, 1u);
  world.db.Execute("PRAGMA query_only = OFF");
  ann.Enter();
}

TEST_F(LobbyTest, RepeatedWorkContinuesAfterAnException) {
  Clock::Stepped clock;
  int times = 0;
  world.lobby.schedule.Every(1, [&] {
    if (++times == 1) throw std::runtime_error("the disk is full");
  });
  for (int i = 0; i < 5; ++i) {
    clock.Advance(1);
    loop->Turn(0);
  }
  // Five steps of a second allow about five runs. Without the retry after the exception, times
  // would stay at 1.
  EXPECT_GE(times, 4);
}

// Entering sends all of the player's data, which costs as much as hundreds of other requests.
TEST_F(LobbyTest, EnteringIsRateLimited) {
  Clock::Stepped clock;
  LobbyClient ann(world, "Ann");
  ann.Settle();
  ann.Forget();
  for (int i = 0; i < 100; ++i) ann.Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
  ann.Settle();
  const auto entered = [&ann] {
    return std::ranges::count_if(ann.received, [](const MessageObject& one) {
      // SM_DATA_END closes the data of one entry, so counting it counts the entries that were
      // really served.
      return one.Is(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END);
    });
  };
  EXPECT_LE(entered(), 10);
  // Three seconds let the allowance recover, or this entry would be refused as well.
  clock.Advance(3);
  ann.Connect();
  ann.Enter();
  ann.Forget();
  for (int i = 0; i < 100; ++i) {  // a modified client could log in before each of them
    ann.Send(PROTO_ROOM_MAIN::TCM_LOGIN{.login_data = ann.gateway["login_data"].dump()});
    ann.Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
  }
  ann.Settle();
  EXPECT_LE(entered(), 10);
}

// The server corrects wrong balances in the client. Each entry may need a response, so very long lists would block the
// server.
TEST_F(LobbyTest, BalancesAreComparedInShortLists) {
  LobbyClient ann(world, "Ann");
  ann.Settle();
  ann.Forget();
  // The client claims to have 5, and the answer carries the true balance of 1000.
  ann.Send(TCM_SYNC_CURRENCY_CHECK{.check_list = {{.cur_type = 1, .cur_value = 5}}});
  EXPECT_EQ(ann.Await<TSM_CURRENCY_UPDATE>().value, 1000u);
  ann.Forget();
  ann.Send(TCM_SYNC_CURRENCY_CHECK{.check_list = std::vector<TCurrencyCheck>(5000, {.cur_type = 1})});
  ann.Settle();
  EXPECT_EQ(ann.received.size(), 1u) << "the refusal alone";
}

// A player who reports the tutorial's battles as completed gets ranks only for battles that they have fought.
TEST_F(LobbyTest, TheGuideBringsRanksForBattlesOnly) {
  LobbyClient ann(world, "Ann");
  const auto says = [&](std::uint32_t step) {
    ann.Send(TCM_UPDATE_NOVICE_GUIDANCE{.index_n = step});
    ann.Settle();
  };
  for (const std::uint32_t step : {209000u, 209100u, 209300u}) says(step);
  EXPECT_EQ(Of("Ann").Level(), 1u);
  // Sets the count of battles directly instead of fighting one. The step that brought nothing
  // before now brings a rank, so reporting it too early hadn't used it up.
  Of("Ann").Tally("career.battles", Period::Ever) = 1;
  says(209000);
  EXPECT_EQ(Of("Ann").Level(), 2u);
}

// Whoever skips the guide gets the same ranks for their first battles, and no rank begins with a full bar.
TEST_F(LobbyTest, SkippingTheGuideCostsNoRanks) {
  LobbyClient ann(world, "Ann");
  constexpr std::uint32_t kEnd = 201502;
  ann.Send(TCM_UPDATE_NOVICE_GUIDANCE{.index_n = kEnd});
  ann.Settle();
  Fights& fights = world.lobby.Part<Fights>();
  const std::uint32_t experience = MoneyItem(PROTO_ITEMPACK::CurrencyType_Exp);
  // The experience still missing for the next rank: what the current level asks for, less what she
  // has.
  const auto lacks = [&] { return GetMetaData<StdRoleInfo>(Of("Ann").Level())->exp - Of("Ann").Count(experience); };
  for (std::uint32_t battle = 1; battle <= 4; ++battle) {
    // Fills the bar to one point short of the next rank, the hardest case for a battle that also
    // brings a rank of its own. Before the fourth battle nothing is added, as no extra rank is due
    // there.
    if (battle < 4) world.lobby.Do("an evening", [&] { Of("Ann").Give({experience, lacks() - 1}); });
    const std::string id = fights.Start(
        {.map = BattleMaps::All().front(), .seats = {{.role = Of("Ann").Uid(), .vehicle = VehicleOf(110024)}}});
    BattleResult result{.seats = {{.role = Of("Ann").Uid()}}};
    // Reports the result as the end of the battle would, without playing it. The ranks after the
    // four battles are 2, 3, 4 and 4.
    fights.battles.Find(id)->plan.ended(result);
    EXPECT_EQ(Of("Ann").Level(), std::min(battle + 1, 4u));
    EXPECT_GT(lacks(), 0) << "after battle " << battle;
  }
}

// A refused request is rolled back, and its messages aren't sent.
TEST_F(LobbyTest, RefusedRequestsAreRolledBack) {
  // The steel is given before the payment can fail, and the gold could be paid while the silver is
  // lacking. A refusal therefore has to undo work that was done already, not just stop.
  world.lobby.Cheat("buy", [](Player& player, const Lobby::Words& words) {
    player.Give({kSteel, 5});
    player.Pay({{kGold, 10}, {kSilver, words.at(0) == "much" ? 999'999 : 1}});
    return std::string("Bought");
  });
  LobbyClient ann(world, "Ann");
  ann.Settle();
  ann.received.clear();
  ann.Send(PROTO_GM::TCM_GM{.TextContent = "@buy much"});
  ann.Settle();
  ASSERT_EQ(ann.received.size(), 1u);  // this area has no error record of its own
  EXPECT_EQ(ann.received[0].Rec<PROTO_ROOM_MAIN::TSM_ERROR>()->error, eRoom_ItemNotEnough);
  EXPECT_EQ(Of("Ann").Count(kGold), 1000);
  EXPECT_EQ(Of("Ann").Count(kSteel), 0);
  ann.Send(PROTO_GM::TCM_GM{.TextContent = "@buy little"});
  EXPECT_EQ(ann.Await<TSM_CURRENCY_UPDATE>().value, 990u);
  EXPECT_EQ(Of("Ann").Count(kSteel), 5);
}

TEST_F(LobbyTest, ItemsStackAndThePriceComesFromThem) {
  LobbyClient ann(world, "Ann");
  const Player player = Of("Ann");
  // Entries for the same item are handled one after the other: three make a new stack, and four
  // more raise it to 7.
  world.lobby.Do("test", [&] { player.Give({{kSteel, 3}, {kSteel, 4}}); });
  EXPECT_EQ(ann.Await<PROTO_ITEMPACK::TSM_ITEMPACK_ADD>().Item->Num, 3u);
  EXPECT_EQ(ann.Await<PROTO_ITEMPACK::TSM_ITEMPACK_UPDATE>().Item->Num, 7u);
  // Each entry alone could be paid from 7, but together they ask for 8. The refusal takes nothing,
  // since all 7 can still be paid afterwards.
  EXPECT_THROW(player.Pay({{kSteel, 4}, {kSteel, 4}}), Refused);
  world.lobby.Do("test", [&] { player.Pay({kSteel, 7}); });
  ann.Await<PROTO_ITEMPACK::TSM_ITEMPACK_DEL>();
  EXPECT_EQ(player.Count(kSteel), 0);
}

TEST(LobbyDays, TalliesAndDailyWorkBeginAnewAtMidnight) {
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  int days = 0;
  world.lobby.OnNewDay([&](Player&) { ++days; });
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().at(0);
  // Tally returns a counter that can be changed in place, and ++ returns the same counter: 0
  // becomes 1, then 3.
  ++player.Tally("free", Period::Day) += 2;
  ++player.Tally("ever", Period::Ever);
  EXPECT_EQ(player.Tally("free", Period::Day), 3);
  // Entering may have started a day for her already, so the test counts from here. 24 hours cross
  // exactly one midnight.
  const int before = days;
  clock.Advance(24 * 3600);
  ann.Turn();
  EXPECT_EQ(days, before + 1);
  EXPECT_EQ(player.Tally("free", Period::Day), 0);
  EXPECT_EQ(player.Tally("ever", Period::Ever), 1);
}

// Each request waits for the running turn of the loop, and so do all battles.
TEST(LobbyCrowds, WorkForAllLeavesTimeForOthers) {
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  // A deque doesn't move its elements when it grows at the end, so clients that are connected
  // already stay where they are.
  std::deque<LobbyClient> people;
  for (int i = 0; i < 8; ++i) people.emplace_back(world, Format("Player{0}", i));
  people[0].Settle();
  std::vector<RoleId> done;
  world.lobby.ForAll([&](Player& player) {
    // Each player's work seems to take 3 milliseconds. After two of them, 6 have passed and the
    // rest waits for later turns.
    clock.Advance(0.003);
    done.push_back(player.role);
  });
  EXPECT_EQ(done.size(), 2u) << "a few milliseconds in each turn";
  // Role 8 would be last in line, but its request brings its share of the work forward as the
  // third. Role 7 leaves before its turn and is skipped.
  world.lobby.Serve(8, NetProtocolManager::MessageOf(TCM_CHANGE_COUNTRY{.country = 1}));
  ASSERT_EQ(done.size(), 3u);
  EXPECT_EQ(done.back(), 8) << "before the player's own next request";
  world.lobby.End(7);
  for (int i = 0; i < 5; ++i) people[0].Turn();
  std::ranges::sort(done);
  EXPECT_EQ(done, (std::vector<RoleId>{1, 2, 3, 4, 5, 6, 8})) << "who has left gets everything on entering";
}

TEST_F(LobbyTest, PlayMoneyBuysGoldOnce) {
  using namespace PROTO_CHARGE;
  LobbyClient ann(world, "Ann");
  ann.Send(TCM_CREATE_ORDER{.ItemID = "nothing"});
  EXPECT_EQ(ann.Await<TSM_CHARGE_ERROR>().error, eRoom_NotForSale);
  ann.Send(TCM_CREATE_ORDER{.ItemID = "gold150"});
  const Json payment{{"uid", "Ann"}, {"token", "secret of Ann"}, {"order", ann.Await<TSM_CHARGE_ORDER>().OrderID}};
  EXPECT_EQ(ann.Ask("/platform/pay", payment)["amount"], 4.99);
  EXPECT_EQ(ann.Await<TSM_CHARGE_OK>().diamond, 150u);
  // An order can be paid once. A repeated payment is refused, and the balance stays at 1000 + 2 *
  // 150 = 1300.
  EXPECT_EQ(ann.Ask("/platform/pay", payment)["error"], eRoom_NotForSale);
  EXPECT_EQ(Of("Ann").Count(kGold), 1300);  // the first payment gives twice as much gold
}

// If the server is killed during purchases, each one is stored completely or not at all.
TEST(LobbyCrash, KilledInTheMiddleOfPurchases) {
  const TempFolder folder("lobby");
  constexpr RoleId kRole = 1;
  // The child writes a byte after three complete purchases. The parent waits for it, so each kill
  // finds purchases in the state and the child busy with more.
  int pipes[2];
  ASSERT_EQ(pipe(pipes), 0);
  for (int round = 0; round < 5; ++round) {
    const pid_t child = fork();
    if (child == 0) {
      World world(std::make_shared<IoLoop>(), {.state = folder});
      for (int count = 0;; ++count) {
        if (count == 3) write(pipes[1], "", 1);
        world.lobby.Do("purchase", [&] {
          const Player player = world.lobby.Of(kRole);
          // Gold comes in lots of 100'000 and leaves in tens that are also counted as spent, so
          // gold plus spent stays a multiple of 100'000. After three purchases that is 99'970 +
          // 30. A purchase stored by halves would break this sum or the one with steel.
          if (player.Count(kGold) < 10) player.Give({kGold, 100'000});
          player.Pay({kGold, 10});
          player.Give({kSteel, 1});
          player.Tally("spent", Period::Ever) += 10;
        });
      }
    }
    char sold;
    ASSERT_EQ(read(pipes[0], &sold, 1), 1);
    // Waits from 0 to about 32 milliseconds, so that the rounds hit different moments of a
    // purchase.
    usleep(useconds_t(round * 7919));
    kill(child, SIGKILL);
    // The child has to be gone before the parent opens the same folder. The state then carries
    // over into the next round.
    waitpid(child, nullptr, 0);
    World world(std::make_shared<IoLoop>(), {.state = folder});
    EXPECT_EQ(world.store.trouble, "");
    const Player player = world.lobby.Of(kRole);
    EXPECT_GT(player.Count(kSteel), 0);
    EXPECT_EQ(player.Tally("spent", Period::Ever), player.Count(kSteel) * 10);
    EXPECT_EQ((player.Count(kGold) + player.Tally("spent", Period::Ever)) % 100'000, 0);
  }
}

TEST(LobbyCrash, DamagedStateIsReplacedByItsCopy) {
  const TempFolder folder("damaged");
  // Makes copy.db look 30 hours old so that Tidy sees a new copy as due. On the first call there
  // is no such file yet, and the error code takes up that failure instead of an exception.
  const auto copy = [&](World& world) {
    std::error_code isFirst;
    std::filesystem::last_write_time(folder / "copy.db",
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(30), isFirst);
    world.store.Tidy();
  };
  {
    World world(std::make_shared<IoLoop>(), {.state = folder});
    LobbyClient ann(world, "Ann");
    copy(world);
  }
  struct Case {
    const char* what;
    std::function<void()> damage;
    bool annIsThere;
  };
  const auto spoil = [&](const char* name, std::size_t bytes) {
    GameUtil::SaveStringToFile(folder / name, std::string(bytes, 'x'));
  };
  // Each damage is done while no world has the folder open. The fourth case needs the older copy,
  // as both newer files are spoilt. The last one has to stay last: with no copy left, the server
  // starts without Ann, and later cases couldn't find her.
  const Case cases[] = {{"spoilt", [&] { spoil("state.db", 100'000); }, true},
                        {"empty", [&] { spoil("state.db", 0); }, true},
                        {"gone", [&] { std::filesystem::remove(folder / "state.db"); }, true},
                        {"with its last copy",
                         [&] {
                           spoil("state.db", 100'000);
                           spoil("copy.db", 9'000);
                         },
                         true},
                        {"with an empty copy",
                         [&] {
                           spoil("state.db", 100'000);
                           spoil("copy.db", 0);
                         },
                         true},
                        {"with all copies",
                         [&] {
                           spoil("state.db", 0);
                           spoil("copy.db", 9'000);
                           spoil("copy.older.db", 9'000);
                         },
                         false}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    one.damage();
    World world(std::make_shared<IoLoop>(), {.state = folder});
    // Trouble is reported even when a copy could replace the state, so that the loss of the newest
    // changes doesn't go unnoticed.
    EXPECT_NE(world.store.trouble, "");
    EXPECT_EQ(world.db.First<int>("SELECT 1 FROM role WHERE name = 'Ann'").has_value(), one.annIsThere);
    if (one.annIsThere) {
      // Two calls are needed: the first renews copy.db from the restored state, and the second
      // passes a good one on to copy.older.db.
      copy(world);
      copy(world);
    }  // makes both backups valid again
  }
}

}  // namespace
