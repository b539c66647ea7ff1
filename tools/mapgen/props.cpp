/*
 * Turns the text description of a prop into its mesh, its template and, if it is breakable, the
 * animation of its fall. Get looks in a cache first, and otherwise has Make read the lines, sort
 * them into solid shapes, shining shapes and colliders, and write the results. Snow and night are
 * part of the path, so each look is a prop of its own. Shining shapes are gathered apart from the
 * rest because they get another material.
 */
#include "tools/mapgen/props.h"

#include "base/Files.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>

namespace mapgen {
namespace {

struct LayerName {
  std::string_view name;
  int layer;
};
constexpr LayerName kLayers[] = {
    {"cover", kCover},               // blocks vehicles and shells
    {"breakable", kBreakableCover},  // the same until shells have destroyed it
    {"wood", kWood},                 // breaks when a vehicle hits it
    {"concrete", kConcrete},         // the same, but harder
    {"jump", kJump},                 // ramps for jumps
    {"bridge", kBridge},             // vehicles drive on it, above the ground
    {"none", 0},
};

// An unknown name fails, and so does the empty one that Make passes for a `layer` line without a
// word. The last line relies on Fail not returning.
const LayerName& LayerOf(std::string_view name, const modelling::SourceLine& line) {
  const auto found = std::ranges::find(kLayers, name, &LayerName::name);
  if (found == std::end(kLayers)) line.Fail("there is no layer \"" + std::string(name) + "\"");
  return *found;
}

// Writes a prop's pieces, each with its own node, and the animation of their fall.
void WriteBroken(const std::string& path, const engine::Mesh& whole, std::vector<std::uint32_t> starts,
                 const modelling::Output& out) {
  constexpr float kFall = 0.9f;  // seconds
  // The end of the last piece, so that piece i always spans starts[i] to starts[i + 1]. With
  // starts 0 and 36 and 60 indices, the pieces are 0 to 35 and 36 to 59.
  starts.push_back(std::uint32_t(whole.indices.size()));
  Json pieces = Json::array(), moves = Json::array();
  for (std::size_t i = 0; i + 1 < starts.size(); ++i) {
    engine::Mesh piece;
    engine::Bounds bounds;
    for (std::uint32_t k = starts[i]; k < starts[i + 1]; ++k) {
      piece.indices.push_back(k - starts[i]);
      // Every index gets its own copy of the vertex, so the new indices simply count up from 0.
      piece.vertices.push_back(whole.vertices[whole.indices[k]]);
      bounds.Add(piece.vertices.back().position);
    }
    const Vec3 middle = bounds.Center();
    // The node stands at the middle instead, so the piece keeps its place but turns around its own
    // centre.
    for (engine::Vertex& vertex : piece.vertices) vertex.position -= middle;
    piece.Finish();
    const std::string name = "Piece" + std::to_string(i + 1);
    out.Mesh(path + "Broken/" + name, piece);
    Json node = Node(name, middle);
    node["components"]["MeshRenderer"] = {
        {"mesh", path + "Broken/" + name}, {"materials", {"Maps/Props/Painted"}}, {"casting", 0}};
    pieces.push_back(std::move(node));

    // Each use has its own seed, so that a piece's way and its turns differ from each other.
    const auto chance = [i](unsigned seed) { return modelling::Noise(float(i) * 5.3f, 0.5f, 4096, seed) - 0.5f; };
    const float slow = 1 / (0.6f + Length(bounds.Extents()));  // large pieces turn slowly
    const Vec3 way{chance(1) * 1.5f, 0, chance(2) * 5},
        turn = Vec3{chance(3) * 300, chance(4) * 120, chance(5) * 300} * slow;
    // The lowest that the middle may sink. It is less than half the height, so a piece that still
    // stands upright ends partly in the ground.
    const float ground = bounds.Extents().y * 0.6f;
    Json places = Json::array(), turns = Json::array();
    for (const float t : {0.0f, 0.3f, 0.6f, 0.85f, 1.0f}) {
      // Thrown up at 2.2 m/s, then pulled down. At the end, 0.9 s, that makes 1.98 - 3.97, about
      // -2 m: a middle that began at 3 m is at 1 m, while one from 1 m has been stopped by
      // `ground`.
      const float time = t * kFall, high = middle.y + 2.2f * time - 0.5f * 9.8f * time * time;
      const Vec3 at = middle + way * t + Vec3{0, std::max(high, ground) - middle.y, 0};
      for (const float number : {time, at.x, at.y, at.z}) places.push_back(std::round(double(number) * 1000) / 1000);
      for (const float number : {time, turn.x * t, turn.y * t, turn.z * t})
        turns.push_back(std::round(double(number) * 1000) / 1000);
    }
    // The animation finds its piece by this name, so it must equal that of the node.
    moves.push_back({{"node", name}, {"position", places}, {"rotation", turns}});
  }
  out.Data(path + "Broken.data.json", {{"length", kFall}, {"parts", moves}});
  out.Data(path + "Broken.node.json",
           {{"components", {{"Animation", {{"clips", Json::array({path + "Broken"})}}}}}, {"children", pieces}});
}

// Whether a shape shines at night.
bool Shines(const modelling::SourceLine& line) {
  // A `color` line also begins with the name of a colour, but draws nothing.
  return line.kind != "color" && !line.words.empty() && (line.words[0] == "lamp" || line.words[0] == "glass");
}

// Sets the colours of shining shapes.
void WarmUp(modelling::Shapes& lights) {
  // Make calls this before it reads any shape. The prop's own `color` lines go to the other
  // shapes, so they don't change these two.
  for (const auto& [name, color] : {std::pair("lamp", "FFEBC0"), std::pair("glass", "F2BE6E")}) {
    modelling::SourceLine line;
    line.kind = "color";
    line.words = {name, color};
    lights.Read(line);
  }
}

// The glow around a lamp: two crossed sheets.
void AddGlow(engine::Mesh& mesh, Vec3 at) {
  constexpr float kSize = 1.1f;  // metres to each side
  for (const Vec3 side : {engine::kRight, engine::kForward}) {
    // Taken before the corners are added, since the quad's indices count from here.
    const auto first = std::uint32_t(mesh.vertices.size());
    for (const auto& [x, y] : {std::pair(-1, -1), std::pair(-1, 1), std::pair(1, 1), std::pair(1, -1)})
      mesh.vertices.push_back({at + side * (kSize * float(x)) + engine::kUp * (kSize * float(y)),
                               engine::kUp,
                               {0.5f + 0.5f * float(x), 0.5f + 0.5f * float(y)},
                               {},
                               engine::PackColor({1, 0.76f, 0.42f, 0.3f})});
    AddQuad(mesh, first, first + 1, first + 2, first + 3);
  }
}

}  // namespace

const Prop& Props::Get(const std::string& name, const modelling::SourceLine& where, Surroundings in) {
  const std::string path = "Maps/Props/" + name + (in.snow ? "_snow" : "") + (in.night ? "_night" : "");
  const auto known = known_.find(path);
  if (known != known_.end()) return known->second;
  if (!GameUtil::FileExsit(folder_ / (name + ".txt"))) where.Fail("there is no prop \"" + name + "\"");
  // References to entries of a std::map stay valid when others are added, so callers may keep the
  // result.
  return known_.emplace(path, Make(name, path, in)).first->second;
}

std::vector<modelling::SourceLine> Props::Read(const std::string& name) const {
  auto lines = modelling::ReadSource(folder_ / (name + ".txt"));
  if (lines.empty() || lines.front().kind != "like") return lines;
  if (lines.front().words.size() != 1) lines.front().Fail("like which one?");
  // The other file may itself begin with `like`; the chain must end at one that doesn't.
  auto all = Read(lines.front().words.front());
  const auto own = [&](const modelling::SourceLine& line) {
    return line.kind == "color" && std::ranges::any_of(lines, [&](const modelling::SourceLine& other) {
             return other.kind == "color" && other.words.front() == line.words.front();
           });
  };
  std::erase_if(all, own);
  // The copy's lines come first, so its colours are set before the shapes that follow. If the
  // original has red and steel and the copy only red, the result is the copy's red, the original's
  // steel, then the shapes.
  all.insert(all.begin(), lines.begin() + 1, lines.end());
  return all;
}

Prop Props::Make(const std::string& name, const std::string& path, Surroundings in) {
  Prop prop;
  prop.path = path;
  modelling::Shapes shapes, lights;
  engine::Mesh glow;
  WarmUp(lights);
  int windows = 0;
  Json boxes = Json::array(), children = Json::array();
  for (const modelling::SourceLine& line : Read(name)) {
    if (line.kind == "layer") {
      const LayerName& layer = LayerOf(line.words.empty() ? "" : line.words[0], line);
      prop.layer = layer.layer;
      prop.numbered = layer.layer == kBreakableCover;
    } else if (line.kind == "collider") {
      const Json box{{"center", modelling::Numbers(line.Vector("at", {}))},
                     {"size", modelling::Numbers(line.Vector("size", engine::kOne))}};
      // The boxes of the prop's own node have just a centre and a size, so a turn or another layer
      // can't be given there.
      if (line.Has("turn") || line.Has("layer")) {  // needs a node of its own
        Json child = Node("Collider", line.Vector("at", {}));
        child["rot"] = modelling::Numbers(line.Vector("turn", {}));
        if (line.Has("layer")) child["layer"] = LayerOf(line.Text("layer"), line).layer;
        child["components"]["BoxCollider"] = {{"size", box["size"]}};
        children.push_back(std::move(child));
      } else {
        boxes.push_back(box);
      }
    } else if (in.night && Shines(line) && (line.words[0] == "lamp" || windows++ % 5 < 2)) {
      lights.Read(line);
      if (line.words[0] != "lamp") continue;
      prop.lamp = true;
      const Vec3 at = line.Vector("at", {});
      AddGlow(glow, at);
      if (line.Word("mirror")) AddGlow(glow, {-at.x, at.y, at.z});
    } else if (shapes.Knows(line)) {
      shapes.Read(line);
    } else {
      line.Fail("unknown word \"" + line.kind + "\"");
    }
    line.CheckAllRead();
  }
  const std::vector<std::uint32_t> pieces = shapes.solid.pieces;
  prop.mesh = shapes.solid.Take();
  const engine::Bounds& bounds = prop.mesh->bounds;
  // Measured from the origin, not from the middle: with x from -1 to 3 and z from -2 to 2, the
  // radius is 3, but `half` is 2 by 2.
  prop.radius = std::max({-bounds.min.x, bounds.max.x, -bounds.min.z, bounds.max.z});
  prop.half = {bounds.Extents().x, bounds.Extents().z};
  // Snow and shade come before WriteBroken, which copies the vertices of this mesh, so that the
  // pieces look like the whole.
  if (in.snow) Snow(*prop.mesh, 0.35f, 0.6f);
  const std::pair<engine::Mesh*, engine::Mat4> alone{prop.mesh.get(), {}};
  modelling::Shade({&alone, 1}, 0.55f);
  out_.Mesh(prop.path, *prop.mesh);

  Json model{{"name", name}, {"layer", prop.layer}};
  model["components"]["MeshRenderer"] = {{"mesh", prop.path}, {"materials", {"Maps/Props/Painted"}}, {"casting", 0}};
  if (!boxes.empty()) model["components"]["BoxCollider"] = boxes;
  if (prop.numbered) {
    // Must match the name under which WriteBroken saves its template.
    model["components"]["BunkerBroken"] = {{"BrokenAsset", prop.path + "Broken"}};
    WriteBroken(prop.path, *prop.mesh, pieces, out_);
  }
  const auto shine = [&](engine::Mesh& mesh, const char* part, const char* material) {
    // By day, or without lamps and shining windows, there is neither a mesh nor a node.
    if (mesh.indices.empty()) return;
    mesh.Finish();
    out_.Mesh(prop.path + part, mesh);
    Json child = Node(part, {});
    child["components"]["MeshRenderer"] = {{"mesh", prop.path + part}, {"materials", {material}}, {"casting", 0}};
    children.push_back(std::move(child));
  };
  shine(*lights.solid.Take(), "Lights", "Maps/Props/Lit");
  shine(glow, "Glow", "Particles/Common/Glow");
  if (!children.empty()) model["children"] = children;
  out_.Data(prop.path + ".node.json", model);
  return prop;
}

}  // namespace mapgen
