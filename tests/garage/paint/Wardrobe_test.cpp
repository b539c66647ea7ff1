// Paints on vehicles: chosen in the hall, visible in battles, and saved.
#include "battle/vehicle/VehicleBase.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "engine/render/screen.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/widget.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Paints.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_MATCH.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/SettingDatas.h"
#include "state/social/share/ShareRequests.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/Players.h"
#include "tests/rig/SceneNodes.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <cstdlib>
#include <map>
#include <ranges>

class RechargeUILogic;

namespace {

using namespace localserver;

// The vehicle that is chosen in the hall of the game running this call; it can be null, so
// PaintsOf checks it.
VehicleDatas::Vehicle Own() { return SelectedVehicle::Ins().Get(); }

// Unlocks the paint shop and all weapons of the player's tank.
void Promote(Player& player) {
  player.SetLevel(4);
  player.db.Run("UPDATE vehicle SET rank = 5 WHERE role = ?", player.role);
  player.db.Run("INSERT OR REPLACE INTO sign VALUES (?, 0, 1)", player.role);  // the sign-in calendar doesn't open
}
// Gives all paints through the server's own cheat. Needs a named Player, as a temporary can't bind
// to the reference; hence the local variables in the tests below.
void GivePaints(Player& player) { (*player.lobby.FindCheat("paint"))(player, {}); }

// Asks the server to put a paint on the chosen vehicle and returns at once. The vehicle has it
// when the answer is there, so wait for Own()->PaintIds before relying on it. With several games,
// call it within In, as both the vehicle and the connection are those of the running game.
void Wear(std::uint32_t paint) {
  PROTO_PAINTING::TCM_EQUIP_PAINTINGS request{.op = PROTO_PAINTING::EOP_INSTALL};
  request.painting.Make() = {.vehicle_id = std::uint32_t(Own()->Id()), .painting_id = {paint}};
  NetSubsystem::Send(std::move(request));
}

struct Wardrobe : Players<2> {
  Wardrobe() {
    // Registered before the roles exist: each new one gets the weapons of its tank, all paints,
    // and 100 gold.
    server.world.lobby.OnNewRole([](Player& player) {
      Promote(player);
      GivePaints(player);
      player.Give({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), 100});
    });
  }
  std::vector<std::uint32_t> PaintsOf(OneGame& game) {
    return game.In([] {
      const auto vehicle = Own();
      return vehicle ? vehicle->PaintIds : std::vector<std::uint32_t>();
    });
  }
};

TEST_F(Wardrobe, OtherPlayersSeeAppliedPaintsInBattles) {
  EnterLobby();
  Run(5);
  PressIn(0, "CoatingButton");
  // The second one of each kind.
  std::vector<std::uint32_t> chosen;
  const auto tabs = games[0].In([] { return PaintUIHelper::GetVehiclePaintTabs(*Own()); });
  for (const auto& tab : tabs) {
    // Takes index 1, or 0 if the list has a single paint. An empty list or a paint that doesn't
    // fit the vehicle gives 0, and the kind is skipped.
    const std::uint32_t paint = games[0].In([&] {
      const auto list = PaintUIHelper::ListPaints(*Own(), tab.PaintType);
      const StdPaint* paint = list.empty() ? nullptr : list[std::min(list.size() - 1, std::size_t(1))];
      return paint && PaintFits(*paint, *Own()->VehicleData()) ? std::uint32_t(paint->id) : 0;
    });
    if (!paint) continue;
    SCOPED_TRACE(paint);
    // The page with EPaintType::Paint is open from the start, and an open tab can't be clicked.
    if (tab.PaintType != EPaintType::Paint) PressIn(0, Format("PaintTab{0}", Num(tab.PaintType)));
    PressIn(0, Format("Paint{0}", paint));
    // Puts the paint on in spite of its name, as the wait below shows: the same button serves both
    // ways.
    PressIn(0, "UninstallButton");
    ASSERT_TRUE(Until([&] { return std::ranges::count(PaintsOf(games[0]), paint) == 1; }));
    chosen.push_back(paint);
  }
  ASSERT_GE(chosen.size(), 6u);

  // What the first game held in memory is gone, so the paints it has after the next login must
  // have been saved.
  games[0].Kill();
  Start(games[0]);
  PressIn(0, "LoginButton");
  ASSERT_TRUE(Until([&] { return Shows(games[0], "MainFrame"); }));
  std::vector<std::uint32_t> worn = PaintsOf(games[0]);
  std::ranges::sort(worn);
  std::ranges::sort(chosen);
  EXPECT_EQ(worn, chosen) << "unchanged after a new login";

  for (OneGame& game : games)  // a click on the button would ask for the battle mode
    game.In(
        [] { NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = std::uint32_t(Own()->Id()), .Mode = 1}); });
  ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); }));
  // The id within the battle is the same in both games and lets the second one find the first
  // player's vehicle.
  const int id = games[0].In([] { return GameArenaManager::Manager()->GetLocalVehicle()->GetVehicleID(); });
  Run(3);
  games[1].In([&] {
    const Ref<VehicleBase> other = GameArenaManager::Manager()->GetVehicle(id);
    ASSERT_TRUE(other);
    VehicleVisual& seen = *other->GetVehicleVisual();
    // Looks at the paints in the second player's scene, where these kinds leave their own traces:
    // a row on a weapon, a theme in use, nodes under flag_p and lucky, or an active decal. Types
    // above kPaintsOfParts are paints of weapons, and the difference is the part they belong to.
    for (const std::uint32_t paint : chosen) {
      SCOPED_TRACE(paint);
      const auto& row = *GetMetaData<StdPaint>(paint);
      const auto kind = EPaintType(row.type);
      if (row.type > kPaintsOfParts) {
        EXPECT_EQ(seen.Painted().GetWeaponPaint(EVehicleEquipmentType(row.type - kPaintsOfParts)), &row);
      }
      if (kind == EPaintType::Theme) {
        EXPECT_TRUE(seen.Painted().IsUsingTheme());
      }
      if (kind == EPaintType::Flag) {
        EXPECT_FALSE(seen.GetChildTranform("flag_p")->Children().empty());
      }
      if (kind == EPaintType::Mascot) {
        EXPECT_FALSE(seen.GetChildTranform("lucky")->Children().empty());
      }
      if (kind == EPaintType::Applique) {
        EXPECT_TRUE(seen.Parts().decals.front()->Active());
      }
    }
  });
}

// The first player's paint looks like another one. The second player has the same paint, but with a third look.
TEST_F(Wardrobe, OtherPlayersSeeANewLookInTheirHallAndInBattles) {
  // Both wear kForest. The first player's looks like kReeds, the second one's like kTiger, so a
  // mix-up between the own look and the other player's shows as a wrong id.
  constexpr std::uint32_t kForest = 1101, kReeds = 1107, kTiger = 1108;
  EnterLobby();
  Run(5);
  const auto vehicle = games[0].In([] { return std::uint32_t(Own()->Id()); });
  for (const auto& [game, look] : {std::pair(0, kReeds), std::pair(1, kTiger)})
    games[std::size_t(game)].In([look] {
      DepotVehicleDatas::Ins().SelectUserVehicle(Own());
      Wear(kForest);
      PROTO_PAINTING::TCM_CHANGE_SHOW_PAINTINGS request{.op = PROTO_PAINTING::EOP_INSTALL};
      request.painting.Make() = {.painting_id = {kForest}, .show_painting_id = {look}};
      NetSubsystem::Send(std::move(request));
    });
  ASSERT_TRUE(Until([&] { return PaintsOf(games[0]).size() == 1 && PaintsOf(games[1]).size() == 1; }));
  // The paint seen on the vehicle in the hall, which is the look and not the paint that is worn; 0
  // without a vehicle or a coat.
  const auto hall = [](OneGame& game) {
    return game.In([] {
      const auto shown = DepotVehicleDatas::Ins().GetCurDepotVehicle();
      const StdPaint* coat =
          shown ? shown->GetVehicleVisual()->Painted().ShownOn(EVehicleEquipmentType::Equipment_None) : nullptr;
      return coat ? std::uint32_t(coat->id) : 0;
    });
  };
  Run(2);
  EXPECT_EQ(hall(games[0]), kReeds);
  EXPECT_EQ(hall(games[1]), kTiger);

  const std::string first = games[0].In([] { return GlobalDatas::Datas().Uid; });
  // The second player opens the first one's vehicle in the own hall. It must change from kTiger to
  // kReeds: the viewer's own look for kForest has no say in it.
  games[1].In([&] { DepotStageEvent::SendToServerViewShareVehicle(first, vehicle); });
  EXPECT_TRUE(Until([&] { return hall(games[1]) == kReeds; }));
  Run(2);

  // The number was read from the first game but goes for both, as the new players have the same
  // tank.
  for (OneGame& game : games)
    game.In([&] { NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = vehicle, .Mode = 1}); });
  ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); }));
  const int id = games[0].In([] { return GameArenaManager::Manager()->GetLocalVehicle()->GetVehicleID(); });
  Run(3);
  games[1].In([&] {
    const Ref<VehicleBase> other = GameArenaManager::Manager()->GetVehicle(id);
    ASSERT_TRUE(other);
    EXPECT_EQ(other->GetVehicleVisual()->Painted().ShownOn(EVehicleEquipmentType::Equipment_None)->id, kReeds);
  });
}

// The order counts: the role is prepared before the login creates it, and NewGoodsShown is set
// before the paint shop opens, or the window with new paints could lie over it. Each test then
// starts in the paint shop.
struct Shop : testing::Test {
  Shop() {
    rig.World().lobby.OnNewRole([](Player& player) { Promote(player); });
    rig.Login("Ann");
    PaintDataManager::Ins().NewGoodsShown = true;
    rig.Step(3);
    rig.Click("CoatingButton");
    rig.Step(1);
  }
  LobbyRig rig;
};

// A paint for three days expires while the player looks at it.
TEST_F(Shop, LendsAPaint) {
  constexpr int kTiger = 1117, kThreeDays = 3 * 86400;
  const std::int64_t silver = rig.Player().Count(kSilver);
  rig.Click(Format("Paint{0}", kTiger));
  // The second offer is the loan for three days, at 6000 silver.
  rig.Click("BuyModeItem#2");
  rig.Step(0.5);
  rig.Click("OKButton");
  ASSERT_TRUE(rig.Until([] { return std::ranges::count(Own()->PaintIds, std::uint32_t(kTiger)) == 1; }))
      << "the vehicle keeps what it has been trying on";
  EXPECT_EQ(silver - rig.Player().Count(kSilver), 6000);
  rig.Step(1);
  EXPECT_TRUE(rig.Shown("UninstallButton"));
  // Moves the end 3 × 86400 = 259200 seconds back instead of waiting. The server has to notice it
  // and tell the game while the paint shop is open.
  rig.World().db.Run("UPDATE paint SET until = until - ?", kThreeDays);
  ASSERT_TRUE(rig.Until([] { return Own()->PaintIds.empty(); }));
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("UninstallButton"));
  EXPECT_TRUE(rig.Shown("BuyModeItem#2")) << "can be bought again";
}

TEST_F(Shop, LeadsToWhereAPaintCanBeWon) {
  rig.Click("Paint1117");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("SourceName"), "Paint draw");
  rig.Click("SourceButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("JackpotItemGrid"); }));
  UISubsystem::PopUIPlugin();
  rig.Step(1.5);
  EXPECT_EQ(rig.Text("SourceName"), "Paint draw") << "the same paint is still chosen";
}

// A dimmed paint says for which vehicle it is made, or where it can be won.
TEST_F(Shop, SaysWhyPaintsAreDimmed) {
  int dimmed = 0;
  for (const PaintUIHelper::PaintTab& tab : PaintUIHelper::GetVehiclePaintTabs(*Own())) {
    if (!tab.EquipState) continue;
    const std::string button = Format("PaintTab{0}", Num(tab.PaintType));
    if (rig.Find(button)->Get<engine::Button>()->IsEnabled()) rig.Click(button);
    rig.Step(0.3);
    for (const StdPaint* paint : PaintUIHelper::ListPaints(*Own(), tab.PaintType)) {
      const std::string cell = Format("Paint{0}", paint->id);
      if (!rig.Find(cell) || !rig.Shown(cell + "/MaskSprite")) continue;
      ++dimmed;
      EXPECT_TRUE(rig.Shown(cell + "/Used")) << L(paint->paint_name);
    }
  }
  // Otherwise the test could pass without having seen a dimmed paint.
  EXPECT_GT(dimmed, 0);
}

// A complete suit gives 0.2 % hit points, as the panel says.
TEST_F(Shop, GivesThePromisedValuesInBattles) {
  rig.World().lobby.Do("gifts", [&] {
    Player player = rig.Player();
    GivePaints(player);
  });
  // The vehicle as the server would seat it in a battle, computed anew at each call, so `before`
  // has to be read ahead of the paints.
  const auto seat = [&] {
    return SeatOf(rig.Player(), Garage::Chosen(rig.Player(), std::uint32_t(Own()->Id())), 0).vehicle;
  };
  const double before = seat().HP;
  for (const std::uint32_t paint : {1108u, 1203u, 1304u, 1403u}) Wear(paint);
  ASSERT_TRUE(rig.Until([] { return Own()->PaintIds.size() == 4; }));
  // With 1000 hit points before, 1002 are expected. The tolerance is a tenth of the gain, so a
  // bonus that is missing or counted twice fails.
  EXPECT_NEAR(seat().HP / before, 1.002, 0.0002);
  // Keyed by prop_id, so the order in which the two sides list their properties doesn't matter.
  const auto message = [](const VehicleSetup& setup) {
    std::map<std::uint32_t, std::int32_t> props;
    for (const auto& prop : FightProps(SharesOf(setup))) props[prop.prop_id] = prop.prop_value;
    return props;
  };
  EXPECT_EQ(message(Own()->Setup()),
            message(Garage::SetupOf(rig.Player(), Garage::Chosen(rig.Player(), std::uint32_t(Own()->Id())))))
      << "the game and the server compute the same values";
  rig.Click("PaintTab2");  // applied paints come first in a new list
  rig.Click("PaintTab1");
  rig.Step(0.5);
  rig.Click("Paint1108");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("SuitLabel"), "Race day 4/4");
  EXPECT_NE(rig.Text("SuitLevels").find("+0.2%"), std::string::npos);
}

TEST_F(Shop, BreaksDownPermanentPaints) {
  constexpr std::uint32_t kTins = 2021, kTiger = 1108;
  rig.World().lobby.Do("gifts", [&] {
    Player player = rig.Player();
    GivePaints(player);
  });
  Wear(kTiger);
  ASSERT_TRUE(rig.Until([] { return Own()->PaintIds.size() == 1; }));
  rig.Step(1);
  rig.Click("PaintTab2");  // applied paints come first in a new list
  rig.Click("PaintTab1");
  rig.Step(0.5);
  rig.Click("Paint1108");
  rig.Click("BreakButton");
  rig.Step(4);
  rig.Click("OKButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Player().Count(kTins) == 2; }));
  EXPECT_TRUE(rig.Until([] { return Own()->PaintIds.empty(); }));
  // The game keeps the entry, with the status of a broken paint, instead of forgetting it.
  EXPECT_EQ(PaintDataManager::Ins().GetPaint(kTiger)->status, PROTO_PAINTING::EPS_Breaked);
  // The paint is already broken, so the request must bring nothing: still 2 tins, not 4.
  NetSubsystem::Send(PROTO_PAINTING::TCM_BREAK_PAINTINGS{.id_list = {kTiger}});  // a second request
  rig.Step(1);
  EXPECT_EQ(rig.Player().Count(kTins), 2);
}

// Forest looks like Honeycomb for all players.
TEST_F(Shop, GivesAPaintTheLookOfAnother) {
  constexpr std::uint32_t kForest = 1101, kHoneycomb = 1121;
  rig.World().lobby.Do("gifts", [&] {
    Player player = rig.Player();
    GivePaints(player);
    player.Give({kGold, 100}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  const std::int64_t gold = rig.Player().Count(kGold);
  Wear(kForest);
  ASSERT_TRUE(rig.Until([] { return Own()->PaintIds.size() == 1; }));
  rig.Step(1);
  rig.Click("PaintTab2");
  rig.Click("PaintTab1");
  rig.Step(0.5);
  rig.Click("Paint1101");
  rig.Click("CloneButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("PaintRemouldFrame"); }));
  rig.Step(1);
  rig.Click("Paint1121");
  rig.Step(1);
  rig.Picture("paint-look");
  // The chosen look has to survive a screen on top and the way back, as InstallButton below still
  // has to apply Honeycomb.
  UISubsystem::PushUIPlugin<RechargeUILogic>();  // as if the gold weren't enough
  rig.Step(1);
  UISubsystem::PopUIPlugin();
  rig.Step(1);
  rig.Click("InstallButton");
  rig.Step(0.5);
  rig.Click("OKButton");
  // What the server would tell the others in a battle. at(0) needs a worn paint, which the wait
  // after Wear has made sure of.
  const auto seen = [&] {
    return SeatOf(rig.Player(), Garage::Chosen(rig.Player(), std::uint32_t(Own()->Id())), 0).vehicle.paints.at(0).stdID;
  };
  ASSERT_TRUE(rig.Until([&] { return seen() == kHoneycomb; }));
  // The look costs 50 gold and changes what is seen; the vehicle still wears kForest.
  EXPECT_EQ(gold - rig.Player().Count(kGold), 50);
  EXPECT_EQ(WornBy(rig.Player(), std::uint32_t(Own()->Id())), std::vector{kForest});
  rig.Step(1);
  rig.Click("BackButton");
  rig.Step(2);
  const VehicleVisual& shown = *DepotVehicleDatas::Ins().GetCurDepotVehicle()->GetVehicleVisual();
  EXPECT_EQ(shown.Painted().ShownOn(EVehicleEquipmentType::Equipment_None)->id, kHoneycomb);

  constexpr std::uint32_t kTiger = 1108;  // changed while the connection was lost, so the game doesn't know it yet
  // Written straight to the database, so no message tells the game. The new look has to come with
  // the data the game gets after the reconnect.
  rig.World().db.Run("UPDATE paint_look SET look = ?", kTiger);
  GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot);
  EXPECT_TRUE(rig.Until([] { return PaintDataManager::Ins().GetShowPaintID(kForest) == kTiger; }));
}

// Without a selected paint, the panel shows the vehicle's recommended suit.
TEST_F(Shop, RecommendsASuit) {
  // Marks the paint shop as learned; until then it holds things back from a beginner, as
  // AnnouncesNewPaints shows.
  DepotStageEvent::SendCustonSetting({{.Id = SettingDatas::Type_Coat_Use, .nValue = 1}});
  rig.World().lobby.Do("gifts", [&] {
    Player player = rig.Player();
    GivePaints(player);
  });
  rig.Click("BackButton");
  rig.Step(1);
  rig.Click("CoatingButton");
  rig.Step(1);
  const auto pieces = PaintsOf(*GetMetaData<StdPaintingSuit>(Own()->VehicleData()->recommend_suit));
  EXPECT_EQ(rig.Text("SuitLabel"), "Northern winter 0/4");
  rig.Picture("paint-suit");
  for (const std::uint32_t paint : pieces) Wear(paint);
  ASSERT_TRUE(rig.Until([&] { return rig.Text("SuitLabel") == "Northern winter 4/4"; }));
  EXPECT_TRUE(rig.Shown("razi_ui_qiandao_zuhe"));
  rig.Step(0.5);
  rig.Picture("paint-suit-worn");
  // The names of the pieces count from 1 and the list from 0, so Piece#2 is pieces[1].
  rig.Click("Piece#2");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("InfoName"), L(GetMetaData<StdPaint>(pieces[1])->paint_name));
  // Puts the list of vehicles in place of the paints; a click on a piece has to bring the paints
  // back.
  rig.Click("SwitchVehicleButton");
  rig.Step(0.5);
  rig.Click("Piece#1");
  rig.Step(0.5);
  EXPECT_TRUE(rig.Shown("PaintGrid")) << "instead of the list of vehicles";
}

TEST_F(Shop, SaysWhyAPaintIsNotVisible) {
  rig.Click("PaintTab101");
  rig.Step(0.5);
  rig.Click("Paint2011");
  // Switches the display of weapon paints off, so the chosen one can't be seen and the panel has
  // to say why.
  rig.Click("StyleToggle");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("ModeTip"), "Switch on “Show weapon paints” to see it");
  rig.Picture("paint-off");
}

// Once for each paint; players can turn it off for the day.
TEST_F(Shop, AnnouncesNewPaints) {
  // Opens the paint shop anew and returns whether the window with new paints came up. The fixture
  // has set NewGoodsShown to true, which would hold the window back.
  const auto open = [this] {
    PaintDataManager::Ins().NewGoodsShown = false;
    rig.Click("BackButton");
    rig.Step(1);
    rig.Click("CoatingButton");
    rig.Step(1);
    return rig.Shown("NewGoodsGrid");
  };
  EXPECT_FALSE(open()) << "not while the player learns to use the paint shop";
  DepotStageEvent::SendCustonSetting({{.Id = SettingDatas::Type_Coat_Use, .nValue = 1}});
  // Coming back from a screen on top isn't a new opening, even though the setting now allows the
  // window.
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  rig.Step(1);
  UISubsystem::PopUIPlugin();
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("NewGoodsGrid")) << "not when they return from a screen over it";
  ASSERT_TRUE(open());
  EXPECT_TRUE(rig.Shown("NewGoodsGrid/Paint1121") && rig.Shown("DiscountGrid/Paint1120"));
  rig.Picture("paint-news");
  rig.Click("OKButton");
  rig.Step(1);
  EXPECT_FALSE(open()) << "they know these";
  // Drops the saved list of paints this player has seen, so that they count as new again.
  const auto forget = [] { GamePrefs::ClearKey(Format("{0}NewPaintsSeen", GlobalDatas::Datas().Uid)); };
  forget();
  ASSERT_TRUE(open());
  rig.Click("DisableToggle");
  Services::Ins().RefreshScreens();  // as when a balance changes
  rig.Click("OKButton");
  rig.Step(1);
  // With the list forgotten, the tick for today is what has to keep the window away.
  forget();
  EXPECT_FALSE(open());
  GlobalDatas& player = GlobalDatas::Datas();
  // One day has 86400 seconds. The paints are still unseen, as nothing was shown, so the window
  // returns when the tick runs out.
  player.SetCurServerTime(player.CurServerTime() + 86400);
  EXPECT_TRUE(open());
}

// An overview for designers.
TEST_F(Shop, ListsAllPaints) {
  rig.Click("BackButton");
  rig.Step(1);
  GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Wear");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Paint1104"); }));
  rig.Step(0.5);
  rig.Click("Paint1104");
  rig.Step(1);
  const auto painted = [] {
    const VehicleVisual& shown = *DepotVehicleDatas::Ins().GetCurDepotVehicle()->GetVehicleVisual();
    const StdPaint* coat = shown.Painted().ShownOn(EVehicleEquipmentType::Equipment_None);
    return coat ? coat->id : 0;
  };
  EXPECT_EQ(painted(), 1104);
  rig.Picture("paint-all");
  rig.Click("CloseButton");
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("PaintFrame"));
}

// Paints that were only tried on are gone after the player has left.
TEST_F(Shop, LeavesNothingBehind) {
  const auto vehicle = VehicleDatas::Ins().Of(110024);  // has a theme with its own model
  rig.Click("BackButton");
  rig.Step(1);
  DepotVehicleDatas::Ins().SelectUserVehicle(vehicle);
  rig.Click("CoatingButton");
  rig.Step(1);
  // Tries on paints, leaves, counts the nodes of the scene in the hall, and opens the shop again
  // for the next round, so the shop must be open when it is called. A pass through the tabs isn't
  // cut short at `clicks`: round(1) also visits each tab, with up to five paints. What is loaded
  // once and kept is thus part of both counts, and the comparison finds just what piles up.
  const auto round = [&](int clicks) {
    rig.Click("PaintTab2");  // the open tab can't be clicked
    for (int clicked = 0; clicked < clicks;)
      for (const auto& tab : PaintUIHelper::GetVehiclePaintTabs(*vehicle)) {
        rig.Click(Format("PaintTab{0}", Num(tab.PaintType)));
        rig.Find("PaintListScrollView")->Get<engine::ScrollView>()->SetOffset({});  // it opens at the selected paint
        rig.Step(1);
        for (const StdPaint* paint : PaintUIHelper::ListPaints(*vehicle, tab.PaintType) | std::views::take(5)) {
          rig.Click(Format("Paint{0}", paint->id));
          ++clicked;
        }
      }
    rig.Click("BackButton");
    rig.Step(2);
    const std::size_t nodes = CountSceneNodes();
    rig.Click("CoatingButton");
    rig.Step(1);
    return nodes;
  };
  const std::size_t before = round(1);
  EXPECT_EQ(round(100), before);
}

}  // namespace
