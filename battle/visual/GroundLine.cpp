/*
 * Turns outlines such as ellipses, boxes and wedges into the points of one line renderer. The
 * outline methods get it from Line, which creates it when needed and makes it visible, so drawing
 * an outline also ends a Hide. Most closed or long outlines are laid on the terrain first and then
 * lifted by Float where water lies above it. Colour and width are kept in the object, as they may
 * be set before the renderer exists.
 */
#include "battle/visual/GroundLine.h"

#include "core/util/AssetLoads.h"
#include "core/util/Ground.h"
#include "engine/node.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <cmath>

using engine::Vec3;

namespace {

constexpr float kAboveGround = 0.12f;  // metres
// Indexed by `Style`, so the order must match that of the enumeration.
constexpr const char* kMaterials[] = {"Vehicles/Common/DotLineMat", "Vehicles/Common/PlainLine",
                                      "Vehicles/Common/LineOverAll", "Vehicles/Common/PlainLine"};
constexpr const char* kHidden = "Vehicles/Common/HiddenLine";  // what is in front of a warning lets it shine through

engine::Mat4 Frame(Vec3 at, Vec3 dir) {
  // A heading without a horizontal part, such as straight up, has no direction to look in; the
  // frame then stays unrotated.
  const Vec3 flat = GameUtil::Get2DDir(dir);
  return engine::Compose(at, flat == Vec3{} ? engine::Quat{} : engine::LookRotation(flat), engine::kOne);
}

}  // namespace

GroundLine::~GroundLine() {
  if (line_) engine::DestroyNow(&line_->Node());
}

// Outline methods must call this before they use `line_` directly, because it may be null until
// then.
engine::LineRenderer& GroundLine::Line() {
  if (!line_) {
    const Ref<engine::Node> node = engine::Node::New("_GroundLine_");
    node->SetEuler({90, 0, 0});  // horizontal
    line_ = node->Add<engine::LineRenderer>();
    line_->materials = {AssetLoads::Load<engine::Material>(kMaterials[style_])};
    if (style_ == Warning) line_->materials.push_back(AssetLoads::Load<engine::Material>(kHidden));
    line_->casting = engine::ShadowCasting::Off;
    line_->receivesShadow = false;
    line_->flat = true;
    line_->SetWidth(width_);
    line_->SetColor(color_);
  }
  line_->SetEnabled(true);
  return *line_;
}

void GroundLine::SetColor(engine::Color color) {
  color_ = color;
  if (line_) line_->SetColor(color);
}

void GroundLine::SetSide(bool isTeam) {
  constexpr engine::Color kFriend{205 / 255.f, 175 / 255.f, 40 / 255.f, 1},
      kEnemy{205 / 255.f, 50 / 255.f, 40 / 255.f, 1};
  SetColor(isTeam ? kFriend : kEnemy);
}

void GroundLine::Hide() {
  if (line_) line_->SetEnabled(false);
}

// Reads the points, so it has to follow the outline, and be repeated when the camera or the line
// moves.
void GroundLine::KeepThin(const engine::Camera& camera) {
  constexpr float kNearest = 6;  // metres; what is nearer isn't thinner
  if (!line_ || line_->points.empty()) return;
  line_->flat = false;  // a flat one would turn into wide bars where the ground drops
  const auto away = [eye = camera.Node().Position()](Vec3 point) { return Distance(eye, point); };
  const float nearest = std::max(kNearest, away(*std::ranges::min_element(line_->points, {}, away)));
  // Twice the tangent of half the view angle, times the distance, is the height of the picture
  // there. With `width_` 0.01, 60 degrees and 10 m that is 11.5 m, and the line becomes 0.115 m
  // wide.
  line_->SetWidth(width_ * nearest * 2 * trig::Tan(camera.fov / 2 / trig::kDegrees));
}

void GroundLine::Ellipse(Vec3 at, Vec3 dir, float along, float across) {
  // Four segments per metre of the longer radius, within limits: 8 m gets 64, 20 m gets 80, 40 m
  // gets 128.
  const int segments = std::clamp(int(std::max(along, across) * 4), 64, 128);
  GameUtil::EllipseRadius(Line(), {}, engine::kForward, across, along, segments, Frame(at, dir), kAboveGround);
  Float();
}

void GroundLine::Box(Vec3 at, Vec3 dir, float halfWidth, float halfLength) {
  GameUtil::BoxRadius(Line(), halfWidth, halfLength, Frame(at, dir), kAboveGround);
  // A copy is needed, since Follow clears the very vector that these corners are in.
  std::vector<Vec3> corners = line_->points;
  for (Vec3& corner : corners) corner.y = at.y;  // the ground between them may be a bridge
  Follow(corners);
}

void GroundLine::HalfRing(Vec3 at, Vec3 dir, float radius) {
  constexpr int kSegments = 50;
  const engine::Mat4 frame = Frame(at, dir);
  auto& points = Line().points;
  points.clear();
  for (int i = 0; i <= kSegments; ++i) {
    const float angle = 180.f * float(i) / kSegments;
    // At 0 degrees the point lies to the side of `dir`, at 90 straight along it, at 180 on the
    // other side.
    const Vec3 point = TransformPoint(frame, Vec3{trig::CosDegrees(angle), 0, trig::SinDegrees(angle)} * radius);
    points.push_back(GameUtil::GetTerrainPos(point, kAboveGround, false));
  }
  Float();
}

void GroundLine::Straight(Vec3 from, Vec3 to) { Follow(std::array{from, to}); }

void GroundLine::Wedge(Vec3 from, Vec3 to) {
  Line().points = {GameUtil::GetTerrainPos(from, kAboveGround, false),
                   GameUtil::GetTerrainPos(to, kAboveGround, false)};
  line_->startWidth = width_;
  line_->endWidth = 0;
}

void GroundLine::Arc(std::span<const Vec3> points) {
  Line().flat = false;
  line_->startWidth = width_ / 4;  // thinner at its start, where the player's vehicle is
  line_->endWidth = width_;
  line_->points.assign(points.begin(), points.end());
}

void GroundLine::Follow(std::span<const Vec3> corners) {
  constexpr float kStep = 3;  // metres
  auto& points = Line().points;
  points.clear();
  for (std::size_t i = 0; i + 1 < corners.size(); ++i) {
    // Corners 10 m apart get 4 steps of 2.5 m. At least one step keeps the division valid when two
    // corners coincide.
    const int steps =
        std::clamp(int(std::ceil(GameUtil::DistanceWithoutY(corners[i], corners[i + 1]) / kStep)), 1, 200);
    for (int k = 0; k < steps; ++k)
      points.push_back(corners[i] + (corners[i + 1] - corners[i]) * (float(k) / float(steps)));
  }
  // The steps leave out the end of each stretch, because the next one begins with it; only the
  // last corner has to be added.
  if (!corners.empty()) points.push_back(corners.back());
  for (Vec3& point : points) point = GameUtil::GetTerrainPos(point, kAboveGround, false);
  Float();
}

Vec3 GroundLine::OnWater(Vec3 ground) {
  constexpr float kDeepest = 50;  // metres
  engine::RayHit water;
  const auto layer = engine::Layers(GameActor::LAYER_WATER);
  // Looks down from 50 m above the place and stops at the ground, so water below the ground isn't
  // found.
  return engine::Linecast(ground + engine::kUp * kDeepest, ground, layer, &water) ? water.point : ground;
}

void GroundLine::Float() {
  // Without water OnWater returns the point itself, which isn't higher, so dry points keep their
  // height.
  for (Vec3& point : line_->points)
    if (const Vec3 surface = OnWater(point); surface.y > point.y) point.y = surface.y + kAboveGround;
}
