/*
 * Rolls a digit with two child labels that slide up together, clipped by a panel on the digit
 * itself. PlayNumberElapseAni makes one roll; PlayNumberEnterAni stores an Entry, which OnUpdate
 * drives through GoOn as a chain of random rolls and then one to the goal. mCurrentValue is the
 * value last rolled to. While mEnter is set the digit still spins, so a new value merely replaces
 * its goal.
 */
#include "ui/motion/NumberElapseAni.h"

#include "engine/engine.h"

using engine::Label;
using engine::Node;
using engine::TweenPosition;

namespace {

constexpr int kTweenGroup = 15;
constexpr float kRim = 8;  // units at the edges in which the digits fade
constexpr const char *kOld = "label1", *kNew = "label2";

// A copy of the digit's label, without its other components and children.
Ref<Label> CopyLabel(const Node& digit, std::string_view name) {
  // The clone also brings this component and, when label2 is made, the existing label1; both have
  // to go.
  const Ref<Node> copy = CloneTemplate(digit);
  copy->name = name;
  while (!copy->Children().empty()) engine::DestroyNow(copy->Child(0));
  const std::vector<engine::Component*> parts(copy->Components().begin(), copy->Components().end());
  for (engine::Component* part : parts)
    if (!dynamic_cast<Label*>(part)) engine::DestroyNow(part);
  return copy->Get<Label>();
}

}  // namespace

Ref<Label> NumberElapseAni::Digit(std::string_view name) {
  for (engine::Node* child : Node().Children())
    if (child->name == name) return child->Get<Label>();
  const Ref<Label> label = CopyLabel(Node(), name);
  if (!label) return {};
  label->Node().SetParent(&Node(), engine::Keep::Local);
  // The digit's scale already applies to its children, so one copied from it would count twice.
  label->Node().SetLocalScale(engine::kOne);
  const Ref<engine::Panel> window = Node().GetOrAdd<engine::Panel>();
  window->clip = true;
  window->softness = {0, kRim};
  return label;
}

Ref<TweenPosition> NumberElapseAni::Slide(const Ref<Label>& digit, int value, float from, float to, float time) {
  digit->SetText(std::to_string(value));
  digit->color.a = 1;
  const Ref<TweenPosition> slide = digit->Node().GetOrAdd<TweenPosition>();
  slide->from = {0, from, 0};
  slide->to = {0, to, 0};
  slide->group = kTweenGroup;
  slide->Start(time);
  slide->Play();
  return slide;
}

void NumberElapseAni::PlayNumberElapseAni(int finishedValue, float moveDis, float intervalTime,
                                          const VoidFunctionCallback& callback) {
  if (mEnter)
    mEnter->value = finishedValue;
  else
    RollTo(finishedValue, moveDis, intervalTime, callback);
}

void NumberElapseAni::RollTo(int value, float moveDis, float intervalTime, const VoidFunctionCallback& callback) {
  // With no value known it starts from the predecessor: 6 for 7, 9 for 0.
  const int shown = mCurrentValue.value_or(value > 0 ? value - 1 : 9);
  if (shown == value) return;
  const Ref<Label> old = Digit(kOld), next = Digit(kNew);
  if (!old || !next) return;
  mRoll = Slide(old, shown, 0, moveDis, intervalTime);
  // The tween is reused, so an empty callback is stored as well; otherwise that of an earlier roll
  // would stay.
  mRoll->onFinished = callback;
  Slide(next, value, -moveDis, 0, intervalTime);
  mCurrentValue = value;
}

void NumberElapseAni::PlayNumberEnterAni(int finishedValue, float moveDis, float intervalTime, float allTime,
                                         float delayedTime) {
  for (const char* name : {kOld, kNew})
    if (const Ref<Label> digit = Digit(name)) digit->SetText({});
  mCurrentValue.reset();
  const float wait = std::uniform_real_distribution(0.0f, 1.0f)(mRandom) * delayedTime;
  mEnter = {finishedValue, moveDis, intervalTime, wait, allTime};
  if (wait <= 0) GoOn(0);
}

void NumberElapseAni::OnUpdate() {
  if (mEnter) GoOn(engine::Time().delta);
}

void NumberElapseAni::GoOn(float seconds) {
  Entry& enter = *mEnter;
  if (enter.wait > 0 && (enter.wait -= seconds) > 0) return;
  enter.left -= seconds;
  if (Rolls()) return;
  constexpr float kLastRolls = 3;  // the value itself appears in the time of the last rolls
  // With 0.08 s per roll, random digits follow while more than 0.24 s are left. One equal to the
  // digit shown doesn't roll, and the next frame draws again.
  if (enter.left > kLastRolls * enter.interval)
    return RollTo(std::uniform_int_distribution(0, 8)(mRandom), enter.distance, enter.interval);
  const Entry last = *std::exchange(mEnter, {});
  // With an interval of 0.08 s, 0.2 s left make a last roll of 0.2 s, and 0.03 s left one of 0.08
  // s.
  RollTo(last.value, last.distance, std::max(last.left, last.interval));
}
