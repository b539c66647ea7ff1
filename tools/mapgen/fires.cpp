#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>

// Burning cornfields:
//
//   burning at=186,72 size=26,16 turn=14    # scorched earth, with flames along two of its sides
//
// Players in helicopters don't see flames and smoke, which would hide the whole field from above.
namespace mapgen {
namespace {

// Metres from the edge of a burnt field to a point inside of it. The edges are irregular.
float Inwards(const Field& burnt, Vec2 at) {
  return burnt.Inwards(at) + 5 * (modelling::Clouds(at.x / 6, at.y / 6, 4096, 3, 71) - 0.5f);
}

engine::Mesh Scorched(const Ground& ground, const Field& burnt) {
  constexpr float kStep = 1.2f, kSoft = 1.6f, kAbove = 0.05f;  // metres
  const float reach = Length(burnt.half) + 3;
  const int side = int(2 * reach / kStep) + 1;
  engine::Mesh mesh;
  for (int z = 0; z < side; ++z)
    for (int x = 0; x < side; ++x) {
      const Vec2 at = burnt.at + Vec2{float(x) * kStep - reach, float(z) * kStep - reach};
      const float tone = 0.2f + 0.14f * modelling::Clouds(at.x / 2, at.y / 2, 4096, 3, 72);
      const float alpha = 0.94f * modelling::Smooth(-kSoft / 2, kSoft, Inwards(burnt, at));
      mesh.vertices.push_back({ground.Point(at) + Vec3{0, kAbove, 0},
                               ground.Normal(at),
                               {},
                               {},
                               engine::PackColor({tone * 1.15f, tone, tone * 0.9f, alpha})});
    }
  const auto seen = [&](std::uint32_t corner) { return mesh.vertices[corner].color >> 24 > 0; };
  for (int z = 0; z + 1 < side; ++z)
    for (int x = 0; x + 1 < side; ++x) {
      const auto low = std::uint32_t(z * side + x), row = std::uint32_t(side);
      if (!seen(low) && !seen(low + 1) && !seen(low + row) && !seen(low + row + 1)) continue;
      AddQuad(mesh, low, low + row, low + row + 1, low + 1);
    }
  mesh.Finish();
  return mesh;
}

// Flames along two sides of the field, as if the fire moved towards their common corner.
Json Flames(const Ground& ground, const Field& burnt) {
  constexpr float kLong = 8;  // metres of each line of flames
  Json flames = Json::array();
  const auto turned = [&](Vec2 from) {
    const Vec3 way = engine::AngleAxis(burnt.turn, engine::kUp) * Vec3{from.x, 0, from.y};
    return burnt.at + Vec2{way.x, way.z};
  };
  const auto add = [&](const char* effect, Vec2 place, float turn) {
    Json node = Node(effect, ground.Point(turned(place)), burnt.turn + turn);
    node["use"] = std::string("Particles/") + effect;
    flames.push_back(std::move(node));
  };
  const auto line = [&](float length, auto&& place, float turn) {
    const int count = std::max(1, int(std::lround(length / kLong)));
    for (int i = 0; i < count; ++i) add("field_fire", place(length * ((float(i) + 0.5f) / float(count) - 0.5f)), turn);
  };
  line(burnt.half.x * 2, [&](float along) { return Vec2{along, burnt.half.y}; }, 0);
  line(burnt.half.y * 2, [&](float along) { return Vec2{burnt.half.x, along}; }, 90);
  add("field_smoke", burnt.half * 0.5f, 0);
  return flames;
}

}  // namespace

float Burnt(const Map& map, Vec2 at) {
  float most = -1;
  for (const Field& burnt : map.burnt) most = std::max(most, Inwards(burnt, at));
  return most;
}

void AddFires(Map& map, const modelling::Output& out) {
  for (const modelling::SourceLine& line : map.things) {
    if (line.kind != "burning") continue;
    const Field burnt{line.Pair("at", {}), line.Pair("size", {24, 16}) * 0.5f, line.Number("turn", 0)};
    line.CheckAllRead();
    map.burnt.push_back(burnt);
    const std::string mesh = map.folder + "/Scorched" + std::to_string(map.burnt.size());
    out.Mesh(mesh, Scorched(map.ground, burnt));
    Json scorched = Node("Scorched", {});
    scorched["components"]["MeshRenderer"] = {
        {"mesh", mesh}, {"materials", {"Maps/Ground/Scorched"}}, {"casting", 0}, {"receivesShadow", false}};
    map.nodes.push_back(std::move(scorched));
    Json fire = Node("CornfieldBurn", {});
    fire["components"]["CornfieldBurnActive"] = Json::object();
    fire["children"] = Flames(map.ground, burnt);
    map.nodes.push_back(std::move(fire));
  }
}

}  // namespace mapgen
