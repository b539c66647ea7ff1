#include "tools/mapgen/plants.h"
#include "tools/modelling/picture.h"

#include <cmath>

// Poles and the wires between them. Poles fall like trees.
namespace mapgen {
namespace {

constexpr float kBar = 1.05f;                  // metres from the pole's middle to the bar's ends
constexpr float kHigh = kPoleTop - 0.3f;       // height of the bar
constexpr float kKnob = 0.22f, kHalf = 0.05f;  // height of the insulators; half of a wire's width, including soft edges
constexpr float kSag = 0.9f;

}  // namespace

void GrowPole(modelling::Solid& solid, unsigned, int level) {
  const Color wood = modelling::Rgb(0x7A6552), dark = modelling::Rgb(0x5F4F42), knob = modelling::Rgb(0xD8DDD6);
  const auto post = [&](Vec3 at, float low, float high, float tall, int sides, Color color) {
    solid.Add(std::vector{modelling::Raised(modelling::Circle(low, sides), at.y),
                          modelling::Raised(modelling::Circle(high, sides), at.y + tall)},
              color, true);
  };
  post({0, -0.5f, 0}, 0.15f, 0.1f, kPoleTop + 0.5f, level ? 4 : 7, wood);
  const modelling::Ring bar = modelling::Rectangle(kBar + 0.12f, 0.06f);
  solid.Add(std::vector{modelling::Raised(bar, kHigh - 0.07f), modelling::Raised(bar, kHigh + 0.07f)}, dark);
  if (level) return;
  const engine::Mat4 base = solid.place;
  for (const float side : {-1.0f, 1.0f}) {
    solid.place = base * engine::Compose({side * kBar, 0, 0}, {}, engine::kOne);
    post({0, kHigh + 0.07f, 0}, 0.06f, 0.05f, kKnob - 0.07f, 5, knob);
  }
  solid.place = base;
}

// Wires between two poles: one metre long, to be stretched by the node. Soft edges prevent flickering at a distance.
void WriteWires(const modelling::Output& out) {
  constexpr int kPieces = 8;
  engine::Mesh mesh;
  for (const float side : {-kBar, kBar})
    for (const Vec3 across : {Vec3{kHalf, 0, 0}, Vec3{0, kHalf, 0}}) {  // two crossed strips
      const auto first = std::uint32_t(mesh.vertices.size());
      for (int i = 0; i <= kPieces; ++i) {
        const float t = float(i) / kPieces;
        const Vec3 at{side, kHigh + kKnob - 4 * kSag * t * (1 - t), t};
        for (const int edge : {-1, 0, 1})
          mesh.vertices.push_back({at + across * float(edge), engine::kUp, {}, {}, edge ? 0x002A2826u : 0xE02A2826u});
      }
      for (std::uint32_t i = 0; i < kPieces; ++i)
        for (std::uint32_t half = 0; half < 2; ++half) {
          const std::uint32_t low = first + i * 3 + half;
          AddQuad(mesh, low, low + 3, low + 4, low + 1);
        }
    }
  mesh.Finish();
  out.Mesh("Maps/Plants/Wires", mesh);
  out.Data("Maps/Plants/Wires.material.json",
           {{"shader", "TarskWar/Transparent/DoubleSideTransparent"}, {"queue", 3000}});
  Json wires = Node("Wires", {});
  wires["components"]["MeshRenderer"] = {
      {"mesh", "Maps/Plants/Wires"}, {"materials", {"Maps/Plants/Wires"}}, {"casting", 0}, {"receivesShadow", false}};
  out.Data("Maps/Plants/Wires.node.json", wires);
}

}  // namespace mapgen
