#include "battle/hud/combat/FireLightsUI.h"

#include "base/Clock.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"

#include <algorithm>

namespace {
float LifeTime(const VehicleBase& vehicle) {
  constexpr float kUsual = 2;  // s
  const float own = vehicle.Data()[ActPropDef::FireLightTime] / 1000;
  return own > 0 ? own : kUsual;
}
}  // namespace

void FireLightsUI::Bind() {
  for (int i = 1; const auto object = GetUIGameObject(mRoot, WidgetName::Optional("Light" + std::to_string(i))); ++i)
    mLights.push_back({.object = object, .follower = object->Add<ScreenFollower>()});
  BattleEvents::Ins().fired += {this, &FireLightsUI::OnFired};
}

// Their time also passes behind a screen that covers the battle, or they would show where the enemy has gone since.
void FireLightsUI::Update(float) {
  const double now = Clock::Now();
  for (Light& light : mLights) {
    if (light.ends <= 0) continue;
    if (light.vehicle && light.vehicle->Data().IsNeedSyncFireLightTime) {  // a skill changed the duration
      light.vehicle->Data().IsNeedSyncFireLightTime = false;
      light.ends = std::min(light.ends, now + LifeTime(*light.vehicle));
    }
    if (light.vehicle) light.follower->point = light.vehicle->GetPosition();
    if (light.vehicle && !light.vehicle->IsDie() && now < light.ends) continue;
    light.ends = 0;
    light.vehicle = {};
    UpdateActive(light.object, false);
  }
}

// Another shot doesn't extend the time of a light that is already shown. Shots while a screen covers the battle aren't
// marked after its end.
void FireLightsUI::OnFired(Ref<VehicleBase> vehicle) {
  constexpr float kAbove = 2;  // m above the roof
  if (!mRoot->Active()) return;
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const bool seen = vehicle->GetVehicleView() != View_OutView && !vehicle->VehicleScenery::HideInGrassViewFlag;
  if (!own || own->IsTeam(*vehicle) || seen || std::ranges::count(mLights, vehicle, &Light::vehicle)) return;
  const auto free = std::ranges::find_if(mLights, [](const Light& light) { return light.ends <= 0; });
  if (free == mLights.end()) return;
  free->vehicle = vehicle;
  free->ends = Clock::Now() + LifeTime(*vehicle);
  vehicle->Data().IsNeedSyncFireLightTime = false;
  free->follower->point = vehicle->GetPosition();
  free->follower->above = vehicle->GetBodySize().y + kAbove;
  UpdateActive(free->object, true);
}
