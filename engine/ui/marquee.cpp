/*
 * Scrolls a label whose text is too long: every frame moves its roll offset on, and after a full
 * RollLength puts it back to zero for a short pause; a changed text or length starts over with the
 * longer pause.
 */
#include "engine/ui/marquee.h"

#include "engine/engine.h"
#include "engine/ui/label.h"

namespace engine {

void UILabelMask::SetReset() {
  constexpr float kBefore = 2;  // seconds
  wait_ = kBefore;
  if (const Ref<Label> label = Node().Get<Label>()) label->rolled = 0;
}

void UILabelMask::OnUpdate() {
  constexpr float kSpeed = 20, kBetween = 1.2f;  // units a second; seconds
  const Ref<Label> label = Node().Get<Label>();
  if (!label) return;
  const float length = label->RollLength();
  if (length != length_ || label->Text() != text_) {
    length_ = length;
    text_ = label->Text();
    SetReset();
  }
  if (length <= 0) return;
  if (wait_ > 0) {
    wait_ -= Time().delta;
    return;
  }
  label->rolled += kSpeed * Time().delta;
  if (label->rolled < length) return;
  label->rolled = 0;  // the text repeats, so this isn't visible
  wait_ = kBetween;
}

}  // namespace engine
