/*
 * Builds the scene description of one map as JSON: camera, sun, surroundings, optional extras,
 * then the nodes in map.nodes. Node is the shared start of these entries, and AddThings also uses
 * it for its groups. WriteScene only reads the map, so AddThings must have filled map.nodes
 * before, or the scene lacks its objects. Colours, fog and sun angles come from map.air, which the
 * sky picture uses too, so both must be written from the same values.
 */
#include "tools/mapgen/map.h"

#include "engine/math/types.h"

namespace mapgen {
namespace {

Json Of(Color c) { return modelling::Numbers({c.r, c.g, c.b}); }

}  // namespace

// Light travels along the forward axis turned by the sun's angles, so the way to the sun is the
// backward axis under the same turn.
Vec3 Air::ToSun() const { return engine::FromEuler({sun.x, sun.y, 0}) * -engine::kForward; }

// Position and turn are left out when they are zero. The turn is only about the vertical axis;
// callers that need a pitch set "rot" afterwards.
Json Node(const std::string& name, Vec3 at, float turn) {
  Json node{{"name", name}};
  if (at != Vec3{}) node["pos"] = modelling::Numbers(at);
  if (turn != 0) node["rot"] = modelling::Numbers({0, turn, 0});
  return node;
}

// The corners must be given in order around the quad, because both triangles share the diagonal
// from a to c. They are indices of vertices, which the caller adds itself.
void AddQuad(engine::Mesh& mesh, std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
  mesh.indices.insert(mesh.indices.end(), {a, b, c, a, c, d});
}

void WriteScene(const Map& map, const modelling::Output& out) {
  const Air& air = map.air;
  const float size = map.ground.size;
  const Vec2 middle{size / 2, size / 2};

  Json camera = Node("Main Camera", map.start.value_or(map.ground.Point(middle)) + Vec3{0, 5, -11});
  camera["tag"] = "MainCamera";
  camera["rot"] = {10, 0, 0};
  // The mask has all bits set except those of kHidden, 5 and 30.
  camera["components"] = {{"Camera", {{"far", 1500}, {"mask", ~(1 << kHidden | 1 << 5 | 1 << 30)}}},
                          {"AudioListener", Json::object()}};

  Json sun = Node("Sun", {middle.x, 100, middle.y});
  // These are the angles that Air::ToSun uses, so the disc in the sky picture lies where the light
  // comes from.
  sun["rot"] = {air.sun.x, air.sun.y, 0};
  sun["components"]["DirectionalLight"] = {
      {"color", Of(air.light)}, {"intensity", air.strength}, {"shadowStrength", 0.75}};

  Json surroundings = Node("Envoriment", {middle.x, 0, middle.y});
  surroundings["components"]["EnvorimentSetter"] = {{"bEnableFog", true},
                                                    {"mMode", 1},
                                                    {"mFogColor", Of(air.horizon)},
                                                    {"mFogStart", air.fogStart},
                                                    {"mFogEnd", air.fogEnd},
                                                    {"mAmbientColor", Of(air.skyLight)},
                                                    {"ShadowLightmap", map.folder + "/Light"},
                                                    {"MapSize", {size, size}},
                                                    {"TerrainSpecBright", air.shine},
                                                    {"TrackDust", map.look->snow ? "track_snow" : ""},
                                                    {"SkyMat", map.folder + "/Sky"},
                                                    {"MapTexture", "GUI/BattleMipMap/" + map.name},
                                                    {"SceneHasBridge", true},
                                                    {"SceneHasJump", true}};

  // The array holds copies, so later changes must go through nodes[2]; changing the variable
  // surroundings would have no effect. Keep it third.
  Json nodes{camera, sun, surroundings};
  if (!air.floats.empty()) {  // the game attaches a copy of it to the camera
    nodes[2]["components"]["EnvorimentSetter"]["LevelParticles"] = "Floating";
    nodes.push_back({{"name", "Floating"}, {"active", false}, {"use", "Particles/" + air.floats}});
  }
  if (air.night) {
    Json device = Node("NightVision", {});
    device["components"]["NightfVisionSetter"] = {{"ScanLineTexture", "Shaders/Fx/NightVision_ScanLine"},
                                                  {"NoiseTexture", "Shaders/Fx/NightVision_Noise"},
                                                  {"VignetteTexture", "Shaders/Fx/NightVision_Vignette"},
                                                  {"Brightness", 3.8}};
    nodes.push_back(std::move(device));
  }
  nodes.insert(nodes.end(), map.nodes.begin(), map.nodes.end());
  // Fog and ambient colours appear here and in the component above; change both together.
  out.Data("Scenes/" + map.name + ".scene.json", {{"surroundings",
                                                   {{"ambientSky", Of(air.skyLight)},
                                                    {"ambientGround", Of(air.groundLight)},
                                                    {"skyTop", Of(air.top)},
                                                    {"skyHorizon", Of(air.horizon)},
                                                    {"sky", map.folder + "/Sky"},
                                                    {"fogColor", Of(air.horizon)},
                                                    {"fogStart", air.fogStart},
                                                    {"fogEnd", air.fogEnd},
                                                    {"lightmaps", {map.folder + "/Light"}}}},
                                                  {"nodes", nodes}});
}

}  // namespace mapgen
