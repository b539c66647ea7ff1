/*
 * Draws a curved row of five wedges on the ground ahead of the local player's vehicle, or behind
 * it when the stick is pulled back. Update first checks that the vehicle is driven in an arena by
 * a new player, then eases the bend towards the stick and places the wedges along a curve. Where
 * the arrows don't apply or the ground is too steep, they are hidden and the bend starts again
 * from 0.
 */
#include "battle/visual/ForwardArrows.h"

#include "base/Number.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "io/input/Joystick.h"
#include "scene/camera/CameraView.h"
#include "state/lobby/CustomParams.h"
#include "state/social/people/OtherRoles.h"

#include <algorithm>
#include <cmath>

using engine::Vec3;

namespace {

// Whether the player has a low rank, or fewer battles than the server's limit for new players.
bool IsNew() {
  constexpr std::uint32_t kBattlesParam = 7, kRank = 16;
  const GlobalDatas& player = GlobalDatas::Datas();
  // A low rank decides at once. Otherwise a missing or unreadable limit, or a role whose data
  // hasn't come yet, counts as not new.
  if (player.Militaryrank() < kRank) return true;
  const auto* texts = CustomParams::Ins().Find(kBattlesParam);
  const auto most = texts && !texts->empty() ? ReadNumber<std::uint32_t>(texts->front()) : std::nullopt;
  const auto own = most ? OtherRoles::Ins().GetOtherRoleInfo(player.Uid) : nullptr;
  return own && own->IsGetRoleInfo && own->about.battle_count < *most;
}

// They lie flat, and would disappear in it.
bool Steep(Vec3 at) {
  constexpr float kSide = 3, kMost = 0.47f;  // metres; 25 degrees
  const auto height = [at](float x, float z) { return GameUtil::GetTerrainPos(at + Vec3{x, 0, z}, 0, false).y; };
  // Height differences over 6 m in two directions, taken together: 2 m in both gives 2.83 m, just
  // above the limit of 0.47 * 6 = 2.82 m.
  const engine::Vec2 rise{height(kSide, 0) - height(-kSide, 0), height(0, kSide) - height(0, -kSide)};
  return Length(rise) > kMost * 2 * kSide;
}

Vec3 Turned(Vec3 direction, float degrees) { return engine::AngleAxis(degrees, engine::kUp) * direction; }

}  // namespace

ForwardArrows::Arrow::Arrow() : GroundLine(Plain, 1.3f) { SetColor({1, 0.86f, 0.45f, 0.55f}); }

void ForwardArrows::Hide() {
  for (Arrow& arrow : mArrows) arrow.Hide();
  mBend = 0;
}

void ForwardArrows::Update(const VehicleBase& vehicle, float seconds) {
  constexpr float kBend = 60, kAhead = 7, kBehind = 5, kGap = 2;  // degrees; metres
  const bool raced = vehicle.RaceCompleted || vehicle.RaceOver;
  const bool drives =
      vehicle.IsLocalVehicle() && vehicle.IsCameraFocused() && !vehicle.IsDie() && !vehicle.IsHelicopter() && !raced;
  if (!drives || StageSubsystem::CurStateType() != StageType_Arena || CameraView::Ins().bKickoffCamera || !IsNew())
    return Hide();

  const engine::Vec2 stick = Joystick::GetPosition();
  const bool back = stick.y < 0;
  const Vec3 forward = GameUtil::Get2DDir(vehicle.GetForward()) * (back ? -1.f : 1.f);
  // Backwards the direction is turned round, so the bend changes its sign too; the arrows then
  // still lead to the side that the stick points to.
  const float most = back ? -kBend : kBend, length = back ? kBehind : kAhead;
  const float quick = stick.x == 0 ? 3 : 1.5f;
  // Straightens twice as fast as it bends. The share is clamped, so a long frame reaches the
  // target but doesn't overshoot it.
  mBend += (most * stick.x - mBend) * std::clamp(seconds * quick, 0.f, 1.f);
  const Vec3 start = vehicle.GetPosition() + forward * (vehicle.GetBodySize().z / 2 + (back ? 0 : kGap));
  const Vec3 middle = start + Turned(forward, mBend / 5) * std::floor(length / 2),
             end = start + Turned(forward, mBend) * length;
  if (Steep(middle)) return Hide();
  const auto point = [&](std::size_t i) {
    // Five wedges need six points, so the last `t` exceeds 1 and the row runs a little past `end`:
    // to 1.25 when straight, to 1.0625 at full bend.
    const float t = 0.25f * float(i) * (1 - 0.15f * std::abs(mBend / most));
    return start * ((1 - t) * (1 - t)) + middle * (2 * (1 - t) * t) + end * (t * t);
  };
  for (std::size_t i = 0; i < mArrows.size(); ++i) {
    const Vec3 from = point(i);
    // A wedge covers 70 percent of the way to the next point, which leaves a gap between them.
    mArrows[i].Wedge(from, from + (point(i + 1) - from) * 0.7f);
  }
}
