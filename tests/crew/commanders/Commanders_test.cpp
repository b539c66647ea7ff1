// The commanders' screen, and the chief commander's effect in battle.
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "engine/input_script.h"
#include "localserver/battle/Fights.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "protocol/PROTO_MATCH.h"
#include "rules/battle/BattleProps.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

#include <cmath>
#include <limits>
#include <utility>

class CommanderMainUILogic;
class ShopMainUILogic;
namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

namespace {

using namespace PROTO_COMMANDER;

constexpr std::uint32_t kMedals = 8101, kLetters = 8102;

// A state to start from: commander 1 is the chief at level 12 and rank 4 with two failed
// promotions, 3 is a second, 4 is finished at level 20 and rank 10, and 2 is absent and can be
// recruited.
void ReceiveCommanders(PlayerRig& ui) {
  ui.Receive(
      TSM_COMMANDER_LIST{.cur_commanderID = 1,
                         .commander_list = {{1, 12, 4, 700, 2, 0, 5}, {3, 5, 1, 40, 0, 1, 5}, {4, 20, 10, 0, 0, 0, 5}},
                         .commandersecList = {3}});
}

void OpenCommanders(PlayerRig& ui, std::initializer_list<const char*> way = {}) {
  UISubsystem::ClearAllUI();
  UISubsystem::PushUIPlugin<CommanderMainUILogic>();
  for (const char* button : way) {
    ui.Step(0.5);
    ui.Click(button);
  }
  ui.Step(0.5);
}

TEST(Commanders, AreShownAndCanBeImproved) {
  PlayerRig ui;
  ui.Have(kMedals, 30);
  ui.Have(kLetters, 32);
  ui.Have(16211, 15);
  ui.Have(16214, 4);
  ReceiveCommanders(ui);
  ui.Pictures("commanders", [&] { OpenCommanders(ui); });
  ui.Pictures("commanders-new", [&] { OpenCommanders(ui, {"Commander2"}); });
  ui.Pictures("commanders-finished", [&] { OpenCommanders(ui, {"Commander4"}); });
  ui.Pictures("commanders-level", [&] {
    OpenCommanders(ui, {"UpLevelButton"});
    ui.Hold("LevelItems/AddButton", 2);
    ui.Step(1);
  });
  ui.Pictures("commanders-promote", [&] { OpenCommanders(ui, {"UpRankButton", "Boosts/AddButton"}); });
  // Receives the list itself, because an earlier run of this lambda leaves the commander at rank 5
  // and the promotion has to start from 4.
  ui.Pictures("commanders-promoted", [&] {
    ReceiveCommanders(ui);
    OpenCommanders(ui);
    TSM_COMMANDER_UPDATE risen{.rank_up = ECOMMANDER_RANKUP_SUCCESS};
    risen.commander.Make() = {1, 12, 5, 700, 0, 0, 5};
    ui.Receive(std::move(risen));
  });
  // Undoes the promotion made for the pictures: rank 4 and two failures again.
  ReceiveCommanders(ui);

  // From rank 4 to 5 it takes 10 medals; a second tap is ignored until the answer.
  OpenCommanders(ui, {"UpRankButton"});
  EXPECT_EQ(ui.Text("SuccessLabel"), "85%");
  EXPECT_EQ(ui.Text("BonusLabel"), "+10%") << "the bonus for two failures";
  ui.Click("Boosts/AddButton");
  // One boost adds 5%. With the bonus of 10% for the failures that makes 90 + 10 = 100, so a
  // second boost would be wasted and isn't accepted.
  EXPECT_EQ(ui.Text("SuccessLabel"), "90%");
  ui.Click("Boosts/AddButton");
  EXPECT_EQ(ui.Text("SuccessLabel"), "90%") << "limited to the boosts that make it certain";
  UISubsystem::PushUIPlugin<ShopMainUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("SuccessLabel"), "90%") << "the boosts stay picked while the player fetches medals";
  ui.Click("CommanderRankHandle/UpgradeButton");
  const auto request = ui.Sent<TCM_COMMANDER_RANK_UP>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->item->ItemID, kMedals);
  // The 10 medals of the step and one for the boost; both are paid with the same item.
  EXPECT_EQ(request->item->ItemCount, 11u);
  ui.Click("CommanderRankHandle/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_COMMANDER_RANK_UP>());
  TSM_COMMANDER_UPDATE failed{.rank_up = ECOMMANDER_RANKUP_FAILED};
  // The fifth value is the number of failures: it goes from 2 to 3, and at 5% for each the bonus
  // rises from 10% to 15%.
  failed.commander.Make() = {1, 12, 4, 700, 3, 0, 5};
  ui.Receive(std::move(failed));
  EXPECT_EQ(ui.Text("BonusLabel"), "+15%");
  EXPECT_FALSE(ui.Shown("GetMemberObj"));
  TSM_COMMANDER_UPDATE risen{.rank_up = ECOMMANDER_RANKUP_SUCCESS};
  risen.commander.Make() = {1, 12, 5, 700, 0, 0, 5};
  ui.Receive(std::move(risen));
  EXPECT_TRUE(ui.Shown("GetMemberObj"));
  EXPECT_EQ(ui.Text("RankFromTo"), "Lt colonel → Colonel");
  EXPECT_TRUE(ui.Shown("UnlockedIcon"));
  UISubsystem::BackUI();
  EXPECT_TRUE(ui.Shown("CommanderRankHandle")) << "the Back key has closed only what is in front";
  EXPECT_FALSE(ui.Shown("GetMemberObj"));
  EXPECT_TRUE(ui.Shown("RankUp3")) << "in the colour of the rank";

  // Lectures are bought on another screen.
  OpenCommanders(ui, {"Commander3", "UpLevelButton"});
  UISubsystem::PushUIPlugin<ShopMainUILogic>();
  ui.Step(0.6);
  // The lectures arrive while another screen covers this one, so the level window has to take in
  // the new count when it is in front again, with commander 3 still chosen.
  ui.Have(16212, 7);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("CommanderLevelHandle"));
  ui.Click("CommanderLevelHandle/NeedItem#2/AddButton");
  ui.Click("CommanderLevelHandle/UpgradeButton");
  const auto lessons = ui.Sent<TCM_COMMANDER_LEVEL_UP>();
  ASSERT_TRUE(lessons);
  EXPECT_EQ(lessons->commanderID, 3u);

  // Posts, and a new commander.
  OpenCommanders(ui, {"Commander3", "AideButton"});
  // Commander 3 holds the post already, so the same button gives it up and a single change is
  // sent.
  auto set = ui.Sent<TCM_COMMANDER_SET>();
  ASSERT_TRUE(set);
  ASSERT_EQ(set->setList.size(), 1u);
  EXPECT_EQ(set->setList[0].status, 0u) << "the commander leaves the post";
  OpenCommanders(ui, {"Commander4", "AideButton"});
  // No answer came to the request before, so commander 3 still holds the post: one has to leave it
  // and the other to take it, which makes two changes.
  set = ui.Sent<TCM_COMMANDER_SET>();
  ASSERT_TRUE(set);
  EXPECT_EQ(set->setList.size(), 2u);
  EXPECT_FALSE(ui.Shown("Recruiting"));
  EXPECT_EQ(ui.Text("Commander2/Level"), "32/20") << "letters";
  OpenCommanders(ui, {"Commander2", "Recruiting/UpgradeButton"});
  const auto recruit = ui.Sent<PROTO_EXCHANGE::TCM_SYNTHESIS>();
  ASSERT_TRUE(recruit);
  EXPECT_EQ(recruit->synthesis_id, 4002u);
  // Time alone must not release the button: the server hasn't answered the first request yet.
  ui.Step(3);
  ui.Click("Recruiting/UpgradeButton");
  EXPECT_FALSE(ui.Sent<PROTO_EXCHANGE::TCM_SYNTHESIS>()) << "more letters would become medals";
  EXPECT_FALSE(ui.Shown("UpLevelButton"));
}

TEST(Commanders, CanHaveNoHighestLevelOrRank) {
  PlayerRig ui;
  ReceiveCommanders(ui);
  auto& row = const_cast<StdCommander&>(*GetMetaData<StdCommander>(1));
  const StdCommander before = row;
  // With the highest number of the type as the limit, adding 1 to it overflows and a loop up to it
  // takes far too long; the window has to open without either.
  row.max_level = row.max_stage = std::numeric_limits<std::int32_t>::max();
  OpenCommanders(ui, {"UpRankButton"});
  EXPECT_EQ(ui.Problems(), "");
  // The row belongs to the shared table, so it is put back for the other tests. EXPECT goes on
  // after a failure and this line is reached; an ASSERT before it would leave the changed row
  // behind.
  row = before;
}

TEST(Commanders, SayWhereToGetThem) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(12);
  ui.Pictures("commanders-sources", [&] { OpenCommanders(ui, {"Commander4", "SourceButton"}); });
  // The player owns no commander yet, so the button for the sources is there for each row of the
  // table.
  for (const StdCommander& row : GetMetaDataMap<StdCommander>()) {
    const std::string name = Format("Commander{0}", row.commanderid);
    OpenCommanders(ui, {name.c_str(), "SourceButton"});
    EXPECT_EQ(ui.Text("titleLabel"), "Where to get it") << row.commanderid;
    EXPECT_TRUE(ui.Shown("sourceItem_0")) << row.commanderid;
  }
  OpenCommanders(ui, {"Commander4", "SourceButton"});
  ui.Click("sourceItem_0");
  ui.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<NewStoreNamespace::NewStoreLeftTabsUILogic>()) << "sold for black gold";
  // Comes while the store is in front; the screen beneath has to notice on the return that
  // commander 4 is owned now and hide the button.
  ReceiveCommanders(ui);  // with this one, whom the player has bought there
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<CommanderMainUILogic>());
  EXPECT_FALSE(ui.Shown("SourceButton"));

  auto& row = const_cast<StdCommander&>(*GetMetaData<StdCommander>(2));
  // Puts another item into the shared row and keeps the old one, which goes back as soon as the
  // screen is open and before the checks.
  const int own = std::exchange(row.commandersourceid, 16001);  // needn't be an item of theirs
  OpenCommanders(ui, {"Commander2", "SourceButton"});
  row.commandersourceid = own;
  EXPECT_TRUE(ui.Shown("sourceItem_0"));
  EXPECT_FALSE(ui.Shown("sourceItem_1"));
}

TEST(Commanders, AllSecondsServe) {
  PlayerRig ui;
  // Commander 5 is owned but holds no post, so three of the four serve, with the chief first.
  ui.Receive(TSM_COMMANDER_LIST{.cur_commanderID = 3,
                                .commander_list = {{1, 12, 4}, {3, 5, 1}, {4, 20, 10}, {5, 1, 1}},
                                .commandersecList = {1, 4}});
  const auto serving = CommanderDataManager::Ins().Serving();
  ASSERT_EQ(serving.size(), 3u);
  EXPECT_EQ(serving.front().stdID, 3u);
  EXPECT_EQ(serving.front().status, CommanderRules::kChief);
  EXPECT_EQ(serving.back().status, CommanderRules::kSecond);
}

TEST(Commanders, WithoutLecturesTheButtonSaysWhereToGetThem) {
  PlayerRig ui;
  ui.Receive(TSM_COMMANDER_LIST{.cur_commanderID = 6, .commander_list = {{6, 12, 8, 0, 0, 0, 5}}});
  OpenCommanders(ui, {"UpLevelButton"});
  ui.Step(1);
  EXPECT_TRUE(ui.Text("SkillsLabel").starts_with("Armour +0.34% → [")) << "their skills now and at the next level";
  ui.Click("CommanderLevelHandle/UpgradeButton");  // the longest texts leave room for it
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("sourceItem_0"));
}

TEST(Commanders, TheCrewsRedDotLeadsToRecruits) {
  PlayerRig ui;
  ui.Have(kLetters, 20);
  // Sets the rank and works out the unlocked functions from it. The letters stay the same, so the
  // rank alone makes the difference between the two counts.
  const auto waiting = [](std::uint32_t rank) {
    GlobalDatas::Datas().SetMilitaryrank(rank);
    FunctionUnlockManager::Init(std::int32_t(rank));
    return CommanderDataManager::Ins().CountWaiting();
  };
  EXPECT_EQ(waiting(7), 0) << "a later rank unlocks the commanders";
  EXPECT_EQ(waiting(8), 1);
}

// ---- with the server

// From the hall over the crew's screen to another chief, whose ability then helps their side in battle.
TEST(Commanders, TheChiefsAbilityHelpsOnlyTheirOwnSide) {
  using namespace localserver;
  constexpr std::uint32_t kVarga = 1, kBrandis = 2;
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](Player& player) { player.SetLevel(8); });
  rig.Login("Ann");
  rig.World().lobby.Do("commanders", [&] {
    Player player = rig.Player();
    (*rig.World().lobby.FindCheat("commander"))(player, {"2"});
    player.Give({{16215, 9}, {8101, 9}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  // Makes commander 2 the chief without the screens, so that choosing commander 1 there later is a
  // real change.
  NetSubsystem::Send(PROTO_COMMANDER::TCM_COMMANDER_SET{.commanderID = kBrandis});
  ASSERT_TRUE(rig.Until([] { return CommanderDataManager::Ins().SetCurCommanderID == kBrandis; }));
  rig.Step(3);
  rig.Click("OfficerButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MemberItem1"); }));
  rig.Step(0.5);
  const char* pictures = std::getenv("PICTURES");
  rig.Picture("commanders-crew");
  rig.Click("MemberItem1");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Commander1"); }));
  rig.Step(0.5);
  rig.Click("Commander1");
  rig.Step(0.3);
  // A detour for the pictures. It closes both windows again, so that the clicks after it find the
  // same screen with and without it.
  if (pictures) {
    rig.Click("UpRankButton");
    rig.Step(0.5);
    rig.Picture("commanders-hall-promote");
    rig.Click("CommanderRankHandle/CloseButton");
    rig.Step(0.3);
    rig.Click("UpLevelButton");
    rig.Step(0.5);
    for (int lecture = 0; lecture < 9; ++lecture) rig.Click("LevelItems/AddButton");
    rig.Step(1);
    rig.Picture("commanders-hall-level");
    rig.Click("CommanderLevelHandle/CloseButton");
    rig.Step(0.3);
  }
  rig.Click("ChiefButton");
  ASSERT_TRUE(rig.Until([] { return CommanderDataManager::Ins().SetCurCommanderID == kVarga; }));
  rig.Click("MainCloseButton");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("MemberItem1/TexturenullLabel"), "Ilona Varga");
  rig.Click("BackButton");
  rig.Step(0.5);

  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kKestrel, .Mode = 1});
  // Outside a battle the reference stays empty, so that Until goes on waiting.
  const auto own = [] { return InBattle() ? GameArenaManager::Manager()->GetLocalVehicle() : Ref<VehicleBase>(); };
  ASSERT_TRUE(rig.Until([&] { return bool(own()); }));
  // The server runs in the same process, so the test can read and move its seats directly.
  Battle& battle = *rig.World().lobby.Part<Fights>().battles.Of(rig.Player().Uid());
  ASSERT_TRUE(rig.Until([&] { return battle.Fighting(); }));
  Seat& caller = *battle.SeatOf(rig.Player().Uid());
  const auto skill = own()->SkillManager().GetSkillByIndex(7);
  ASSERT_TRUE(skill);
  EXPECT_EQ(skill->SkillName(), "Rally");

  // A friend and an enemy near the player, and a friend far away.
  Seat *friendly = nullptr, *enemy = nullptr, *far = nullptr;
  for (Seat& seat : battle.Seats()) {
    if (&seat == &caller || seat.dead) continue;
    // Chooses the variable for this seat: an enemy goes to the enemy, the first friend to the
    // friendly one and the next friend to the far one. It is a reference, so the assignment below
    // fills the variable itself, and seats found later change nothing.
    Seat*& place = seat.camp != caller.camp ? enemy : friendly ? far : friendly;
    if (!place) place = &seat;
  }
  ASSERT_TRUE(friendly && enemy && far);
  // This place is moved on step by step, so the offsets add up from the caller: the friend stands
  // at +12, the enemy at 12 - 24 = -12 and the far friend at -12 + 150 = 138.
  Place beside = caller.place;
  beside.x += 12;
  battle.MoveTo(*friendly, beside);
  beside.x -= 24;
  battle.MoveTo(*enemy, beside);
  beside.x += 150;
  battle.MoveTo(*far, beside);
  // Reads the speed from the server's record, while the lambda after it reads what the client has
  // for the same seat. An effect that reaches just one of the two makes the test fail.
  const auto served = [&](const Seat& seat) {
    const auto found = std::ranges::find(seat.vehicle.props, VehicleProp::Speed, &PROTO_ARENA_LOGIC::TProp::prop_id);
    return found == seat.vehicle.props.end() ? 0.0 : double(found->prop_value);
  };
  const auto shown = [&](const Seat& seat) {
    return double(GameArenaManager::Manager()->GetVehicle(int(seat.id))->Data()[ActPropDef::MaxMoveSpeed]);
  };
  const Seat* all[] = {&caller, friendly, enemy, far};
  std::vector<double> before, beforeShown;
  for (const Seat* seat : all) {
    before.push_back(served(*seat));
    beforeShown.push_back(shown(*seat));
  }
  rig.Picture("commanders-battle");
  engine::PlayInput("key 4 tap");
  rig.Step(1);
  rig.Picture("commanders-rally");
  // In the order of the seats above: the caller and the near friend become a fifth faster, the
  // enemy and the far friend stay as they were. Ratios are compared, because vehicles may differ
  // in speed.
  const double gains[] = {1.2, 1.2, 1, 1};
  for (std::size_t i = 0; i < 4; ++i) {
    EXPECT_NEAR(served(*all[i]) / before[i], gains[i], 0.002) << i;
    EXPECT_NEAR(shown(*all[i]) / beforeShown[i], gains[i], 0.002) << i;
  }
  // Twelve seconds after the key the speed must be back at its old value on both sides, within 1.
  rig.Step(11);
  EXPECT_NEAR(served(caller), before[0], 1) << "the effect must end";
  EXPECT_NEAR(shown(caller), beforeShown[0], 1);
}

}  // namespace
