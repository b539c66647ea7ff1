#pragma once

#include "engine/component.h"
#include "engine/render/frame_list.h"

#include <span>

namespace engine {

enum class ShadowCasting { Off, On, Only };  // Only: the shadow without the object

// Base of what cameras draw. An object on its node's layer; without a material it isn't drawn.
class Renderer : public Component {
public:
  // Shared with other users. One a part, the last serves the rest; what has no mesh is drawn with each of them.
  std::vector<std::shared_ptr<Material>> materials;
  int sortingLayer = 0, sortingOrder = 0;  // within one queue: lower ones draw first
  ShadowCasting casting = ShadowCasting::On;
  bool receivesShadow = true;
  int lightmap = -1;  // of the scene's; its area holds this renderer's part of it
  Vec4 lightmapArea{1, 1, 0, 0};
  static void DescribeRenderer(auto& v) {
    v("materials", &Renderer::materials);
    v("sortingLayer", &Renderer::sortingLayer);
    v("sortingOrder", &Renderer::sortingOrder);
    v("casting", &Renderer::casting);
    v("receivesShadow", &Renderer::receivesShadow);
    v("lightmap", &Renderer::lightmap);
    v("lightmapArea", &Renderer::lightmapArea);
  }

  std::shared_ptr<Material> SharedMaterial() const { return materials.empty() ? nullptr : materials.front(); }
  void SetSharedMaterial(std::shared_ptr<Material> material);
  // Copies that only this renderer draws with; made on the first call.
  std::span<const std::shared_ptr<Material>> OwnMaterials();

  // Values of this renderer alone, which override the material's.
  void SetProperty(PropertyId id, PropertyValue value);
  Color MainColor() const;  // "_Color" of its values or its material; white without

  // Whether it was in a camera's view in this frame or the last one. Only known of those that FrameBuilder watches.
  bool Seen() const;
  virtual Bounds WorldBounds() const = 0;

  void OnEnable() override;
  void OnDisable() override;

protected:
  // A renderer has a mesh, or makes triangles for each view: it appends them to `vertices` and `indices`.
  virtual const std::shared_ptr<const Mesh>& DrawnMesh() const;
  virtual void AddTriangles(const View&, FrameList&) const {}

private:
  friend class FrameBuilder;
  friend class UIParticleLayer;
  std::shared_ptr<Properties> own_;
  std::vector<std::shared_ptr<Material>> copies_;
  std::size_t slot_ = 0;  // in the builder's list
  std::uint64_t seenFrame_ = 0;
  bool amongWidgets_ = false;  // drawn by the widgets, not by cameras
};

class MeshRenderer : public Renderer {
public:
  static constexpr std::string_view kName = "MeshRenderer";
  std::shared_ptr<const Mesh> mesh;
  static void Describe(auto& v) {
    v("mesh", &MeshRenderer::mesh);
    DescribeRenderer(v);
  }
  Bounds WorldBounds() const override;

protected:
  const std::shared_ptr<const Mesh>& DrawnMesh() const override { return mesh; }

private:
  mutable Bounds bounds_;  // of this mesh at this pose
  mutable std::uint32_t poseRevision_ = ~0u, meshSerial_ = 0, meshRevision_ = 0;
};

// Draws copies of a mesh's part in this frame's pictures; the matrices are copied. The caller does the culling.
void DrawInstances(std::shared_ptr<const Mesh> mesh, std::uint32_t part, std::shared_ptr<const Material> material,
                   std::span<const Mat4> matrices, int layer = 0, std::shared_ptr<const Properties> extra = nullptr);

void RegisterRenderComponents();

}  // namespace engine
