/*
 * Keeps renderers listed with the frame builder while they are enabled, and manages what they draw
 * with. Materials stay shared until OwnMaterials replaces them with copies; single values go into
 * the renderer's own block, which MainColor asks before the material.
 */
#include "engine/render/renderer.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/line.h"
#include "engine/render/terrain.h"

namespace engine {

void Renderer::OnEnable() { Module<FrameBuilder>().Add(*this); }
void Renderer::OnDisable() { Module<FrameBuilder>().Remove(*this); }

// Zero means never seen. One seen in frame 9 counts as seen in frames 9 and 10, but not in 11.
bool Renderer::Seen() const { return seenFrame_ > 0 && seenFrame_ + 1 >= Time().frame; }

const std::shared_ptr<const Mesh>& Renderer::DrawnMesh() const {
  // Static, because the caller gets a reference that must outlive this call.
  static const std::shared_ptr<const Mesh> none;
  return none;
}

void Renderer::SetSharedMaterial(std::shared_ptr<Material> material) {
  if (materials.empty()) materials.emplace_back();
  materials.front() = std::move(material);
}

std::span<const std::shared_ptr<Material>> Renderer::OwnMaterials() {
  // A material that equals its remembered copy is already this renderer's own. Only a slot that
  // was given another material since is copied again, so repeated calls keep earlier changes.
  copies_.resize(materials.size());
  for (std::size_t i = 0; i < materials.size(); ++i)
    if (materials[i] && materials[i] != copies_[i]) materials[i] = copies_[i] = materials[i]->Copy();
  return materials;
}

void Renderer::SetProperty(PropertyId id, PropertyValue value) {
  // The previous frame's list may still use the old values.
  if (!own_ || own_.use_count() > 1) own_ = own_ ? std::make_shared<Properties>(*own_) : std::make_shared<Properties>();
  own_->Set(id, std::move(value));
}

Color Renderer::MainColor() const {
  const PropertyId id("_Color");
  const Vec4 white{1, 1, 1, 1};
  const auto material = SharedMaterial();
  const Vec4 color = own_ && own_->Find(id) ? own_->Vector(id)
                     : material             ? material->properties.Vector(id, white)
                                            : white;
  return {color.x, color.y, color.z, color.w};
}

Bounds MeshRenderer::WorldBounds() const {
  if (!mesh) return {};
  // The serial tells another mesh, the revision a change within the same one. While these and the
  // node's pose stay the same, the bounds of the last call still hold.
  if (poseRevision_ != Node().Revision() || meshSerial_ != mesh->serial || meshRevision_ != mesh->revision) {
    poseRevision_ = Node().Revision();
    meshSerial_ = mesh->serial;
    meshRevision_ = mesh->revision;
    bounds_ = Transform(Node().ToWorld(), mesh->bounds);
  }
  return bounds_;
}

void RegisterRenderComponents() {
  RegisterComponent<Camera>();
  RegisterComponent<MeshRenderer>();
  RegisterComponent<LineRenderer>();
  RegisterComponent<Trail>();
  RegisterComponent<TerrainRenderer>();
  RegisterComponent<DirectionalLight>();
  RegisterComponent<PointLightSource>();
}

}  // namespace engine
