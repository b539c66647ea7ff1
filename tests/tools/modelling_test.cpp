/*
 * Checks how modelling sources are parsed and turned into meshes. Text goes through a temporary
 * file into ReadSource, whose lines are then asked for words, points and numbers or handed to
 * Shapes, which builds a solid. The solids are judged by their signed volume, so one number covers
 * both their size and the direction of their faces.
 */
#include "base/Files.h"
#include "tools/modelling/shapes.h"

#include <gtest/gtest.h>

#include <unistd.h>
#include <filesystem>

namespace modelling {
namespace {

struct Sources : testing::Test {
  std::vector<SourceLine> Read(std::string_view text) {
    GameUtil::SaveStringToFile(file, text);
    return ReadSource(file);
  }
  ~Sources() override { std::filesystem::remove(file); }
  // The process id keeps test processes that run at the same time from overwriting each other's
  // source.
  std::filesystem::path file = std::filesystem::temp_directory_path() / ("source" + std::to_string(getpid()));
};

TEST_F(Sources, AreWordsAndNamedValues) {
  // An indented line continues the one before it, so the river's points end with 5 and its width
  // is 7. Coordinates that are left out are 0.
  const auto lines = Read("# a map\n\nriver wide points= 1,2 3,-4.5 # here\n  5 deep calm width=7\nhill\n");
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0].words, (std::vector<std::string>{"wide", "deep", "calm"}));
  EXPECT_EQ(lines[0].Points("points"), (std::vector<Vec3>{{1, 2, 0}, {3, -4.5f, 0}, {5, 0, 0}}));
  EXPECT_EQ(lines[0].Number("width", 1), 7);
  EXPECT_EQ(lines[1].Number("width", 1), 1);
}

TEST_F(Sources, ReportFaultsWithTheirPosition) {
  const auto problem = [](const auto& run) {
    try {
      run();
    } catch (const std::runtime_error& error) {
      return std::string(error.what());
    }
    return std::string();
  };
  const auto lines = Read("\nhill raduis=5 height=x\n");
  EXPECT_NE(problem([&] { lines[0].Number("height", 0); }).find(file.string() + ":2: a number"), std::string::npos);
  // Nothing has asked for the misspelt name, so it is left over.
  EXPECT_NE(problem([&] { lines[0].CheckAllRead(); }).find("raduis"), std::string::npos);
}

// Six times the volume; positive if all faces look outwards.
float Volume(const engine::Mesh& mesh) {
  float sum = 0;
  const auto at = [&](std::size_t i) { return mesh.vertices[mesh.indices[i]].position; };
  // Each triangle spans a tetrahedron with the origin. What lies outside the solid cancels out, so
  // the solid may be anywhere, but its mesh must be closed.
  for (std::size_t i = 0; i < mesh.indices.size(); i += 3) sum += Dot(at(i), Cross(at(i + 1), at(i + 2)));
  return sum;
}

TEST_F(Sources, MakeSolidsThatLookOutwards) {
  // The notch takes a triangle of 1 from a square of 4. The hoop has four sides, and a square with
  // corner radius r has the area 2r², so its volume is 2*4 - 2*1 = 6 at length 1.
  const std::pair<const char*, float> kSolids[] = {
      // the expected volume
      {"box c size=2,3,4", 24},
      {"plan c outline= 0,0 0,2 2,2 2,0 layers= 0 3", 12},
      {"plan c outline= 0,0 2,0 2,2 0,2 layers= 0 3", 12},     // in the opposite direction
      {"plan c outline= 0,0 0,2 1,1 2,2 2,0 layers= 0 1", 3},  // with a notch
      {"side c outline= 0,0 0,1 2,1 2,0 width=3", 6},
      {"side c outline= 0,0 2,0 2,1 0,1 width=3 turn=40,30,20", 6},
      {"front c outline= 0,0 0,1 2,1 2,0 width=3", 6},
      {"box c size=1,1,1 at=3,0,0 mirror", 2},
      {"box c size=1,1,1 copies=3 step=2,0,0", 3},
      {"turned c along=z profile= 0,1 1,1 1,2 0,2 0,1 sides=4", 6},  // a hoop
      {"turned c along=z profile= 0,1 0,2 1,2 1,1 0,1 sides=4", 6},
  };
  for (const auto& [text, volume] : kSolids) {
    Shapes shapes;
    for (const SourceLine& line : Read("color c 808080\n" + std::string(text) + "\n")) shapes.Read(line);
    EXPECT_NEAR(Volume(*shapes.solid.Take()) / 6, volume, 1e-3) << text;
  }
}

}  // namespace
}  // namespace modelling
