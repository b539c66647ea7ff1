/*
 * Converts between text of the form key=value; and the settings of a label. A layout keeps each
 * value as a string under its key, and FillTo turns it into a number, name index or flag only when
 * it is applied. UILabelLayoutDataSet keeps one layout per id: LayoutDataSet loads the current
 * language's text on first use, Load cuts each line at its colon, and Reload takes the rest.
 * GetContent goes the other way, in both classes, and writes the same separators that the loading
 * side splits at.
 */
#include "ui/language/UILabelLayout.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "engine/ui/arrange.h"
#include "resources/ResourceSubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>
#include <cctype>

using namespace engine;

namespace {

// FillTo casts an index in this list to Overflow and Reload indexes it by Overflow, so the order
// has to be that of the enum.
constexpr std::string_view kOverflows[] = {"ShrinkContent", "ClampContent", "ResizeFreely", "ResizeHeight"};
constexpr std::string_view kAlignments[] = {"Automatic", "Left", "Center", "Right", "Justified"};
// In the order of kAlignments, since Choice returns indexes into that list.
enum { Automatic, Left, Center, Right, Justified };

// The index of a name in its list. The value can also be the index itself.
template <std::size_t count> int Choice(const std::string_view (&names)[count], std::string_view value, int fallback) {
  // Names have to match in case. In kAlignments both "Right" and "3" give 3, while "7" is past the
  // end and gives the fallback.
  const auto found = std::ranges::find(names, value);
  if (found != std::end(names)) return int(found - names);
  const int number = ReadNumber<int>(value).value_or(fallback);
  return number >= 0 && number < int(count) ? number : fallback;
}

bool IsTrue(std::string_view value) {
  // The cast keeps bytes above 127 from reaching tolower as negative numbers, for which it is
  // undefined. "True" counts as true, "1" doesn't.
  return std::ranges::equal(value, std::string_view("true"), {}, [](char c) { return std::tolower(std::uint8_t(c)); });
}

int AlignmentOf(const Label& label) {
  // Asked first, because align.x can't tell a justified label from a left one. Automatic is never
  // returned: a saved layout names the side it led to.
  if (label.justified) return Justified;
  return label.align.x < 0.25f ? Left : label.align.x > 0.75f ? Right : Center;
}

}  // namespace

std::string_view UILabelLayout::Value(std::string_view key) const {
  // The result points into the map and is valid until the next Reload. A missing key and an empty
  // value look alike here, so callers ask contains first where that matters.
  const auto found = textStreams_.find(key);
  return found == textStreams_.end() ? std::string_view() : found->second;
}

template <class T> void UILabelLayout::Read(std::string_view key, T& value) const {
  if (textStreams_.contains(key)) value = ReadNumber<T>(Value(key)).value_or(T());
}

void UILabelLayout::Reload(std::string_view content) {
  textStreams_.clear();
  ForEachPart(content, ";", [this](std::string_view setting) {
    const std::size_t equals = setting.find('=');
    // Exactly one "=" is needed: "width" and "a=1=2" are both skipped. When a key comes twice, the
    // later value replaces the earlier one.
    if (equals == setting.npos || setting.find('=', equals + 1) != setting.npos) return;
    textStreams_[std::string(setting.substr(0, equals))] = setting.substr(equals + 1);
  });
}

void UILabelLayout::FillTo(Label& label) const {
  const auto has = [this](std::string_view key) { return textStreams_.contains(key); };
  if (has("overflow") && !label.bCreateTextRoll)
    label.overflow = Overflow(Choice(kOverflows, Value("overflow"), int(Overflow::Clamp)));
  Read("width", label.size.x);
  Read("height", label.size.y);
  if (const Ref<Place> place = label.Node().Get<Place>()) {  // or the next arrangement would undo it
    Read("width", place->size.x);
    Read("height", place->size.y);
  }
  Read("fontSize", label.fontSize);
  Read("maxLineCount", label.maxLines);
  if (has("modifier")) {
    const std::string_view value = Value("modifier");
    label.letterCase = value == "1" ? LetterCase::Upper : value == "2" ? LetterCase::Lower : LetterCase::AsWritten;
  }
  if (has("pivot")) {  // counted from the top left, line by line
    const int place = Clamp(ReadNumber<int>(Value("pivot")).value_or(0), 0, 8);
    // For 5, column 2 and row 1 give x = 2 / 2 = 1 and y = 1 - 1 / 2 = 0.5, the middle of the
    // right edge.
    label.pivot = {float(place % 3) / 2, 1 - float(place / 3) / 2};
  }
  if (has("effect"))
    label.effect = TextEffect(Clamp(ReadNumber<int>(Value("effect")).value_or(0), 0, int(TextEffect::FullOutline)));
  Read("edx", label.effectDistance.x);
  Read("edy", label.effectDistance.y);
  // Decides which pair of spacing keys counts; without it six and siy do.
  const bool fractional = IsTrue(Value("specling"));
  Read(fractional ? "sfx" : "six", label.spacing.x);
  Read(fractional ? "sfy" : "siy", label.spacing.y);
  if (has("alignment")) {
    const int alignment = Choice(kAlignments, Value("alignment"), Automatic);
    label.justified = alignment == Justified;
    // Has to come after the pivot setting, because Automatic takes the side from the pivot.
    label.align.x = alignment == Automatic ? label.pivot.x : alignment == Center ? 0.5f : alignment == Right ? 1.0f : 0;
  }
  // All three or none: place doesn't start from the label's own position, so a missing axis would
  // lose it.
  if (has("x") && has("y") && has("z")) {
    Vec3 place;
    Read("x", place.x);
    Read("y", place.y);
    Read("z", place.z);
    label.Node().SetLocalPosition(place);
  }
  if (has("enabled")) label.SetEnabled(IsTrue(Value("enabled")));
}

void UILabelLayout::Reload(const Label& label) {
  textStreams_.clear();
  const auto set = [this](std::string_view key, const FormatArg& value) {
    textStreams_[std::string(key)] = Format("{0}", value);
  };
  const Vec3 place = label.Node().LocalPosition();
  // Spacing is written twice, in full as sfx and sfy and cut to whole numbers as six and siy. The
  // pivot formula reverses the one in FillTo: {1, 0.5} gives row 1 and column 2, so 1 * 3 + 2 = 5,
  // and the added 0.5 rounds to the nearest place.
  const Vec2 spacing = label.spacing;
  set("x", place.x);
  set("y", place.y);
  set("z", place.z);
  set("enabled", label.Enabled());
  set("width", label.size.x);
  set("height", label.size.y);
  set("fontSize", label.fontSize);
  set("modifier", label.letterCase);
  set("pivot", int((1 - label.pivot.y) * 2 + 0.5f) * 3 + int(label.pivot.x * 2 + 0.5f));
  set("effect", label.effect);
  set("edx", label.effectDistance.x);
  set("edy", label.effectDistance.y);
  set("specling", true);
  set("sfx", spacing.x);
  set("sfy", spacing.y);
  set("six", int(spacing.x));
  set("siy", int(spacing.y));
  set("overflow", kOverflows[std::size_t(label.overflow)]);
  set("alignment", kAlignments[AlignmentOf(label)]);
  set("maxLineCount", label.maxLines);
}

std::string UILabelLayout::GetContent() const {
  std::string content;
  for (const auto& [key, value] : textStreams_) content += key + "=" + value + ";";
  return content;
}

// ---- UILabelLayoutDataSet: the layouts of all labels

UILabelLayoutDataSet& UILabelLayoutDataSet::LayoutDataSet() {
  UILabelLayoutDataSet& all = Ins();
  if (all.loaded_) return all;
  // Set before the read, so a resource that isn't found leaves the set empty and isn't looked for
  // at each call.
  all.loaded_ = true;
  all.DataSet.clear();
  const std::string path =
      "Datas/Languages/MultiLanguage/" + StringMessageLoc::LanguageName(StringMessageLoc::GetPrefsSystemLanguage());
  if (const auto file = ResourceSubsystem::LoadResourceSync<TextAsset>(path)) all.Load(file->text);
  return all;
}

void UILabelLayoutDataSet::Load(std::string_view content) {
  ForEachPart(content, "\r\n", [this](std::string_view line) {
    // Only the first colon separates, so values may contain others. A second line with the same id
    // replaces the first one's settings, as Reload clears them.
    if (const std::size_t end = line.find(':'); end != line.npos)
      DataSet[std::string(line.substr(0, end))].Reload(line.substr(end + 1));
  });
}

void UILabelLayoutDataSet::FillTo(std::string_view id, Label& label) const {
  if (const auto layout = DataSet.find(id); layout != DataSet.end()) layout->second.FillTo(label);
}

std::string UILabelLayoutDataSet::GetContent() const {
  std::string content;
  for (const auto& [id, layout] : DataSet) content += id + ":" + layout.GetContent() + "\r\n";
  return content;
}
