#pragma once

#include "base/Callback.h"
#include "base/Tracked.h"
#include "engine/render/frame_list.h"

namespace engine {

class Camera;
class DirectionalLight;
class Engine;
class PointLightSource;
class Renderer;

// What the display draws: made by each step of the engine, or now if it waits for that; valid until the next step.
const FrameList& CurrentFrame();

// Knows every camera, light and renderer that is switched on, and makes the frame's list of them.
//
// For each camera: everything that passes its mask and culling, sorted by queue, then sorting layer and order, then,
// for opaque objects, by material and mesh, for transparent ones from back to front. Neighbours that differ only in
// position become one instanced item.
class FrameBuilder {
public:
  explicit FrameBuilder(Engine& engine);

  // Runs without a window need few pictures: their list is built only on request. Whether cameras see the watched
  // renderers is always up to date, because battles need it.
  bool waits = false;
  // Builds a part of the frame's list, now or on request.
  void Make(VoidFunctionCallback part);
  void MakeWaiting();

  FrameList frame;
  std::vector<Camera*> cameras;
  std::vector<DirectionalLight*> suns;
  std::vector<PointLightSource*> lamps;
  void Add(Renderer& renderer);
  void Remove(Renderer& renderer);
  // After this, the renderer knows in each frame whether a camera sees it.
  void Watch(Ref<Renderer> renderer) { watched_.push_back(renderer); }

  // Instances added for this frame only; their matrices are already in `instances`.
  std::vector<DrawItem> submitted;
  std::vector<Mat4> instances;

private:
  struct Entry {  // one draw of a view, before it becomes an item
    std::uint64_t order = 0, group = 0;
    Renderer* renderer = nullptr;  // null: a submitted one
    std::uint32_t index = 0;       // the mesh's part, or the place in `drawn_`
  };

  class Sight;

  void Build();
  void TakeSubmitted();
  void NoteSeen();
  void Tidy();
  void Fill();
  std::vector<const Camera*> ByDepth() const;
  void AddView(const Camera& camera);
  void AddEntries(const Camera& camera);
  void AddParts(Renderer& renderer, float distance);
  void AddShadows();
  void AddLamps(Vec3 eye);
  void SortAndEmit(const View* view);
  std::size_t EmitMeshes(std::size_t first);
  void EmitTriangles(const Entry& entry, const View& view);
  DrawItem ItemOf(const Entry& entry) const;

  std::vector<Renderer*> renderers_;  // in the order in which they were switched on; null: gone
  std::size_t gone_ = 0;
  std::vector<Ref<Renderer>> watched_;
  std::vector<Entry> entries_;
  std::vector<VoidFunctionCallback> waiting_;
  // What was handed in for the frame whose list waits.
  std::vector<DrawItem> drawn_;
};

}  // namespace engine
