/*
 * Turns the parsed lines of one vehicle or weapon into a `Model`: a flat list of named parts with
 * meshes, plus the guns it carries. `Reader` dispatches each line by its first word, and words it
 * does not handle itself go to `shapes_`, which collects geometry in one solid. That solid belongs
 * to the node or stencil opened last, so a handler that opens another target or builds its own
 * mesh from `shapes_` calls `EndMesh` first. Library parts and copied vehicles run through the
 * same `Run`, and so add to the same model. `AddVersions` has to prepare the library before
 * weapons with `version` lines are read.
 */
#include "tools/vehiclegen/model.h"

#include "engine/math/trig.h"
#include "tools/vehiclegen/track.h"

#include <algorithm>
#include <cstdio>
#include <numbers>
#include <set>
#include <utility>

namespace vehiclegen {
namespace {

using engine::Color;
using engine::Mat4;
using modelling::Shapes;
using modelling::SourceLine;

// Holds the state of one reading and serves for one model only, because `Read` moves the result
// out.
class Reader {
public:
  Reader(const PartsLibrary& library, int level) : library_(library), shapes_(level) {}

  Model Read(const std::vector<SourceLine>& lines) {
    // The shared colours come first, so that they are known to every line of the model itself.
    if (const auto colors = library_.find("colors"); colors != library_.end()) Run(colors->second);
    Run(lines);
    // No further node line follows to collect the last shapes, so they would be lost without this.
    EndMesh();
    return std::move(model_);
  }

private:
  void Run(const std::vector<SourceLine>& lines) {
    using Command = void (Reader::*)(const SourceLine&);
    constexpr std::pair<std::string_view, Command> kCommands[] = {
        {"paint", &Reader::Paint},     {"node", &Reader::Node},     {"point", &Reader::Point},
        {"gun", &Reader::Gun},         {"use", &Reader::Use},       {"stencil", &Reader::Stencil},
        {"wheels", &Reader::Wheels},   {"tracks", &Reader::Tracks}, {"rotor", &Reader::Rotor},
        {"mark", &Reader::Mark},       {"like", &Reader::Like},     {"on", &Reader::On},
        {"version", &Reader::Version}, {"muzzle", &Reader::Muzzle},
    };
    for (const SourceLine& line : lines) {
      // While a copied file runs, its own `color` lines must not undo the colours that the `like`
      // line has changed.
      if (line.kind == "color" && !line.words.empty() && recolored_.contains(line.words[0])) continue;
      const auto command = std::ranges::find(kCommands, line.kind, [](const auto& c) { return c.first; });
      if (command != std::end(kCommands))
        (this->*command->second)(line);
      else if (shapes_.Knows(line))
        shapes_.Read(line);
      else
        line.Fail("unknown word \"" + line.kind + "\"");
      line.CheckAllRead();
    }
  }

  // Derives three colours from one. A hull channel of 0.5 gives light 0.5 + 0.27 * 0.5 = 0.635 and
  // dark 0.5 * 0.56 = 0.28. They are passed on as `color` lines in hex, where 0.635 becomes 161,
  // or A1, since the cast cuts off the fraction.
  void Paint(const SourceLine& line) {
    if (line.words.size() != 1) line.Fail("one colour is missing");
    const Color hull = modelling::ParseColor(line.words[0], line);
    const auto set = [this](const char* name, Color color) {
      // A `paint` line in a copied file leaves the colours of the `like` line alone, just as its
      // `color` lines do.
      if (recolored_.contains(name)) return;
      char hex[8];
      std::snprintf(hex, sizeof hex, "%02X%02X%02X", int(color.r * 255), int(color.g * 255), int(color.b * 255));
      SourceLine colorLine;
      colorLine.kind = "color";
      colorLine.words = {name, hex};
      shapes_.Read(colorLine);
    };
    set("hull", hull);
    set("light", Lerp(hull, {1, 1, 1, 1}, 0.27f));
    set("dark", Lerp(hull, {0, 0, 0, 1}, 0.44f));
  }

  // Copies another vehicle or weapon, with some colours changed.
  void Like(const SourceLine& line) {
    if (line.words.empty()) line.Fail("like what?");
    const auto found = library_.find(line.words[0]);
    if (found == library_.end()) line.Fail("there is no vehicle or weapon \"" + line.words[0] + "\"");
    std::set<std::string, std::less<>> changed;
    // After the name, the words are pairs of a colour's name and its value. They are read before
    // the copied lines run, so that the copied shapes already find the new values.
    for (std::size_t i = 1; i + 1 < line.words.size(); i += 2) {
      SourceLine color;
      color.kind = "color";
      color.words = {line.words[i], line.words[i + 1]};
      shapes_.Read(color);
      changed.insert(line.words[i]);
    }
    // The swap puts the new names in force and keeps the previous set in `changed`. The second
    // swap brings that set back, so the lines after `like` can set these colours again.
    recolored_.swap(changed);
    Run(found->second);
    recolored_.swap(changed);
  }

  // Copies a weapon, with its barrel lengthened beyond `from`.
  void Version(const SourceLine& line) {
    Like(line);
    // The copied weapon's last shapes are still in the solid. They have to be in their part before
    // the vertices are stretched.
    EndMesh();
    const float from = line.Number("from", 0.3f), longer = line.Number("longer", 1);
    // With from=0.3 and longer=1.1, z = 1.3 becomes 0.3 + 1.0 * 1.1 = 1.4, while everything up to
    // 0.3 stays, so the rear of the weapon keeps its shape. Positions of parts are stretched too,
    // which moves the points at the barrel's end along with it.
    const auto stretch = [&](float& z) { z = z > from ? from + (z - from) * longer : z; };
    for (Part& part : model_.parts) {
      stretch(part.at.z);
      if (!part.mesh) continue;
      for (engine::Vertex& vertex : part.mesh->vertices) stretch(vertex.position.z);
      part.mesh->Finish();
    }
  }

  // Adds a library part at every part whose name starts with "firepos", as shapes of the current
  // node. Lines run in order, so after a `version` line the positions are the stretched ones.
  void Muzzle(const SourceLine& line) {
    const auto found = line.words.empty() ? library_.end() : library_.find(line.words[0]);
    if (found == library_.end()) line.Fail("the library has no such thing");
    const Vec3 at = line.Vector("at", {}), scale = engine::kOne * line.Number("scale", 1);
    const Mat4 base = shapes_.solid.place;
    for (const Part& part : model_.parts) {
      if (!part.name.starts_with("firepos")) continue;
      // Only the position of the part counts here, not its turn or its parent, so it is taken as a
      // place in the current node's coordinates.
      shapes_.solid.place = base * engine::Compose(part.at + at, {}, scale);
      Run(found->second);
    }
    shapes_.solid.place = base;
  }

  // ---- nodes

  // Continues a node that was defined above.
  void On(const SourceLine& line) {
    // The shapes so far belong to the previous node, so they are assigned before `node_` changes.
    EndMesh();
    const Part* part = model_.Find(Name(line));
    if (!part) line.Fail("there is no such node above");
    node_ = std::size_t(part - model_.parts.data());
  }

  // Assigns the shapes so far to the last node or stencil.
  void EndMesh() {
    auto mesh = shapes_.solid.Take();
    // This comes before the test for an empty mesh on purpose: a stencil without shapes is stored
    // as well, so `FindStencil` finds it and `AddWheels` leaves out its wheels.
    if (!stencil_.empty()) {
      stencils_.insert_or_assign(stencil_, std::move(mesh));
      stencil_.clear();
      return;
    }
    // Makes extra calls harmless, also before the first node, when there is no part yet that
    // `node_` could refer to.
    if (mesh->indices.empty()) return;
    Part& part = model_.parts.at(node_);
    // A node continued with `on` may already have a mesh, so the new shapes are appended to it
    // instead of replacing it.
    if (part.mesh) {
      modelling::Solid both;
      both.Add(*part.mesh);
      both.Add(*mesh);
      mesh = both.Take();
    }
    part.mesh = std::move(mesh);
    part.meshName = part.name;
    // A collider is recognised by having no material, so its empty material has to stay empty.
    if (part.material.empty() && !part.name.ends_with("_collider")) part.material = "paint";
  }

  // Adds a part, but does not make it the current node; only `Node` does that. Shapes after a
  // `point` or `gun` line therefore still go to the node before it. The returned reference is
  // valid only until the next part is added, as the vector may move its elements.
  Part& Begin(const SourceLine& line, const std::string& name) {
    EndMesh();
    Part part;
    part.name = name;
    part.parent = line.Text("in");
    part.at = line.Vector("at", {});
    part.turn = line.Vector("turn", {});
    if (!part.parent.empty() && !model_.Find(part.parent)) line.Fail("there is no node \"" + part.parent + "\" above");
    return model_.parts.emplace_back(std::move(part));
  }
  static const std::string& Name(const SourceLine& line) {
    if (line.words.size() != 1) line.Fail("a " + line.kind + " has one name");
    return line.words[0];
  }

  void Node(const SourceLine& line) {
    Begin(line, Name(line)).material = line.Text("material");
    node_ = model_.parts.size() - 1;
  }

  // A point inside of a library part moves with the part, and is attached to the node that contains it.
  void Point(const SourceLine& line) {
    if (depth_ == 0) {
      Begin(line, Name(line));
      return;
    }
    // `solid.place` already contains the placement of all the enclosing `use` lines, so this is
    // the point's place within the current node.
    const Mat4 place = shapes_.solid.place *
                       engine::Compose(line.Vector("at", {}), engine::FromEuler(line.Vector("turn", {})), engine::kOne);
    Part part;
    // A part that is used twice would give two points of the same name, so they are numbered
    // through the whole model: `aim` becomes `aim_1`, then `aim_2`.
    part.name = Name(line) + "_" + std::to_string(++points_[Name(line)]);
    part.parent = model_.parts.at(node_).name;
    part.at = place.Column(3);
    // The placement can contain a scale or a mirroring, which angles cannot express. Forward and
    // up are enough to define a proper rotation.
    part.turn =
        ToEuler(engine::LookRotation(TransformVector(place, engine::kForward), TransformVector(place, engine::kUp)));
    model_.parts.push_back(std::move(part));
  }

  void Gun(const SourceLine& line) {
    if (line.words.empty()) line.Fail("which weapon?");
    const std::string node = line.words.size() > 1 ? line.words[1] : "gun_p";
    // The node, its position and `raised` stay those of the first `gun` line for this node; only
    // the weapon changes.
    if (const auto other = std::ranges::find(model_.guns, node, &Model::Gun::node); other != model_.guns.end()) {
      other->weapon = line.words[0];  // replaces the weapon of the copied vehicle
      return;
    }
    Begin(line, node);
    model_.guns.push_back({line.words[0], node, line.Number("raised", 0)});
  }

  void Use(const SourceLine& line) {
    const auto found = line.words.empty() ? library_.end() : library_.find(line.words[0]);
    if (found == library_.end()) line.Fail("the library has no such thing");
    // Stops endless recursion: four `use` lines may be nested in each other, a fifth one fails.
    if (depth_ > 3) line.Fail("a thing that uses itself?");
    const Vec3 at = line.Vector("at", {}), step = line.Vector("step", {});
    const engine::Quat turn = engine::FromEuler(line.Vector("turn", {}));
    const Vec3 scale = engine::kOne * line.Number("scale", 1);
    const int copies = int(line.Number("copies", 1));
    const Mat4 base = shapes_.solid.place;
    ++depth_;
    // The second round runs only with the word `mirror`. With at=0.5,0,0 step=0.4,0,0 copies=2,
    // the copies are at x = 0.5 and 0.9, and mirrored at -0.5 and -0.9.
    for (const float side : {1.0f, -1.0f})
      for (int i = 0; i < copies && (side > 0 || line.Word("mirror")); ++i) {
        // The mirroring stands to the left of the copy's own placement, so it reflects the
        // position and turn too, across x = 0 of the enclosing part.
        shapes_.solid.place =
            base * engine::Compose({}, {}, {side, 1, 1}) * engine::Compose(at + step * float(i), turn, scale);
        Run(found->second);
      }
    --depth_;
    shapes_.solid.place = base;
  }

  // ---- wheels, tracks, rotors

  void Stencil(const SourceLine& line) {
    // Has to happen before `stencil_` is set, or the shapes of the previous node would end up in
    // the stencil.
    EndMesh();
    stencil_ = Name(line);
  }

  // A model's own stencils take precedence over library parts of the same name. A library part is
  // built once and then kept. The solid must be empty on entry, since `Take` would also hand over
  // earlier shapes as part of the wheel; the callers therefore begin with `EndMesh`.
  const engine::Mesh& FindStencil(const SourceLine& line, const std::string& name) {
    if (const auto known = stencils_.find(name); known != stencils_.end()) return *known->second;
    const auto found = library_.find(name);
    if (found == library_.end()) line.Fail("there is no wheel \"" + name + "\"");
    Run(found->second);
    return *(stencils_[name] = shapes_.solid.Take());
  }

  struct WheelKind {
    std::string stencil;
    float x = 1, radius = 1, width = 1;
  };
  // In `places`, x is the position along the vehicle and y the height of the axle. A height of 0
  // means that the wheel stands on the ground, with its axle at `radius`.
  void AddWheels(const SourceLine& line, const WheelKind& kind, const std::vector<Vec3>& places) {
    const engine::Mesh& stencil = FindStencil(line, kind.stencil);
    if (stencil.indices.empty()) return;  // all its shapes are omitted at this level of detail
    const std::string number = std::to_string(++wheelKinds_);
    for (const float side : {-1.0f, 1.0f}) {
      const std::string letter = side < 0 ? "l" : "r";
      modelling::Solid turned;
      // The stencil has radius and width 1, so these values are used directly as scales. The
      // negative x on the left mirrors the wheel, which keeps its outer face outwards.
      turned.place = engine::Compose({}, {}, {side * kind.width, kind.radius, kind.radius});
      turned.Add(stencil);
      const std::shared_ptr<engine::Mesh> mesh = turned.Take();
      for (const Vec3 place : places) {
        Part& part = model_.parts.emplace_back();
        // Counts on over all kinds of wheels: after five road wheels on the left, the sprockets
        // are `wheel_l_06` and `wheel_l_07`.
        const std::size_t index = ++wheels_[letter];
        part.name = "wheel_" + letter + (index < 10 ? "_0" : "_") + std::to_string(index);
        part.parent = "vehicle_body";
        part.at = {side * kind.x, place.y != 0 ? place.y : kind.radius, place.x};
        part.mesh = mesh;
        part.meshName = "wheel" + number + "_" + letter;
        part.material = "paint";
      }
    }
  }

  void Wheels(const SourceLine& line) {
    EndMesh();
    if (line.words.empty()) line.Fail("which wheel?");
    AddWheels(line, {line.words[0], line.Number("x", 1), line.Number("radius", 1), line.Number("width", 1)},
              line.Points("at"));
  }

  // Adds the wheels of a track, and returns the circles around which it runs.
  std::vector<Vec3> AddGear(const SourceLine& line, float x, float width, float thick) {
    const int count = int(line.Number("wheels", 5));
    const float radius = line.Number("radius", 0.4f), end = line.Number("sprocket", 0.28f);
    const float from = line.Number("from", 2), to = line.Number("to", -2);
    const engine::Vec2 ends = line.Pair("ends", {from + 0.6f, to - 0.6f});
    const float height = line.Number("height", 0.75f);
    std::vector<Vec3> road, high{{ends.x, height, 0}, {ends.y, height, 0}};
    // Spreads the wheels evenly: five from 2 to -2 stand at 2, 1, 0, -1 and -2. A single wheel
    // stands at `from`, and `max` prevents a division by zero. The axles are higher by `thick`,
    // because the belt lies between wheel and ground.
    for (int i = 0; i < count; ++i)
      road.push_back({engine::Lerp(from, to, float(i) / float(std::max(count - 1, 1))), radius + thick, 0});
    AddWheels(line, {line.Text("wheel", "road"), x, radius, width}, road);
    AddWheels(line, {"sprocket", x, end, width}, high);
    // The circles are in the order in which the belt passes them, as z, height, radius. The first
    // and last road wheels suffice, because the others lie on the straight line between them.
    return {{ends.x, height, end}, {from, radius + thick, radius}, {to, radius + thick, radius}, {ends.y, height, end}};
  }

  void Tracks(const SourceLine& line) {
    EndMesh();
    if (line.words.empty()) line.Fail("a colour is missing");
    const float x = line.Number("x", 1.4f), width = line.Number("width", 0.5f), thick = line.Number("thick", 0.07f);
    // With `around`, only the belt is made; its wheels then need `wheels` lines of their own.
    const auto around = line.Has("around") ? line.Points("around") : AddGear(line, x, width, thick);
    const int sides = int(line.Number("sides", 16));
    // The whole and the broken belt are both part of the model, with the broken one hidden. Left
    // and right share one mesh, which is moved by x but not mirrored.
    for (const bool torn : {false, true}) {
      modelling::Solid belt;
      AddTrack(belt, around, width, thick, sides, shapes_.ColorOf(line, line.words[0]), torn);
      const auto mesh = belt.Take();
      for (const float side : {-1.0f, 1.0f}) {
        Part& part = model_.parts.emplace_back();
        part.meshName = torn ? "track_broken" : "vehicle_track";
        part.name = part.meshName + (side < 0 ? "_l" : "_r");
        part.parent = "vehicle_body";
        part.at = {side * x, 0, 0};
        part.mesh = mesh;
        part.material = "lvdai";
        part.hidden = torn;
      }
    }
  }

  // Blades for a standing rotor, a disc for a turning one.
  void Rotor(const SourceLine& line) {
    const std::string name = "rotate_" + Name(line);
    const float radius = line.Number("radius", 4), width = line.Number("width", 0.05f * radius);
    const int blades = int(line.Number("blades", 4));
    Begin(line, name);
    // Adds a child of the rotor's node, so that turning this node turns both blades and disc. Only
    // the disc starts hidden.
    const auto add = [&](const char* ending, const char* material, modelling::Solid& solid) {
      Part& part = model_.parts.emplace_back();
      part.name = part.meshName = name + ending;
      part.parent = name;
      part.mesh = solid.Take();
      part.material = material;
      part.hidden = std::string_view(ending) == "_dynamic";
    };
    modelling::Solid solid;
    for (int i = 0; i < blades; ++i) {
      // Spaces the blades evenly: four of them point to 0, 90, 180 and 270 degrees.
      solid.place = engine::Compose({}, engine::AngleAxis(360 * float(i) / float(blades), engine::kUp), engine::kOne);
      const modelling::Ring blade = {
          {-width / 2, 0, 0}, {-width / 2, 0, radius}, {width / 2, 0, radius}, {width / 2, 0, 0}};
      solid.Add(std::array{modelling::Raised(blade, -0.02f), modelling::Raised(blade, 0.02f)},
                shapes_.ColorOf(line, "dark"));
    }
    add("_normal", "paint", solid);
    // Otherwise the disc would inherit the turn of the last blade.
    solid.place = {};
    // Under load, the blades bend upwards. This also makes the disc visible from the side.
    constexpr int kSides = 24;
    // The disc is really a flat cone: its centre stays at height 0 and its rim is raised, by 0.35
    // for a radius of 5.
    const float rise = 0.07f * radius;
    const auto edge = [&](int side) {
      const float angle = 2 * std::numbers::pi_v<float> * float(side) / kSides, x = trig::Sin(angle),
                  z = trig::Cos(angle);
      // The picture's centre lies on the hub, and the rim follows the largest circle that fits
      // into the picture.
      return std::pair(Vec3{x * radius, rise, z * radius}, engine::Vec2{0.5f + x / 2, 0.5f + z / 2});
    };
    for (int i = 0; i < kSides; ++i) {
      const auto [here, hereOnPicture] = edge(i);
      const auto [next, nextOnPicture] = edge(i + 1);
      solid.AddFace(std::array{Vec3(), here, next}, {},
                    std::array{engine::Vec2{0.5f, 0.5f}, hereOnPicture, nextOnPicture}, {1, 1, 1, 1});
    }
    add("_dynamic", "luoxuanjiang", solid);
  }

  void Mark(const SourceLine& line) {
    const auto size = line.Pair("size", {1, 1});
    SetMark(Begin(line, Name(line)), size);
  }

  const PartsLibrary& library_;
  Shapes shapes_;
  Model model_;
  // The part that receives the shapes, as an index, because pointers into `parts` become invalid
  // when it grows.
  std::size_t node_ = 0;
  int depth_ = 0;  // nesting depth of library parts
  // Names of the colours that the `like` line now running has changed; empty outside of a copy.
  std::set<std::string, std::less<>> recolored_;
  // While this is not empty, the shapes being collected are for this stencil and not for `node_`.
  std::string stencil_;
  std::map<std::string, std::shared_ptr<engine::Mesh>> stencils_;
  std::map<std::string, std::size_t> wheels_, points_;
  int wheelKinds_ = 0;
};

}  // namespace

// Moves everything from the first `version` line to the end of a weapon's file into new library
// entries, one for each version. Then it gives weapons that are `like` another one the versions _3
// and _5 of that one.
void AddVersions(PartsLibrary& library, std::vector<std::string>& weapons) {
  std::vector<std::string> added;
  for (const std::string& name : weapons) {
    std::vector<SourceLine>& lines = library.at(name);
    const auto first = std::ranges::find(lines, "version", &SourceLine::kind);
    for (auto line = first; line != lines.end(); ++line) {
      if (line->kind == "version") {
        if (line->words.size() % 2 != 1) line->Fail("a version has a number, and colours after their names");
        // For a weapon `w`, `version 3 longer=1.1` becomes the entry `w_3` with the line `version
        // w longer=1.1`. `Version` can then pass this line to `Like`, which expects a name as the
        // first word.
        added.push_back(name + "_" + std::exchange(line->words[0], name));
      }
      library[added.back()].push_back(*line);
    }
    // The versions copy the basic weapon, so it must not contain their lines any more; otherwise
    // each copy would run them again.
    lines.erase(first, lines.end());
  }
  weapons.insert(weapons.end(), added.begin(), added.end());
  // Loops over a copy, because `weapons` grows inside the loop.
  for (const std::string& name : std::vector(weapons)) {
    const auto lines = library.at(name);
    const auto like = std::ranges::find(lines, "like", &SourceLine::kind);
    if (like == lines.end()) continue;
    for (const char* ending : {"_3", "_5"}) {
      // A version that the weapon defines itself is kept, and versions that the other weapon lacks
      // are not invented.
      if (like->words.empty() || !library.contains(like->words[0] + ending) || library.contains(name + ending))
        continue;
      auto& version = library[name + ending] = lines;
      // Only the name in the `like` line changes, so the weapon's own colours and further lines
      // also apply to the version. The index is needed because `like` points into the other list.
      version[std::size_t(like - lines.begin())].words[0] += ending;
      weapons.push_back(name + ending);
    }
  }
}

// The sheet is centred on the part's origin and upright in its x-y plane: a size of 2,1 reaches
// from -1 to 1 in x and from -0.5 to 0.5 in y. The part needs its name before the call, as the
// mesh takes it over.
void SetMark(Part& part, engine::Vec2 size) {
  modelling::Solid sheet;
  const Vec3 corners[] = {{-size.x / 2, -size.y / 2, 0},
                          {-size.x / 2, size.y / 2, 0},
                          {size.x / 2, size.y / 2, 0},
                          {size.x / 2, -size.y / 2, 0}};
  const engine::Vec2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  sheet.AddFace(corners, {}, uvs, {});
  part.mesh = sheet.Take();
  part.meshName = part.name;
  part.material = "decal";
}

// Multiplies the placements up to the root, with the outermost on the left. A parent that is not
// in `all` counts as the root.
engine::Mat4 Part::ToRoot(const std::vector<Part>& all) const {
  const engine::Mat4 own = engine::Compose(at, engine::FromEuler(turn), engine::kOne);
  const auto above = std::ranges::find(all, parent, &Part::name);
  return parent.empty() || above == all.end() ? own : above->ToRoot(all) * own;
}

// Returns the first part of this name, or null. The pointer is valid only until `parts` changes.
const Part* Model::Find(std::string_view name) const {
  const auto found = std::ranges::find(parts, name, &Part::name);
  return found == parts.end() ? nullptr : &*found;
}

Model ReadModel(const std::vector<SourceLine>& lines, const PartsLibrary& library, int level) {
  return Reader(library, level).Read(lines);
}

}  // namespace vehiclegen
