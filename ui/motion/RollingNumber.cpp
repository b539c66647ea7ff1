/*
 * Counts a label's number up or down over half a second. Roll stores both ends on a component of
 * the label and switches it on; OnUpdate advances mPart, Write eases it, and at 1 the component
 * switches itself off.
 */
#include "ui/motion/RollingNumber.h"

#include "base/Format.h"
#include "base/Number.h"
#include "engine/engine.h"
#include "engine/ui/ease.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kSeconds = 0.5f;

std::uint64_t Between(std::uint64_t from, std::uint64_t to, float part) {
  // Unsigned, so the smaller is taken from the larger: 100 to 40 at 0.5 goes 30 of 60 and gives
  // 70.
  const std::uint64_t way = from < to ? to - from : from - to;
  const auto gone = std::min(std::uint64_t(std::llround(double(way) * part)), way);
  return from < to ? from + gone : from - gone;
}

}  // namespace

void RollingNumber::Roll(const Ref<engine::Label>& label, std::uint64_t number, std::string format) {
  if (!label) return;
  const auto roll = label->Node().GetOrAdd<RollingNumber>();
  const bool own = label->Text() == roll->mWritten;  // otherwise other code has changed the text since
  // Its own text may hold words from the format, so mShown is used instead of reading it; foreign
  // text without a readable number counts as 0.
  roll->mFrom = own ? roll->mShown : ReadNumber<std::uint64_t>(label->Text()).value_or(0);
  roll->mTo = number;
  roll->mPart = roll->mFrom == number ? 1 : 0;
  roll->mFormat = std::move(format);
  roll->SetEnabled(true);
  roll->Write();
}

void RollingNumber::Show(const Ref<engine::Label>& label, std::uint64_t number) {
  if (!label) return;
  // Otherwise a running count would write over this text.
  if (const auto roll = label->Node().Get<RollingNumber>()) roll->SetEnabled(false);
  label->SetText(std::to_string(number));
}

void RollingNumber::OnUpdate() {
  mPart = std::min(mPart + engine::Time().delta / kSeconds, 1.0f);
  Write();
  if (mPart >= 1) SetEnabled(false);
}

void RollingNumber::Write() {
  mShown = Between(mFrom, mTo, engine::Eased(engine::Ease::QuadEaseOut, mPart));
  mWritten = Format(mFormat, mShown);
  if (const auto label = Node().Get<engine::Label>()) label->SetText(mWritten);
}
