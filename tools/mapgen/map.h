#pragma once

#include "tools/mapgen/ground.h"
#include "tools/mapgen/looks.h"
#include "tools/modelling/light.h"
#include "tools/modelling/output.h"
#include "tools/modelling/shapes.h"

#include <optional>
#include <string>
#include <vector>

namespace mapgen {

using modelling::Color;
using modelling::Json;

// The game's layers.
enum Layer {
  kWater = 4,
  kCover = 8,
  kWood = 9,
  kConcrete = 10,
  kTree = 11,
  kTerrain = 15,
  kNoGo = 16,
  kThicket = 17,
  kHelicopter = 18,
  kHidden = 19,
  kBorder = 20,
  kCheckPoint = 21,
  kBridge = 23,
  kBreakableCover = 27,
  kJump = 31
};

// Light, sky and fog.
//   air sun=36,58 color=FFEBC8 clouds=1 floats=air_seeds …
//     # sun: elevation and direction of its light, in degrees; floats: the particles around the camera;
//     # the word `night`: the sun is the moon, windows are lit, and the game offers night vision
struct Air {
  engine::Vec2 sun{36, 58};
  Color light{1, 0.93f, 0.8f}, skyLight{0.5f, 0.57f, 0.7f}, groundLight{0.36f, 0.34f, 0.29f};
  Color top{0.4f, 0.58f, 0.78f}, horizon{0.84f, 0.87f, 0.85f};
  float strength = 1.4f;  // of the sunlight
  float fogStart = 90, fogEnd = 1100;
  float clouds = 1;     // 0: blue sky, 2: grey sky
  float shine = 0.75f;  // reflection of the sun on the ground
  bool night = false;
  std::string floats;
  Vec3 ToSun() const;
};

// An object on the overview map: a rectangle or a circle.
struct Spot {
  Vec2 at, half;
  float turn = 0;
  Color color;
  bool round = false;
};

// A map while it is generated: first the lines of its file, then the results of each step.
struct Map {
  std::string name, folder;  // folder: of its assets
  const Look* look = FindLook("valley");
  Ground ground;
  Air air;
  std::vector<modelling::SourceLine> things;  // all other lines, in order

  std::optional<Vec3> start;     // the first spawn point
  std::vector<Vec3> footprints;  // x, z and radius of objects on the ground
  std::vector<Vec3> clear;       // x, z and radius of areas where nothing may grow
  std::vector<Spot> spots;
  std::vector<Field> burnt;        // burnt cornfields
  std::vector<Vec2> trees;         // positions of all trees
  modelling::Occluders occluders;  // objects that cast shadows
  Json nodes = Json::array();      // nodes of the scene; the colliders' numbers follow their order
};

class Props;

// A node of the scene.
Json Node(const std::string& name, Vec3 at, float turn = 0);
// Adds two triangles between vertices of the mesh, which are given clockwise seen from the front.
void AddQuad(engine::Mesh& mesh, std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d);

// ---- the steps, in this order

void AddLand(Map& map, const modelling::Output& out);                  // terrain, surroundings of the map, water
void AddRules(Map& map, Props& props, const modelling::Output& out);   // border, no-go areas, spawn points
void AddThings(Map& map, Props& props, const modelling::Output& out);  // houses, walls, trees
void AddFires(Map& map, const modelling::Output& out);                 // in cornfields
void AddGrass(Map& map, const modelling::Output& out);                 // tufts, corn, reeds
void AddUndergrowth(const Map& map, const modelling::Output& out);
void PaintLand(Map& map, const modelling::Output& out);  // the kinds of ground and their light
void WriteSky(const Map& map, const modelling::Output& out);
void WriteScene(const Map& map, const modelling::Output& out);

void WriteGroundTextures(const modelling::Output& out);
void WriteTufts(const modelling::Output& out);  // single tufts of grass
// covers faces with snow: none if their normal's y is `from`, completely at `full`
void Snow(engine::Mesh& mesh, float from, float full);
void WriteUndergrowth(const modelling::Output& out);
Json CellsOf(const Map& map);            // the component that divides the ground into cells
float GrassAt(const Map& map, Vec2 at);  // density of the grass, 0 … 1
bool Taken(const Map& map, Vec2 at);     // whether an object is there
float Burnt(const Map& map, Vec2 at);    // metres from the edge of a burnt field; negative outside
struct GroundMix {
  float part[kGrounds];
};
GroundMix MixAt(const Map& map, Vec2 at);

}  // namespace mapgen
