/*
 * Covers the data of a logged-in player and its end at logout, along with the server's clock and
 * the server's switches. Stores derived from LoginDatas are reached through Ins(), and ClearDatas
 * puts new ones in their place. The old ones live on until the message that a scene has finished
 * loading. Most texts come from Services::L, which the tests replace to make results readable.
 */
#include "core/state/GlobalDatas.h"

#include "core/Services.h"
#include "core/event/EventSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "core/state/FunctionSwitchManager.h"
#include "core/state/LoginDatas.h"
#include "core/state/ServerSwitches.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "tables/store.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct Shop : LoginDatas<Shop> {
  int goods = 0;
};
struct Badges : LoginDatas<Badges> {
  std::string names;
  // Runs when LoginEvents::begins is raised. Shop has no such method, so its goods survive that
  // event.
  void BeginLogin() { names.clear(); }
};
struct Team : IManagerSystem {
  void DestroyClearUp() override { ++cleared; }
  int cleared = 0;
};

struct StateTest : testing::Test {
  // The body runs after the members are initialised, so the tables are published once game exists.
  // The path is relative and depends on the folder the tests are run from.
  StateTest() { TableSet::Publish(std::make_unique<TableSet>("build/data/tables")); }
  TestGame game{{Subsystem<EventSubsystem>("EventSubsystem")}, {ManagerSystem<Team>("Team")}};
};

TEST_F(StateTest, LogoutLeavesNothingWhateverThrows) {
  std::string log;
  LoginEvents::Ins().ends += [&log] {
    log += GlobalDatas::Datas().Uid;
    throw std::runtime_error("broken");
  };
  GlobalDatas::ClearDatas();  // no player is logged in
  EXPECT_EQ(log, "");

  GlobalDatas& old = GlobalDatas::Datas();
  old.Uid = "r1";
  old.Gold = 5;
  // Points to the store of this login, while Shop::Ins() returns a new one after ClearDatas.
  const Ref<Shop> shop = &Shop::Ins();
  shop->goods = 3;
  GamePrefs::SetIntValue(PrefsTyp_SelectVehicleID, 7);
  GlobalDatas::ClearDatas();
  // The handler could still read the Uid, so ends is raised before the data is replaced. Its
  // exception doesn't stop the clearing checked below.
  EXPECT_EQ(log, "r1");
  EXPECT_EQ(GameManager::GetManagerSystem<Team>()->cleared, 1);
  EXPECT_FALSE(GamePrefs::HasPrefsType(PrefsTyp_SelectVehicleID));
  EXPECT_EQ(Shop::Ins().goods, 0);
  EXPECT_EQ(GlobalDatas::Datas().Gold, 0u);

  // Open screens can use the old stores until the next scene is loaded.
  ASSERT_TRUE(shop);
  EXPECT_EQ(shop->goods, 3);
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Finished, "Login"));
  game.Step();
  // The Ref doesn't keep the store alive, but turns empty when the store goes.
  EXPECT_FALSE(shop);
}

TEST_F(StateTest, AStoreThatMergesIsEmptiedBeforeTheDataOfALogin) {
  Badges::Ins().names = "old";
  Shop::Ins().goods = 3;
  LoginEvents::Ins().begins();
  EXPECT_EQ(Badges::Ins().names, "");
  EXPECT_EQ(Shop::Ins().goods, 3);
}

TEST_F(StateTest, TheServersClockContinuesAndTheGamesClockNeverRestarts) {
  GlobalDatas& datas = GlobalDatas::Datas();
  // Time before the first server time must not count in CurGameTime.
  game.Step(100);
  datas.SetCurServerTime(5000000000);
  EXPECT_EQ(datas.CurServerTime(), 5000000000);
  game.Step(2.9);
  // Fractions of a second are cut off: 2.9 seconds add 2.
  EXPECT_EQ(datas.CurServerTime(), 5000000002);
  datas.SetCurServerTime(5000000010);  // after a reconnect
  game.Step(1);
  EXPECT_EQ(datas.CurServerTime(), 5000000011);
  // 2.9 + 1 seconds since the first server time. The second call to SetCurServerTime doesn't reset
  // this.
  EXPECT_NEAR(datas.CurGameTime(), 3.9, 1e-9);
}

TEST_F(StateTest, KnowsHowLongAPlayerWasAway) {
  Services::Ins().L = [](std::string_view id) {
    // Turns an id into its part after the first underscore, so "ID_Offline_Long" reads
    // "<Offline_Long>".
    return id == "ID_OfflineTip" ? "{0} ago" : "<" + std::string(id.substr(id.find("_") + 1)) + ">";
  };
  constexpr std::int64_t kNow = 1700000000, kHour = 3600, kDay = 24 * kHour;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  // A day and a half counts as 2 days. The seconds shown don't fall below 1, so 120 gives 2
  // minutes and 1 second, and a time in the future gives 1 second.
  const std::pair<std::int64_t, const char*> kCases[] = {
      {30 * kDay, "<Offline_Long>"},
      {kDay + 12 * kHour, "2<TimeDay>"},
      {12 * kHour, "12<TimeHour>0<TimeMinute>"},
      {120, "2<TimeMinute>1<TimeSecond>"},
      {-50, "1<TimeSecond>"},
  };
  for (const auto& [away, text] : kCases)
    EXPECT_EQ(GlobalDatas::GetOffTime(kNow - away), std::string(text) + " ago") << away;
}

TEST_F(StateTest, RankStaysWithinTheTable) {
  GlobalDatas& datas = GlobalDatas::Datas();
  datas.SetMilitaryrank(2);
  // The first rank after login is not a change.
  EXPECT_FALSE(datas.IsRoleLvChange());
  datas.SetMilitaryrank(4000000000u);
  EXPECT_GT(datas.Militaryrank(), 2u);
  EXPECT_LT(datas.Militaryrank(), 1000u);
  EXPECT_TRUE(datas.IsRoleLvChange());
  // Asking clears the flag, so a change is announced once.
  EXPECT_FALSE(datas.IsRoleLvChange());
}

TEST_F(StateTest, ShowsAShortageOnRequest) {
  std::vector<std::string> toasts;
  Services::Ins().Toast = [&](const std::string& text) { toasts.push_back(text); };
  Services::Ins().L = [](std::string_view id) { return id == "ID_enough" ? "Not enough {0}" : std::string(id); };
  GlobalDatas& datas = GlobalDatas::Datas();
  *datas.Balance(PROTO_ITEMPACK::CurrencyType_Gold) = 99;
  EXPECT_FALSE(datas.JudgeCurrencyenough(100, PROTO_ITEMPACK::CurrencyType_Gold, true));
  // Also too little, but without a toast: the list below holds just the one for gold.
  EXPECT_FALSE(datas.JudgeCurrencyenough(100, PROTO_ITEMPACK::CurrencyType_Medals, true));
  EXPECT_TRUE(datas.JudgeCurrencyenough(-1, PROTO_ITEMPACK::CurrencyType_Silver, true));
  EXPECT_EQ(toasts, std::vector<std::string>{"Not enough ID_Gold"});
  // Not each currency has a balance, so callers have to expect null.
  EXPECT_EQ(datas.Balance(PROTO_ITEMPACK::CurrencyType_VipExp), nullptr);
}

TEST_F(StateTest, ComparesServerVersions) {
  // The result is 1 if the server is newer than the version asked for and -1 if it is older. Parts
  // are compared as numbers, so 1.2.10 is newer than 1.2.3. A version with two parts gives 0.
  const std::pair<const char*, int> kServers[] = {
      {"1.2.3", 0}, {"1.3.0", 1}, {"1.10", 0}, {"1.2.2", -1}, {"1.2.10", 1}};
  for (const auto& [server, result] : kServers) {
    GlobalDatas::Datas().CurServerVersion = server;
    EXPECT_EQ(FunctionSwitchManager::CheckServerVersion("1.2.3"), result) << server;
  }
  // An unknown function counts as open, whereas an unknown server switch below counts as closed.
  EXPECT_TRUE(FunctionSwitchManager::IsOpenFunction(FunctionSwitchManager::EfunctionIdEnum(999999)));
}

TEST_F(StateTest, TheLastServerSwitchOfAnIdDecides) {
  auto& switches = ServerSwitches::Ins();
  EXPECT_FALSE(switches.Get(3).open);
  // The second entry replaces the first one's due time, and without on_off the switch reads as
  // open.
  switches.OnSwitchReceive(
      {.param_list = {{.switch_id = 3, .on_off = 1, .due_time = 5}, {.switch_id = 3, .due_time = 6}}});
  EXPECT_TRUE(switches.Get(3).open);
  EXPECT_EQ(switches.Get(3).dueTime, 6u);
  PROTO_SWITCH::TSM_SWITCH_UPDATE update;
  update.switch_param.Make() = {.switch_id = 4, .on_off = 0, .due_time = 9};
  switches.OnSwitchUpdate(update);
  EXPECT_EQ(switches.Get(4).dueTime, 9u);
}

}  // namespace
