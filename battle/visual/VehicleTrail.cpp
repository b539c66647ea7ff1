/*
 * Draws a fading strip on the ground behind one wheel node. UpdateTrail lowers the alpha of the
 * stored elements, lets TrackUpdated add new ones as the wheel gets on, and has UpdateMesh rebuild
 * the mesh if some were added. The list must hold two elements before that, since distance is
 * measured from the second; the constructor sees to it through SetEnabled and ResetTrail.
 */
#include "battle/visual/VehicleTrail.h"

#include "core/setting/GameQuality.h"
#include "engine/engine.h"
#include "resources/ResourceSubsystem.h"
#include "scene/BattleRoot.h"
#include "scene/GameActor.h"

using engine::Vec3;

namespace {

constexpr float ElementLength = 1, TraceHeightOffset = 0.1f;  // metres
// A full mark is gone after 5 seconds: 1 / 0.2.
constexpr float kFade = 0.2f;                                 // per second

}  // namespace

VehicleTrail::VehicleTrail(Ref<engine::Node> wheel, float width) : mWheel(wheel), mElementWidth(width) {
  if (!wheel) return;
  mTrack = engine::Node::New("_Track_", BattleRoot());
  mTrace = std::make_shared<engine::Mesh>();
  const auto renderer = mTrack->Add<engine::MeshRenderer>();
  renderer->mesh = mTrace;
  renderer->casting = engine::ShadowCasting::Off;
  renderer->SetSharedMaterial(ResourceSubsystem::LoadResourceSync<engine::Material>("Vehicles/Common/VehicleTrail"));
  SetEnabled(false, true);
}

// Low quality keeps the trail off whatever the caller asks for. A reset is done even while it is
// off.
void VehicleTrail::SetEnabled(bool enabled, bool reset) {
  if (!mTrack) return;
  mEnabled = enabled && GameSetting::Quality() != EQuality_Low;
  mTrack->SetActive(mEnabled);
  if (reset) ResetTrail();
}

void VehicleTrail::DestoryTrail() {
  if (mTrack) engine::DestroyNow(mTrack);
  mTrack = {};
}

VehicleTrail::Element VehicleTrail::ElementHere(float alpha) const {
  Vec3 place = mWheel->Position();
  GameActor::SampleTerrainBunkerHeight(place, place.y, 0);
  const Vec3 side = mWheel->Right() * (mElementWidth / 2);
  return {place, place - side, place + side, alpha};
}

void VehicleTrail::ResetTrail() {
  if (!mWheel) return;
  // Both start at the wheel with alpha 0, so the strip begins invisible.
  mElementList.assign(2, ElementHere(0));
  UpdateMesh();
}

void VehicleTrail::UpdateTrail(float DeltaTime, bool onGround) {
  if (!mEnabled || !mWheel) return;
  for (Element& element : mElementList) element.alpha = engine::Clamp01(element.alpha - kFade * DeltaTime);
  if (TrackUpdated(onGround)) UpdateMesh();
}

// The newest element moves with the wheel until it is far enough from the previous one.
bool VehicleTrail::TrackUpdated(bool onGround) {
  const Element here = ElementHere(onGround ? 1 : 0);
  bool added = false;
  // A fast wheel can pass several lengths in one frame. At 2.5 m from the second element the loop
  // runs twice and leaves 0.5 m for later frames.
  for (Vec3 way = here.position - mElementList[1].position; Length(way) >= ElementLength;
       way = here.position - mElementList[1].position) {
    mElementList[0].position = mElementList[1].position + Normalize(way) * ElementLength;
    mElementList.push_front(here);
    if (mElementList.size() > MAX_ELEMENT_COUNT) mElementList.pop_back();
    added = true;
  }
  return added;
}

void VehicleTrail::UpdateMesh() {
  engine::Mesh& mesh = *mTrace;
  mesh.vertices.clear();
  mesh.indices.clear();
  mesh.parts.clear();
  const std::size_t count = std::min(mElementList.size(), MAX_ELEMENT_COUNT - 1);
  for (std::size_t i = 0; i < count; ++i) {
    const Element& element = mElementList[i];
    // The last drawn element is transparent, so the strip has no hard end.
    const std::uint32_t color = engine::PackColor({1, 1, 1, i + 1 == count ? 0 : element.alpha});
    for (const bool right : {false, true}) {
      engine::Vertex vertex;
      vertex.position = (right ? element.right : element.left) + engine::kUp * TraceHeightOffset;
      vertex.normal = engine::kUp;
      vertex.uv = {right ? 1.f : 0.f, float(i)};
      vertex.color = color;
      mesh.vertices.push_back(vertex);
    }
    if (i + 1 == count) break;
    const auto first = std::uint32_t(2 * i);
    // Vertices 2i and 2i + 1 are the left and right edge of element i. Two triangles join them to
    // 2i + 2 and 2i + 3, the edge of the next older element.
    for (const std::uint32_t corner : {0u, 1u, 3u, 3u, 2u, 0u}) mesh.indices.push_back(first + corner);
  }
  mesh.Finish();
  ++mesh.revision;
}
