/*
 * Reveals the text of a label step by step: ProcessorParse hides it and starts the wait, OnUpdate
 * counts down and reveals letters, and ForceFinished shows the rest and calls OnPlayFinished.
 */
#include "engine/ui/typewriter.h"

#include "engine/engine.h"
#include "engine/ui/label.h"

#include <algorithm>

namespace engine {

bool TypewriterEffect::ProcessorParse(std::string text) {
  const Ref<Label> label = Node().Get<Label>();
  if (!label) return false;
  label->SetText(std::move(text));
  label->revealed = 0;
  wait_ = float(FrameRate);
  plays_ = true;
  return true;
}

void TypewriterEffect::ForceFinished() {
  plays_ = false;
  if (const Ref<Label> label = Node().Get<Label>()) label->revealed = Label::kAll;
  OnPlayFinished();
}

void TypewriterEffect::OnUpdate() {
  constexpr float kFramesPerSecond = 30, kNearly = 0.01f;
  if (!plays_) return;
  wait_ -= Time().delta * kFramesPerSecond;
  if (wait_ > kNearly) return;
  // Time left over counts towards the next step: with a FrameRate of 3, -0.5 becomes 2.5. After a
  // long frame, -5 becomes 0 and the rest is dropped.
  wait_ = std::max(wait_ + float(FrameRate), 0.0f);  // one step a frame at most
  const Ref<Label> label = Node().Get<Label>();
  if (label) label->revealed += std::max(FrameWriterCount, 1);
  if (!label || label->revealed >= label->CountLetters()) ForceFinished();
}

}  // namespace engine
