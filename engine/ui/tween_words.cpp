/*
 * Turns a "~" line of a layout file into a tween on the object's node. AddTween splits the line,
 * finds the property in kProperties, whose function creates the tween and reads both ends, and
 * hands each further word to Apply. That looks in kWords and otherwise takes the word as the
 * duration. What can't be read is reported to the object. AddTweens has to run before a layout
 * with such lines is read.
 */
#include "engine/engine.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/play_tween.h"
#include "engine/ui/skin.h"
#include "engine/ui/tween_kinds.h"
#include "engine/ui/typewriter.h"

#include <algorithm>

// Tweens in layout files: the lines that begin with "~".
namespace engine {
namespace {

// ---- Values before and after ".."

bool ReadPlain(std::string_view text, float& value) { return ReadWord(text, value); }
bool ReadTint(std::string_view text, Color& value) {
  value = Module<Skin>().Tint(text);
  return !text.empty();
}
bool ReadPoint(std::string_view text, Vec3& value) {
  const auto numbers = ReadNumbers(text);
  if (!numbers || numbers->size() != 2) return false;
  value = {(*numbers)[0], (*numbers)[1], 0};
  return true;
}
bool ReadScale(std::string_view text, Vec3& value) {
  Vec2 scale;
  const bool good = ReadWord(text, scale);
  value = {scale.x, scale.y, 1};
  return good;
}
bool ReadTurn(std::string_view text, Vec3& value) { return ReadWord(text, value.z); }

// Creates a tween of class T; `read` parses its values.
template <class T, auto read> Tween* Make(Node& node, std::string_view from, std::string_view to) {
  // The tween is added first because `read` writes straight into its ends. If either end can't be
  // read, it is taken off the node again, so that no half-set tween stays.
  const Ref<T> tween = node.Add<T>();
  if constexpr (std::is_same_v<T, TweenPosition>) tween->space = TweenPosition::Space::Place;
  if (read(from, tween->from) && read(to, tween->to)) return tween.get();
  DestroyNow(tween);
  return nullptr;
}

// Each pair of class and reader makes its own function, all with the same signature, so plain
// pointers fit in the table.
constexpr struct {
  std::string_view name;
  Tween* (*make)(Node& node, std::string_view from, std::string_view to);
} kProperties[] = {
    {"position", &Make<TweenPosition, ReadPoint>}, {"scale", &Make<TweenScale, ReadScale>},
    {"alpha", &Make<TweenAlpha, ReadPlain>},       {"rotate", &Make<TweenRotation, ReadTurn>},
    {"fill", &Make<TweenFill, ReadPlain>},         {"height", &Make<TweenHeight, ReadPlain>},
    {"color", &Make<TweenColor, ReadTint>},
};

// ---- Other words of a tween

bool ReadEase(std::string_view name, Tween& tween) {
  const auto ease = FindEase(name);
  if (ease) tween.ease = *ease;
  return ease.has_value();
}

constexpr struct {
  std::string_view key;
  bool (*apply)(std::string_view value, Tween& tween);
} kWords[] = {
    {"show", [](std::string_view value, Tween& tween) { return ReadWord(value, tween.withScreen); }},
    {"delay", [](std::string_view value, Tween& tween) { return ReadWord(value, tween.delay); }},
    {"group", [](std::string_view value, Tween& tween) { return ReadWord(value, tween.group); }},
    {"ease", &ReadEase},
    {"loop", [](std::string_view, Tween& tween) { return tween.style = Tween::Style::Loop, true; }},
    {"pingpong", [](std::string_view, Tween& tween) { return tween.style = Tween::Style::PingPong, true; }},
};

bool Apply(std::string_view word, Tween& tween) {
  const auto [key, value] = SplitPair(word);
  const auto found = std::ranges::find(kWords, key, [](const auto& one) { return one.key; });
  // With an unknown key, the whole word is read as the duration in seconds, so "0.3" needs no
  // name. If that fails too, the caller reports the word.
  return found == std::end(kWords) ? ReadWord(word, tween.duration) : found->apply(value, tween);
}

// Endless tweens run whenever their object is visible; others wait until the screen or code plays them.
void AddTween(LayoutObject& object, std::string_view line) {
  const auto words = SplitWords(line);
  const auto kind = std::ranges::find(kProperties, words.empty() ? std::string_view() : words[0],
                                      [](const auto& one) { return one.name; });
  const std::string_view range = words.size() > 1 ? words[1] : std::string_view();
  // For "alpha 0..1 0.3" the range is "0..1" and the dots are at 1, so the ends are "0" and "1",
  // and 0.3 becomes the duration.
  const std::size_t dots = range.find("..");
  Tween* tween = nullptr;
  if (kind != std::end(kProperties) && dots != std::string_view::npos)
    tween = kind->make(object.node, range.substr(0, dots), range.substr(dots + 2));
  if (!tween) return object.Problem("\"" + std::string(line) + "\" is no tween: PROPERTY FROM..TO SECONDS");
  // A word without meaning is reported, but the tween stays and the other words still count.
  for (std::size_t i = 2; i < words.size(); ++i)
    if (!Apply(words[i], *tween)) object.Problem("\"" + std::string(words[i]) + "\" has no meaning for a tween");
  // This has to follow the words, since "loop" and "pingpong" change the style.
  tween->SetEnabled(tween->style != Tween::Style::Once);
  if (tween->withScreen) object.node.Root().GetOrAdd<UIPlayTween>();
}

constexpr LayoutWord kLayoutWords[] = {
    {"plays", &AddField<&UIButtonTween::TweenGroup>},
    {"typed", [](LayoutObject& object, std::string_view) { return bool(object.node.GetOrAdd<TypewriterEffect>()); }},
};

}  // namespace

void AddTweens(Layouts& layouts) {
  layouts.addTween = &AddTween;
  layouts.Add(kLayoutWords);
}

}  // namespace engine
