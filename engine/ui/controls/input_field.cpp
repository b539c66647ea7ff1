/*
 * Edits a line or block of UTF-8 text: keys, typed text and the pointer move a caret and an
 * anchor, and the bytes between them are the selection. Typing and deleting go through Replace,
 * which filters the input, updates the label and reports the change. The touch router decides
 * which field is selected; SetSelected only asks it, and OnSelect records the answer. Each late
 * update repeats a held key first and then scrolls the label, so that the scroll fits the caret's
 * latest place. Both offsets must stay on character boundaries of `value_`, also when the label
 * shows dots instead.
 */
#include "engine/ui/controls/input_field.h"

#include "base/Utf8.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/platform.h"
#include "engine/ui/arrange.h"
#include "engine/ui/label.h"
#include "engine/ui/skin.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

constexpr float kDefaultAlpha = 0.45f;
constexpr double kBlink = 1, kRepeatDelay = 0.4, kRepeat = 0.035;  // seconds
constexpr float kCaretWidth = 2;

// Positions are byte offsets; these functions move by whole characters.
std::size_t After(std::string_view text, std::size_t place) {
  if (place < text.size()) NextCharacter(text, place);
  return place;
}
std::size_t Before(std::string_view text, std::size_t place) {
  // Steps back one byte, then over UTF-8 continuation bytes (10xxxxxx). From offset 2 in "é",
  // which is C3 A9, it passes A9 and stops at 0.
  if (place > 0) --place;
  while (place > 0 && (std::uint8_t(text[place]) & 0xC0) == 0x80) --place;
  return place;
}
constexpr std::string_view kDot = "•";

int CountCharacters(std::string_view text) {
  int count = 0;
  for (std::size_t place = 0; place < text.size(); ++count) place = After(text, place);
  return count;
}

bool Held(int left, int right) {
  const Input& input = Module<Input>();
  return input.Held(left) || input.Held(right);
}

// Tab leads through the fields of a form, from the last one to the first.
void SelectNext(const InputField& field) {
  const Ref<Node> form = field.Node().Parent();
  std::vector<Ref<InputField>> fields;
  if (form) form->Collect(fields);
  const auto own = std::ranges::find(fields, &field, &Ref<InputField>::get);
  if (own == fields.end() || fields.size() < 2) return;
  // After the last field comes the first again; a field alone in its form keeps the selection.
  const Ref<InputField> next = own + 1 == fields.end() ? fields.front() : own[1];
  next->SetSelected(true);
}

}  // namespace

// ---- InputField: text

void InputField::SetValue(std::string value) {
  value = Utf8Sanitize(value);
  // An unchanged value isn't reported, so an onChange handler can write a corrected value back
  // without calling itself endlessly.
  if (value == value_) return;
  value_ = std::move(value);
  caret_ = value_.size();
  keepsAll_ = selected_ && SelectsAll();  // typing replaces corrected numbers and new suggestions
  anchor_ = keepsAll_ ? 0 : caret_;
  Show();
  onChange(value_);
}

void InputField::SetDefaultText(std::string text) {
  defaultText_ = std::move(text);
  Show();
}

void InputField::Replace(std::string_view text) {
  const std::size_t first = First(), count = Last() - first;
  // Counted in characters, and the selected ones free their room: with a limit of 5, "hello" and
  // "ell" selected, 3 may be added. Without a limit the byte count is enough, since no character
  // takes less than one byte.
  int room = characterLimit > 0 ? characterLimit - CountCharacters(value_) +
                                      CountCharacters(std::string_view(value_).substr(first, count))
                                : int(text.size());
  std::string added;
  bool lineEnds = false;  // pasted lines become one, with a space between them
  for (std::size_t place = 0; place < text.size() && room > 0;) {
    const std::size_t from = place;
    const char32_t character = NextCharacter(text, place);
    const bool good = numbers ? character >= '0' && character <= '9'
                              : character >= ' ' && character != 127 && character != kBadCharacter;
    if (character == '\n' && !multiLine) lineEnds = !numbers && !added.empty();
    if (!good && !(multiLine && character == '\n')) continue;
    // The space is added only once another character follows, so "a\n\nb" becomes "a b" and a line
    // break at the end adds nothing. It needs room for two characters; with room for one, only the
    // character is added.
    if (std::exchange(lineEnds, false) && character != ' ' && room > 1) {
      added += ' ';
      --room;
    }
    added += text.substr(from, place - from);
    --room;
  }
  // An empty text deletes the selection. A text of which nothing is usable leaves the selection as
  // it is, for example a letter typed into a numbers field.
  if (added.empty() && (count == 0 || !text.empty())) return;
  value_.replace(first, count, added);
  caret_ = anchor_ = first + added.size();
  Show();
  onChange(value_);
}

void InputField::Show() {
  // Restarts the blinking, so that the caret is visible right after a change.
  typedAt_ = Time().now;
  if (!label) return;
  const bool empty = value_.empty();
  std::string dots;
  for (int i = secret ? CountCharacters(value_) : 0; i > 0; --i) dots += kDot;
  label->SetText(empty ? defaultText_ : secret ? dots : value_);
  label->color.a = empty ? kDefaultAlpha : 1;
}

// ---- InputField: caret

Rect InputField::CaretAt(std::size_t place) const {
  // Turns an offset in `value_` into one in the label. In a secret field, offset 2 after "é" is
  // one character, hence one dot, which is 3 bytes long. The label must exist.
  return label->CaretAt(secret ? std::size_t(CountCharacters(std::string_view(value_).substr(0, place))) * kDot.size()
                               : place);
}

void InputField::Move(std::size_t place) {
  caret_ = place;
  // With Shift the anchor stays, which extends the selection; otherwise the selection collapses to
  // the caret.
  if (!Held(key::LeftShift, key::RightShift)) anchor_ = place;
  typedAt_ = Time().now;
}

Vec2 InputField::LabelPlace() const {
  Vec3 place = label->Node().LocalPosition();
  // Adds the place of the window between field and label, if there is one, to get field
  // coordinates.
  if (const Ref<class Node> around = label->Node().Parent(); around && around.get() != &Node())
    place = place + around->LocalPosition();
  return {place.x, place.y};
}

// Aligns the label with the top left of its window, or vertically centred if it has one line. While the field is
// selected, the label scrolls so that the caret is visible.
void InputField::SlideLabel() {
  const Ref<class Node> around = label ? label->Node().Parent() : nullptr;
  const Ref<Widget> window = around ? around->Get<Widget>() : nullptr;
  if (!window) return;
  const Rect area = window->Area();
  if (multiLine) label->size.x = area.width;
  // Moves `slid` just far enough to show start to end. With room 100, a caret from 150 to 152 and
  // a whole of 202, 0 becomes 52; if the caret then goes back to 40, 52 becomes 40. The clamp
  // prevents scrolling past the text.
  const auto follow = [](float& slid, float start, float end, float room, float whole) {
    slid = std::min(slid, start);
    slid = std::max(slid, end - room);
    slid = Clamp(slid, 0.0f, std::max(whole - room, 0.0f));
  };
  const Vec2 whole = label->size;
  const Ref<Flow> flow = Node().Get<Flow>();
  // Spare width is shared out by the flow's alignment: 40 spare at 0.5 moves the label by 20. A
  // label wider than its window gets none.
  const float free = flow ? std::max(area.width - whole.x, 0.0f) * flow->align.x : 0;
  if (!selected_) {
    slid_ = {};
  } else {
    const Rect caret = CaretAt(caret_);
    // The caret's width is added to the text's, or a caret at the very end would be cut off.
    follow(slid_.x, caret.x, caret.x + kCaretWidth, area.width, whole.x + kCaretWidth);
    // Label coordinates fall below 0 going down, so the signs turn: a caret at y -40 with height
    // 20 covers 20 to 40 below the top.
    if (multiLine) follow(slid_.y, -caret.y - caret.height, -caret.y, area.height, whole.y);
  }
  label->Node().SetLocalPosition(
      {area.x + free - slid_.x, multiLine ? area.y + area.height + slid_.y : area.y + area.height / 2, 0});
}

std::size_t InputField::PlaceAt(const Pointer& pointer) const {
  // While the value is empty the label shows the default text, whose offsets mean nothing in
  // `value_`.
  if (!label || value_.empty()) return 0;
  const std::size_t shown = label->PlaceAt(FromScreen(label->Node(), pointer.position));
  if (!secret) return shown;
  std::size_t place = 0;
  for (std::size_t dots = shown / kDot.size(); dots > 0; --dots) place = After(value_, place);
  return place;
}

void InputField::Fill(Painter& painter) const {
  Sprite::Fill(painter);
  if (!selected_ || !label) return;
  auto& skin = Module<Skin>();
  skin.Draw(painter, sprite + ".on", Area(), {color, false, false});
  const Vec2 shift = LabelPlace();
  const auto at = [&](std::size_t place) {
    Rect caret = CaretAt(place);
    caret.x += shift.x;
    caret.y += shift.y;
    return caret;
  };
  Rect window = Area();  // the part of the field that shows the label: longer texts are cut off there
  if (const Ref<class Node> around = label->Node().Parent(); around && around.get() != &Node())
    if (const Ref<Widget> inner = around->Get<Widget>()) {
      window = inner->Area();
      window.x += around->LocalPosition().x;
    }
  // Paints one rectangle per line. The inner loop goes on until a character's caret has another y;
  // `place` is then already on the next line, where the following pass starts.
  for (std::size_t place = First(); place < Last();) {
    Rect run = at(place);
    Rect end = run;
    while (place < Last() && end.y == run.y) {
      place = After(value_, place);
      const Rect next = at(place);
      if (next.y != run.y) break;
      end = next;
    }
    // Cuts the run to the window: from 10 to 50 in a window from 20 to 100 leaves x 20 and width
    // 30.
    run.x = std::max(run.x, window.x);
    run.width = std::min(end.x, window.x + window.width) - run.x;
    if (run.width > 0) painter.Fill(run, skin.Tint("accent@0.35"));
  }
  // Visible in the first half of each second since the last change or move. This returns from the
  // method, so only the caret's drawing may follow.
  if (std::fmod(Time().now - typedAt_, kBlink) > kBlink / 2) return;
  Rect caret = at(caret_);
  caret.width = kCaretWidth;
  painter.Fill(caret, skin.Tint("accent"));
}

// ---- InputField: input events

void InputField::SetSelected(bool selected) {
  // The comparison also keeps an unselected field that is being disabled from clearing the
  // selection of another one.
  if (selected != selected_) Module<TouchRouter>().Select(selected ? &Node() : nullptr);
}

void InputField::OnSelect(bool selected) {
  selected_ = selected;
  caret_ = value_.size();
  keepsAll_ = selected && SelectsAll();
  anchor_ = keepsAll_ ? 0 : caret_;
  typedAt_ = Time().now;
  heldKey_ = 0;  // the Tab that leads back here later mustn't count as held since it led away
  if (!selected) Module<Input>().typing.reset();
}

void InputField::OnPress(const Pointer& pointer, bool down) {
  // The first press after the whole text was selected leaves that selection alone; the next one
  // places the caret.
  if (down && !std::exchange(keepsAll_, false)) Move(PlaceAt(pointer));
}
void InputField::OnDoubleClick(const Pointer&) {
  anchor_ = 0;
  caret_ = value_.size();
}
bool InputField::TakesDrag(Vec2 way) const { return selected_ && std::abs(way.x) > std::abs(way.y); }
// Only the caret moves; the anchor stays where the press put it, so dragging selects.
void InputField::OnDrag(const Pointer& pointer) { caret_ = PlaceAt(pointer); }

void InputField::OnText(const std::string& text) { Replace(text); }

void InputField::OnKey(int code) {
  // RepeatKey passes the code already held, so only a new key gets the longer delay before its
  // first repeat.
  if (code != heldKey_) {
    heldKey_ = code;
    repeatAt_ = Time().now + kRepeatDelay;
  }
  const bool selects = First() != Last(), control = Held(key::LeftControl, key::RightControl);
  switch (code) {
    case key::Backspace:
    case key::Delete:
      // Selects the neighbouring character first, so that Replace deletes it. At the end of the
      // text nothing gets selected and Replace returns without a report.
      if (!selects) anchor_ = code == key::Delete ? After(value_, caret_) : Before(value_, caret_);
      return Replace({});
    case key::Left: return Move(Before(value_, caret_));
    case key::Right: return Move(After(value_, caret_));
    case key::Home: return Move(0);
    case key::End: return Move(value_.size());
    case key::Tab: return SelectNext(*this);
    case key::Return:
    case key::KeypadEnter: return multiLine ? Replace("\n") : Submit();
    case 'a':
      if (control) OnDoubleClick({});
      return;
    case 'c':
    case 'x':
      // The text of a secret field is neither copied nor cut.
      if (!control || !selects || secret) return;
      Module<Desktop>().copyText(value_.substr(First(), Last() - First()));
      if (code == 'x') Replace({});
      return;
    default: return;
  }
}

// The field stays selected, so that a refused text can be corrected at once.
void InputField::Submit() {
  onSubmit(value_);
  if (enter.empty()) return;
  // Climbs outwards, so the nearest ancestor that holds an active node of this name wins.
  for (Ref<class Node> around = Node().Parent(); around; around = around->Parent())
    if (const Ref<class Node> button = FindBelow(*around, enter, Include::Active)) {
      Module<TouchRouter>().Press(*button);
      // The press may have closed the window, and a field that is no longer active mustn't be
      // selected.
      if (Node().Active()) SetSelected(true);
      return;
    }
}

void InputField::RepeatKey() {
  if (heldKey_ && !Module<Input>().Held(heldKey_)) heldKey_ = 0;
  // Holding Return submits, or breaks the line, only once.
  const bool repeats = heldKey_ != key::Return && heldKey_ != key::KeypadEnter;
  if (!heldKey_ || !repeats || Time().now < repeatAt_) return;
  // A key pressed at 10.0 s repeats from 10.4 s on, then every 0.035 s, but at most once per
  // frame.
  repeatAt_ = Time().now + kRepeat;
  OnKey(heldKey_);
}

void InputField::OnLateUpdate() {
  if (selected_) {
    RepeatKey();
    // Both corners are converted, so the size passed on is in screen units too.
    const Vec2 low = ToScreen(Node(), {Area().x, Area().y}),
               high = ToScreen(Node(), {Area().x + size.x, Area().y + size.y});
    Module<Input>().typing = {low.x, low.y, high.x - low.x, high.y - low.y};
  }
  SlideLabel();
}

void InputField::OnEnable() {
  if (autofocus) SetSelected(true);
}
void InputField::OnDisable() { SetSelected(false); }

}  // namespace engine
