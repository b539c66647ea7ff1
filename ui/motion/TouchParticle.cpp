/*
 * Keeps one particle object on the UI canvas and replays it where a touch begins. The component
 * sits on the scene's camera and counts down in OnUpdate, then has the effect loaded; touches
 * before it arrives draw nothing. Because there is a single object, a new touch moves it and
 * starts it again.
 */
#include "ui/motion/TouchParticle.h"

#include "engine/engine.h"
#include "engine/input.h"
#include "engine/particles/system.h"
#include "engine/render/camera.h"
#include "engine/ui/touch.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <vector>

// A second call finds the existing component, so the camera doesn't get two.
void TouchParticle::CreateTouchParticle() { GameActor::GetCachedCamera()->Node().GetOrAdd<TouchParticle>(); }

void TouchParticle::Clear() {
  const Ref<TouchParticle> touches = GameActor::GetCachedCamera()->Node().Get<TouchParticle>();
  if (!touches || !touches->mTouchParticleObj) return;
  std::vector<Ref<engine::ParticleSystem>> systems;
  touches->mTouchParticleObj->Collect(systems);
  for (const Ref<engine::ParticleSystem>& system : systems) {
    system->Stop();
    system->Clear();
  }
}

void TouchParticle::OnUpdate() {
  const Ref<engine::Canvas> canvas = GameActor::GetCachedUICamera();
  if (!canvas) return;
  // Loads once: the step below 0 starts it, and from then on the first test fails. Without a
  // canvas the countdown stands still.
  if (mParticleDelay >= 0 && (mParticleDelay -= engine::Time().delta) < 0)
    ResourceSubsystem::LoadResourceInstanceAsyn(0, GamePathHelper::GetUIParticlesPath("razi_ui_razi_dianjikuosan"),
                                                {*this, [this, canvas](Ref<engine::Node> made) {
                                                   if (!made || !canvas) return engine::Destroy(made);
                                                   mTouchParticleObj = made;
                                                   // Above all screens.
                                                   made->GetOrAdd<engine::Panel>()->band = engine::Band::LoadingDialog;
                                                   made->SetParent(&canvas->Node(), engine::Keep::Local);
                                                 }});
  const auto touches = engine::Module<engine::Input>().Touches();
  // If several touches begin in one frame, the first in the list gets the ripple.
  const auto began = std::ranges::find(touches, engine::TouchPhase::Began, &engine::Touch::phase);
  if (!mTouchParticleObj || began == touches.end()) return;
  const engine::Vec2 at = engine::FromScreen(canvas->Node(), began->position);
  mTouchParticleObj->SetLocalPosition({at.x, at.y, 0});
  engine::PlayParticles(*mTouchParticleObj, true);
}

// It hangs below the canvas, not the camera, so it has to be destroyed separately.
void TouchParticle::OnDestroy() { engine::Destroy(mTouchParticleObj); }
