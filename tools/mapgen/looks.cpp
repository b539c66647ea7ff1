/*
 * Holds the table of landscapes, finds one by its name, and whitens meshes for winter. ReadMap
 * puts the found entry into Map::look, from which later steps such as MixAt and PaintOverview take
 * colours and limits. Snow is independent of the table.
 */
#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <algorithm>

namespace mapgen {
namespace {

using modelling::Rgb;

// The order inside grounds and colors is fixed, because MixAt addresses the four by number: 3 for
// steep ground, 2 for roads and banks, 1 for patches, paving and ice, 0 for the rest. The name
// `valley` has to stay, since a Map starts with it.
const Look kLooks[] = {
    {.name = "valley",
     .grounds = {"Grass", "DryGrass", "Earth", "Rock"},
     .colors = {Rgb(0x818B54), Rgb(0xABA167), Rgb(0xAA9571), Rgb(0xA8A190)},
     .patches = 0.8f,
     .banks = 1.5f,
     .grass = 1,
     .golden = false,
     .snow = false,
     .woods = Rgb(0x5F7349),
     .feet = {Rgb(0x6D8156), Rgb(0x86906A)},
     .peaks = {Rgb(0x8D8A82), Rgb(0xA39E93)},
     .snowLine = 100,
     .trees = {"spruce", "spruce", "oak"}},
    {.name = "town",
     .grounds = {"Grass", "Slabs", "Cobbles", "Rock"},
     .colors = {Rgb(0x818B54), Rgb(0xB5AA97), Rgb(0x8F8880), Rgb(0xA8A190)},
     .patches = 0,
     .banks = 1.5f,
     .grass = 0.8f,
     .golden = false,
     .snow = false,
     .woods = Rgb(0x667A4C),
     .feet = {Rgb(0x748A5C), Rgb(0x8E986E)},
     .peaks = {Rgb(0x8D8A82), Rgb(0xA39E93)},
     .snowLine = 140,
     .trees = {"oak", "poplar", "oak"}},
    {.name = "dry",
     .grounds = {"Steppe", "Dust", "Chalk", "RedRock"},
     .colors = {Rgb(0xC3A25C), Rgb(0xC9A877), Rgb(0xDCC8A2), Rgb(0xB97F55)},
     .patches = 0.9f,
     .banks = 0.5f,
     .grass = 0.75f,
     .golden = true,
     .snow = false,
     .woods = Rgb(0x8F8752),
     .feet = {Rgb(0xB5955A), Rgb(0xC4A56B)},
     .peaks = {Rgb(0xB07C56), Rgb(0xC79870)},
     .snowLine = 1000,
     .trees = {"pine", "cypress", "olive"}},
    {.name = "winter",
     .grounds = {"Snow", "Ice", "Slush", "Rock"},
     .colors = {Rgb(0xDCE3EB), Rgb(0xA9C6D2), Rgb(0xA79F96), Rgb(0x9AA0A6)},
     .patches = 0,
     .banks = 0.25f,
     .grass = 0,
     .golden = true,  // for reeds
     .snow = true,
     .woods = Rgb(0x8E9DA0),
     .feet = {Rgb(0xA9B6BC), Rgb(0xC6D0D6)},
     .peaks = {Rgb(0x8C949D), Rgb(0xA7AEB6)},
     .snowLine = 45,
     .trees = {"spruce", "spruce", "bare"}},
};

}  // namespace

// Points into the constant table. An unknown name gives null, which ReadMap reports as an error.
const Look* FindLook(std::string_view name) {
  const auto found = std::ranges::find(kLooks, name, &Look::name);
  return found == std::end(kLooks) ? nullptr : found;
}

void Snow(engine::Mesh& mesh, float from, float full) {
  constexpr float kWhite[] = {237, 242, 248};
  for (engine::Vertex& vertex : mesh.vertices) {
    const float part = modelling::Smooth(from, full, vertex.normal.y);
    // Keeps the highest byte and blends the three others towards white one by one; adding 0.5
    // rounds. A lowest byte of 100 at part 0.5 gives 168.5 and is stored as 169.
    std::uint32_t color = vertex.color & 0xFF000000u;
    for (int i = 0; i < 3; ++i)
      color |= std::uint32_t(engine::Lerp(float(vertex.color >> 8 * i & 255), kWhite[i], part) + 0.5f) << 8 * i;
    vertex.color = color;
  }
}

}  // namespace mapgen
