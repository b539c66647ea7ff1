/*
 * Plays an effect when a shown value has risen since the last call, by comparing it with a memory
 * kept on the effect's parent node.
 */
#include "widgets/growth/Risen.h"

#include "engine/ui/tween_kinds.h"
#include "ui/motion/Effects.h"

namespace {

// Beside the effect, which is inactive most of the time. Copies of a layout begin without a memory.
struct Risen : engine::Component {
  static constexpr std::string_view kName = "Risen";
  std::string what;
  std::vector<int> height;
  // Once hidden, the next value counts as a first sight and not as a rise.
  void OnDisable() override { what.clear(); }
};

}  // namespace

void ShowRisen(const Ref<engine::Node>& effect, const std::string& what, std::vector<int> height) {
  if (!effect || !effect->Parent()) return;
  Ref<Risen> before = effect->Parent()->Get<Risen>();
  if (!before) before = effect->Parent()->Add<Risen>();
  const bool same = !what.empty() && before->what == what;
  // Heights compare from the first number on: {2, 0} is above {1, 9}.
  if (!same || height > before->height) UIHelper::PlayParitcle(effect, same);
  before->what = what;
  before->height = std::move(height);
}

void ShowFinished(const Ref<engine::Node>& label, bool finished) {
  // A refresh without a change doesn't repeat the animation.
  if (!label || label->ActiveSelf() == finished) return;
  label->SetActive(finished);
  if (!finished) return;
  label->SetLocalScale(engine::kOne * 1.3f);
  engine::BeginTween<engine::TweenScale>(label, 0.2f, engine::kOne);
}
