/*
 * Checks how vehicles are shown in the hall, in previews rendered to a texture, on a turning
 * pedestal and on the chest stage. The fixture gives the player one vehicle and waits until the
 * hall has loaded it; the tests then put another vehicle or screen in front and check that the
 * hall is restored. Models load over several steps, so many checks poll with Until, while those
 * that directly follow a call demand an immediate effect. Several tests compare the number of
 * nodes in the scene before and after to find leftovers, and some close things in the middle of
 * loading or of an animation.
 */
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/visual/VehicleBattleCurve.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "engine/workers.h"
#include "lobby/showroom/ChestStage.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/PreviewController.h"
#include "lobby/showroom/ShowVehicleController.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/scene/LobbyTest.h"

namespace {

// The hall with the player's vehicle.
struct Previews : LobbyTest {
  Previews() {
    engine::Module<engine::Workers>().waits = true;
    engine::RegisterComponent<VehicleBattleCurve>();
    // The player has to own the vehicle before the hall is asked for the current one below.
    VehicleDatas::Ins().AddVehicle({.VehicleStdID = kKestrel, .IsGet = true, .IsBattleList = true, .Rank = 1});
    hall.GetCurDepotVehicle();
    EXPECT_TRUE(Until([&] { return IsThere(hall.GetCurDepotVehicle()); }));
    ui.Step(0.5);
    // Done here so that the extra node is already part of the counts that tests take with Nodes().
    LockStepManager::Instance();  // creates its node, as the first caller does
  }
  // Mounted weapons are the sign that a vehicle has loaded. Null counts as not there, and so would
  // a vehicle that has no weapons.
  static bool IsThere(const Ref<DepotVehicle>& vehicle) { return vehicle && !vehicle->GetVehicleWeapons().empty(); }
  // Polls for at most 300 steps of 0.05, which is 15 seconds of game time. The condition is tested
  // before a step, so one that holds already costs no time, and once more at the end, so the last
  // step counts too.
  template <class F> bool Until(F good) {
    for (int i = 0; i < 300 && !good(); ++i) ui.Step(0.05);
    return good();
  }
  // Counts the nodes of the active scene recursively; a root with two childless children makes 3.
  // The lambda gets itself as an argument because it can't refer to itself by name.
  static std::size_t Nodes() {
    const auto count = [](auto&& self, const engine::Node& node) -> std::size_t {
      std::size_t all = 1;
      for (const engine::Node* child : node.Children()) all += self(self, *child);
      return all;
    };
    std::size_t all = 0;
    for (const engine::Node* root : engine::Engine::Current().activeScene->roots) all += count(count, *root);
    return all;
  }
  void Look(const std::string& name) {  // screenshots, if PICTURES names a folder
    ui.Picture(name);
  }
  // Makes a new object on each call, of another type than the player's own vehicle.
  static std::shared_ptr<AVehicle> Other() { return std::make_shared<AVehicle>(kBulwark); }

  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
};

TEST_F(Previews, APictureShowsAVehicleAndLeavesTheHallAsItWas) {
  const std::size_t before = Nodes();
  const auto& own = hall.GetCurDepotVehicle()->GetVehicleVisual()->GetGameObject();
  for (const bool waits : {true, false}) {  // false: the screen closes before the vehicle has loaded
    PreviewController preview;
    int loaded = 0;
    preview.CreateVehiclePreview(Other(), {300, 200}, [&](const Ref<DepotVehicle>&) { ++loaded; });
    // The texture is there and the own vehicle is hidden as soon as the call returns, without
    // waiting for the model.
    EXPECT_TRUE(preview.GetTexture());
    EXPECT_FALSE(own->Active());
    if (waits) {
      EXPECT_TRUE(Until([&] { return loaded == 1; }));
      EXPECT_EQ(preview.GetPreviewDepotVehicle()->GetVehicleVisual()->GetGameObject()->Layer(),
                GameActor::LAYER_PREVIEW);
      ui.Step(0.5);  // armour plates may come later than the rest
      // Plates have objects of their own, so the layer of the vehicle's model says nothing about
      // theirs.
      for (const auto& part : preview.GetPreviewDepotVehicle()->GetVehicleEquipments())
        if (part->EquipmentVisual() && std::dynamic_pointer_cast<VehicleArmor>(part)) {
          for (const auto& plate : part->EquipmentVisual()->GetGameObjects())
            EXPECT_EQ(plate->Layer(), GameActor::LAYER_PREVIEW);
        }
    }
    preview.ClearPreview();
    // Gives a load that was given up the time to arrive late. The count is then compared with the
    // flag: 1 for the turn that waited, 0 for the one that closed early.
    ui.Step(2);
    EXPECT_EQ(loaded, waits);
    EXPECT_TRUE(own->Active());
    EXPECT_FALSE(GameActor::GetCachedCamera()->target);
    EXPECT_EQ(Nodes(), before);
  }
}

TEST_F(Previews, APictureShowsTheFrontEvenIfTheHallShowsTheBack) {
  // The direction from the stand to the camera at the start. The camera sees the front as long as
  // its present direction has a positive dot product with this one.
  const engine::Vec3 front = GameUtil::Flat(eye->Position() - stand->Position());
  const auto seesFront = [&] { return Dot(GameUtil::Flat(eye->Position() - stand->Position()), front) > 0; };
  // Twice the vector carries the camera past the stand to the opposite side, which the ASSERT
  // confirms.
  eye->SetPosition(eye->Position() - 2 * front);
  ui.Step(0.2);
  ASSERT_FALSE(seesFront());
  PreviewController preview;
  bool loaded = false;
  preview.CreateVehiclePreview(Other(), {300, 200}, [&](const Ref<DepotVehicle>&) { loaded = true; });
  EXPECT_TRUE(Until([&] { return loaded; }));
  EXPECT_TRUE(seesFront());
  // The camera must be back behind the vehicle at once, since no step follows.
  preview.ClearPreview();
  EXPECT_FALSE(seesFront());
}

// The peak event's screen shows one vehicle, and lends another one that players may select at once.
TEST_F(Previews, AVehicleThatIsSelectedMeanwhileWaitsBehindThePicture) {
  // The second vehicle must be owned, or GetVehicleById couldn't supply it for the selection.
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = kBulwark, .IsGet = true, .IsBattleList = true, .Rank = 1});
  PreviewController preview;
  preview.CreateVehiclePreview(Other(), {300, 200});
  // The hall changes its vehicle and loads it while the preview is open. The new model must stay
  // hidden until ClearPreview, although it wasn't there when the preview hid the old one.
  hall.SelectUserVehicle(VehicleDatas::Ins().GetVehicleById(kBulwark));
  EXPECT_TRUE(Until([&] { return IsThere(hall.GetCurDepotVehicle()); }));
  ui.Step(0.5);
  const auto model = hall.GetCurDepotVehicle()->GetVehicleVisual()->GetGameObject();
  EXPECT_FALSE(model->Active()) << "it would turn the camera, too";
  preview.ClearPreview();
  EXPECT_TRUE(model->Active());
}

// Players are invited into a team while they look at another vehicle, or at a prize without one.
TEST_F(Previews, TheOwnVehicleComesBackBehindTheNextScreen) {
  const auto own = SelectedVehicle::Ins().Get();
  hall.CreateDepotVehicle(Other());
  hall.KeepOwn();
  // Compares pointers: it has to be the selected vehicle itself, not an equal one.
  EXPECT_EQ(hall.GetCurDepotVehicle()->Vehicle, own);
  EXPECT_TRUE(Until([&] { return IsThere(hall.GetCurDepotVehicle()); }));
  // The second case: the right vehicle is in place but hidden, and KeepOwn has to show it again.
  hall.ShowOrHideDepotVehicle(false);
  hall.KeepOwn();
  EXPECT_TRUE(hall.GetCurDepotVehicle()->GetVehicleVisual()->GetGameObject()->Active());
}

TEST_F(Previews, ARowMayLeaveThePlaceOnTheStandToTheHull) {
  hall.CreateDepotVehicle(Other());
  const auto vehicle = hall.GetCurDepotVehicle();
  // Set before the model has loaded, so that the placing uses these values. Taken literally, they
  // would put the vehicle about 141 away from the stand, far beyond the limit of 3.
  vehicle->VehicleHeightOffset = vehicle->VehicleZOffset = -100;  // metres, if it weren't a sign
  ASSERT_TRUE(Until([&] { return IsThere(vehicle); }));
  EXPECT_LT(Distance(vehicle->GetVehicleVisual()->GetPosition(), stand->Position()), 3);
}

TEST_F(Previews, NewWeaponsAreOutlined) {
  const auto vehicle = hall.GetCurDepotVehicle();
  // Counts parts whose first material uses the shader for lasting outlines. Parts without a visual
  // are still loading and count as 0.
  const auto outlined = [&] {
    int count = 0;
    for (const auto& part : vehicle->GetVehicleEquipments())
      count += part->EquipmentVisual() &&
               part->EquipmentVisual()->Materials().All().front()->shader == "TarskWar/VehicleDecalKeepOutline";
    return count;
  };
  // The same weapons are mounted again, but only this id is passed as new, so exactly one part may
  // get the outline.
  const std::int64_t gun = vehicle->GetVehicleWeapons().front()->GetWeapons().front()->EquipSlotData().id;
  vehicle->ChangeVehicleEquippents(vehicle->Vehicle->MountedWeapons(), {gun});
  EXPECT_TRUE(Until([&] { return outlined() == 1; }));
  vehicle->KeepOutlines(false);
  EXPECT_EQ(outlined(), 0);
}

TEST_F(Previews, TheWeaponThatTheCameraShowsIsOutlined) {
  const auto vehicle = hall.GetCurDepotVehicle();
  const std::int64_t slot = vehicle->GetVehicleWeapons().front()->GetWeapons().front()->EquipSlotData().id;
  // Reads the shader anew on each call, because aiming the camera changes it.
  const auto look = [&] {
    return vehicle->GetVehicleEquipmentBySlotID(int(slot))->EquipmentVisual()->Materials().All().front()->shader;
  };
  vehicle->CameraAimEquipment(vehicle->GetVehicleEquipmentBySlotID(int(slot)));
  EXPECT_EQ(look(), "TarskWar/VehicleDecalOutline");
  vehicle->CameraAimEquipment(nullptr);
  // Both outline shaders have this word in their names, so the search rules out either of them.
  EXPECT_EQ(look().find("Outline"), std::string::npos);
}

// The paint shop builds the vehicle again when a theme with another model is taken off.
TEST_F(Previews, TheGunsThatAPaintIsForAreOutlinedOnceTheyAreLoaded) {
  hall.CreateDepotVehicle(SelectedVehicle::Ins().Get(), {}, false, true);
  const auto vehicle = hall.GetCurDepotVehicle();
  // Asked for right after the vehicle was ordered. The request has to be remembered and carried
  // out when the main guns arrive.
  vehicle->ShowPlaceOf(GetMetaData<StdPaint>(2011), EPaintType::MainCannon);
  EXPECT_TRUE(Until([&] {
    return std::ranges::any_of(vehicle->GetVehicleEquipments(), [](const auto& part) {
      return part->EquipmentType() == EVehicleEquipmentType::Equipment_MainCannon && part->EquipmentVisual() &&
             part->EquipmentVisual()->Materials().All().front()->shader == "TarskWar/VehicleDecalOutline";
    });
  }));
}

TEST_F(Previews, TheGunsAppearWithTheirVehicle) {
  bool armed = false;
  hall.CreateDepotVehicle(
      hall.GetCurDepotVehicle()->Vehicle, [&](const Ref<DepotVehicle>&) { armed = true; }, false, true);
  // One short step and no Until: the fixture has already loaded these models, so a longer wait
  // would hide a delay.
  ui.Step(0.1);  // its models are known already
  EXPECT_TRUE(armed);
}

// Players swap weapons faster than the models load.
TEST_F(Previews, OnlyTheWeaponsThatWereChosenLastAreMounted) {
  // Adds up the guns of all groups, so a weapon that was mounted twice shows in the sum.
  const auto guns = [this] {
    std::size_t count = 0;
    for (const auto& group : hall.GetCurDepotVehicle()->GetVehicleWeapons()) count += group->GetWeapons().size();
    return count;
  };
  const auto own = hall.GetCurDepotVehicle()->Vehicle;
  // IsThere is content with the first weapon. Waiting for a second one and then another second
  // lets the rest arrive before the full number is taken.
  ASSERT_TRUE(Until([&] { return guns() > 1; }));
  ui.Step(1);
  const std::size_t all = guns();
  // No step runs between the two swaps, so the first one is overtaken while it loads. If its
  // weapons were mounted as well, the exact comparison after the extra second would find too many.
  for (int swaps = 0; swaps < 2; ++swaps) hall.GetCurDepotVehicle()->ChangeVehicleEquippents(own->MountedWeapons(), {});
  EXPECT_TRUE(Until([&] { return guns() >= all; }));
  ui.Step(1);
  EXPECT_EQ(guns(), all);
  EXPECT_EQ(engine::Find("CamTarget/BulletPos")->Children().size(), 1u) << "their ammunition";

  hall.CreateDepotVehicle(own, {}, false, true);
  auto first = own->MountedWeapons();
  // Works on a copy and keeps slots that end in 01: 101 would stay, 102 would go. One gun is left
  // for this vehicle.
  std::erase_if(first, [](const auto& weapon) { return weapon.slot % 100 != 1; });
  // The shorter list comes while the full one is still pending, and must replace it.
  hall.GetCurDepotVehicle()->ChangeVehicleEquippents(first, {});  // before its model has loaded
  EXPECT_TRUE(Until([&] { return guns() > 0; }));
  ui.Step(1);
  EXPECT_EQ(guns(), 1u);
}

TEST_F(Previews, TheGunsShadowFollowsTheQuality) {
  const auto gun = hall.GetCurDepotVehicle()->GetVehicleWeapons().front()->GetWeapons().front();
  // The renderer is fetched once, so the setting has to change the existing one. High, low and
  // high again covers both directions.
  const auto renderer = gun->EquipmentVisual()->GetGameObjects().front()->GetBelow<engine::Renderer>();
  for (const EQuality quality : {EQuality_High, EQuality_Low, EQuality_High}) {
    GameSetting::SetQuality(quality);
    ui.Step(0.1);
    EXPECT_EQ(renderer->casting == engine::ShadowCasting::On, quality == EQuality_High);
    EXPECT_EQ(renderer->receivesShadow, quality == EQuality_High);
  }
}

TEST_F(Previews, TheOptionHidesSkirtsAndKeepsMountedPlates) {
  const auto vehicle = hall.GetCurDepotVehicle();
  // Skirts are a child of the vehicle's model, while plates are mounted equipment. That is why the
  // option can treat them differently.
  const auto skirts = vehicle->GetVehicleVisual()->GetChildTranform("zhuangjia");
  const auto plates = [&] {
    int count = 0;
    for (const auto& part : vehicle->GetVehicleEquipments())
      if (std::dynamic_pointer_cast<VehicleArmor>(part) && part->EquipmentVisual())
        for (const auto& object : part->EquipmentVisual()->GetGameObjects()) count += object->Active();
    return count;
  };
  ASSERT_TRUE(skirts && skirts->Active());
  const int mounted = plates();
  EXPECT_GT(mounted, 0);
  Look("skirts");
  for (const bool hidden : {true, false}) {
    GameSetting::HideArmor.Set(hidden);
    vehicle->OnHideArmorChanged();
    // Called after the option has been applied, to show that this update neither brings hidden
    // skirts back nor takes mounted plates away.
    vehicle->SetVehicleEquipStateWhenRecyle(-1);
    EXPECT_EQ(skirts->Active(), !hidden);
    EXPECT_EQ(plates(), mounted);
    if (hidden) {
      ui.Step(0.1);
      Look("no_skirts");
    }
  }
}

TEST_F(Previews, APictureMayOutliveTheHall) {
  {
    // The inner block makes the preview's destructor run after the camera target and the hall's
    // vehicle are destroyed, so it has to cope with both being gone.
    PreviewController preview;
    preview.CreateVehiclePreview(Other(), {300, 200});
    engine::DestroyNow(engine::Find("CamTarget"));
    engine::DestroyNow(hall.GetCurDepotVehicle()->GetVehicleVisual()->GetGameObject());
  }
  EXPECT_FALSE(GameActor::GetCachedCamera()->target);
}

TEST_F(Previews, AmmunitionOfItsGunsStandsBesideTheVehicleOfTheHall) {
  constexpr std::uint32_t kWithRockets = 110039;
  // Gives a name only if the place is active and holds exactly one object. Old ammunition left
  // beside the new would therefore give an empty string and fail.
  const auto beside = [] {
    const auto place = engine::Find("CamTarget/BulletPos");
    return place && place->Active() && place->Children().size() == 1 ? place->Children().front()->name : "";
  };
  EXPECT_TRUE(Until([&] { return beside() == "ammo_shells"; })) << beside();
  hall.ShowOrHideDepotVehicle(false);
  EXPECT_EQ(beside(), "");
  hall.ShowOrHideDepotVehicle(true);
  EXPECT_EQ(beside(), "ammo_shells");
  hall.ShowOrHideDepotVehicle(false);
  // The vehicle is the one that is hidden already, so its ammunition must be visible again without
  // any loading.
  hall.CreateDepotVehicle(hall.GetCurDepotVehicle()->Vehicle);
  EXPECT_EQ(beside(), "ammo_shells") << "a screen that shows the same vehicle brings it back";
  hall.CreateDepotVehicle(std::make_shared<AVehicle>(kWithRockets));
  EXPECT_TRUE(Until([&] { return beside() == "ammo_rockets"; })) << beside();
}

TEST_F(Previews, APrizeWithAllWeaponsHasItsOwnOnesInTheGarage) {
  const auto own = hall.GetCurDepotVehicle()->Vehicle;
  hall.CreateDepotVehicle(Other());
  // Both calls get the same AVehicle, which would normally let the hall reuse what it shows. The
  // reference to the prize turning null proves that it was destroyed instead.
  hall.CreateDriveDepotVehicle(own);
  const Ref<DepotVehicle> prize = hall.GetCurDepotVehicle();
  hall.CreateDepotVehicle(own);
  EXPECT_FALSE(prize) << "it is made again";
}

TEST_F(Previews, APedestalTurnsWithTheVehicleUntilTheTimeIsOver) {
  const auto pedestal = engine::Node::New("Pedestal");
  const auto show = pedestal->Add<ShowVehicleController>();
  // Counted with the pedestal but before its first vehicle, so later counts must return to this
  // number.
  const std::size_t before = Nodes();
  int ends = 0;
  const VoidFunctionCallback finished = [&] { ++ends; };

  show->CreateVehiclePreview({.vehicle = Other(), .finished = finished});
  ASSERT_TRUE(Until([&] { return IsThere(show->GetPreviewDepotVehicle()); }));
  // After 2 seconds the pedestal has visibly turned and the show goes on; by 4 seconds it has
  // ended once, faces forward again and has dropped its vehicle.
  ui.Step(2);
  EXPECT_GT(engine::Angle(pedestal->Forward(), engine::kForward), 5);
  EXPECT_EQ(ends, 0);
  ui.Step(2);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(pedestal->Forward(), engine::kForward);
  EXPECT_EQ(Nodes(), before);

  // This show stays until it is told to finish. The 5 seconds afterwards make sure that the
  // callback comes only once more and that no late vehicle appears.
  show->CreateVehiclePreview({.vehicle = Other(), .stays = true, .finished = finished});
  show->ShowFinished();  // before the vehicle has loaded
  ui.Step(5);
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(Nodes(), before);
}

TEST_F(Previews, AChestOpensWhereItIsTappedAndAVehicleTakesItsPlace) {
  const std::size_t before = Nodes();
  ChestStage stage;
  int opened = 0, shown = 0;
  const auto chest = [] { return engine::Find("baoxiang"); };
  // Projects through the stage's own camera, not through that of the hall.
  const auto tap = [&](engine::Vec3 place) {
    const engine::Vec3 pixel = stage.GetCamera()->WorldToScreen(place);
    ui.Tap({pixel.x, pixel.y});
  };
  stage.Drop({.gold = true, .many = true}, [&] { ++opened; });
  ui.Step(1.2);
  Look("chest_waits");
  // A miss: 2.2 above the chest's origin must not open it, while 0.5 above it does.
  tap(chest()->Position() + engine::Vec3{0, 2.2f, 0});  // above the chest
  ui.Step(2);
  EXPECT_EQ(opened, 0);
  tap(chest()->Position() + engine::Vec3{0, 0.5f, 0});
  // The callback belongs to the end of the opening: not yet after 0.9 seconds, but there after
  // 1.9.
  ui.Step(0.9);
  Look("chest_opens");
  EXPECT_EQ(opened, 0);
  ui.Step(1);
  EXPECT_EQ(opened, 1);
  // An opened chest ignores further taps, so the count stays at 1.
  tap(chest()->Position() + engine::Vec3{0, 0.5f, 0});
  ui.Step(2);
  EXPECT_EQ(opened, 1);

  stage.CreateVehicle({.vehicle = Other(), .finished = [&] { ++shown; }});
  // The chest gives way immediately, and it can be found again once the vehicle's show is
  // finished.
  EXPECT_FALSE(chest());
  ui.Step(2);
  Look("won_vehicle");
  const auto pedestal = engine::Find("dizuotaizi")->Get<ShowVehicleController>();
  EXPECT_EQ(pedestal->GetPreviewDepotVehicle()->GetVehicleView(), View_InView);
  EXPECT_EQ(shown, 0);
  ui.Step(4);
  EXPECT_EQ(shown, 1);
  EXPECT_TRUE(chest());
  stage.Close();
  ui.Step();
  EXPECT_EQ(Nodes(), before);
}

// The nearest distance would be beyond the farthest.
TEST_F(Previews, TheCameraHasADistanceAlsoForTablesWithoutOne) {
  // Changes the row that all users of the table share, so it has to be put back. The check is an
  // EXPECT and not an ASSERT, so that the line after it runs even on failure.
  auto& row = const_cast<StdVehicle&>(*GetMetaData<StdVehicle>(kKestrel));
  const float before = std::exchange(row.depot_cam_distance, -1);
  EXPECT_GT(hall.GetCurDepotVehicle()->GetCameraData().DepotCameraDistance, 0);
  row.depot_cam_distance = before;
}

TEST_F(Previews, NothingOfAClosedStageGoesOn) {
  const std::size_t before = Nodes();
  int calls = 0;
  const VoidFunctionCallback call = [&] { ++calls; };
  // The stage is destroyed at the end of each turn, at four points between the tap and the
  // callback. None of them may let the callback through later.
  for (const double seconds : {0.1, 0.6, 1.0, 1.5}) {  // seconds after the tap
    ChestStage stage;
    stage.Drop({}, call);
    ui.Step(0.5);
    const engine::Vec3 pixel = stage.GetCamera()->WorldToScreen(engine::Find("baoxiang")->Position());
    ui.Tap({pixel.x, pixel.y + 20});
    ui.Step(seconds);
  }
  {
    ChestStage stage;
    stage.CreateVehicle({.vehicle = Other(), .finished = call});
    ui.Step(1);
    // Dropping a chest replaces the vehicle that is being shown, and its finished callback must be
    // lost with it.
    stage.Drop({}, call);
  }
  ui.Step(6);
  EXPECT_EQ(calls, 0);
  EXPECT_EQ(Nodes(), before);
}

}  // namespace
