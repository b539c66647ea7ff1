/*
 * Draws effects such as particles as triangles among the widgets, and makes effects by name.
 * DrawnAmongWidgets makes sure that an effect on a canvas has a layer. When the layer is painted,
 * Fill picks and sorts the renderers that belong to it, and Draw turns the triangles of each into
 * vertices in the layer's own units. Effects asked for by name come from MakeEffect, which the
 * layout kind "fx" and its word "look" both reach through AddEffect.
 */
#include "engine/ui/fx.h"

#include "base/Files.h"
#include "base/Number.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/render/renderer.h"
#include "engine/ui/layout.h"
#include "engine/ui/shown.h"
#include "engine/ui/skin.h"
#include "engine/ui/words.h"

#include <algorithm>

namespace engine {
namespace {

// Called for each effect in each frame. Most effects are in the scene, so the cheap comparison of roots comes first.
bool IsOnCanvas(Node& node) {
  const Node& root = node.Root();
  return std::ranges::any_of(Module<WidgetLayer>().canvases, [&](const Canvas* canvas) {
    return &canvas->Node().Root() == &root && node.IsBelow(canvas->Node());
  });
}

// The search starts at the node itself and goes up, so the nearest layer wins. Null when not even
// the root has one.
Ref<UIParticleLayer> LayerOf(const Node& node) {
  for (const Node* one = &node; one; one = one->Parent().get())
    if (Ref<UIParticleLayer> layer = one->Get<UIParticleLayer>()) return layer;
  return {};
}

// Effects need the view of a camera. This one looks straight at the canvas.
View LookAt(const Canvas& canvas) {
  View view;
  // Only the canvas's rotation is undone; its position plays no part. The scale of -1 mirrors the
  // z axis.
  view.view = Compose({}, {}, {1, 1, -1}) * Inverse(Compose({}, canvas.Node().Rotation(), kOne));
  return view;
}

// The lowest byte is the first channel: 0x800000FF gives 1, 0, 0 and 128 / 255, about 0.5.
Color Unpacked(std::uint32_t color) {
  const auto part = [color](int shift) { return float(color >> shift & 0xFF) / 255; };
  return {part(0), part(8), part(16), part(24)};
}

// All layers share this one list, so its content lasts only until the next Draw clears it.
struct Scratch {
  FrameList frame;  // reused, so that it keeps its memory
};

}  // namespace

bool DrawnAmongWidgets(Node& node) {
  if (!IsOnCanvas(node)) return false;
  // The layer goes on the effect's own node, and later calls find it there. Effects outside a
  // canvas have left by now and never get one.
  if (!LayerOf(node)) node.Add<UIParticleLayer>();
  return true;
}

void UIParticleLayer::Fill(Painter& painter) const {
  std::vector<Ref<Renderer>> effects;
  Node().Collect(effects);
  // A layer further down draws its own effects, so they are dropped here; otherwise they would
  // appear twice. Those without a material must go before the sort and Draw, which both
  // dereference it.
  std::erase_if(effects, [this](const Ref<Renderer>& one) {
    return !one->Enabled() || !one->SharedMaterial() || LayerOf(one->Node()).get() != this;
  });
  // The queue counts first, then the layer, then the order: queue 3000 in layer 5 comes before
  // queue 3100 in layer 0. Being stable, the sort leaves equal effects in the order in which they
  // were collected.
  std::ranges::stable_sort(effects, {}, [](const Ref<Renderer>& one) {
    return std::tuple(one->SharedMaterial()->queue, one->sortingLayer, one->sortingOrder);
  });
  for (const Ref<Renderer>& effect : effects) Draw(painter, *effect);
}

void UIParticleLayer::Draw(Painter& painter, const Renderer& effect) const {
  FrameList& made = Module<Scratch>().frame;
  made.Clear();
  effect.AddTriangles(LookAt(*Canvas::Of(Node())), made);
  if (made.indices.empty()) return;
  const Material& material = *effect.SharedMaterial();
  const auto texture = material.properties.Picture("_MainTex");
  const bool adds = material.shader.find("Additive") != std::string::npos;
  const UiPaint paint = (texture ? UiPaint::Picture : UiPaint::Box) | (adds ? UiPaint::Additive : UiPaint::Box);
  // The layer's colour, which MakeEffect takes from a rule, multiplies the effect's own. The
  // colour of each vertex is multiplied in below.
  const Color tint = effect.MainColor() * color;
  // The triangles arrive in world space, while the painter gets them in the units of this node.
  // Their depth is dropped after the transformation.
  const Mat4 toOwn = Inverse(Node().ToWorld());
  std::vector<UiVertex> vertices;
  for (const Vertex& vertex : made.vertices) {
    const Vec3 at = TransformPoint(toOwn, vertex.position);
    UiVertex& added = vertices.emplace_back(PlainVertex({at.x, at.y}, Unpacked(vertex.color) * tint));
    if (texture) added.uv = vertex.uv;
    added.paint = paint;
  }
  // The indices are passed on as they are, so the loop has to add exactly one vertex for each of
  // the list's, in the same order.
  painter.Triangles(vertices, made.indices, texture);
}

// ---- Effects by name

namespace {

// The rules in data/ui/effects.txt.
struct EffectTable {
  // The rules are views into this text, so it must come before them and stay unchanged as long as
  // they are used.
  std::string text = GameUtil::GetStringFromFile("data/ui/effects.txt");
  std::vector<std::vector<std::string_view>> rules;
  EffectTable() {
    // Shorter lines are skipped, so the first three words of a rule can be read without a check.
    // Only the fourth, the scale, is optional.
    for (std::string_view line : SplitLines(text))
      if (auto words = SplitWords(line); words.size() >= 3) rules.push_back(std::move(words));
  }
};

// Only the first placeholder is replaced: with the colour "red", "soft-{colour}" becomes
// "soft-red" before the skin looks it up.
Color TintOf(std::string tint, std::string_view colour) {
  constexpr std::string_view kColour = "{colour}";
  if (const std::size_t at = tint.find(kColour); at != tint.npos) tint.replace(at, kColour.size(), colour);
  return Module<Skin>().Tint(tint);
}

}  // namespace

Ref<Node> MakeEffect(std::string_view name) {
  const auto& localise = Module<EffectNames>().localise;
  const std::string own = "Particles/Particles_UI/" + (localise ? localise(name) : std::string(name));
  // A template of its own goes before all rules. Only this path uses the localised name; the rules
  // below compare the name as it was given.
  if (assets::Exists<NodeTemplate>(own)) return CloneTemplate(*assets::Load<NodeTemplate>(own)->Root());
  std::string colour;
  for (const auto& rule : Module<EffectTable>().rules) {
    if (!Module<Skin>().Fits(rule[0], name, colour)) continue;
    const auto made = assets::Load<NodeTemplate>("Particles/UI/" + std::string(rule[1]));
    // The first rule that fits decides. If its template is missing, later rules aren't tried and
    // the result is null.
    if (!made) break;
    const Ref<Node> effect = CloneTemplate(*made->Root());
    effect->name = name;
    if (const auto layer = effect->Get<UIParticleLayer>()) layer->color = TintOf(std::string(rule[2]), colour);
    // A fourth word of "0.5" halves the effect along all axes; one that isn't a number leaves the
    // scale at 1.
    if (rule.size() > 3) effect->SetLocalScale(kOne * ReadNumber<float>(rule[3]).value_or(1));
    return effect;
  }
  return {};
}

namespace {

bool AddEffect(LayoutObject& object, std::string_view name) {
  const Ref<Node> effect = MakeEffect(name);
  if (!effect) return false;
  // The effect keeps the place, rotation and scale that it has in its template, now relative to
  // the object.
  effect->SetParent(&object.node, Keep::Local);
  if (effect->name == object.node.name) effect->name = "Effect";  // code that looks for this name means the object
  return true;
}

}  // namespace

void AddEffects(Layouts& layouts) {
  static constexpr LayoutKind kKinds[] = {
      {"fx", "", [](LayoutObject& object) { object.Be<Widget>(); },
       [](LayoutObject& object) {
         // A renderer below, for instance one that "look" has added, is enough. Otherwise the
         // object's own name serves as the effect's name, and only if that fails too is a problem
         // reported.
         if (object.node.GetBelow<Renderer>(Include::All) || AddEffect(object, object.node.name)) return;
         object.Problem("an effect without \"look=\" has a name of data/ui/effects.txt");
       }}};
  static constexpr LayoutWord kWords[] = {{"look", [](LayoutObject& object, std::string_view name) {
                                             // Other kinds are refused, because "look" is also the
                                             // basic word for the picture of a sprite.
                                             return object.line.kinds[0] == "fx" && AddEffect(object, name);
                                           }}};
  layouts.Add(kKinds);
  layouts.Add(kWords);
}

}  // namespace engine
