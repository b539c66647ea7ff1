/*
 * Loads, shows, hides and restarts particle effects among widgets. UIParticleAnimator requests its
 * template asynchronously and keeps the latest parent, rotation and play state in fields, which
 * the load's callback reads on arrival; calls made in the meantime therefore still take effect.
 * UIParticleTween and PlayParticleFor show an effect for a limited time through PlayParitcle, and
 * both see to it that the end of an earlier play doesn't hide a later one.
 */
#include "ui/motion/Effects.h"

#include "core/event/TimerSubsystem.h"
#include "engine/particles/system.h"
#include "engine/ui/widget.h"
#include "resources/ResourceSubsystem.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

using engine::Include;
using engine::Node;
using engine::ParticleSystem;

// ---- UIParticleAnimator: an effect that is loaded by code

UIParticleAnimator::UIParticleAnimator(std::string path, Ref<Node> parent, engine::Vec3 degrees, bool play, float size)
    : particleName_(std::move(path)), root_(std::move(parent)), locRot_(degrees), size_(size), play_(play) {
  Load();
}
UIParticleAnimator::~UIParticleAnimator() { engine::Destroy(effect_); }

void UIParticleAnimator::Load() {
  // One request at a time; after a load that gave nothing, loading_ is false again and a later
  // Reset can retry.
  if (loading_ || particleName_.empty()) return;
  loading_ = true;
  ResourceSubsystem::LoadResourceInstanceAsyn(0, particleName_,
                                              {*this, [this](Ref<Node> effect) {
                                                 loading_ = false;
                                                 effect_ = std::move(effect);
                                                 if (!effect_) return;
                                                 // the parent was destroyed in the meantime
                                                 if (!root_) return engine::Destroy(effect_);
                                                 // Applied once, to the template's own scale; Reset
                                                 // keeps the product and doesn't multiply again.
                                                 effect_->SetLocalScale(effect_->LocalScale() * size_);
                                                 Reset(root_, locRot_);
                                                 PlayParticles(play_);
                                               }});
}

void UIParticleAnimator::Reset(const Ref<Node>& parent, engine::Vec3 degrees) {
  if (!parent) return;
  root_ = parent;
  locRot_ = degrees;
  // While a load is running this starts no second one: its callback calls Reset again with the
  // fields just stored.
  if (!effect_) return Load();
  const engine::Vec3 scale = effect_->LocalScale();
  effect_->SetParent(root_, engine::Keep::Local);
  effect_->SetLocalPose({}, engine::FromEuler(locRot_));
  effect_->SetLocalScale(scale);
}

void UIParticleAnimator::PlayParticles(bool play) {
  // Kept for the load's callback, as effect_ may still be null here.
  play_ = play;
  UIHelper::PlayParitcle(effect_, play);
}

// ---- UIParticleTween: an effect of a layout

void UIParticleTween::Play(bool play) {
  UIHelper::PlayParitcle(particle_, play);
  const auto tweens = TweensBelow(particle_, Include::All);
  // Counts stops too, so the end of tweens from an earlier call finds another number and leaves
  // the effect alone.
  const int number = ++plays_;
  // Without tweens nothing here ends the effect, and it stays visible until Play(false).
  if (!play || tweens.empty()) return;
  UICommonUtil::PlayTweener(tweens, {*this, [this, number] {
                                       if (number == plays_) UIHelper::PlayParitcle(particle_, false);
                                     }});
}

// ---- all effects

std::unique_ptr<UIParticleAnimator> UIHelper::PointAt(const Ref<Node>& target, std::string path, const Ref<Node>& at) {
  constexpr float kUsual = 140, kSmallest = 0.35f;  // height of what has a ring of full size; least part of that
  const auto widget = target->Get<engine::Widget>();
  // The shorter side decides: 70 x 200 gives 0.5, 28 x 28 gives 0.2 and is raised to 0.35, and 300
  // x 160 is cut to 1.
  const float size = widget ? std::min(widget->size.x, widget->size.y) / kUsual : 1;
  return std::make_unique<UIParticleAnimator>(std::move(path), at ? at : target, engine::Vec3{}, true,
                                              std::clamp(size, kSmallest, 1.0f));
}

void UIHelper::PlayParitcle(const Ref<Node>& obj, bool isPlay) {
  if (!obj) return;
  obj->SetActive(isPlay);
  if (!isPlay) return;
  engine::PlayParticles(*obj, true);
  std::vector<Ref<ParticleSystem>> systems;
  obj->Collect(systems);
  for (const Ref<ParticleSystem>& system : systems)
    if (!system->loop) system->playOnAwake = false;  // a burst doesn't come again whenever its page is opened
}

namespace {

// Sits on the effect's node, so that the next PlayParticleFor finds the same LifeSpan and can
// restart it.
struct PlayedEffect : engine::Component {
  static constexpr std::string_view kName = "PlayedEffect";
  LifeSpan run;
};

}  // namespace

// If it is played again meanwhile, the first end doesn't count.
void UIHelper::PlayParticleFor(const Ref<Node>& obj, double seconds) {
  if (!obj) return;
  PlayParitcle(obj, true);
  LifeSpan& run = obj->GetOrAdd<PlayedEffect>()->run;
  run.Restart();
  TimerSubsystem::After(seconds, {run, [obj] { PlayParitcle(obj, false); }});
}

void UIHelper::PlayParticles(const Ref<Node>& obj, bool isPlay) {
  if (!obj) return;
  obj->SetActive(isPlay);
  std::vector<Ref<ParticleSystem>> systems;
  obj->Collect(systems);
  for (const Ref<ParticleSystem>& system : systems) system->Play();
}

float UIHelper::GetMaxTimeParticle(const Ref<Node>& obj) {
  std::vector<Ref<ParticleSystem>> systems;
  if (obj) obj->Collect(systems, Include::All);
  // Systems of 0.5 and 2 s give 2; null or no system gives 0.
  float longest = 0;
  for (const Ref<ParticleSystem>& system : systems) longest = std::max(longest, system->duration);
  return longest;
}
