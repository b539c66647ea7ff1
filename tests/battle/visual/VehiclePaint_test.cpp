/*
 * Puts painted vehicles into an arena and checks what can be seen of them: the paint row on each
 * part, the model, textures, shaders, weapon models and decorations. The fixture creates a remote
 * vehicle and then steps the battle, so that models and textures have arrived before a check reads
 * them. Later repaints go through PaintingVehicle on the same vehicle; its list replaces the
 * earlier one, so an empty list takes the paints off. A check of something that a repaint still
 * has to load needs another Settle first.
 */
#include "battle/visual/VehiclePaint.h"

#include "resources/ABMaterialTextureDesc.h"
#include "tables/rows_paint.h"
#include "tests/battle/Driving.h"

#include <set>

using enum EVehicleEquipmentType;

namespace {

// Rows of StdPaint.
enum Row : std::uint32_t {
  kKestrelsOwn = 1101,
  kBulwarksOwn = 1102,
  kTiger = 1108,
  kPolar = 1118,
  kFlag = 1201,
  kApplique = 1301,
  kMascot = 1401,
  kAurora = 1501,
  kSteam = 1502,
  kBrass = 2011,
  kPolarGun = 2013,
  kPolarAutocannon = 2022,
  kPolarLauncher = 2042,
  kRotary = 2031,
  kFireworks = 2061,
  kRed = 2111,
  // On() gives 0 when ShownOn finds no row, which the table expects for parts that keep the look
  // of a special model.
  kNone = 0
};

struct Paints : Driving {
  Paints() {
    Ground([](float, float) { return 10.f; });
    arena->PostInitVehicleManager();
  }
  // Creates a vehicle under a new ID, so a test can have several at once. The paints keep their
  // order, and unknown rows are passed on as they are. It returns after Settle, so callers can
  // read materials at once.
  Ref<VehicleBase> Painted(int row, const std::vector<std::uint32_t>& paints, bool style = true, bool theme = true) {
    NewVehicle made{.VehicleID = ++last, .StdVehicleID = row, .UsePaintStyle = style, .UsePaintTheme = theme};
    for (const std::uint32_t id : paints) made.PaintIDs.push_back({.stdID = id});
    const auto vehicle = arena->CreateRemoteVehicle(made);
    Settle();
    return vehicle;
  }
  void Settle() {  // until models and textures are loaded
    // 20 steps of 0.05 add up to 1. Many short steps also let a load that starts after another one
    // finish in the same call.
    for (int i = 0; i < 20; ++i) Step(0.05);
  }
  static VehiclePaint& Of(const Ref<VehicleBase>& vehicle) { return vehicle->GetVehicleVisual()->Painted(); }
  static std::uint32_t On(const Ref<VehicleBase>& vehicle, EVehicleEquipmentType part) {
    const StdPaint* row = Of(vehicle).ShownOn(part);
    return row ? std::uint32_t(row->id) : 0;
  }
  static std::string Model(const Ref<VehicleBase>& vehicle) {
    return vehicle->GetVehicleVisual()->GetGameObject()->name;
  }
  // Counted up before use, so the first vehicle has ID 1.
  int last = 0;
};

// A theme beats everything, a paint of a part beats the coat on that part, and the coat beats the
// vehicle's own row. With kRed, kBrass and kTiger, the hull shows kTiger, the gun kBrass and the
// ammunition kRed; with style off, all three show kTiger.
TEST_F(Paints, EachPartShowsWhatCoversIt) {
  // A suit changes the model only when it is complete: kBulwark with kPolar and its gun,
  // autocannon and launcher paints becomes bulwark_polar, and an extra kRed doesn't prevent that.
  // With kPolar and the launcher alone, kPolar is an ordinary coat on the usual model.
  const struct {
    const char* what;
    int vehicle;
    std::vector<std::uint32_t> paints;
    bool style, theme;
    std::uint32_t hull, gun, ammunition;
    // Cases that leave this out expect the usual model of the kestrel.
    const char* model = "kestrel";
  } kCases[] = {
      {"nothing chosen", kKestrel, {}, true, true, kKestrelsOwn, kKestrelsOwn, kKestrelsOwn},
      {"unknown rows", kKestrel, {99999, 0}, true, true, kKestrelsOwn, kKestrelsOwn, kKestrelsOwn},
      {"a coat", kKestrel, {kTiger}, true, true, kTiger, kTiger, kTiger},
      {"paints of parts", kKestrel, {kRed, kBrass, kTiger}, true, true, kTiger, kBrass, kRed},
      {"these switched off", kKestrel, {kRed, kBrass, kTiger}, false, true, kTiger, kTiger, kTiger},
      {"a theme covers all", kKestrel, {kTiger, kAurora, kBrass, kRed}, true, true, kAurora, kAurora, kAurora},
      {"also without paints of parts", kKestrel, {kAurora}, false, true, kAurora, kAurora, kAurora},
      {"the theme switched off", kKestrel, {kTiger, kAurora, kBrass}, true, false, kTiger, kBrass, kTiger},
      {"a theme's own model", kKestrel, {kTiger, kSteam, kBrass}, true, true, kNone, kNone, kNone, "kestrel_steam"},
      {"this switched off", kKestrel, {kTiger, kSteam}, true, false, kTiger, kTiger, kTiger},
      {"a whole suit",
       kBulwark,
       {kPolar, kPolarGun, kRed, kPolarAutocannon, kPolarLauncher},
       true,
       true,
       kNone,
       kNone,
       kNone,
       "bulwark_polar"},
      {"half of it", kBulwark, {kPolar, kPolarLauncher}, true, true, kPolar, kPolar, kPolar, "bulwark"},
      {"a suit that the vehicle has no model for",
       kKestrel,
       {kPolar, kPolarGun, kPolarAutocannon, kPolarLauncher},
       true,
       true,
       kPolar,
       kNone,
       kPolar},
  };
  for (const auto& one : kCases) {
    SCOPED_TRACE(one.what);
    const auto vehicle = Painted(one.vehicle, one.paints, one.style, one.theme);
    EXPECT_EQ(Model(vehicle), one.model);
    // Equipment_None asks for the hull.
    EXPECT_EQ(On(vehicle, Equipment_None), one.hull);
    EXPECT_EQ(On(vehicle, Equipment_MainCannon), one.gun);
    EXPECT_EQ(On(vehicle, Equipment_Bullet), one.ammunition);
    // All cases share one arena, so each vehicle is removed before the next one comes.
    vehicle->DestoryVechicle();
  }
}

// PaintingVehicle only starts a load, which ends in a later step. The texture of kPolar can
// therefore arrive when the second call has already chosen other paints, and it must then be
// ignored.
TEST_F(Paints, ALateTextureIsOnlyUsedIfItIsStillWanted) {
  const auto tank = Painted(kKestrel, {kTiger});
  const auto picture = [](VehicleMaterials& materials) {
    const auto shown = materials.All().front()->properties.Picture("_DecalTex");
    // No texture becomes an empty name, so the comparisons below never touch a null picture.
    return shown ? shown->name : "";
  };
  const auto gun = tank->GetVehicleWeapons().front()->GetWeapons().front();
  VehicleMaterials &hull = tank->GetVehicleVisual()->Materials(), &barrel = gun->EquipmentVisual()->Materials();
  const std::string tiger = picture(hull);
  ASSERT_FALSE(tiger.empty());
  EXPECT_EQ(picture(barrel), tiger);
  Of(tank).PaintingVehicle(std::array<std::uint32_t, 1>{kPolar});
  Of(tank).PaintingVehicle(std::array<std::uint32_t, 2>{kTiger, kBrass});  // before that one is loaded
  Settle();
  EXPECT_EQ(picture(hull), tiger);
  EXPECT_NE(picture(barrel), tiger);
  EXPECT_NE(picture(barrel), "");
  Of(tank).PaintingVehicle(std::array<std::uint32_t, 1>{kTiger});
  // There is no Settle before this: the hull already uses the texture, so the barrel must have it
  // back as soon as the call returns.
  EXPECT_EQ(picture(barrel), tiger);
}

TEST_F(Paints, AShinyPaintReplacesTheShine) {
  const auto tank = Painted(kKestrel, {});
  // Looks the material up at each call, so it also reads the right one if a repaint has exchanged
  // it.
  const auto shine = [&] {
    const auto gun = tank->GetVehicleWeapons().front()->GetWeapons().front();
    return gun->EquipmentVisual()->Materials().All().front()->properties.Float("_Cubeness");
  };
  const float plain = shine();
  Of(tank).PaintingVehicle(std::array<std::uint32_t, 1>{kBrass});
  Settle();
  EXPECT_GT(shine(), plain);
  Of(tank).PaintingVehicle({});
  Settle();
  // Compares exactly: taking the paint off must bring back the old value, not one close to it.
  EXPECT_EQ(shine(), plain);
}

// Downloaded models name the textures that they want. A paint of scales covers them for a while.
TEST_F(Paints, LargeTexturesOfAModelAreLoadedAndComeBackAfterAPaint) {
  constexpr std::uint32_t kScales = 2014;
  const auto tank = Painted(kKestrel, {});
  const auto gun = tank->GetVehicleWeapons().front()->GetWeapons().front();
  const auto model = gun->EquipmentVisual()->GetGameObjects().front();
  const std::string material = gun->EquipmentVisual()->Materials().All().front()->name, track = "Vehicles/Common/Track";
  // The description finds its material by name, hence the real name from the gun above. It is
  // attached before the materials are built from the model, as on a model that arrives with it.
  const auto desc = model->Add<ABMaterialTextureDesc>();
  desc->TextureInfos = {{.MaterialName = material, .HDiffuseTexPath = track, .MDiffuseTexPath = track}};
  VehicleMaterials look(std::array{model}, *tank);
  Settle();
  const auto surface = [&look] {
    const auto picture = look.All().front()->properties.Picture("_MainTex");
    return picture ? picture->name : "";
  };
  const std::string large = surface();
  EXPECT_NE(large.find("Track"), std::string::npos) << large;

  Of(tank).PaintingVehicle(std::array<std::uint32_t, 1>{kScales});
  Settle();
  // These materials were built by the test and not by the gun's visual, so they get the current
  // paint of the main cannon through Coat. The Settle before it gives the textures of the paint
  // time to load.
  Of(tank).Coat(look, Equipment_MainCannon);
  EXPECT_NE(surface(), large);
  EXPECT_TRUE(look.All().front()->properties.Picture("_BumpMap"));
  // An empty paint must restore what the scales replaced and also remove what they added: _MainTex
  // is the large texture again, and _BumpMap is gone.
  look.Paint({});
  EXPECT_EQ(surface(), large);
  EXPECT_FALSE(look.All().front()->properties.Picture("_BumpMap"));
}

TEST_F(Paints, SomeVehiclesAreMattAndOthersPolished) {
  constexpr int kOriole = 110050;
  // The vehicles have no paints, so the differences come from the vehicles themselves.
  const auto mirrors = [&](int row) {
    VehicleMaterials& hull = Painted(row, {})->GetVehicleVisual()->Materials();
    return hull.All().front()->properties.Float("_Cubeness");
  };
  const float usual = mirrors(kKestrel);
  EXPECT_LT(mirrors(kBulwark), usual);
  EXPECT_GT(mirrors(kOriole), usual);
}

TEST_F(Paints, NewPartsHaveTheirOwnOutline) {
  const auto tank = Painted(kKestrel, {});
  VehicleMaterials& gun = tank->GetVehicleWeapons().front()->GetWeapons().front()->EquipmentVisual()->Materials();
  // The outline is switched by exchanging the shader, so the earlier name is needed to see that it
  // comes back.
  const std::string before = gun.All().front()->shader;
  gun.KeepOutline(true);
  EXPECT_EQ(gun.All().front()->shader, "TarskWar/VehicleDecalKeepOutline");
  gun.KeepOutline(false);
  EXPECT_EQ(gun.All().front()->shader, before);
}

TEST_F(Paints, ThemesAndPaintsBringWeapons) {
  const auto guns = [](const Ref<VehicleBase>& vehicle) {
    // If a vehicle has several parts of one type, the last one stays in the map.
    std::map<EVehicleEquipmentType, std::string> names;
    for (const auto& part : vehicle->GetVehicleEquipments())
      names[part->EquipmentType()] = part->EquipmentVisual()->GetGameObjects().front()->name;
    return names;
  };
  // Not const, because operator[] of a map may insert. A missing part thus reads as an empty name
  // and fails the comparison.
  auto plain = guns(Painted(kKestrel, {})), rotary = guns(Painted(kKestrel, {kRotary})),
       off = guns(Painted(kKestrel, {kRotary}, false)), steam = guns(Painted(kKestrel, {kSteam}));
  EXPECT_EQ(plain[Equipment_CassetteGun], "machine_gun");
  EXPECT_EQ(rotary[Equipment_CassetteGun], "rotary_gun");
  EXPECT_EQ(off[Equipment_CassetteGun], "machine_gun");
  EXPECT_EQ(steam[Equipment_CassetteGun], "rotary_gun");
  // The paint exchanges only the weapon it is for, while the theme brings both a machine gun and a
  // main gun.
  EXPECT_EQ(rotary[Equipment_MainCannon], "kestrel_gun");
  EXPECT_EQ(steam[Equipment_MainCannon], "steam_gun");
}

TEST_F(Paints, TheWeaponsThatAPaintIsForAreOutlined) {
  const auto tank = Painted(kKestrel, {});
  const auto outlined = [&] {
    std::set<EVehicleEquipmentType> kinds;
    for (const auto& part : tank->GetVehicleEquipments())
      if (part->EquipmentVisual()->Materials().All().front()->shader.find("Outline") != std::string::npos)
        kinds.insert(part->EquipmentType());
    return kinds;
  };
  using Kinds = std::set<EVehicleEquipmentType>;
  Of(tank).OutlinePaintWeapons(*GetMetaData<StdPaint>(kBrass), true);
  EXPECT_EQ(outlined(), Kinds{Equipment_MainCannon});
  Of(tank).OutlinePaintWeapons(*GetMetaData<StdPaint>(kRotary), true);
  EXPECT_EQ(outlined(), Kinds{Equipment_CassetteGun});
  // Nothing is switched off between the calls, so each one must also remove the outlines of the
  // row before. A coat is for no weapon, which leaves none.
  Of(tank).OutlinePaintWeapons(*GetMetaData<StdPaint>(kTiger), true);
  EXPECT_EQ(outlined(), Kinds());
}

TEST_F(Paints, PaintedMinesHaveTheirOwnExplosion) {
  EXPECT_EQ(Of(Painted(kKestrel, {})).GetPaintMineEffectlRes(), "");
  const auto tank = Painted(kKestrel, {kFireworks, kTiger});
  EXPECT_EQ(Of(tank).GetPaintMineEffectlRes(), "mine_fireworks");
  // The paint of the mines changes their explosion only, so the coat still covers this part.
  EXPECT_EQ(On(tank, Equipment_Mine), kTiger);  // the rack
}

TEST_F(Paints, ShowsOnlyTheDecorationsOfTheList) {
  for (const Row own : {kTiger, kSteam}) {  // also on a model that brings its own look
    const auto tank = Painted(kKestrel, {own, kFlag, kApplique, kMascot});
    // A decoration is worn if the first child of its place is there and active; a place that the
    // model lacks counts as bare.
    const auto worn = [&](const char* place) {
      const auto at = tank->GetVehicleVisual()->GetChildTranform(place);
      return at && !at->Children().empty() && at->Children().front()->Active();
    };
    // Unlike the flag and the mascot, which hang below a named node, the applique is a decal of
    // the model itself that is switched on and off.
    const auto applique = [&] { return tank->GetVehicleVisual()->Parts().decals.front()->Active(); };
    EXPECT_TRUE(applique() && worn("flag_p") && worn("lucky"));
    std::vector<Ref<engine::Renderer>> drawn;
    for (const char* place : {"flag_p", "lucky"})
      tank->GetVehicleVisual()->GetChildTranform(place)->Collect(drawn, engine::Include::All);
    for (const auto& one : drawn) EXPECT_EQ(one->casting, engine::ShadowCasting::Off);
    Of(tank).PaintingVehicle({});
    Settle();
    EXPECT_FALSE(applique() || worn("flag_p") || worn("lucky"));
  }
}

// Players may enter the battle after the vehicle was destroyed.
TEST_F(Paints, AnAppliqueOnAWreckIsDark) {
  const auto tank = Painted(kKestrel, {kApplique});
  const auto bright = [&] {
    return tank->GetVehicleVisual()->Parts().decals.front()->Get<engine::Renderer>()->MainColor().r;
  };
  EXPECT_EQ(bright(), 1);
  tank->OnDie(0, false, 0);
  const float dark = bright();
  EXPECT_LT(dark, 0.5);
  Of(tank).PaintingVehicle({});
  // Taking the applique off and putting it on again after the destruction must not reset its color
  // to the full 1 of an intact vehicle.
  Of(tank).PaintingVehicle(std::array<std::uint32_t, 1>{kApplique});
  Settle();
  EXPECT_EQ(bright(), dark);
}

}  // namespace
