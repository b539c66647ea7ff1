#include "tools/vehiclegen/model.h"

#include "tools/vehiclegen/track.h"

#include <algorithm>
#include <cmath>

namespace vehiclegen {
namespace {

using modelling::Shapes;
using modelling::SourceLine;

class Reader {
public:
  explicit Reader(int level) : shapes_(level) {}

  Model Read(const std::vector<SourceLine>& lines) {
    using Command = void (Reader::*)(const SourceLine&);
    constexpr std::pair<std::string_view, Command> kCommands[] = {
        {"node", &Reader::Node},     {"point", &Reader::Point},   {"stencil", &Reader::Stencil},
        {"wheels", &Reader::Wheels}, {"tracks", &Reader::Tracks}, {"mark", &Reader::Mark},
    };
    for (const SourceLine& line : lines) {
      const auto command = std::ranges::find(kCommands, line.kind, [](const auto& c) { return c.first; });
      if (command != std::end(kCommands))
        (this->*command->second)(line);
      else if (shapes_.Knows(line))
        shapes_.Read(line);
      else
        line.Fail("nobody knows what \"" + line.kind + "\" is");
      line.CheckAllRead();
    }
    EndMesh();
    return std::move(model_);
  }

private:
  // What has been drawn belongs to the node or stencil that was begun last.
  void EndMesh() {
    auto mesh = shapes_.solid.Take();
    if (!stencil_.empty()) {
      stencils_.try_emplace(stencil_, std::move(mesh));
    } else if (!mesh->indices.empty()) {
      Part& part = model_.parts.at(node_);
      part.mesh = std::move(mesh);
      part.meshName = part.name;
      if (!part.name.ends_with("_collider")) part.material = "paint";
    }
  }

  Part& Begin(const SourceLine& line) {
    EndMesh();
    stencil_.clear();
    if (line.words.size() != 1) line.Fail("a " + line.kind + " has one name");
    Part part;
    part.name = line.words[0];
    part.parent = line.Text("in");
    part.at = line.Vector("at", {});
    part.turn = line.Vector("turn", {});
    if (!part.parent.empty() &&
        std::ranges::none_of(model_.parts, [&](const Part& p) { return p.name == part.parent; }))
      line.Fail("there is no node \"" + part.parent + "\" above");
    return model_.parts.emplace_back(std::move(part));
  }

  void Node(const SourceLine& line) {
    Begin(line);
    node_ = model_.parts.size() - 1;
  }
  void Point(const SourceLine& line) { Begin(line); }

  void Stencil(const SourceLine& line) {
    EndMesh();
    if (line.words.size() != 1) line.Fail("a stencil has one name");
    stencil_ = line.words[0];
  }

  void Wheels(const SourceLine& line) {
    EndMesh();
    const auto found = line.words.empty() ? stencils_.end() : stencils_.find(line.words[0]);
    if (found == stencils_.end()) line.Fail("which stencil?");
    const float x = line.Number("x", 1);
    const auto places = line.Points("at");
    if (found->second->indices.empty()) return;  // all of it is too fine for this level
    for (const float side : {-1.0f, 1.0f}) {
      const std::string letter = side < 0 ? "l" : "r";
      modelling::Solid turned;
      turned.place = engine::Compose({}, {}, {side, 1, 1});
      turned.Add(*found->second);
      const std::shared_ptr<engine::Mesh> mesh = turned.Take();
      for (std::size_t i = 0; i < places.size(); ++i) {
        Part& part = model_.parts.emplace_back();
        const std::size_t number = ++wheels_[letter];
        part.name = "wheel_" + letter + (number < 10 ? "_0" : "_") + std::to_string(number);
        part.parent = "vehicle_body";
        part.at = {side * x, places[i].y, places[i].x};
        part.mesh = mesh;
        part.meshName = "wheel_" + line.words[0] + "_" + letter;
        part.material = "paint";
      }
    }
  }

  void Tracks(const SourceLine& line) {
    EndMesh();
    if (line.words.empty()) line.Fail("a colour is missing");
    const float x = line.Number("x", 1.4f);
    modelling::Solid belt;
    AddTrack(belt, line.Points("around"), line.Number("width", 0.5f), line.Number("thick", 0.07f),
             int(line.Number("sides", 16)), shapes_.ColorOf(line, line.words[0]));
    const auto mesh = belt.Take();
    // The order counts: turning on the spot, the first one runs against the other.
    for (const float side : {-1.0f, 1.0f}) {
      Part& part = model_.parts.emplace_back();
      part.name = side < 0 ? "vehicle_track_l" : "vehicle_track_r";
      part.parent = "vehicle_body";
      part.at = {side * x, 0, 0};
      part.mesh = mesh;
      part.meshName = "vehicle_track";
      part.material = "lvdai";
    }
  }

  void Mark(const SourceLine& line) {
    const auto size = line.Pair("size", {1, 1});
    Part& part = Begin(line);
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

  Shapes shapes_;
  Model model_;
  std::size_t node_ = 0;
  std::string stencil_;
  std::map<std::string, std::shared_ptr<engine::Mesh>> stencils_;
  std::map<std::string, std::size_t> wheels_;
};

}  // namespace

engine::Mat4 Part::ToRoot(const std::vector<Part>& all) const {
  const engine::Mat4 own = engine::Compose(at, engine::FromEuler(turn), engine::kOne);
  const auto above = std::ranges::find(all, parent, &Part::name);
  return parent.empty() || above == all.end() ? own : above->ToRoot(all) * own;
}

Model ReadModel(const std::vector<SourceLine>& lines, int level) { return Reader(level).Read(lines); }

}  // namespace vehiclegen
