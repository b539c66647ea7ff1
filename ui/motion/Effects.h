#pragma once

#include "engine/math/types.h"
#include "engine/node.h"
#include "engine/ui/tween.h"

#include <memory>
#include <string>
#include <vector>

// Effects among the widgets of a screen. Each is drawn at its place in the tree (engine/ui/fx.h); these functions load,
// show and start them.

// An effect that is loaded when it is first needed, and destroyed with this object.
class UIParticleAnimator : public Tracked {
public:
  // `path` is that of its template, such as GamePathHelper::GetUIParticlesPath("razi_ui_mubiao").
  UIParticleAnimator(std::string path, Ref<engine::Node> parent, engine::Vec3 degrees = {}, bool play = true,
                     float size = 1);
  ~UIParticleAnimator() override;

  void Reset(const Ref<engine::Node>& parent, engine::Vec3 degrees = {});  // moves it there
  void PlayParticles(bool play);                                           // shows it from its start, or hides it

private:
  void Load();

  std::string particleName_;
  Ref<engine::Node> root_, effect_;
  engine::Vec3 locRot_;
  float size_;
  bool play_, loading_ = false;
};

// One that is part of a layout, with tweens that move it: it is visible while they play.
class UIParticleTween : public Tracked {
public:
  explicit UIParticleTween(Ref<engine::Node> effect) : particle_(std::move(effect)) {}
  void Play(bool play);

private:
  Ref<engine::Node> particle_;
  int plays_ = 0;
};

namespace UIHelper {

// A ring around what the player should click, smaller for small buttons. `at` is where it is drawn: there, if null.
std::unique_ptr<UIParticleAnimator> PointAt(const Ref<engine::Node>& target, std::string path,
                                            const Ref<engine::Node>& at = {});

void PlayParitcle(const Ref<engine::Node>& obj, bool isPlay);  // from its start, or hides it
void PlayParticleFor(const Ref<engine::Node>& obj, double seconds);
void PlayParticles(const Ref<engine::Node>& obj, bool isPlay);  // the same, but running effects continue

// ---- Nothing in the game calls what follows.
float GetMaxTimeParticle(const Ref<engine::Node>& obj);  // seconds that its longest round takes

}  // namespace UIHelper
