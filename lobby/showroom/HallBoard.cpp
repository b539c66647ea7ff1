/*
 * Hangs a layout of widgets on a board in the hall and finds out by rays whether its picture is
 * tapped or hidden from view. Hang must come first, since it finds the picture and gives it the
 * collider that the rays hit; without a picture or a camera the tests answer false. IsTapped
 * follows one finger from frame to frame and therefore has to be called in each of them, while the
 * other two tests keep no state.
 */
#include "lobby/showroom/HallBoard.h"

#include "engine/input.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "engine/ui/touch_router.h"
#include "scene/GameActor.h"
#include "ui/WidgetHelper.h"
#include "ui/binding.h"

#include <algorithm>

void HallBoard::Hang(std::string_view layout, std::string_view picture) {
  constexpr float kThick = 10;
  mBoard = engine::Module<engine::Layouts>().Make(layout, &Node());
  mPicture = UIBinding::GetUIComponet<engine::Picture>(mBoard, picture);
  // The box takes the picture's size at this moment and does not follow later changes.
  if (mPicture)
    mPicture->Node().Add<engine::BoxCollider>()->SetSize(
        {UIHelper::GetUIWidgetWidth(mPicture), UIHelper::GetUIWidgetHeight(mPicture), kThick});
}

bool HallBoard::IsTapped() {
  constexpr float kStill = 12, kFar = 1000;  // pixels, metres
  if (!mPicture) return false;
  for (const engine::Touch& touch : engine::Module<engine::Input>().Touches()) {
    if (touch.phase == engine::TouchPhase::Began) {
      engine::RayHit hit;
      const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
      const auto ray = camera ? camera->ScreenRay(touch.position) : engine::Ray{};
      const bool on = camera && !engine::Module<engine::TouchRouter>().IsOver(touch.finger) &&
                      engine::Raycast(ray.origin, ray.direction, kFar, ~0u, &hit) &&
                      &hit.collider->Node() == &mPicture->Node();
      // Each finger that comes down decides anew, so a second one beside the picture cancels the
      // tap of the first.
      mFinger = on ? touch.finger : -1;
      mFrom = touch.position;
    } else if (touch.finger == mFinger && touch.phase >= engine::TouchPhase::Ended) {
      mFinger = -1;
      // Only the distance between start and end counts: 5 pixels across and 8 down make about 9.4,
      // a tap, while 9 and 9 make about 12.7, which is none.
      return touch.phase == engine::TouchPhase::Ended && engine::Length(touch.position - mFrom) < kStill;
    }
  }
  return false;
}

namespace {
// The points to test: the centre and near the corners, as offsets from the centre in shares of the size.
constexpr float kEdge = 0.45f;
// On a picture of 200 by 100 the outer points lie 90 to the side and 45 up or down, just inside
// its corners.
constexpr engine::Vec2 kPlaces[] = {{0, 0}, {-kEdge, -kEdge}, {kEdge, -kEdge}, {-kEdge, kEdge}, {kEdge, kEdge}};
}  // namespace

bool HallBoard::IsBehindButtons() const {
  const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
  return camera && mPicture && std::ranges::any_of(kPlaces, [&](engine::Vec2 part) {
           const engine::Vec2 size = mPicture->size;
           const engine::Vec3 seen =
               camera->WorldToScreen(mPicture->Node().PointToWorld({part.x * size.x, part.y * size.y, 0}));
           // The button must be on the very node that would take the touch; one on a parent does
           // not count.
           const Ref<engine::TouchArea> above = engine::TouchAt({seen.x, seen.y});
           return above && above->Node().Get<engine::Button>();
         });
}

bool HallBoard::IsCovered() const {
  constexpr float kBoard = 0.3f;  // metres in front of the board, where hits are ignored
  const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
  if (!camera || !mPicture) return false;
  const engine::Node& board = mPicture->Node();
  const engine::Vec3 eye = camera->Node().Position();
  for (const engine::Vec2 part : kPlaces) {
    const engine::Vec2 size = mPicture->size;
    const engine::Vec3 way = board.PointToWorld({part.x * size.x, part.y * size.y, 0}) - eye;
    const float far = engine::Length(way);
    engine::RayHit hit;
    // The ray stops 0.3 m short: for a point 5 m away it is 4.7 m long. The first test also keeps
    // the division from a length of zero.
    if (far > kBoard && engine::Raycast(eye, way / far, far - kBoard, ~0u, &hit) && &hit.collider->Node() != &board)
      return true;
  }
  return false;
}
