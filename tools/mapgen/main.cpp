// mapgen SOURCES OUTPUT [MAP]: generates the game's maps from their text files, or only one of them.
//
//   like Stonegate       # first line: starts with a copy of that map
//   land winter          # the landscape: see looks.cpp
//   twice                # repeats the following lines on the other side, rotated around the middle of the map. Woods
//                        # and the ground between the hills are the same there, too. Lines with a direction must
//                        # specify it (turn=0)
//   mirrored             # the same with a mirror: what stands in the west stands in the east, too
//   once                 # ends both
#include "tools/mapgen/plants.h"
#include "tools/mapgen/props.h"

#include <cstdio>
#include <filesystem>
#include <optional>

namespace {

using namespace mapgen;

void ReadAir(Air& air, const modelling::SourceLine& line) {
  air.night |= line.Word("night");
  air.floats = line.Text("floats", air.floats);
  const auto color = [&](std::string_view name, Color& value) {
    if (line.Has(name)) value = modelling::ParseColor(line.Text(name), line);
  };
  air.strength = line.Number("strength", air.strength);
  air.sun = line.Pair("sun", air.sun);
  color("color", air.light);
  color("shade", air.skyLight);
  color("below", air.groundLight);
  color("top", air.top);
  color("horizon", air.horizon);
  const Vec2 fog = line.Pair("fog", {air.fogStart, air.fogEnd});
  air.fogStart = fog.x;
  air.fogEnd = fog.y;
  air.clouds = line.Number("clouds", air.clouds);
  air.shine = line.Number("shine", air.shine);
}

std::vector<modelling::SourceLine> LinesOf(const std::filesystem::path& file) {
  std::vector<modelling::SourceLine> own = modelling::ReadSource(file);
  if (own.empty() || own.front().kind != "like") return own;
  if (own.front().words.size() != 1) own.front().Fail("like which one?");
  auto all = LinesOf(file.parent_path() / (own.front().words.front() + ".txt"));
  all.insert(all.end(), own.begin() + 1, own.end());
  return all;
}

Map ReadMap(const std::filesystem::path& file) {
  Map map;
  map.name = file.stem();
  map.folder = "Maps/" + map.name;
  std::optional<modelling::Twin> twin;
  const auto read = [&map](const modelling::SourceLine& line) {
    if (!Ground::Knows(line)) return map.things.push_back(line);
    map.ground.Read(line);
    line.CheckAllRead();
  };
  for (const modelling::SourceLine& line : LinesOf(file)) {
    if (line.kind == "air") {
      ReadAir(map.air, line);
      line.CheckAllRead();
    } else if (line.kind == "land") {
      map.look = line.words.empty() ? nullptr : FindLook(line.words.front());
      if (!map.look) line.Fail("unknown landscape");
    } else if (line.kind == "once") {
      twin.reset();
    } else if (line.kind == "twice" || line.kind == "mirrored") {
      twin = {Vec2{1, 1} * (map.ground.size / 2), line.kind == "mirrored"};
    } else {
      read(line);
      if (twin) read(line.Repeated(*twin));
    }
  }
  return map;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3 && count != 4) throw std::runtime_error("usage: mapgen SOURCES OUTPUT [MAP]");
  const modelling::Output out(arguments[2]);
  const std::string only = count == 4 ? arguments[3] : "";
  if (only.empty()) {
    out.Clear("Maps");
    out.Clear("InsAssetRes");
    WriteGroundTextures(out);
    WritePlants(out);
    WriteTufts(out);
    WriteUndergrowth(out);
  }
  Props props(std::filesystem::path(arguments[1]) / "props", out);
  for (const auto& file : std::filesystem::directory_iterator(arguments[1])) {
    if (!file.is_regular_file() || (!only.empty() && file.path().stem() != only)) continue;
    Map map = ReadMap(file.path());
    map.ground.Build();
    AddLand(map, out);
    AddRules(map, props, out);
    AddThings(map, props, out);
    AddFires(map, out);
    AddGrass(map, out);
    AddUndergrowth(map, out);
    PaintLand(map, out);
    WriteSky(map, out);
    WriteScene(map, out);
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "mapgen: %s\n", error.what());
  return 1;
}
