// roomgen SOURCES OUTPUT: generates the rooms for vehicles in the lobby and other screens, each a model made of shapes
// (tools/modelling/shapes.h). Additional words:
//
//   part floor texture=Concrete tile=4 polish=0.4 grain=0.8
//                        # the following shapes are a node of that name with its own material;
//                        # grain: metres between the points of its light map
//   part stand apart     # separate from the room's model and its light: for Rooms/ROOM_stand
//   sheet wall size=30,8 at=0,4,-15 turn=0,180,0
//                        # visible from one side only, the one to which z points at turn=0
//   lamp FFC890 power=40 at=0,6,0 size=0.3 to=0,0,0 cone=60 key
//                        # see lamps.h; power: relative to daylight, 1 m away
//   air 2A3850           # ambient light
//   mirror at=0,1.5,0 turn=127
//                        # Rooms/ROOM_mirrored: reflections at that place; see mirror.h
//
//   like hall            # a copy of another room, with this one's light and colours
//
// The light of lamps is baked into the model. A room without lamps is lit by its scene.
#include "tools/modelling/light.h"
#include "tools/modelling/output.h"
#include "tools/modelling/shapes.h"
#include "tools/roomgen/lamps.h"
#include "tools/roomgen/mirror.h"
#include "tools/roomgen/textures.h"

#include <cstdio>
#include <filesystem>
#include <optional>
#include <set>
#include <stdexcept>

namespace {

using namespace engine;
using modelling::Json;
using modelling::SourceLine;

struct Part {
  std::string name, texture = "Painted";
  float tile = 4, polish = 0, grain = 1.2f;
  bool apart = false;
  std::shared_ptr<Mesh> mesh{};
};

struct Room {
  std::vector<Part> parts{{}};
  std::vector<roomgen::Lamp> lamps;
  Color air{0.1f, 0.1f, 0.1f, 1};
  struct Mirror {
    Vec3 at;
    float turn;
  };
  std::optional<Mirror> mirror;
  modelling::Shapes shapes;

  void Read(const SourceLine& line) {
    if (line.kind == "part") {
      EndPart();
      if (line.words.empty()) line.Fail("a part has a name");
      parts.push_back({.name = line.words[0],
                       .texture = line.Text("texture", "Painted"),
                       .tile = line.Number("tile", 4),
                       .polish = line.Number("polish", 0),
                       .grain = line.Number("grain", 1.2f),
                       .apart = line.Word("apart")});
      shapes.solid.tile = parts.back().tile;
    } else if (line.kind == "lamp") {
      lamps.push_back(roomgen::Lamp::Read(line));
    } else if (line.kind == "air") {
      air = modelling::ParseColor(line.words.empty() ? "" : line.words[0], line);
    } else if (line.kind == "mirror") {
      mirror = {line.Vector("at", {}), line.Number("turn", 0)};
    } else if (line.kind == "sheet") {
      Sheet(line);
    } else if (shapes.Knows(line)) {
      shapes.Read(line);
    } else {
      line.Fail("unknown word \"" + line.kind + "\"");
    }
    line.CheckAllRead();
  }

  void Sheet(const SourceLine& line) {
    const Vec2 half = line.Pair("size", {1, 1}) * 0.5f;
    const Mat4 base = shapes.solid.place;
    shapes.solid.place = base * Compose(line.Vector("at", {}), FromEuler(line.Vector("turn", {})), kOne);
    const Vec3 corners[] = {{half.x, -half.y, 0}, {half.x, half.y, 0}, {-half.x, half.y, 0}, {-half.x, -half.y, 0}};
    shapes.solid.AddFace(corners, {}, {}, shapes.ColorOf(line, line.words.empty() ? "" : line.words[0]));
    shapes.solid.place = base;
  }

  void EndPart() {
    if (shapes.solid.Empty())
      parts.pop_back();
    else
      parts.back().mesh = shapes.solid.Take();
  }
};

// "like hall" copies all of another room, except for its lamps, air, mirror and the colours that this room defines
// itself.
std::vector<SourceLine> ReadRoom(const std::filesystem::path& file) {
  std::vector<SourceLine> lines;
  std::set<std::string> colours;
  for (SourceLine& line : modelling::ReadSource(file)) {
    if (line.kind != "like") {
      if (line.kind == "color" && !line.words.empty()) colours.insert(line.words[0]);
      lines.push_back(std::move(line));
      continue;
    }
    if (line.words.empty()) line.Fail("like which room?");
    for (SourceLine& other : modelling::ReadSource(file.parent_path() / (line.words[0] + ".txt")))
      if (other.kind != "lamp" && other.kind != "air" && other.kind != "mirror" &&
          !(other.kind == "color" && !other.words.empty() && colours.contains(other.words[0])))
        lines.push_back(std::move(other));
  }
  return lines;
}

Json Drawn(const std::string& mesh, const std::string& material) {
  return {{"MeshRenderer", {{"mesh", mesh}, {"materials", {material}}, {"casting", 0}}}};
}

void Write(const std::string& name, Room& room, const modelling::Output& out) {
  Json whole{{"name", name}};
  if (room.lamps.empty()) {
    Mesh& mesh = *room.parts.front().mesh;
    const std::pair<Mesh*, Mat4> alone{&mesh, {}};
    modelling::Shade({&alone, 1}, 0.3f);
    out.Mesh("Rooms/" + name, mesh);
    whole["components"] = Drawn("Rooms/" + name, "Rooms/Painted");
  } else {
    std::vector<roomgen::Surface> surfaces;
    for (const Part& part : room.parts) surfaces.push_back({part.mesh, part.grain, !part.apart});
    roomgen::Light(surfaces, room.lamps, room.air);
    if (room.mirror) {
      out.Picture("Rooms/" + name + "_mirrored", roomgen::Mirrored(surfaces, room.mirror->at, room.mirror->turn));
      out.Data("Rooms/" + name + "_mirrored.png.json", {{"clamp", true}});
    }
    whole["children"] = Json::array();
    for (const Part& part : room.parts) {
      const std::string path = "Rooms/" + name + "_" + part.name;
      out.Mesh(path, *part.mesh);
      out.Data(path + ".material.json",
               {{"shader", "Room"},
                {"properties",
                 {{"_MainTex", "Rooms/" + part.texture}, {"_LightmapBrighter", 1}, {"_Polish", part.polish}}}});
      const Json node{{"name", part.name}, {"components", Drawn(path, path)}};
      out.Data(path + ".node.json", node);
      if (!part.apart) whole["children"].push_back(node);
    }
  }
  out.Data("Rooms/" + name + ".node.json", whole);
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) throw std::runtime_error("usage: roomgen SOURCES OUTPUT");
  const modelling::Output out(arguments[2]);
  out.Clear("Rooms");
  // Point lights would be expensive in rooms without baked light, so these rooms are a little brighter instead.
  out.Data("Rooms/Painted.material.json",
           {{"shader", "Scenery"}, {"properties", {{"_MainTex", "Rooms/Painted"}, {"_LightmapBrighter", 1.45}}}});
  roomgen::WriteTextures(out);
  for (const auto& file : std::filesystem::directory_iterator(arguments[1])) {
    Room room;
    for (const SourceLine& line : ReadRoom(file.path())) room.Read(line);
    room.EndPart();
    Write(file.path().stem(), room, out);
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "roomgen: %s\n", error.what());
  return 1;
}
