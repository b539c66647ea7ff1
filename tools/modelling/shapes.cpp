/*
 * Turns lines of a source file into rings of corners and adds them to a solid. Read looks up the
 * colour, sets the transformation and level of detail, and calls the function for the line's kind
 * from a table, once for each copy. Those functions take their values from the line and pass rings
 * to Solid::Add. A colour has to be defined before a shape uses it, and Read expects a kind that
 * Knows accepts.
 */
#include "tools/modelling/shapes.h"

#include <algorithm>
#include <charconv>

namespace modelling {
namespace {

using engine::Mat4;
using engine::Quat;

struct Brush {
  Solid& solid;
  Color color;
  float bevel;
  int level;
  int Sides(const SourceLine& line, int fallback) const {
    const int sides = int(line.Number("sides", float(fallback)));
    // At least 4 sides remain. 8 sides become (8 + 1) * 2 / 3 = 6 at level 1 and 4 above it; 10
    // become 7 and 5.
    return std::max(level == 0 ? sides : level == 1 ? (sides + 1) * 2 / 3 : sides / 2, 4);
  }
};

void Box(const Brush& brush, const SourceLine& line) {
  const Vec3 half = line.Vector("size", engine::kOne) * 0.5f;
  const float inset = line.Number("inset", 0);  // inset of the top
  const Ring ring = Rectangle(half.x, half.z);
  std::vector<Ring> rings{Raised(ring, -half.y)};
  // Without a bevel, this ring would coincide with the top one and give faces without area.
  if (brush.bevel > 0) rings.push_back(Raised(Shrunk(ring, inset), half.y - brush.bevel));
  rings.push_back(Raised(Shrunk(ring, inset + brush.bevel), half.y));
  brush.solid.Add(rings, brush.color, false, {}, line.Word("ledge"));
}

void Plan(const Brush& brush, const SourceLine& line) {
  Ring outline;
  for (const Vec3 point : line.Points("outline")) outline.push_back({point.x, 0, point.y});
  if (outline.size() < 3) line.Fail("an outline has three corners or more");
  outline = Cut(outline, brush.bevel);
  std::vector<Ring> rings;
  for (const Vec3 layer : line.Points("layers")) rings.push_back(Raised(Shrunk(outline, layer.y), layer.x));
  if (rings.size() < 2) line.Fail("a plan needs two layers or more");
  brush.solid.Add(rings, brush.color);
}

// Lays the outline in the x–z plane, where Shrunk works, with the height as x; `across` then turns
// it upright. With a bevel, the rings run from negative to positive x: the shrunk outline at full
// width, the whole one at the width less the bevel, then the same in reverse.
void Side(const Brush& brush, const SourceLine& line) {
  const float width = line.Number("width", 1);
  Ring outline;  // x is the height, y half of the width
  for (const Vec3 point : line.Points("outline"))
    outline.push_back({point.y, point.z != 0 ? point.z : width * 0.5f, point.x});
  if (outline.size() < 3) line.Fail("an outline has three corners or more");
  outline = Cut(outline, brush.bevel);
  const auto across = [&](const Ring& ring, float side, float less) {
    Ring turned;
    for (const Vec3 p : ring) turned.push_back({side * (p.y - less), p.x, p.z});
    return turned;
  };
  std::vector<Ring> rings{across(outline, -1, brush.bevel), across(outline, 1, brush.bevel)};
  if (brush.bevel > 0) {
    const Ring small = Shrunk(outline, brush.bevel);
    rings.insert(rings.begin(), across(small, -1, 0));
    rings.push_back(across(small, 1, 0));
  }
  brush.solid.Add(rings, brush.color);
}

// Like Side, but extruded along z.
void Front(const Brush& brush, const SourceLine& line) {
  const engine::Mat4 base = brush.solid.place;
  brush.solid.place = base * engine::Compose({}, engine::AngleAxis(90, engine::kUp), engine::kOne);
  Side(brush, line);
  brush.solid.place = base;
}

void Along(const Brush& brush, Vec3 axis, std::vector<Vec3> profile, int sides) {
  if (brush.level > 0) {  // simplified to a cylinder
    const float widest = std::ranges::max(profile, {}, &Vec3::y).y;
    const auto [first, last] = std::ranges::minmax(profile, {}, &Vec3::x);
    // A hoop ends where it began, so its length comes from its extremes: -0.1,0.4 0.1,0.4 0.1,0.5
    // -0.1,0.5 -0.1,0.4 becomes a cylinder from -0.1 to 0.1 with radius 0.5.
    const bool hoop = Near(profile.front(), profile.back());
    profile = {{hoop ? first.x : profile.front().x, widest, 0}, {hoop ? last.x : profile.back().x, widest, 0}};
  }
  // Rings are built around the y axis, with a point's x as position and its y as radius, and then
  // turned onto the wanted axis.
  const Quat turn = engine::FromToRotation(engine::kUp, axis);
  std::vector<Ring> rings;
  for (const Vec3 point : profile) {
    Ring ring = Raised(Circle(point.y, sides), point.x);
    for (Vec3& corner : ring) corner = turn * corner;
    rings.push_back(std::move(ring));
  }
  brush.solid.Add(rings, brush.color, true);
}

void Tube(const Brush& brush, const SourceLine& line) {
  const Vec3 to = line.Vector("to", engine::kUp);
  const Vec2 radius = line.Pair("radius", {0.1f, 0});
  // A single radius leaves the second number at 0, which means the same radius at both ends.
  Along(brush, to, {{0, radius.x, 0}, {Length(to), radius.y > 0 ? radius.y : radius.x, 0}}, brush.Sides(line, 8));
}

void Turned(const Brush& brush, const SourceLine& line) {
  const std::string along = line.Text("along", "y");
  const auto profile = line.Points("profile");
  if (profile.size() < 2) line.Fail("a profile has two points or more");
  Along(brush,
        along == "x"   ? engine::kRight
        : along == "z" ? engine::kForward
                       : engine::kUp,
        profile, brush.Sides(line, 10));
}

constexpr std::pair<std::string_view, void (*)(const Brush&, const SourceLine&)> kShapes[] = {
    {"box", Box}, {"plan", Plan}, {"side", Side}, {"front", Front}, {"tube", Tube}, {"turned", Turned},
};

auto Find(const SourceLine& line) {
  return std::ranges::find(kShapes, line.kind, [](const auto& shape) { return shape.first; });
}

}  // namespace

Color ParseColor(std::string_view text, const SourceLine& line) {
  unsigned value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
  // Parsing stops at the first character that is no hex digit, so the end is compared too: 12345G
  // fails. With six digits, `value >> 16` needs no mask.
  if (text.size() != 6 || error != std::errc() || end != text.data() + text.size()) line.Fail("a colour is RRGGBB");
  return {float(value >> 16) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255, 1};
}

bool Shapes::Knows(const SourceLine& line) const { return line.kind == "color" || Find(line) != std::end(kShapes); }

Color Shapes::ColorOf(const SourceLine& line, std::string_view name) const {
  const auto found = colors_.find(name);
  if (found == colors_.end()) line.Fail("there is no colour \"" + std::string(name) + "\"");
  return found->second;
}

void Shapes::Read(const SourceLine& line) {
  if (line.words.empty()) line.Fail("a colour is missing");
  if (line.kind == "color") {
    if (line.words.size() < 2) line.Fail("a colour has a name and a value");
    Color& color = colors_[line.words[0]] = ParseColor(line.words[1], line);
    if (line.Word("bare")) color.a = 0;
    return;
  }
  const Color color = ColorOf(line, line.words[0]);
  const Vec3 at = line.Vector("at", {});
  const Quat turn = engine::FromEuler(line.Vector("turn", {}));
  const int copies = int(line.Number("copies", 1));
  const Vec3 step = line.Vector("step", {});
  const float bevel = line.Number("bevel", 0);
  Solid unseen;  // for shapes that this level of detail omits
  // Omitted shapes are still built, in a solid that is thrown away, so that mistakes in their
  // values are found and CheckAllRead sees those as read. With detail=1 a shape is seen at levels
  // 0 and 1.
  const bool seen = int(line.Number("detail", 0)) >= level_;
  const Brush brush{seen ? solid : unseen, color, level_ == 0 ? bevel : 0, level_};
  const Mat4 base = solid.place;
  for (const float side : {1.0f, -1.0f})
    for (int i = 0; i < copies && (side > 0 || line.Word("mirror")); ++i) {
      // The mirror acts after the shape's own place and turn, so it reflects at x = 0 of the base:
      // at=1,0,0 step=2,0,0 copies=2 mirror gives x = 1, 3, -1 and -3.
      const Mat4 mirror = engine::Compose({}, {}, {side, 1, 1});
      solid.place = base * mirror * engine::Compose(at + step * float(i), turn, engine::kOne);
      Find(line)->second(brush, line);
    }
  solid.place = base;
}

}  // namespace modelling
