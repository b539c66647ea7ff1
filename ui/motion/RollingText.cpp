/*
 * Finds the one number in which two texts differ and counts it while the rest stands still. Roll
 * has Begin split the new text into mBefore, the number and mAfter; if that fails, the text is
 * shown at once. OnUpdate writes the parts around an interpolated number and ends with mText
 * itself.
 */
#include "ui/motion/RollingText.h"

#include "base/Number.h"
#include "core/util/Text.h"
#include "engine/engine.h"
#include "engine/ui/ease.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <optional>

namespace {

constexpr float kRollTime = 0.3f;  // s

bool IsOfNumber(char c) { return (c >= '0' && c <= '9') || c == '.' || c == ','; }

struct Number {
  double value;
  int decimals;
};
// In any language: some write a comma.
std::optional<Number> NumberIn(std::string text) {
  std::ranges::replace(text, ',', '.');
  const auto value = ReadNumber<double>(text);
  const std::size_t point = text.find('.');
  if (!value) return {};
  return Number{*value, point == text.npos ? 0 : int(text.size() - point - 1)};
}

}  // namespace

void RollingText::Roll(const Ref<engine::Label>& label, std::string text) {
  if (!label) return;
  const auto roll = label->Node().GetOrAdd<RollingText>();
  // Without this, a caller that repeats its text would set mPart back to 0 with every call.
  if (roll->Enabled() && roll->mPart < 1 && roll->mText == text) return;  // it is on its way
  // Begin compares with mText, so this comes first.
  roll->mText = std::move(text);
  const bool rolls = roll->Begin(label->Text());
  roll->mPart = rolls ? 0 : 1;
  roll->SetEnabled(rolls);
  if (!rolls) label->SetText(roll->mText);
}

void RollingText::Show(const Ref<engine::Label>& label, std::string text) {
  if (!label) return;
  if (const auto roll = label->Node().Get<RollingText>()) roll->SetEnabled(false);
  label->SetText(std::move(text));
}

bool RollingText::Begin(const std::string& from) {
  if (from == mText) return false;
  const std::size_t shorter = std::min(from.size(), mText.size());
  // Skips what both texts share at either end, but gives back digits, so that whole numbers are
  // compared. "54.8 km/h" and "57 km/h" share "5" and " km/h"; the 5 is given back, leaving 54.8
  // and 57. From "10 m" to "20 m" the shared 0 is given back at the end.
  std::size_t before = 0, after = 0;
  while (before < shorter && from[before] == mText[before]) ++before;
  while (before > 0 && IsOfNumber(mText[before - 1])) --before;
  while (before < shorter && (mText[before] == '.' || mText[before] == ',')) ++before;  // "Lv.3"
  while (after < shorter - before && from[from.size() - 1 - after] == mText[mText.size() - 1 - after]) ++after;
  while (after > 0 && IsOfNumber(mText[mText.size() - after])) --after;
  const auto old = NumberIn(from.substr(before, from.size() - before - after));
  const auto now = NumberIn(mText.substr(before, mText.size() - before - after));
  if (!old || !now) return false;
  mBefore = mText.substr(0, before);
  mAfter = mText.substr(mText.size() - after);
  mFrom = old->value;
  mTo = now->value;
  // The finer of the two: 54.8 to 57 counts in tenths.
  mDecimals = std::max(old->decimals, now->decimals);
  return true;
}

void RollingText::OnUpdate() {
  mPart = std::min(mPart + engine::Time().delta / kRollTime, 1.0f);
  const auto label = Node().Get<engine::Label>();
  if (!label) return;
  if (mPart >= 1) {
    SetEnabled(false);
    // The text as given: 57, not the 57.0 of the counting.
    return label->SetText(mText);
  }
  char number[40];
  const double value = mFrom + (mTo - mFrom) * double(engine::Eased(engine::Ease::QuadEaseOut, mPart));
  const auto end = std::to_chars(number, std::end(number), value, std::chars_format::fixed, mDecimals).ptr;
  label->SetText(mBefore + GameUtil::Localized(std::string(number, end)) + mAfter);
}
