// The nodes, effects and sounds that the game looks for in its vehicles and maps. If one is missing, the code just
// finds nothing.
#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "battle/visual/VehicleModel.h"
#include "engine/assets/json.h"
#include "engine/assets/store.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"
#include "engine/scene.h"
#include "engine/terrain.h"
#include "engine/workers.h"
#include "lobby/Register.h"
#include "localserver/battle/BattleMaps.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/PaintRules.h"
#include "scene/DepotSceneSwitcher.h"
#include "scene/Register.h"
#include "scene/scenery/ElectricWireObjDestroy.h"
#include "social/Register.h"
#include "tables/enums.h"
#include "tables/row_class.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/IgnoreUnknownComponents.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace {

using namespace engine;

// Members are built before the constructor's body runs, so the engine exists and the tables are
// loaded by the time the components get registered. Registering has to come before the first model
// or scene is loaded, which is why it sits in the fixture and not in the tests.
struct Content : testing::Test {
  Content() {
    RegisterEngineComponents();
    Module<Workers>().waits = true;
  }
  Engine engine;
  // The first fixture of the process loads the tables and publishes them, and later ones find them
  // there, so the tests share one set and must not change it. The path is relative: the tests have
  // to start in the folder that holds build.
  static TableSet& GameTables() {
    if (!TableSet::Game()) TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
    return *TableSet::Game();
  }
  TableSet& tables = GameTables();
};

// A missing model is reported here but doesn't end the test, so the result may be null and callers
// that use it at once need their own ASSERT. The clone belongs to the test, which may hang things
// on it and destroy it while the loaded template stays as it was.
Ref<Node> Model(const std::string& path) {
  const auto model = assets::Load<NodeTemplate>(path);
  EXPECT_TRUE(model) << path;
  return model ? Clone(*model->Root()) : nullptr;
}

// Adds up the meshes of the matching nodes, three indices to a triangle: a mesh with 36 indices
// adds 12. A mesh that two nodes share counts twice, and a renderer without materials adds
// nothing.
std::size_t Triangles(const Node& root, std::string_view part, Include include = Include::All) {
  std::vector<Ref<Node>> nodes;
  FindAllBelow(root, part, nodes, include);
  std::size_t triangles = 0;
  for (const auto& node : nodes)
    if (const auto renderer = node->Get<MeshRenderer>(); renderer && !renderer->materials.empty())
      triangles += renderer->mesh->indices.size() / 3;
  return triangles;
}

// ---- vehicles

// Its default model, and the models of its paints.
std::vector<std::string> ModelsOf(const StdVehicle& row) {
  // The default model must stay first, because PaintsDontChangeHowLargeAVehicleIs measures the
  // others against it. This reads the published tables directly, so a Content fixture must exist
  // before the call.
  std::vector<std::string> models{row.res_id};
  if (!row.PaintVehicle.empty()) models.push_back(row.PaintVehicle);
  for (const StdPaint& paint : TableSet::Game()->GetMetaDataMap<StdPaint>())
    if (!paint.ThemeResID.empty() && PaintFits(paint, row)) models.push_back(paint.ThemeResID);
  return models;
}

// Paints may change the model, but not the vehicle's size.
TEST_F(Content, PaintsDontChangeHowLargeAVehicleIs) {
  for (const StdVehicle& row : tables.GetMetaDataMap<StdVehicle>()) {
    // Set by the first model of the row, which is therefore compared with itself and passes. It is
    // still read after that model is destroyed, so a shape has to outlive the nodes that it was
    // measured on.
    std::optional<VehicleShape> own;
    for (const std::string& name : ModelsOf(row)) {
      const Ref<Node> vehicle = Model("Vehicles/Vehicles/" + name + "/" + name);
      const VehicleShape shape = VehicleModel(vehicle).Shape();
      if (!own) own = shape;
      EXPECT_LT(Distance(shape.size, own->size), 0.01f) << name;
      EXPECT_LT(Distance(shape.center, own->center), 0.01f) << name;
      // The hulls are optional and the next lines follow both pointers, so a missing one must end
      // the test here.
      ASSERT_TRUE(shape.hull && own->hull);
      // Comparing both corners finds a hull that was moved as well as one that was resized.
      EXPECT_LT(Distance(shape.hull->bounds.min, own->hull->bounds.min), 0.01f) << name;
      EXPECT_LT(Distance(shape.hull->bounds.max, own->hull->bounds.max), 0.01f) << name;
      DestroyNow(vehicle);
    }
  }
}

// The parts that each type of vehicle needs to move.
void CheckGear(const StdVehicle& row, const VehicleModel& model) {
  // What is expected follows from the type and wheelturn. A Vehicle_Razi with wheelturn 0 is
  // tracked: one track, one torn track and at least 4 wheels on either side. With wheelturn set it
  // must have no tracks and at least 2 wheels a side. A helicopter with wheelturn 0 needs no
  // wheels, but rotors.
  const auto type = EVehicleType(row.type);
  const bool tracked =
      (type == EVehicleType::Vehicle_Razi || type == EVehicleType::Vehicle_Artillery) && !row.wheelturn;
  const std::size_t wheels = tracked ? 4 : row.wheelturn ? 2 : 0;
  EXPECT_EQ(!model.rotors.empty(), type == EVehicleType::Vehicle_Helicopter);
  for (const VehicleModel::Side& side : {model.left, model.right}) {
    EXPECT_EQ(side.tracks.size(), tracked ? 1u : 0u);
    // One torn track for each whole one, so a vehicle without tracks must not have torn ones
    // either.
    EXPECT_EQ(side.torn.size(), side.tracks.size());
    EXPECT_GE(side.wheels.size(), wheels);
    EXPECT_TRUE(side.mark);
    EXPECT_TRUE(side.dust);
    // The heights are in world space, so the vehicle must still stand where it was cloned, with
    // the ground at 0. A track has to touch the ground within 0.05, while a wheel may sit higher
    // and just must not sink in deeper than that.
    for (const auto& track : side.tracks)
      EXPECT_NEAR(track->Get<MeshRenderer>()->WorldBounds().min.y, 0, 0.05) << "stands on the ground";
    for (const auto& wheel : side.wheels) EXPECT_GT(wheel->Get<MeshRenderer>()->WorldBounds().min.y, -0.05);
  }
  for (const auto& far : model.farWheels) EXPECT_EQ(far.size(), wheels > 0 ? 1u : 0u);
  // Checked both ways: a vehicle that can't move must have no exhaust, and one that moves needs at
  // least one.
  EXPECT_EQ(model.exhausts.empty(), row.move_speed == 0);
  // A minimum, so lamps on a vehicle without car_light are no error.
  EXPECT_GE(model.lamps.size(), row.car_light ? 2u : 0u);
}

TEST_F(Content, VehiclesHaveTheNodesThatTheGameLooksFor) {
  std::vector<std::pair<const StdVehicle*, std::string>> all;
  for (const StdVehicle& row : tables.GetMetaDataMap<StdVehicle>())
    for (const std::string& model : ModelsOf(row)) all.emplace_back(&row, model);
  for (const auto& [of, name] : all) {
    const StdVehicle& row = *of;
    // Names the model in each failure below, those in CheckGear included. The loops over node
    // names need this, as their own name hides the model's.
    SCOPED_TRACE(name);
    const Ref<Node> vehicle = Model("Vehicles/Vehicles/" + name + "/" + name);
    ASSERT_TRUE(vehicle);
    const VehicleModel model(vehicle);
    ASSERT_TRUE(model.body);
    EXPECT_TRUE(model.bodyCollider);
    EXPECT_TRUE(model.center);
    // Equality instead of a plain check, so a head on a vehicle without a turret fails as well as
    // a turret without its head.
    EXPECT_EQ(bool(model.head), row.is_turret != 0);
    EXPECT_EQ(bool(model.turretCollider), row.is_turret != 0);
    // An inactive node counts as missing here.
    for (const char* name : {"lucky", "flag_p", "decal_l", "fire"})
      EXPECT_TRUE(FindBelow(*vehicle, name, Include::Active)) << name;
    for (const char* name : {"vehicle_body_lod1", "vehicle_body_lod2"}) EXPECT_TRUE(FindBelow(*vehicle, name)) << name;
    CheckGear(row, model);
    // The first limit counts what is active in the fresh model. The second one uses the default
    // Include::All, so distant models count even while they are switched off.
    EXPECT_LT(Triangles(*vehicle, "", Include::Active), 5500u);
    EXPECT_LT(Triangles(*vehicle, "_lod2"), 800u);
    EXPECT_TRUE(assets::Exists<Texture>("GUI/Icons/" + row.item_icon));
    for (const char* ending : {"_hei", "_bai", "_xiangao"})
      EXPECT_TRUE(assets::Exists<Texture>("GUI/BattleBuffer/" + row.hp_icon + ending));
    DestroyNow(vehicle);
  }
}

// The highest point along the player's line of sight over the vehicle. Rotors are ignored, since they turn too fast to
// hide anything.
float TopOf(const Ref<Node>& root) {
  // Takes the triangles that touch or cross the plane x = 0, along the whole length of the
  // vehicle. Such a triangle counts with its highest corner, even if that corner lies beside the
  // plane: corners at x = -1, 0 and 2 with heights 1, 1 and 3 give 3. So the result may be too
  // high, but not too low. Weapons have to be attached before the call, and the vehicle must stand
  // unmoved at the origin.
  std::vector<Ref<MeshRenderer>> parts;
  root->Collect(parts);
  const VehicleModel model(root);
  float top = 0;
  for (const auto& part : parts) {
    const bool rotor = std::ranges::any_of(model.rotors, [&](const auto& one) { return part->Node().IsBelow(*one); });
    if (rotor || part->materials.empty()) continue;
    const auto& indices = part->mesh->indices;
    // Written as i + 2 < size because the size is unsigned: size - 2 would wrap around for an
    // empty mesh.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
      Bounds face;
      for (std::size_t corner = 0; corner < 3; ++corner)
        face.Add(part->Node().PointToWorld(part->mesh->vertices[indices[i + corner]].position));
      if (face.min.x <= 0 && face.max.x >= 0) top = std::max(top, face.max.y);
    }
  }
  return top;
}

// With a level view, the centre of an enemy must be visible above the vehicle.
TEST_F(Content, NoVehicleHidesItsTarget) {
  // The enemy stands 60 in front of the vehicle with its centre 1.3 above the ground. Artillery is
  // measured with its weapon tilted by 30 degrees, since that changes how high it reaches.
  constexpr float kFar = 60, kMiddle = 1.3f, kLobs = 30;
  for (const StdVehicle& row : tables.GetMetaDataMap<StdVehicle>()) {
    if (row.have_type == 0) continue;
    const Ref<Node> vehicle = Model(GamePathHelper::GetVehiclePath(row.res_id));
    for (const StdEquipSlot& slot : tables.GetMetaDataMap<StdEquipSlot>()) {
      // Null for the slots of other vehicles and for slots whose first weapon isn't in the table.
      // Then place is null too, and the slot is skipped.
      const auto* gun = slot.vehicle_id == row.id ? tables.GetMetaData<StdEquip>(slot.init_weapon_id) : nullptr;
      const Ref<Node> place =
          gun && !gun->resource.empty() ? FindBelow(*vehicle, slot.equip_slot, Include::Active) : nullptr;
      if (!place) continue;
      const Ref<Node> model = Model("Vehicles/Weapons/" + gun->resource + "/" + gun->resource);
      // Keep::Local leaves the weapon's own offset as it is, now relative to its slot. Keeping the
      // world position would leave it at the vehicle's origin and spoil the height.
      model->SetParent(place, Keep::Local);
      const auto type = EVehicleEquipmentType(gun->Type);
      using enum EVehicleEquipmentType;
      if (type == Equipment_Artillery || type == Equipment_CassetteArtillery) model->SetLocalEuler({-kLobs, 0, 0});
    }
    // Compares two slopes down from the camera: to the vehicle's top, cam_distance away, and to
    // the enemy's centre, 60 further. The enemy is visible if the first is steeper. With a camera
    // at 5, a distance of 10 and a top of 3, over is 2 / 10 = 0.2 and down is 3.7 / 70 = 0.053,
    // which passes. A top of 4.6 gives 0.04 and fails.
    const float top = TopOf(vehicle), camera = row.cam_height_offset;
    const float over = (camera - top) / row.cam_distance, down = (camera - kMiddle) / (row.cam_distance + kFar);
    EXPECT_GT(over, down) << row.res_id;
    DestroyNow(vehicle);
  }
}

TEST_F(Content, WeaponsFitTheirVehicles) {
  for (const StdVehicleArm& row : tables.GetMetaDataMap<StdVehicleArm>()) {
    const Ref<Node> plates = Model("Vehicles/Weapons/" + row.FBXname + "/" + row.FBXname);
    ASSERT_TRUE(plates) << row.FBXname;
    EXPECT_TRUE(FindBelow(*plates, row.Armmodel, Include::Active)) << row.FBXname << " " << row.Armmodel;
    DestroyNow(plates);
  }
  for (const StdEquip& row : tables.GetMetaDataMap<StdEquip>()) {
    if (row.Type >= 1001) continue;  // advance parts have no model, only icons
    EXPECT_TRUE(assets::Exists<Texture>("GUI/Icons/" + UICommonUtil::GetEquipIcon(row))) << row.equip_id;
    using enum EVehicleEquipmentType;
    const auto type = EVehicleEquipmentType(row.Type);
    // Relies on the order of the enum: whatever is numbered from Equipment_ArmorFront to
    // Equipment_ArmorBack is skipped, so a new type in between would go unchecked from here on.
    if (type >= Equipment_ArmorFront && type <= Equipment_ArmorBack) continue;
    const Ref<Node> weapon = Model("Vehicles/Weapons/" + row.resource + "/" + row.resource);
    ASSERT_TRUE(weapon);
    if (ServesAllWeapons(row)) continue;  // displayed beside the vehicle, or only as an icon
    std::vector<Ref<Node>> muzzles;
    FindAllBelow(*weapon, "firepos", muzzles);
    // Must end the test, since the next line reads the first muzzle.
    ASSERT_FALSE(muzzles.empty()) << row.resource;
    // The weapon has no parent here, so z is measured from its own origin. The muzzle has to lie
    // more than 1 in front of it, except for a mine, where it must not.
    EXPECT_EQ(muzzles[0]->Position().z > 1, type != Equipment_Mine) << row.resource;
    // The server accepts no more shells per shot. Magazines fire from one muzzle after the other.
    if (type == Equipment_MainCannon || type == Equipment_Artillery || type == Equipment_Missile) {
      // An exact match, with a tube_count of 0 standing for one muzzle: 0 and 1 both want one, 4
      // wants four.
      EXPECT_EQ(std::int64_t(muzzles.size()), std::max<std::int64_t>(1, row.tube_count)) << row.resource;
    }
    DestroyNow(weapon);
  }
  for (const StdEquipSlot& slot : tables.GetMetaDataMap<StdEquipSlot>()) {
    const auto* row = tables.GetMetaData<StdVehicle>(slot.vehicle_id);
    ASSERT_TRUE(row);
    if (slot.equip_slot.empty()) continue;  // ammunition
    // A paint may swap the model while the slots stay the same, so the painted models need these
    // nodes too.
    for (const std::string& model : ModelsOf(*row)) {
      const Ref<Node> vehicle = Model("Vehicles/Vehicles/" + model + "/" + model);
      // A slot may name several nodes: "a|b" needs both a and b on the model.
      ForEachPart(slot.equip_slot, "|", [&](std::string_view node) {
        EXPECT_TRUE(FindBelow(*vehicle, std::string(node), Include::Active)) << model << " " << node;
      });
      DestroyNow(vehicle);
    }
  }
}

// Without its picture, a paint leaves the vehicle as it was.
TEST_F(Content, PaintsHaveTheirPicturesAndModels) {
  for (const StdPaint& row : tables.GetMetaDataMap<StdPaint>()) {
    if (row.res_id.empty()) continue;
    const auto type = EPaintType(row.type);
    const auto replaces = EPaint_Replace_Type(row.ReplaceType);
    // The order of the cases matters. A mascot is a model whatever its ReplaceType says, so it
    // comes first. For EModel the type picks the folder: a Mine is looked for among the particles,
    // a Theme among the vehicles and the rest among the weapons. What remains is a picture, from
    // GetDecalMainPath for EBumpMap and from GetDecalPath otherwise.
    const bool exists =
        type == EPaintType::Mascot ? assets::Exists<NodeTemplate>(GamePathHelper::GetMascotPath(row.res_id))
        : replaces == EPaint_Replace_Type::EModel
            ? assets::Exists<NodeTemplate>(type == EPaintType::Theme  ? GamePathHelper::GetVehiclePath(row.res_id)
                                           : type == EPaintType::Mine ? GamePathHelper::GetParticlesPath(row.res_id)
                                                                      : GamePathHelper::GetWeaponPath(row.res_id))
        : replaces == EPaint_Replace_Type::EBumpMap
            ? assets::Exists<Texture>(GamePathHelper::GetDecalMainPath(row.res_id))
            : assets::Exists<Texture>(GamePathHelper::GetDecalPath(row.res_id));
    EXPECT_TRUE(exists) << "StdPaint " << row.id << " " << row.res_id;
  }
}

// In every column of text whose name says that it holds one.
TEST_F(Content, EffectsAndSoundsOfTheTablesExist) {
  // By name, with a row that uses them.
  std::map<std::string, std::string> particles{{"razi_fx_yanchen", "the game"}, {"track_snow", "the game"}},
      sounds{{"battleground2", "the game"}}, ofEvents;
  // Goes through the list of row classes, so a table that is added there is covered without a
  // change here, provided its columns follow the naming.
  for (const RowClass* table : kRowClasses) {
    if (table->name == "StdVoices") continue;  // this edition has no recordings
    for (const Column& column : table->columns) {
      if (column.kind != ColumnKind::Text) continue;
      const auto says = [&column](std::string_view word) { return column.name.find(word) != column.name.npos; };
      // emplace keeps the first row that uses a name, so a sound shared by a hundred rows is
      // loaded and reported once.
      const auto collect = [&](std::map<std::string, std::string>& names) {
        for (const RowPointer& row : tables.GetMetaDataMap(*table))
          if (const auto& name = row->Member<std::string>(column); !name.empty())
            names.emplace(name, Format("{0} {1} {2}", table->name, row->GetProtoID(), column.name));
      };
      if (says("sound")) collect(sounds);
      // Sounds that must be short. A column called fly_sound would go into sounds but not in here.
      // A name that also stands in another sound column is still held to the limit.
      if (says("sound") && !says("fly") && table->name != "StdUISound") collect(ofEvents);
      if (says("particle") || says("smoke") || says("effect_res")) collect(particles);
    }
  }
  // Guards the search itself: if the columns were renamed, the maps would be almost empty and the
  // loops below would pass without checking much.
  EXPECT_GT(sounds.size(), 50u);
  EXPECT_GT(particles.size(), 50u);
  for (const auto& [name, user] : sounds) {
    const auto clip = assets::Load<SoundClip>(GamePathHelper::GetSoundPath(name));
    EXPECT_TRUE(clip) << name << ", of " << user;
    // A missing clip was reported one line above, so it passes here and its length isn't read.
    EXPECT_TRUE(!clip || !ofEvents.contains(name) || clip->Length() <= 2.5f) << name << ": battles would cut it off";
  }
  for (const auto& [name, user] : particles) {
    const bool isOfScreen = name.starts_with("Particles/Particles_UI/");  // screens report what is missing
    EXPECT_TRUE(isOfScreen || assets::Load<NodeTemplate>("Particles/" + name)) << name << ", of " << user;
  }
}

// ---- maps

struct Maps : Content {
  // Held for the whole test, since tests such as EndAtTheirBorder load scenes without calling
  // RegisterScene.
  const IgnoreUnknownComponents quiet;
  // Steps the engine until the scene is no longer loading, then collects what the tests look at
  // from all its roots. A failed ASSERT leaves this function but not the test that called it.
  void Load(const std::string& scene) {
    const auto load = LoadScene(scene, LoadMode::Single);
    ASSERT_TRUE(load) << scene;
    while (load->Current() == SceneLoad::State::Loading) engine.Step(0.03);
    ASSERT_EQ(load->Current(), SceneLoad::State::Done) << scene;
    // Tests load one map after the other with the same fixture. Without clearing, the second map
    // would seem to have two terrains and two cameras.
    colliders.clear();
    lights.clear();
    cameras.clear();
    terrains.clear();
    for (Node* root : engine.activeScene->roots) {
      root->Collect(colliders);
      root->Collect(lights);
      root->Collect(cameras);
      root->Collect(terrains);
    }
  }
  std::vector<Ref<Collider>> colliders;
  std::vector<Ref<DirectionalLight>> lights;
  std::vector<Ref<Camera>> cameras;
  std::vector<Ref<Terrain>> terrains;
};

TEST_F(Maps, TheHallHasTheLobbysNodes) {
  // The components must be registered before Load, or the scene's DepotSceneSwitcher wouldn't be
  // created and the check for its Instance would fail.
  RegisterScene();
  RegisterLobby();
  RegisterSocial();
  Load("cheku_xin");
  ASSERT_EQ(cameras.size(), 1u);
  EXPECT_EQ(cameras[0]->Node().tag, "MainCamera");
  EXPECT_EQ(lights.size(), 1u);
  // Full paths, so a node that was merely moved below another parent counts as missing.
  for (const char* path :
       {"CamTarget/BulletPos", "Level/Static/dizuo/dizuo01", "Level/Static/dianshi01", "GameLogic/3DUI Root/WallOffset",
        "GameLogic/3DUI Root/DropShadowOffset", "GameLogic/3DUI Root/CampOffset", "Level/dizuo02", "Level/dizuo2"})
    EXPECT_TRUE(Find(path)) << path;
  EXPECT_TRUE(Find("Level/Static/dizuo/dizuo01")->Get<MeshRenderer>());
  EXPECT_TRUE(DepotSceneSwitcher::Instance());
  std::size_t triangles = 0;
  for (const Node* root : engine.activeScene->roots) triangles += Triangles(*root, "");
  EXPECT_LT(triangles, 60'000u);
}

// The IDs that the server uses for objects, anywhere in the file.
void CollectIds(const nlohmann::json& json, std::string_view name, std::vector<int>& ids) {
  // Looks at the object itself and then at its values, at whatever depth. Numbers, texts and null
  // end the descent. An ID that isn't a number makes get throw, which fails the test.
  if (json.is_object() && json.contains(name)) ids.push_back(json[name].get<int>());
  if (json.is_structured())
    for (const nlohmann::json& part : json) CollectIds(part, name, ids);
}

TEST_F(Maps, HaveEverythingForBattles) {
  for (const StdHelpClientMap& row : tables.GetMetaDataMap<StdHelpClientMap>()) {
    SCOPED_TRACE(row.SceneName);
    Load(row.SceneName);
    ASSERT_EQ(terrains.size(), 1u);
    const Vec3 size = terrains[0]->Data()->size;
    // KeepVehiclesOutOfDeepWater and EndAtTheirBorder use size.x for both directions, so maps must
    // be square.
    EXPECT_EQ(size.x, size.z);
    ASSERT_EQ(cameras.size(), 1u);
    EXPECT_EQ(cameras[0]->Node().tag, "MainCamera");
    EXPECT_EQ(lights.size(), 1u);

    std::map<int, int> onLayer;
    for (const auto& collider : colliders) ++onLayer[collider->Node().Layer()];
    // Reading a layer that has no colliders adds it with a count of 0, so it fails with its number
    // in the message.
    for (const int layer : {8, 9, 10, 11, 15, 18, 20, 27, 31}) EXPECT_GT(onLayer[layer], 0) << "layer " << layer;
    for (const auto& collider : colliders) {
      const Node& node = collider->Node();
      if (node.Layer() != 11 && node.Layer() != 25) continue;
      // back() needs at least one child. The order of the children matters too: it is the last one
      // that must have the renderer and lie on layer 19.
      ASSERT_FALSE(node.Children().empty()) << node.name;
      EXPECT_TRUE(node.Children().back()->Get<MeshRenderer>()) << node.name;
      EXPECT_EQ(node.Children().back()->Layer(), 19) << node.name;
    }

    // Reads the file instead of the loaded scene, so the IDs are found even though their
    // components aren't registered here.
    const auto bytes = GameUtil::GetByteFromFile("build/assets/Scenes/" + row.SceneName + ".scene.json");
    const nlohmann::json file = ParseJson(*bytes);
    for (const char* name : {"ObjInstanceID", "mInstanceID"}) {  // trees and breakable cover
      std::vector<int> ids;
      CollectIds(file, name, ids);
      ASSERT_FALSE(ids.empty()) << name;
      // The set drops repeats: 4, 7, 7 leaves two of three IDs and fails. The two names are
      // checked apart, so an ObjInstanceID may equal an mInstanceID.
      EXPECT_EQ(std::set(ids.begin(), ids.end()).size(), ids.size()) << name << ": IDs must be unique";
      EXPECT_GT(*std::min_element(ids.begin(), ids.end()), 0);
    }
  }
}

TEST_F(Maps, HaveWiresBetweenTheirPoles) {
  RegisterScene();
  Load("Twinford");
  std::vector<Ref<ElectricWireObjDestroy>> poles;
  for (const Node* root : engine.activeScene->roots) root->Collect(poles);
  ASSERT_GT(poles.size(), 4u);
  // Counts how often a wire node is named by a pole. In a row of three poles, the wires to the
  // right of the first are those to the left of the second, which makes 2. The outer sides of the
  // row are null and are skipped.
  std::map<const Node*, int> ends;
  for (const auto& pole : poles)
    for (const auto& wires : {pole->LeftObj, pole->RightObj})
      if (wires) ++ends[wires.get()];
  EXPECT_GT(ends.size(), 3u);
  for (const auto& [wires, count] : ends) EXPECT_EQ(count, 2) << wires->name << " must connect two poles";
}

TEST_F(Maps, KeepVehiclesOutOfDeepWater) {
  for (const StdHelpClientMap& row : tables.GetMetaDataMap<StdHelpClientMap>()) {
    Load(row.SceneName);
    const auto water = engine::Find("Water");
    if (!water) continue;
    const float surface = water->Get<MeshRenderer>()->WorldBounds().max.y, size = terrains.at(0)->Data()->size.x;
    std::array<Ref<Collider>, 1> hit;
    // A short line through the surface in the middle of the map, from 1 above to 0.1 below. It
    // needs a collider on layer 4 there, so the water has to reach the middle.
    EXPECT_TRUE(Linecast({size / 2, surface + 1, size / 2}, {size / 2, surface - 0.1f, size / 2}, Layers(4)))
        << row.SceneName << ": shells must splash";
    for (float x = 16; x < size - 16; x += 4)
      for (float z = 16; z < size - 16; z += 4) {
        const Vec3 at{x, surface, z};
        // Samples the ground every 4, leaving out a margin of 16. With the surface at 10, ground
        // at 8.1 is too deep and needs a collider on layer 16 or 23 nearby, while ground at 8.3
        // doesn't. Layer 23 holds the bridges' decks, so deep water below a bridge is allowed.
        if (terrains[0]->Height(at) < surface - 1.8f) {
          EXPECT_GT(OverlapBox(at, {3, 1, 3}, {}, Layers(16, 23), hit), 0u)
              << row.SceneName << " at " << x << ", " << z;
        }
      }
  }
}

// Each map has everything that its battle modes need, and no side has the better position.
TEST_F(Maps, HaveEverythingForTheirBattleModes) {
  using enum EBattleMode;
  for (const localserver::BattleMap& map : localserver::BattleMaps::All()) {
    SCOPED_TRACE(map.scene);
    const auto plays = [&](std::initializer_list<EBattleMode> modes) {
      return std::ranges::any_of(modes, [&](EBattleMode mode) { return map.Plays(mode); });
    };
    EXPECT_TRUE(assets::Exists<Texture>("GUI/Textures/LoadingMap/" + map.scene) || map.Plays(EBattleModeRacingRazi));
    if (plays({EBattleModeNormalScuffle})) {
      EXPECT_GE(map.scattered.size(), 12u);
    }
    if (plays({EBattleModePVEEscort, EBattleModePVEDefendAthena, EBattleModeInfinite})) {
      EXPECT_GE(map.road.size(), 4u);
    }
    if (plays({EBattleModePVPDefendAthena})) {
      EXPECT_TRUE(map.buildings[0] && map.buildings[1]);
    }
    // The rest compares the starts of two sides, so maps without one of these modes are done here.
    if (!plays({EBattleModeNormal, EBattleModeKillCount, EBattleModeCenterFlag, EBattleModeMultiFlag})) continue;
    for (const auto& side : map.born) ASSERT_GE(side.size(), 12u);
    const localserver::Place &first = map.born[0][0], &second = map.born[1][0];
    // Also keeps leans from dividing by zero: the two distances together can't be less than the
    // way between the starts.
    EXPECT_GT(Distance(first, second), 300);
    // 0: equally far from both sides. 1: at the start of the second side.
    const auto leans = [&](const localserver::Place& aim) {
      const float near = Distance(first, aim), far = Distance(second, aim);
      return (near - far) / (near + far);
    };
    ASSERT_TRUE(map.centre);
    // Distances of 240 and 260 give -20 / 500 = -0.04, which is fair enough. 230 and 270 give
    // -0.08 and fail.
    EXPECT_NEAR(leans(*map.centre), 0, 0.05);
    ASSERT_EQ(map.flags.size(), 3u);
    // Single flags may lie closer to one side if the others make up for it: -0.4, 0.05 and 0.4 add
    // up to 0.05 and pass.
    EXPECT_NEAR(leans(map.flags[0]) + leans(map.flags[1]) + leans(map.flags[2]), 0, 0.15);
  }
}

TEST_F(Maps, LetVehiclesAppearOnFreeGround) {
  for (const StdHelpClientMap& row : tables.GetMetaDataMap<StdHelpClientMap>()) {
    Load(row.SceneName);
    const Vec3 born{row.BornPoint_x, row.BornPoint_y, row.BornPoint_z};
    EXPECT_NEAR(born.y, terrains.at(0)->Height(born), 0.3) << row.SceneName;
    // Checks 25 places: the one from the table and twelve for either side, numbered from 1.
    std::vector<Vec3> places{born};
    for (const char side : {'A', 'B'})
      for (int i = 1; i <= 12; ++i) {
        const auto point = engine::Find("SpawnPoints/" + std::string(1, side) + std::to_string(i));
        ASSERT_TRUE(point) << row.SceneName << " has no place " << side << i;
        places.push_back(point->Position());
      }
    std::array<Ref<Collider>, 1> hit;
    // The box is raised by 2 to keep it clear of the ground itself, and it isn't turned with the
    // spawn point. There is room for one hit, which is enough to tell whether something is in the
    // way.
    for (const Vec3 at : places)
      EXPECT_EQ(OverlapBox(at + kUp * 2, {3, 1.2f, 5}, {}, Layers(8, 9, 10, 11, 16, 20, 25), hit), 0u)
          << row.SceneName << " at " << at.x << ", " << at.z;
    for (const char* goal :
         {"ABase", "BBase", "Middle", "Bridge", "Left", "Right", "Hill", "Hill2", "Hill3", "ShoreA", "ShoreB"})
      EXPECT_TRUE(engine::Find(std::string("SpawnPoints/") + goal)) << row.SceneName << " lacks " << goal;
  }
}

TEST_F(Maps, HaveBridgesThatMeetTheGround) {
  for (const StdHelpClientMap& row : tables.GetMetaDataMap<StdHelpClientMap>()) {
    Load(row.SceneName);
    for (const auto& collider : colliders) {
      const auto* deck = dynamic_cast<BoxCollider*>(collider.get());
      if (!deck || deck->Node().Layer() != 23) continue;
      for (const float end : {-1.0f, 1.0f}) {
        // The middle of the deck's upper edge at this end, with the box taken as centred on its
        // node. Turning the offset with the node lets bridges lie in any direction.
        const Vec3 half = deck->Size() * 0.5f,
                   edge = deck->Node().Position() + deck->Node().Rotation() * Vec3{0, half.y, end * half.z};
        // The ground is read 1 beyond the edge, where a vehicle drives on or off. A deck of length
        // 20 along z at the origin ends at -10 and 10, so it is compared with the ground at -11
        // and 11.
        EXPECT_NEAR(terrains.at(0)->Height(edge + deck->Node().Forward() * end), edge.y, 0.3) << row.SceneName;
      }
    }
  }
}

TEST_F(Maps, EndAtTheirBorder) {
  for (const StdHelpClientMap& row : tables.GetMetaDataMap<StdHelpClientMap>()) {
    Load(row.SceneName);
    const Vec3 size = terrains.at(0)->Data()->size, middle{size.x / 2, 0, size.z / 2};
    // Looks in 24 directions from the middle, at a height of 40. On a square map even a corner is
    // just 0.71 times size.x away, so the ray is long enough to reach the edge.
    for (int turn = 0; turn < 360; turn += 15) {
      const Vec3 way = AngleAxis(float(turn), kUp) * kForward;
      RayHit hit;
      ASSERT_TRUE(Raycast(middle + kUp * 40, way, size.x, Layers(20), &hit)) << turn;
      // The distance to the nearest of the four edges. On a map of 500, a hit at x = 480 and z =
      // 250 gives 20 and passes.
      EXPECT_GT(std::min({hit.point.x, hit.point.z, size.x - hit.point.x, size.z - hit.point.z}), 5) << turn;
    }
  }
}

}  // namespace
