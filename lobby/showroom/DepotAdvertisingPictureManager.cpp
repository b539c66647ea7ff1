#include "lobby/showroom/DepotAdvertisingPictureManager.h"

#include "economy/ChargeDatas.h"
#include "economy/FirstRechargeDataManager.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch_router.h"
#include "lobby/CustomParams.h"
#include "lobby/notice/NoticePicture.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "resources/GamePathHelper.h"
#include "scene/GameActor.h"
#include "tables/enums.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/jumps/UICommon.h"

#include <algorithm>

class DepotMainUILogic;

namespace {

// What the player can buy; the first that is due counts. Nothing is advertised that he can't open yet.
struct Advert {
  std::string_view picture;
  FunctionType leads;  // as a jump
  bool (*due)();
};

template <FunctionType card> bool IsNew() { return ChargeDatas::Ins().IsNewCard(card); }
bool FirstPresentWaits() { return !FirstRechargeDataManager::Ins().IsReceived(FirstRechargeType::E_FirstRecharge); }

using enum FunctionType;
constexpr Advert kAdverts[] = {{"graphic1", FirstRecharge, FirstPresentWaits},
                               {"graphic2", MonthCard, IsNew<MonthCard>},
                               {"graphic3", LifeLongCard68, IsNew<LifeLongCard68>},
                               {"graphic4", LifeLongCard98, IsNew<LifeLongCard98>},
                               {"graphic5", Fund, [] { return true; }}};
constexpr std::string_view kNothingToSell = "graphic6";

bool CanOpen(const Advert& advert) {
  const StdQuickJump* jump = GetMetaData<StdQuickJump>(int(advert.leads));
  return jump && ScreenTable::Ins().FindByName(jump->script_name) &&
         FunctionUnlockManager::QueryFunctionUnlockState(int(advert.leads));
}

// The server's own picture, if it wants one there.
std::string Address() {
  constexpr std::uint32_t kPoster = 1;  // of its parameters: address, whether it counts
  const auto* words = CustomParams::Ins().Find(kPoster);
  return words && words->size() > 1 && (*words)[1] == "1" ? (*words)[0] : "";
}

}  // namespace

void DepotAdvertisingPictureManager::OnStart() {
  const Ref<engine::Node> board = engine::Module<engine::Layouts>().Make("SceneAdvert", &Node());
  mDropShadowGraphic = UIBinding::GetUIComponet<engine::Picture>(board, "DropShadowGraphic");
  if (!mDropShadowGraphic) return;
  constexpr float kThick = 10;
  mDropShadowGraphic->Node().Add<engine::BoxCollider>()->SetSize(
      {UIHelper::GetUIWidgetWidth(mDropShadowGraphic), UIHelper::GetUIWidgetHeight(mDropShadowGraphic), kThick});
}

void DepotAdvertisingPictureManager::ReloadChargeData() {
  const auto advert = std::ranges::find_if(kAdverts, [](const Advert& one) { return CanOpen(one) && one.due(); });
  const std::string_view name = advert == std::end(kAdverts) ? kNothingToSell : advert->picture;
  const std::string address = Address();
  if (name == mAdvertisingName && address == mAddress) return;
  mAdvertisingName = name;
  mAddress = address;
  if (address.empty())
    UIHelper::UpdateTexture(mDropShadowGraphic, GamePathHelper::GetIconPath(name));
  else
    ShowNoticePicture(mDropShadowGraphic, address);
}

// Not by a finger that turns the camera, nor through a screen or the vehicle.
bool DepotAdvertisingPictureManager::IsTapped() {
  constexpr float kStill = 12, kFar = 1000;  // pixels, metres
  for (const engine::Touch& touch : engine::Module<engine::Input>().Touches()) {
    if (touch.phase == engine::TouchPhase::Began) {
      engine::RayHit hit;
      const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
      const auto ray = camera ? camera->ScreenRay(touch.position) : engine::Ray{};
      const bool on = camera && !engine::Module<engine::TouchRouter>().IsOver(touch.finger) &&
                      engine::Raycast(ray.origin, ray.direction, kFar, ~0u, &hit) &&
                      &hit.collider->Node() == &mDropShadowGraphic->Node();
      mFinger = on ? touch.finger : -1;
      mFrom = touch.position;
    } else if (touch.finger == mFinger && touch.phase >= engine::TouchPhase::Ended) {
      mFinger = -1;
      return touch.phase == engine::TouchPhase::Ended && engine::Length(touch.position - mFrom) < kStill;
    }
  }
  return false;
}

// Widgets are drawn over all else in the hall. So the poster isn't there while something stands before it, such as a vehicle that
// the camera looks at from near.
bool DepotAdvertisingPictureManager::IsCovered() const {
  constexpr float kEdge = 0.45f, kBoard = 0.3f;  // of its size, from its middle; metres
  const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
  if (!camera) return false;
  const engine::Node& board = mDropShadowGraphic->Node();
  const engine::Vec3 eye = camera->Node().Position();
  for (const engine::Vec2 part : {engine::Vec2{0, 0}, {-kEdge, -kEdge}, {kEdge, -kEdge}, {-kEdge, kEdge}, {kEdge, kEdge}}) {
    const engine::Vec2 size = mDropShadowGraphic->size;
    const engine::Vec3 way = board.PointToWorld({part.x * size.x, part.y * size.y, 0}) - eye;
    const float far = engine::Length(way);
    engine::RayHit hit;
    if (far > kBoard && engine::Raycast(eye, way / far, far - kBoard, ~0u, &hit) && &hit.collider->Node() != &board) return true;
  }
  return false;
}

void DepotAdvertisingPictureManager::OnUpdate() {
  constexpr float kLooksEvery = 1;  // seconds
  if (mDropShadowGraphic) mDropShadowGraphic->SetEnabled(!IsCovered());
  if (!mDropShadowGraphic || !UISubsystem::IsTop<DepotMainUILogic>()) return;
  if ((mLooksAgain -= engine::Time().delta) <= 0) {
    mLooksAgain = kLooksEvery;
    ReloadChargeData();
  }
  if (!IsTapped()) return;
  const auto advert = std::ranges::find(kAdverts, mAdvertisingName, &Advert::picture);
  if (advert != std::end(kAdverts)) UICommon::ShowQuickUI({int(advert->leads)});
}
