/*
 * Turns the enabled cameras, renderers and lights into one FrameList per step. Build empties the
 * list, takes over submitted instances and notes which watched renderers are seen; Fill then does
 * the rest, at once or when CurrentFrame asks. For each camera, and once more for the shadow map,
 * entries are collected in entries_, sorted and emitted as a continuous range of frame.items. Each
 * pass must leave entries_ empty for the next.
 */
#include "engine/render/build_list.h"

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"
#include "engine/render/settings.h"
#include "engine/ui/fx.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace engine {
namespace {

// From this queue on, materials are sorted by distance and cast no shadow.
constexpr int kSeeThroughQueue = 3000;
constexpr std::size_t kWorthInstancing = 3;
constexpr float kSmallestSeen = 0.0025f;  // smaller meshes aren't drawn; relative to half the picture's height

// Converts floats to integers that sort in the same order.
std::uint32_t SortableBits(float value) {
  // Positive floats get the top bit, negative ones are inverted, which reverses their order: -2
  // becomes 0x3FFFFFFF, -1 0x407FFFFF and 1 0xBF800000.
  const auto bits = std::bit_cast<std::uint32_t>(value);
  return bits >> 31 ? ~bits : bits | 0x80000000u;
}

// Sort key; lower ones are drawn first: 14 bits of queue, 8 of sorting layer, 16 of sorting order, 26 of the rest.
std::uint64_t Order(int queue, int sortingLayer, int sortingOrder, std::uint32_t rest) {
  // Clamping keeps a value from spilling into the neighbouring field, and subtracting the lower
  // bound puts negative ones first: sorting layer -1 becomes 127, layer 0 becomes 128.
  const auto part = [](int value, int low, int high) { return std::uint64_t(Clamp(value, low, high) - low); };
  return part(queue, 0, 16383) << 50 | part(sortingLayer, -128, 127) << 42 | part(sortingOrder, -32768, 32767) << 26 |
         (rest & 0x3FFFFFFu);
}

std::uint64_t Order(const Material& material, int sortingLayer, int sortingOrder, float distance) {
  // Opaque objects are grouped by shader, since changing the shader costs the most.
  const std::uint32_t shader = std::uint32_t(std::hash<std::string>()(material.shader)) << 18;
  // Inverting the distance puts the farthest first, and the shift cuts 32 bits to the 26
  // available. For opaque materials, 8 bits of the shader's hash stay above 18 bits of the serial
  // number; shaders that share those 8 bits merely mix in the order.
  const std::uint32_t rest =
      material.queue >= kSeeThroughQueue ? ~SortableBits(distance) >> 6 : shader | (material.serial & 0x3FFFF);
  return Order(material.queue, sortingLayer, sortingOrder, rest);
}

// Parts beyond the list use the last material. The list must not be empty, which WayTo and
// AddShadows check before they let a renderer in.
const std::shared_ptr<Material>& MaterialOf(const Renderer& renderer, std::size_t part) {
  return renderer.materials[std::min(part, renderer.materials.size() - 1)];
}

Color Bright(Color color, float intensity) {
  return {color.r * intensity, color.g * intensity, color.b * intensity, 1};
}

}  // namespace

const FrameList& CurrentFrame() {
  auto& builder = Module<FrameBuilder>();
  builder.MakeWaiting();
  return builder.frame;
}

Surroundings& SceneSurroundings() {
  Engine& engine = Engine::Current();
  Scene& scene = engine.activeScene ? *engine.activeScene : engine.persistent;
  // Created on demand and kept by the scene, so changes through the returned reference last.
  if (!scene.surroundings) scene.surroundings = std::make_shared<Surroundings>();
  return *scene.surroundings;
}

void DrawInstances(std::shared_ptr<const Mesh> mesh, std::uint32_t part, std::shared_ptr<const Material> material,
                   std::span<const Mat4> matrices, int layer, std::shared_ptr<const Properties> extra) {
  if (!mesh || !material || matrices.empty()) return;
  auto& builder = Module<FrameBuilder>();
  DrawItem& item = builder.submitted.emplace_back();
  item.mesh = std::move(mesh);
  item.part = part;
  item.material = std::move(material);
  item.extra = std::move(extra);
  item.layer = std::uint8_t(layer);
  // Counts within the builder's own buffer for now; TakeSubmitted shifts it to the place in the
  // frame.
  item.firstInstance = std::uint32_t(builder.instances.size());
  item.instanceCount = std::uint32_t(matrices.size());
  builder.instances.insert(builder.instances.end(), matrices.begin(), matrices.end());
}

// ---- FrameBuilder: renderers

FrameBuilder::FrameBuilder(Engine& engine) {
  // Drops parts that nobody asked for during the last step.
  engine.At(Phase::Input, [this] { waiting_.clear(); });
  engine.At(Phase::Draw, [this] { Build(); });
}

void FrameBuilder::Add(Renderer& renderer) {
  // The slot lets Remove find the renderer without a search.
  renderer.slot_ = renderers_.size();
  renderers_.push_back(&renderer);
}

void FrameBuilder::Remove(Renderer& renderer) {
  // Only blanks the slot, so the others keep their slots and their order; loops over renderers_
  // must therefore skip null.
  renderers_[renderer.slot_] = nullptr;
  ++gone_;
}

void FrameBuilder::Tidy() {
  std::erase(renderers_, nullptr);
  for (std::size_t i = 0; i < renderers_.size(); ++i) renderers_[i]->slot_ = i;
  gone_ = 0;
}

// ---- FrameBuilder: building a frame

// Finds out what a camera sees.
class FrameBuilder::Sight {
public:
  // At distance d, half the picture's height is d / projection(1, 1) in perspective. With a field
  // of view of 50 degrees that element is about 2.14, so at detail 1 a mesh 100 m away is dropped
  // when its extents are shorter than about 0.12 m. Zero turns the test off for orthographic
  // cameras, where distance doesn't shrink things.
  explicit Sight(const Camera& camera)
      : mask_(std::uint32_t(camera.mask)),
        projection_(camera.Projection()),
        frustum_(projection_ * camera.WorldToView()),
        eye_(camera.Node().Position()),
        smallest_(camera.orthographic ? 0 : kSmallestSeen / Module<RenderSettings>().detail / projection_(1, 1)) {}

  // The vector from the camera to the renderer; none if the camera doesn't see it.
  std::optional<Vec3> WayTo(const Renderer& renderer) const {
    if (!(mask_ >> renderer.Node().Layer() & 1) || renderer.materials.empty() ||
        renderer.casting == ShadowCasting::Only || renderer.amongWidgets_)
      return {};
    const Bounds bounds = renderer.WorldBounds();
    if (bounds.Empty() || !frustum_.Sees(bounds)) return {};
    const Vec3 way = bounds.Center() - eye_;
    // Compares squares to avoid roots. Renderers without a mesh are never dropped for their size.
    if (smallest_ > 0 && renderer.DrawnMesh() &&
        LengthSquared(bounds.Extents()) < LengthSquared(way) * smallest_ * smallest_)
      return {};
    return way;
  }

private:
  std::uint32_t mask_;
  Mat4 projection_;
  Frustum frustum_;
  Vec3 eye_;
  float smallest_;  // minimum size of visible meshes, relative to their distance
};

void FrameBuilder::Make(VoidFunctionCallback part) {
  if (waits)
    waiting_.push_back(std::move(part));
  else
    part();
}

void FrameBuilder::MakeWaiting() {
  // The list is emptied before its parts run, so a second request does nothing and a part that
  // calls Make doesn't change the list being walked.
  for (const VoidFunctionCallback& part : std::exchange(waiting_, {})) part();
}

void FrameBuilder::Build() {
  // With 10 slots, this happens once 6 are blank.
  if (gone_ * 2 > renderers_.size()) Tidy();
  frame.Clear();
  entries_.clear();  // an exception may have left some
  // Still holds items if the last list was never asked for.
  drawn_.clear();
  TakeSubmitted();
  NoteSeen();
  Make([this] { Fill(); });
}

void FrameBuilder::TakeSubmitted() {
  const auto known = std::uint32_t(frame.instances.size());
  for (DrawItem& item : submitted) {
    // If the frame already holds 10 matrices, an item that starts at 3 now starts at 13. Right
    // after Clear there are none, and swapping the buffers saves a copy.
    item.firstInstance += known;
    drawn_.push_back(std::move(item));
  }
  if (known == 0)
    frame.instances.swap(instances);
  else
    frame.instances.insert(frame.instances.end(), instances.begin(), instances.end());
  submitted.clear();
  instances.clear();
}

void FrameBuilder::NoteSeen() {
  // Must come first, as the loop below follows each reference unchecked.
  std::erase_if(watched_, [](const Ref<Renderer>& renderer) { return !renderer; });
  for (const Camera* camera : ByDepth()) {
    const Sight sight(*camera);
    // Switching a renderer off doesn't take it off the watched list, hence the test for Running.
    for (const Ref<Renderer>& renderer : watched_)
      if (renderer->Running() && sight.WayTo(*renderer)) renderer->seenFrame_ = Time().frame;
  }
}

std::vector<const Camera*> FrameBuilder::ByDepth() const {
  std::vector<const Camera*> all(cameras.begin(), cameras.end());
  // False sorts before true, so cameras with a target come first and their pictures are ready for
  // those on the screen. Equal depths keep the order of the cameras list.
  std::ranges::stable_sort(all, {}, [](const Camera* camera) { return std::pair(!camera->target, camera->depth); });
  return all;
}

void FrameBuilder::Fill() {
  TakeSubmitted();  // waiting parts submit their instances only when they run
  // Comes before the views, because WayTo leaves out renderers drawn among widgets.
  for (Renderer* renderer : renderers_)
    if (renderer)
      renderer->amongWidgets_ =
          !renderer->DrawnMesh() && !renderer->WorldBounds().Empty() && DrawnAmongWidgets(renderer->Node());

  // Wrapped each hour, since a float loses fine steps as it grows: 3725.5 becomes 125.5.
  frame.time = float(std::fmod(Time().now, 3600));
  frame.scale = Module<RenderSettings>().scale;
  frame.surroundings = SceneSurroundings();
  // Changes the frame's copy only; the scene keeps its fog.
  if (!Module<RenderSettings>().fog) frame.surroundings.fog = FogMode::None;
  frame.globals = Module<ShaderGlobals>();

  for (const Camera* camera : ByDepth()) AddView(*camera);

  AddShadows();
  AddLamps(frame.views.empty() ? Vec3{} : frame.views.back().eye);
  drawn_.clear();
}

void FrameBuilder::AddView(const Camera& camera) {
  View view;
  view.view = camera.WorldToView();
  view.projection = camera.Projection();
  view.eye = camera.Node().Position();
  view.target = camera.target;
  view.clear = camera.clear;
  view.clearColor = camera.background;
  view.fog = camera.fog;
  view.shadows = camera.shadows;
  view.post = camera.post;
  // Set before SortAndEmit, because EmitTriangles reads it.
  view.firstItem = std::uint32_t(frame.items.size());
  AddEntries(camera);
  SortAndEmit(&view);
  view.itemCount = std::uint32_t(frame.items.size()) - view.firstItem;
  frame.views.push_back(std::move(view));
}

void FrameBuilder::AddEntries(const Camera& camera) {
  // Sorting uses the depth along this direction, not the straight distance.
  const Vec3 forward = camera.Node().Forward();
  const Sight sight(camera);
  for (Renderer* renderer : renderers_)
    if (const auto way = renderer ? sight.WayTo(*renderer) : std::nullopt) AddParts(*renderer, Dot(*way, forward));
  // Submitted items are tested against the mask but not culled. They sort as if at distance 0, so
  // see-through ones come after everything farther away in the same queue, layer and order.
  for (std::uint32_t i = 0; i < drawn_.size(); ++i)
    if (std::uint32_t(camera.mask) >> drawn_[i].layer & 1)
      entries_.push_back({Order(*drawn_[i].material, 0, 0, 0), drawn_[i].mesh->serial, nullptr, i});
}

void FrameBuilder::AddParts(Renderer& renderer, float distance) {
  const Mesh* mesh = renderer.DrawnMesh().get();
  const std::size_t parts = mesh ? mesh->parts.size() : renderer.materials.size();
  // Among objects with the same mesh the nearest is drawn first, so that it hides the others early.
  const std::uint64_t group = (mesh ? std::uint64_t(mesh->serial) << 32 : 0) | SortableBits(distance);
  // A part whose material is null isn't drawn; later steps rely on entries having one.
  for (std::size_t part = 0; part < parts; ++part)
    if (const auto& material = MaterialOf(renderer, part))
      entries_.push_back({Order(*material, renderer.sortingLayer, renderer.sortingOrder, distance), group, &renderer,
                          std::uint32_t(part)});
}

// ---- FrameBuilder: from sorted entries to draw items

DrawItem FrameBuilder::ItemOf(const Entry& entry) const {
  // Copied, not moved, because several cameras may draw the same submitted item.
  if (!entry.renderer) return drawn_[entry.index];
  const Renderer& renderer = *entry.renderer;
  DrawItem item;
  item.mesh = renderer.DrawnMesh();
  item.part = entry.index;
  item.material = MaterialOf(renderer, entry.index);
  item.extra = renderer.own_;
  // Without a mesh the vertices are already in world space.
  if (item.mesh) item.matrix = renderer.Node().ToWorld();
  item.bounds = renderer.WorldBounds();
  item.layer = std::uint8_t(renderer.Node().Layer());
  item.sortingLayer = std::int16_t(renderer.sortingLayer);
  item.sortingOrder = std::int16_t(renderer.sortingOrder);
  item.lightmap = std::int16_t(renderer.lightmap);
  item.lightmapArea = renderer.lightmapArea;
  item.receivesShadow = renderer.receivesShadow;
  return item;
}

void FrameBuilder::SortAndEmit(const View* view) {
  std::ranges::sort(entries_, [](const Entry& a, const Entry& b) {
    return a.order != b.order ? a.order < b.order : a.group < b.group;
  });
  for (std::size_t i = 0; i < entries_.size();) {
    // Submitted entries have no renderer and go to EmitMeshes. In the shadow pass the view is
    // null, which works because only renderers with a mesh get in there.
    if (entries_[i].renderer && !entries_[i].renderer->DrawnMesh())
      EmitTriangles(entries_[i++], *view);
    else
      i += EmitMeshes(i);
  }
  entries_.clear();
}

// Adds the entry's item, or one instanced item for it and all following entries that look the same. Returns the number
// of entries that it used.
std::size_t FrameBuilder::EmitMeshes(std::size_t first) {
  const Entry& entry = entries_[first];
  // Submitted entries and renderers with properties of their own never match. The lightmap's area
  // matters only if there is a lightmap.
  const auto same = [&entry](const Entry& other) {
    const Renderer *a = entry.renderer, *b = other.renderer;
    return a && b && entry.index == other.index && a->DrawnMesh() == b->DrawnMesh() && !a->own_ && !b->own_ &&
           MaterialOf(*a, entry.index) == MaterialOf(*b, other.index) && a->Node().Layer() == b->Node().Layer() &&
           a->sortingLayer == b->sortingLayer && a->sortingOrder == b->sortingOrder && a->lightmap == b->lightmap &&
           (a->lightmap < 0 || a->lightmapArea == b->lightmapArea) && a->receivesShadow == b->receivesShadow;
  };
  // Joins neighbours only, so the sorted order holds: A A A B A becomes one item with three
  // instances and two single ones.
  std::size_t end = first + 1;
  while (end < entries_.size() && same(entries_[end])) ++end;
  const std::size_t count = end - first;
  if (count < kWorthInstancing) {
    for (std::size_t i = first; i < end; ++i) frame.items.push_back(ItemOf(entries_[i]));
    return count;
  }
  DrawItem& item = frame.items.emplace_back(ItemOf(entry));
  item.firstInstance = std::uint32_t(frame.instances.size());
  item.instanceCount = std::uint32_t(count);
  for (std::size_t i = first; i < end; ++i) {
    frame.instances.push_back(entries_[i].renderer->Node().ToWorld());
    // The item starts with the first renderer's bounds and grows to cover the whole run.
    item.bounds.Add(entries_[i].renderer->WorldBounds());
  }
  return count;
}

void FrameBuilder::EmitTriangles(const Entry& entry, const View& view) {
  const auto first = std::uint32_t(frame.indices.size());
  entry.renderer->AddTriangles(view, frame);
  const std::uint32_t count = std::uint32_t(frame.indices.size()) - first;
  if (count == 0) return;
  DrawItem item = ItemOf(entry);
  item.firstIndex = first;
  item.indexCount = count;
  // Keeps triangles from being joined to an item of the previous view.
  if (frame.items.size() > view.firstItem) {
    DrawItem& last = frame.items.back();
    // The last item's indices end where the new ones start, so a larger count is enough: 6 indices
    // from 0 and 12 more from 6 become 18 from 0. A mesh item has an index count of 0 and ends the
    // run.
    if (last.indexCount > 0 && last.material == item.material && !last.extra && !item.extra &&
        last.layer == item.layer && last.sortingLayer == item.sortingLayer && last.sortingOrder == item.sortingOrder) {
      last.indexCount += count;
      last.bounds.Add(item.bounds);
      return;
    }
  }
  frame.items.push_back(std::move(item));
}

// ---- FrameBuilder: shadows and lamps

// Everything near the centre is drawn into the shadow map, whether a camera sees it or not.
void FrameBuilder::AddShadows() {
  const RenderSettings& settings = Module<RenderSettings>();
  // Without a directional light, the sun of the scene's surroundings stays.
  if (suns.empty()) return;
  const DirectionalLight& sun = *suns.front();
  frame.surroundings.sunDirection = sun.Node().Forward();
  frame.surroundings.sun = Bright(sun.color, sun.intensity);
  const Camera* main = Camera::Main().get();
  if (!main && !cameras.empty()) main = cameras.front();
  // The sun's direction and colour are set by now, so they count even without shadows; the
  // strength stays 0, which means no shadow map.
  if (!settings.shadows || !sun.shadows || !main || !main->shadows) return;

  ShadowMap& shadow = frame.shadow;
  shadow.strength = sun.shadowStrength;
  shadow.distance = settings.shadowDistance;
  const Node& eye = main->Node();
  // By default 0.6 of the distance ahead: at 70 m the centre lies 42 m in front, so for a view
  // along an axis the box reaches from 28 m behind the camera to 112 m ahead.
  shadow.center = settings.shadowCenter.value_or(eye.Position() + eye.Forward() * (shadow.distance * 0.6f));
  const Vec3 reach = kOne * shadow.distance;
  const Bounds near{shadow.center - reach, shadow.center + reach};
  for (Renderer* renderer : renderers_)
    if (renderer && renderer->casting != ShadowCasting::Off && renderer->DrawnMesh() && !renderer->materials.empty() &&
        std::uint32_t(main->mask) >> renderer->Node().Layer() & 1 && near.Touches(renderer->WorldBounds()))
      AddParts(*renderer, 0);
  // Every entry here has a renderer, as submitted items are never added to this pass.
  std::erase_if(entries_,
                [](const Entry& entry) { return MaterialOf(*entry.renderer, entry.index)->queue >= kSeeThroughQueue; });
  shadow.firstItem = std::uint32_t(frame.items.size());
  SortAndEmit(nullptr);
  shadow.itemCount = std::uint32_t(frame.items.size()) - shadow.firstItem;
}

void FrameBuilder::AddLamps(Vec3 eye) {
  constexpr std::size_t kMost = 4;
  const auto weight = [eye](const PointLightSource* lamp) {
    // Range 10 at 4 m weighs 10 / 5 = 2, range 30 at 19 m only 1.5, at equal intensity. The added
    // 1 prevents a division by zero.
    return lamp->intensity * lamp->range / (1 + Distance(lamp->Node().Position(), eye));
  };
  std::vector<const PointLightSource*> all(lamps.begin(), lamps.end());
  std::ranges::stable_sort(all, std::ranges::greater(), weight);
  for (const PointLightSource* lamp : std::span(all).first(std::min(all.size(), kMost)))
    frame.lights.push_back({lamp->Node().Position(), Bright(lamp->color, lamp->intensity), lamp->range});
}

}  // namespace engine
