/*
 * Hangs a flag and a mascot on named nodes of a vehicle's model, puts a picture on its decal
 * places, and keeps them in step with the vehicle's damage, death and revival. Attach gives a hung
 * object the vehicle's layer, its present visibility and materials of its own, which the damage
 * and death calls then reach. The flag is loaded on demand, so its picture is stored first and
 * painted on once the node arrives; the mascot is handed over ready made.
 */
#include "battle/visual/Decorations.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/Rotors.h"
#include "core/util/SceneUtil.h"
#include "engine/math/trig.h"
#include "resources/ResourceSubsystem.h"

#include <cmath>

using engine::Node;

// Gives back an empty Thing when there is no node or the model has no such place; callers test its
// `node` for that.
Decorations::Thing Decorations::Attach(const Ref<Node>& node, const char* place) const {
  const Ref<Node> slot = visual_.GetChildTranform(place);
  if (!node || !slot) return {};
  GameUtil::AttachGameObject(slot, node);
  GameUtil::SetLayer(node, visual_.GetGameObject()->Layer());
  std::vector<Ref<engine::Renderer>> renderers;
  node->Collect(renderers, engine::Include::All);
  for (const auto& renderer : renderers) {
    // The object may arrive while the vehicle is hidden, so it takes over the state that Show
    // stored last.
    renderer->SetEnabled(shown_);
    // In battles most vehicles have no other shadow than a sheet on the ground.
    if (visual_.Vehicle().ArenaVehicle()) renderer->casting = engine::ShadowCasting::Off;
  }
  return {node, VehicleMaterials(std::array{node}, visual_.Vehicle())};
}

void Decorations::Clear(Thing& thing) {
  if (thing.node) engine::DestroyNow(thing.node);
  thing = {};
}

void Decorations::AppliqueVehicle(const Texture& picture) {
  for (const Ref<Node>& place : visual_.Parts().decals) {
    place->SetActive(bool(picture));
    const auto renderer = place->Get<engine::Renderer>();
    if (picture && renderer) renderer->SetProperty("_MainTex", picture);
  }
  // A picture that is set on a wreck has to be darkened too.
  ShadeApplique(visual_.Vehicle().IsDie());
}

void Decorations::ShadeApplique(bool wreck) {
  const float bright = wreck ? 0.3f : 1;
  for (const Ref<Node>& place : visual_.Parts().decals)
    if (const auto renderer = place->Get<engine::Renderer>())
      renderer->SetProperty("_Color", engine::Vec4{bright, bright, bright, 1});
}

// ---- flag

void Decorations::FlagVehicle(const Texture& picture) {
  flagPicture_ = picture;
  if (flag_.node) return PaintFlag();
  // The exchange stands last on purpose: it marks the load as running only if there is a picture
  // and a place for it. While it runs, further calls just replace `flagPicture_`.
  if (!picture || !visual_.GetChildTranform("flag_p") || std::exchange(flagLoads_, true)) return;
  const auto loaded = [this](Ref<Node> flag) {
    flagLoads_ = false;
    flag_ = Attach(flag, "flag_p");
    if (!flag_.node) return;
    cloth_ = engine::FindInTree(*flag_.node, "cloth");
    PaintFlag();
  };
  ResourceSubsystem::LoadResourceInstanceAsyn(0, "Vehicles/Common/VehicleFlag", {*this, loaded});
}

// Uses the latest picture, which may have changed while the flag was loading.
void Decorations::PaintFlag() {
  // Without a picture the flag is switched off but kept, so that a later picture needs no second
  // load.
  flag_.node->SetActive(bool(flagPicture_));
  std::vector<Ref<engine::Renderer>> sides;
  if (cloth_) cloth_->Collect(sides, engine::Include::All);
  for (const auto& side : sides) {
    side->SetProperty("_MainTex", flagPicture_);
    side->SetProperty("_Color", engine::Vec4{1, 1, 1, 1});
  }
}

// ---- mascot

void Decorations::MascotVehicle(const Ref<Node>& mascot) {
  Clear(mascot_);
  mascot_ = Attach(mascot, "lucky");
  // The old mascot's rotors must go with it, as Update would go on turning them.
  rotors_ = mascot_.node ? FindRotors(*mascot_.node) : Rotors();
}

// ---- visibility, movement and damage

void Decorations::Show(bool shown) {
  shown_ = shown;
  for (const Thing& thing : {flag_, mascot_}) {
    std::vector<Ref<engine::Renderer>> renderers;
    if (thing.node) thing.node->Collect(renderers, engine::Include::All);
    for (const auto& renderer : renderers) renderer->SetEnabled(shown);
  }
}

void Decorations::Update(float DeltaTime) {
  constexpr float kWaves = 5, kFar = 14, kSpeed = 750;  // per second; degrees; degrees per second
  if (!shown_ || (!cloth_ && rotors_.empty()) || visual_.Vehicle().IsDie()) return;
  // The flag's clock runs faster with the vehicle's speed: at speed 0 it keeps real time, at 10 it
  // runs twice as fast.
  waved_ += DeltaTime * (1 + std::abs(visual_.Vehicle().GetCurSpeed()) / 10);
  // Two waves of different pace keep the swing from looking like a plain pendulum; together they
  // stay within 14 + 7 = 21 degrees to either side.
  if (cloth_)
    cloth_->SetLocalEuler({0, kFar * trig::Sin(kWaves * waved_) + kFar / 2 * trig::Sin(1.7f * kWaves * waved_), 0});
  TurnRotors(rotors_, kSpeed * DeltaTime);
}

void Decorations::UpdateDamageTexture(float share) {
  for (Thing* thing : {&flag_, &mascot_}) thing->materials.UpdateDamageTexture(share);
}
void Decorations::ShowDeath() {
  ShadeApplique(true);
  for (Thing* thing : {&flag_, &mascot_}) thing->materials.ShowDeath();
}
void Decorations::ShowRelive() {
  ShadeApplique(false);
  for (Thing* thing : {&flag_, &mascot_}) thing->materials.ShowRelive();
}
