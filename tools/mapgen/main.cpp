// mapgen SOURCES OUTPUT: makes the game's maps from their text sources.
#include "tools/mapgen/plants.h"
#include "tools/mapgen/props.h"

#include <cstdio>
#include <filesystem>

namespace {

using namespace mapgen;

void ReadAir(Air& air, const modelling::SourceLine& line) {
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
}

Map ReadMap(const std::filesystem::path& file) {
  Map map;
  map.name = file.stem();
  map.folder = "Maps/" + map.name;
  for (modelling::SourceLine& line : modelling::ReadSource(file)) {
    if (line.kind == "air")
      ReadAir(map.air, line);
    else if (Ground::Knows(line))
      map.ground.Read(line);
    else {
      map.things.push_back(std::move(line));
      continue;
    }
    line.CheckAllRead();
  }
  return map;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) throw std::runtime_error("usage: mapgen SOURCES OUTPUT");
  const modelling::Output out(arguments[2]);
  out.Clear("Maps");
  out.Clear("InsAssetRes");
  WriteGroundTextures(out);
  WritePlants(out);
  WriteTufts(out);
  WriteUndergrowth(out);
  Props props(std::filesystem::path(arguments[1]) / "props", out);
  for (const auto& file : std::filesystem::directory_iterator(arguments[1])) {
    if (!file.is_regular_file()) continue;
    Map map = ReadMap(file.path());
    map.ground.Build();
    AddLand(map, out);
    AddRules(map, props, out);
    AddThings(map, props);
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
