#include "lobby/showroom/ShowVehicleController.h"

#include "core/util/SceneUtil.h"
#include "engine/input.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "widgets/obtain/GetVehicleUILogic.h"

#include <algorithm>

namespace {

constexpr float kTime = 3.5f;                   // s
constexpr float kFastest = 40, kQuickens = 30;  // degrees per second, and its increase per second
constexpr float kSide = 45;                     // degrees by which the vehicle is turned on the pedestal
constexpr float kLobbyDistance = 4;             // m: pedestals fit vehicles that the lobby shows from this distance
constexpr float kUnseen = -100;                 // m: hidden below the pedestal while it loads

bool Tapped() {
  return std::ranges::any_of(engine::Module<engine::Input>().Touches(),
                             [](const engine::Touch& touch) { return touch.phase == engine::TouchPhase::Began; });
}

}  // namespace

ShowVehicleController::ShowVehicleController() = default;
ShowVehicleController::~ShowVehicleController() = default;

void ShowVehicleController::CreateVehiclePreview(Show show) {
  if (!show.vehicle || !show.vehicle->VehicleData()) return;
  ShowFinished();
  mShow = std::move(show);
  mRuns = true;
  mTimer = kTime;
  mSpeed = 0;
  mOriginal = Node().LocalRotation();
  SoundReplace::PlayUISound("获得载具动画");
  if (mShow.title) {
    mTitle = std::make_unique<GetVehicleUILogic>(mShow.title);
    mTitle->ShowUI(mShow.vehicle->Id());
  }
  mPlace = engine::Node::New("Vehicle", &Node());
  // hidden, since weapons are mounted at full size before the model is scaled down
  mPlace->SetLocalPosition({0, kUnseen, 0});
  DepotVehicle::Plan plan{
      .Vehicle = mShow.vehicle, .Root = mPlace, .OnVehicleLoadedCallback = {this, &ShowVehicleController::OnLoaded}};
  if (!mShow.paints.empty()) plan.Paints = mShow.paints;
  mVehicle = std::make_unique<DepotVehicle>(plan);
  mVehicle->BodyAngle = mVehicle->TurretAngle = kSide;
  mVehicle->Place = mShow.place;
  mVehicle->VehicleZOffset = 0;  // that is for the hall's stand
}

void ShowVehicleController::OnLoaded(Ref<DepotVehicle> vehicle) {
  mIsStart = true;
  vehicle->GetVehicleVisual()->SetModelScale(kLobbyDistance / vehicle->GetCameraData().DepotCameraDistance);
  mPlace->SetLocalPosition({});
  if (const auto& model = vehicle->GetVehicleVisual()->GetGameObject()) GameUtil::SetLayer(model, GameActor::LAYER_BOX);
}

void ShowVehicleController::OnUpdate() {
  if (!mIsStart) return;
  const float delta = engine::Time().delta;
  mSpeed = std::min(mSpeed + kQuickens * delta, kFastest);
  Node().SetLocalRotation(Node().LocalRotation() * engine::AngleAxis(mSpeed * delta, engine::kUp));
  if (!mShow.stays && (Tapped() || (mTimer -= delta) <= 0)) ShowFinished();
}

void ShowVehicleController::ShowFinished() {
  if (!std::exchange(mRuns, false)) return;
  mIsStart = false;
  if (mTitle) mTitle->HideUI();
  mTitle.reset();
  mVehicle.reset();
  engine::Destroy(mPlace);
  Node().SetLocalRotation(mOriginal);
  std::exchange(mShow, {}).finished();
}
