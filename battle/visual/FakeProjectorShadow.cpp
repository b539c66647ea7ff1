/*
 * Builds a grid of 4 by 4 points under a vehicle and bends it to the ground as the vehicle moves.
 * Update fades the sheet in, then decides whether it has moved enough to be laid again, and leaves
 * the laying itself to the frame builder. Quality, view and distance each have a flag, and Switch
 * shows the sheet only while all three are set.
 */
#include "battle/visual/FakeProjectorShadow.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/Ground.h"
#include "engine/render/build_list.h"
#include "resources/ResourceSubsystem.h"

using engine::Vec3;

FakeProjectorShadow::FakeProjectorShadow(const VehicleBase& vehicle, const Ref<engine::Node>& body, Vec3 center,
                                         Vec3 size)
    : vehicle_(&vehicle) {
  shadowObj_ = engine::Node::New("_FakePShaow_", body);
  shadowMesh_ = std::make_shared<engine::Mesh>();
  size *= 1.5f;  // the shadow fades out at its edge, and is half as dark below the edge of the hull
  // One corner stands for the whole sheet in the test for movement: unlike the centre, it also
  // moves when the vehicle turns on the spot.
  corner_ = center + Vec3{size.x, 0, size.z} * 0.5f;
  for (int row = 0; row < kSide; ++row)
    for (int column = 0; column < kSide; ++column) {
      const engine::Vec2 at{float(column) / (kSide - 1), float(row) / (kSide - 1)};
      engine::Vertex vertex;
      vertex.position = center + Vec3{(at.x - 0.5f) * size.x, 0, (0.5f - at.y) * size.z};
      vertex.normal = engine::kUp;
      vertex.uv = at;
      shadowMesh_->vertices.push_back(vertex);
    }
  // Two triangles for each of the 9 cells. The offsets 4 and 5 reach into the next row and hold
  // only for `kSide` 4: row 1, column 2 starts at point 6 and gives 6, 11, 10 and 6, 7, 11.
  for (std::uint32_t row = 0; row + 1 < kSide; ++row)
    for (std::uint32_t column = 0; column + 1 < kSide; ++column)
      for (const std::uint32_t corner : {0u, 5u, 4u, 0u, 1u, 5u})
        shadowMesh_->indices.push_back(row * kSide + column + corner);
  render_ = shadowObj_->Add<engine::MeshRenderer>();
  render_->mesh = shadowMesh_;
  render_->casting = engine::ShadowCasting::Off;
  render_->receivesShadow = false;
  render_->sortingOrder = 1003;
  render_->SetSharedMaterial(ResourceSubsystem::LoadResourceSync<engine::Material>("Vehicles/Common/ArenaFakeShadow"));
  UpdateFakeShaow(0, true);
}

void FakeProjectorShadow::UpdateFakeShaow(float DeltaTime, bool ForceUpdate) {
  if (!shadowObj_) return;
  if (!ForceUpdate && (!enabled_ || !shadowInView_ || !vehicle_->IsRenderable(true))) return;
  const float before = shadowAlpha_;
  shadowAlpha_ = ForceUpdate ? 0 : engine::Lerp(shadowAlpha_, 0, 3 * DeltaTime);
  // Tests the value from before the step, so the property is no longer written once the fade has
  // practically ended.
  if (ForceUpdate || before > 0.01f) render_->SetProperty("_Alpha", shadowAlpha_);
  constexpr float kStands = 0.01f;  // metres; wrecks and waiting vehicles keep the sheet as it lies
  const Vec3 corner = shadowObj_->PointToWorld(corner_);
  // Every second frame is enough, unless frames are drawn only on request: then any frame may be needed.
  auto& pictures = engine::Module<engine::FrameBuilder>();
  const bool always = ForceUpdate || pictures.waits;
  if (!shadowVisible_ || (!always && Distance(corner, laidAt_) < kStands)) return;
  // The flag flips at each call that gets this far, and every second one lays the sheet. A forced
  // call flips it too, but goes on regardless.
  if (!(lies_ = !lies_) && !always) return;
  laidAt_ = corner;
  pictures.Make({*shadowObj_, [sheet = shadowObj_.get(), mesh = shadowMesh_, onBunkers = vehicle_->IsStaticVehicle()] {
                   Lay(*sheet, *mesh, onBunkers);
                 }});
}

void FakeProjectorShadow::Lay(const engine::Node& sheet, engine::Mesh& mesh, bool onBunkers) {
  // Only the height changes. It is found in world space, 0.08 m above the ground, and taken back
  // into the sheet's space, since the sheet hangs on the body.
  for (engine::Vertex& vertex : mesh.vertices) {
    const Vec3 world = sheet.PointToWorld(vertex.position);
    vertex.position.y = sheet.PointToLocal(GameUtil::GetTerrainPos(world, 0.08f, onBunkers)).y;
  }
  mesh.Finish();
  ++mesh.revision;
}

void FakeProjectorShadow::Switch() {
  if (shadowObj_) shadowObj_->SetActive(enabled_ && shadowInView_ && shadowVisible_);
}

void FakeProjectorShadow::EnableFakeShadow(bool enable) {
  enabled_ = enable;
  Switch();
  if (enable) UpdateFakeShaow(0, true);
}

void FakeProjectorShadow::VehicleViewChanged(EVehicleView NewView) {
  shadowInView_ = NewView == View_InView;
  Switch();
}

void FakeProjectorShadow::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  // A wreck keeps its shadow at each level of detail, a living vehicle loses it at `ViewLOD_2`.
  const bool visible = vehicle_ && (vehicle_->IsDie() || NewLOD != ViewLOD_2);
  // Starts the fade anew when the visibility changes, so the shadow doesn't pop up at full
  // strength.
  if (std::exchange(shadowVisible_, visible) != visible) shadowAlpha_ = 1;
  Switch();
}
