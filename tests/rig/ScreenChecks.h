#pragma once

#include "base/Format.h"
#include "base/Number.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/render/screen.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/fonts.h"
#include "engine/ui/label.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/preview.h"
#include "engine/ui/scroll/scroll_bar.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/shown.h"
#include "engine/ui/touch.h"
#include "ui/controls/UIEventListener.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// What is wrong with the screens that are shown now, whatever they show.
namespace ScreenChecks {

using namespace engine;

inline std::string PathOf(const Node& node) {
  const auto parent = node.Parent();
  return parent && parent->Parent() ? PathOf(*parent) + "/" + node.name : node.name;
}

// Another one for each object, also where names repeat.
inline std::string PlaceOf(const Node& node) {
  const auto parent = node.Parent();
  if (!parent) return node.name;
  const auto& all = parent->Children();
  return Format("{0}/{1}.{2}", PlaceOf(*parent), std::ranges::find(all, &node) - all.begin(), node.name);
}

// The same for all rows of a list.
inline std::string WithoutDigits(std::string path) {
  std::erase_if(path, [](char c) { return c >= '0' && c <= '9'; });
  return path;
}
inline std::string KindOf(const Node& node) { return WithoutDigits(PathOf(node)); }

// What the player can tap now, and where, from the back to the front.
struct Tappable {
  Ref<Node> node;
  Vec2 pixel;
};
inline std::vector<Tappable> Tappables() {
  std::vector<Tappable> all;
  for (const TouchTarget& target : TouchTargets()) {
    Node& node = target.area->Node();
    const Vec2 pixel = ToScreen(node, target.area->Center());
    if (TouchAt(pixel).get() == target.area) all.push_back({&node, pixel});
  }
  return all;
}

enum class Letters { AsDesigned, MayShrink };  // names and numbers that players have may be long

// How the label draws its text: its lines and the size of its letters.
inline TextLines LinesOf(const Label& label) {
  const TextLook look{label.markUp,  label.letterCase, label.bold, label.emoji, Module<Fonts>().Find(label.font),
                      label.fontSize};
  return BreakLines(LayOut(label.Text(), look), label.fontSize,
                    {label.size, label.spacing, label.maxLines, label.overflow});
}

// Reports texts that don't fit, and texts and touch areas that aren't completely on the screen. Of what scrolls, only
// texts that nobody can read.
inline void Sizes(const Node& node, Letters letters = Letters::AsDesigned, bool scrolls = false) {
  const Vec3 scale = node.WorldScale();
  if (!node.Active() || scale.x == 0 || scale.y == 0) return;
  if (const auto panel = node.Get<engine::Panel>()) scrolls = scrolls || panel->clip;
  const auto widget = node.Get<Widget>();
  const auto label = node.Get<Label>();
  const bool text = label && !label->Text().empty();
  if (text && label->size.x > 0) {
    constexpr float kShrunk = 1.1f, kSmallest = 0.65f;  // share of the label's own letters
    constexpr float kLegible = 12;                      // units of 750 on the screen's height
    constexpr float kHeading = 34;                      // a page's: on narrow screens it leaves room for the balances
    const bool mayShrink = letters == Letters::MayShrink || label->fontSize == kHeading;
    const Vec2 whole = mayShrink ? label->PrintedSize() : label->NaturalSize();
    EXPECT_TRUE(scrolls || (whole.x <= label->size.x * kShrunk && whole.y <= label->size.y * kShrunk))
        << PathOf(node) << " has no room for \"" << label->Text() << '"';
    if (mayShrink && label->overflow == Overflow::Shrink) {
      const TextLines printed = LinesOf(*label);
      const float smallest = scrolls ? kLegible : label->fontSize * kSmallest;
      EXPECT_TRUE(printed.more.empty() && printed.letters >= smallest)
          << PathOf(node) << " prints \"" << label->Text() << "\" unreadably small, or only its beginning";
    }
  }
  if (!scrolls && widget && widget->size.x > 0 && (text || node.Get<TouchArea>())) {
    const auto area = widget->Area();
    const Vec2 low = ToScreen(node, {area.x, area.y});
    const Vec2 high = ToScreen(node, {area.x + widget->size.x, area.y + widget->size.y});
    const auto& screen = Module<engine::Screen>();
    const bool covers = low.x < 1 && low.y < 1 && high.x > float(screen.width) - 1 && high.y > float(screen.height) - 1;
    EXPECT_TRUE(covers ||
                (low.x >= -1 && low.y >= -1 && high.x <= float(screen.width) + 1 && high.y <= float(screen.height) + 1))
        << PathOf(node) << " is partly outside the screen: " << low.x << ',' << low.y << " to " << high.x << ','
        << high.y;
  }
  for (const Node* child : node.Children()) Sizes(*child, letters, scrolls);
}

// ---- controls: what looks like a button

inline std::string_view LookOf(const Node& node) {
  const auto sprite = node.Get<Sprite>();
  return sprite ? std::string_view(sprite->sprite) : std::string_view();
}
inline bool HasCaption(const Node& node) {  // or may have one
  const std::string_view look = LookOf(node);
  return node.Get<Button>() && (look.starts_with("button") || look.starts_with("tab"));
}
inline bool IsControl(const Node& node) {
  std::string_view look = LookOf(node);
  if (look.ends_with(".off")) look.remove_suffix(4);  // disabled
  return node.Get<Button>() && (look == "button" || look == "button.main" || look == "button.quiet");
}
inline bool IsGround(const Node& node) {  // nobody sees what is behind it
  const std::string_view look = LookOf(node);
  return look == "page" || look == "plate";
}

// ---- contents

// What code has forgotten to fill in. A layout marks what may be empty with `optional`. Needs `Samples::wanted` before
// the game starts.
inline std::string_view Missing(const Node& node) {
  const auto sample = node.Get<Sample>();
  if (const auto label = node.Get<Label>()) {
    const Ref<Node> button = node.name == "Caption" ? node.Parent() : nullptr;
    const bool typed = FindAbove<InputField>(node) || (button && !HasCaption(*button));
    return label->Text().empty() && node.Children().empty() && !typed && !(sample && sample->optional) ? "has no text"
                                                                                                       : "";
  }
  if (sample && sample->optional) return {};
  const auto picture = node.Get<Picture>();
  if (picture && picture->Type().name == Picture::kName && !picture->texture && picture->standIn.empty())
    return "has no picture";
  const auto sprite = node.Get<Sprite>();
  const bool filled =
      sample && !sample->value.empty() && !ReadNumber<float>(sample->value) &&
      std::ranges::none_of(std::array{"on", "off", "none"}, [&](auto word) { return sample->value == word; });
  if (filled && sprite && (sprite->sprite.empty() || sprite->sprite == "none")) return "has no look";
  return {};
}
// Whether a tap does anything but change how the button looks.
inline bool Reacts(const Node& node) {
  return std::ranges::any_of(node.Components(), [](Component* component) {
    if (const auto* listener = dynamic_cast<const UIEventListener*>(component))
      return listener->onClick || listener->onPress || listener->onHover || listener->onTooltip || listener->onDrag;
    return dynamic_cast<TouchHandler*>(component) && !dynamic_cast<Button*>(component);
  });
}
// What is missing there, and how.
inline std::map<std::string, std::string_view> Blanks() {
  std::map<std::string, std::string_view> blanks;
  for (const ShownWidget& one : ShownWidgets()) {
    const Node& node = one.widget->Node();
    if (one.alpha < 0.01f) continue;
    std::string_view missing = Missing(node);
    const auto sample = node.Get<Sample>();
    const auto button = node.Get<Button>();
    if (missing.empty() && button && button->IsEnabled() && !Reacts(node) && !(sample && sample->optional))
      missing = "does nothing";
    if (!missing.empty()) blanks[PathOf(node)] = missing;
  }
  return blanks;
}

// ---- places

// In pixels.
inline Rect OnScreen(const Node& node, Rect area) {
  const Vec2 low = ToScreen(node, {area.x, area.y}), high = ToScreen(node, {area.x + area.width, area.y + area.height});
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}
inline Rect OnScreen(const Widget& widget) { return OnScreen(widget.Node(), widget.Area()); }
inline bool Holds(Rect outer, Rect inner, float rim) {
  return inner.x >= outer.x - rim && inner.y >= outer.y - rim && inner.x + inner.width <= outer.x + outer.width + rim &&
         inner.y + inner.height <= outer.y + outer.height + rim;
}
inline bool Holds(Rect area, Vec2 pixel) { return Holds(area, {pixel.x, pixel.y, 0, 0}, 0); }
inline Rect Common(Rect a, Rect b) {  // without a size if they don't overlap
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0.0f),
          std::max(std::min(a.y + a.height, b.y + b.height) - y, 0.0f)};
}
// What the panels around a widget let be seen, and a part of the widget as far as they do.
inline Rect ViewOf(const ShownWidget& one) {
  return OnScreen(one.canvas->Node(), {one.clip.x, one.clip.y, one.clip.z - one.clip.x, one.clip.w - one.clip.y});
}
inline Rect Seen(const ShownWidget& one, Rect area) { return Common(OnScreen(one.widget->Node(), area), ViewOf(one)); }

// Where the label's text really is.
inline Rect TextArea(const Label& label) {
  const Rect area = label.Area();
  const Vec2 printed = label.PrintedSize();
  return {area.x + (area.width - printed.x) * label.align.x, area.y + (area.height - printed.y) * label.align.y,
          printed.x, printed.y};
}

// Where its letters are, without the room above and below them.
inline Rect LetterArea(const Label& label) {
  constexpr float kLetters = 0.6f;  // share of the line's height
  Rect area = TextArea(label);
  const float free = area.height * (1 - kLetters) / std::max(float(LinesOf(label).lines.size()), 1.0f) / 2;
  area.y += free;
  area.height -= 2 * free;
  return area;
}

// Reports captions that leave their button or touch its sides, buttons that leave the plate they stand on, and buttons
// that react where the player sees something else.
inline void Controls() {
  constexpr float kRim = 4, kInside = 4;  // pixels
  const auto shown = ShownWidgets();
  for (const ShownWidget& one : shown) {
    const Node& node = one.widget->Node();
    if (one.alpha <= 0) continue;
    const Node* control = nullptr;
    const Node* plate = nullptr;
    for (const Node* above = node.Parent().get(); above && !plate; above = above->Parent().get()) {
      if (const auto panel = above->Get<engine::Panel>(); panel && panel->clip) break;  // the rest can be scrolled to
      if (LookOf(*above) == "tag" || LookOf(*above) == "reddot") break;                 // stands on a button's corner
      if (!control && HasCaption(*above)) control = above;
      if (IsGround(*above)) plate = above;
    }
    const auto label = node.Get<Label>();
    if (control && label && !label->Text().empty()) {
      const Rect button = OnScreen(*control->Get<Widget>()), text = OnScreen(node, TextArea(*label));
      const Rect middle{text.x, text.y + text.height / 2, text.width, 0};  // former prices stand on the button's edge
      EXPECT_TRUE(middle.y > button.y + button.height - kInside || Holds(button, middle, -kInside))
          << PathOf(node) << ": \"" << label->Text() << "\" touches the side of its button, or leaves it";
    }
    if (!IsControl(node)) continue;
    const Rect area = OnScreen(*one.widget);
    if (plate) {
      EXPECT_TRUE(Holds(OnScreen(*plate->Get<Widget>()), area, kRim)) << PathOf(node) << " leaves " << plate->name;
    }
    const Vec2 pixel{area.x + area.width / 2, area.y + area.height / 2};
    const auto reached = TouchAt(pixel);
    if (!reached || &reached->Node() != &node) continue;
    for (const ShownWidget& other : shown)
      EXPECT_FALSE(other.order > one.order && other.alpha > 0.9f && IsGround(other.widget->Node()) &&
                   !other.widget->Node().IsBelow(node) && Holds(OnScreen(*other.widget), pixel) &&
                   !PathOf(other.widget->Node()).starts_with("ToastFrame"))  // goes by itself
          << PathOf(node) << " reacts, but " << PathOf(other.widget->Node()) << " covers it";
  }
}

// Reports red dots and tags that a scroll view would cut off although it shows all of what they stand on.
inline void Badges() {
  constexpr float kRim = 2;  // pixels
  for (const ShownWidget& one : ShownWidgets()) {
    const Node& node = one.widget->Node();
    const Rect view = ViewOf(one);
    if (one.alpha <= 0 || !Holds(view, OnScreen(*one.widget), kRim)) continue;
    for (const Node* badge : node.Children())  // also those that are hidden now
      if (const auto widget = badge->Get<Widget>(); widget && (LookOf(*badge) == "reddot" || LookOf(*badge) == "tag")) {
        EXPECT_TRUE(Holds(view, OnScreen(*widget), kRim)) << PathOf(*badge) << " is cut off by what scrolls";
      }
  }
}

// Reports red dots and tags that cover letters of what they stand on. A dot that is hidden now may appear there, too.
inline void CoveredLetters() {
  constexpr float kMost = 5;  // pixels
  const auto shown = ShownWidgets();
  for (const ShownWidget& one : shown)
    for (const Node* badge : one.widget->Node().Children()) {
      const auto widget = badge->Get<Widget>();
      const bool dot = LookOf(*badge) == "reddot";
      if (!widget || !(dot || (LookOf(*badge) == "tag" && badge->Active()))) continue;
      const Rect area = OnScreen(*widget);
      const Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
      for (const ShownWidget& text : shown) {
        const Node& node = text.widget->Node();
        const auto label = node.Get<Label>();
        if (!label || label->Text().empty() || text.alpha <= 0 || !node.IsBelow(one.widget->Node()) ||
            node.IsBelow(*badge) || LookOf(*node.Parent()) == "tag")
          continue;
        const Rect letters = Seen(text, LetterArea(*label)), both = Common(area, letters);
        if (letters.width <= 0 || letters.height <= 0) continue;
        const Vec2 nearest{Clamp(middle.x, letters.x, letters.x + letters.width),
                           Clamp(middle.y, letters.y, letters.y + letters.height)};
        const float covered = dot ? area.width / 2 - Length(nearest - middle) : std::min(both.width, both.height);
        EXPECT_LE(covered, kMost) << PathOf(*badge) << " covers letters of \"" << label->Text() << '"';
      }
    }
}

// Whether the player sees the widget itself.
inline bool Draws(const ShownWidget& one) {
  const Node& node = one.widget->Node();
  const auto label = node.Get<Label>();
  const auto picture = node.Get<Picture>();
  const auto sprite = node.Get<Sprite>();
  if (one.alpha * one.widget->color.a < 0.01f || node.Get<ScrollBar>()) return false;
  return label     ? !label->Text().empty()
         : picture ? bool(picture->texture)
                   : !sprite || !(sprite->sprite.empty() || sprite->sprite == "none");
}

// Reports what takes touches where the player sees nothing: there, fingers wouldn't reach what is behind, such as the
// vehicle in the hall.
inline void UnseenTouchAreas() {
  constexpr float kStep = 30, kNear = 30;  // pixels
  std::vector<Rect> seen;
  for (const ShownWidget& one : ShownWidgets())
    if (Draws(one)) {
      const auto label = one.widget->Node().Get<Label>();
      const Rect area = Seen(one, label ? TextArea(*label) : one.widget->Area());
      seen.push_back({area.x - kNear, area.y - kNear, area.width + 2 * kNear, area.height + 2 * kNear});
    }
  const auto& screen = Module<engine::Screen>();
  const Rect all{0, 0, float(screen.width), float(screen.height)};
  const auto targets = TouchTargets();
  for (const TouchTarget& target : targets) {
    const Rect area = Common(all, Seen(target.shown, target.area->Area()));
    if (Holds(area, all, 1)) continue;
    const auto unseen = [&](Vec2 pixel) {
      if (std::ranges::any_of(seen, [pixel](Rect one) { return Holds(one, pixel); })) return false;
      const auto top =
          std::find_if(targets.rbegin(), targets.rend(), [pixel](const auto& one) { return one.Holds(pixel); });
      return top != targets.rend() && top->area == target.area;
    };
    int points = 0;
    for (float x = area.x + kStep / 2; x < area.x + area.width; x += kStep)
      for (float y = area.y + kStep / 2; y < area.y + area.height; y += kStep) points += unseen({x, y});
    EXPECT_EQ(points, 0) << PathOf(target.area->Node()) << " takes touches where nothing is seen";
  }
}

// Reports what fills the screen and reacts between two buttons of a row or list in front of it, such as a ground that
// closes a window: a finger that just misses a button must not do that.
inline void GapsBetweenButtons() {
  constexpr float kNear = 24;  // pixels
  const auto& screen = Module<engine::Screen>();
  const Rect all{0, 0, float(screen.width), float(screen.height)};
  const auto reacts = [&](const TouchTarget& target) {
    const auto listener = target.area->Node().Get<UIEventListener>();
    return listener && listener->onClick && Holds(Seen(target.shown, target.area->Area()), all, 1);
  };
  const auto targets = TouchTargets();
  const auto ground = std::find_if(targets.rbegin(), targets.rend(), reacts);
  if (ground == targets.rend()) return;
  const std::span inFront(ground.base(), targets.end());
  for (const TouchTarget& one : inFront)
    for (const TouchTarget& other : inFront) {
      const Node &first = one.area->Node(), &second = other.area->Node();
      if (first.Parent() != second.Parent() || !first.Get<Button>() || !second.Get<Button>()) continue;
      const Rect a = Seen(one.shown, one.area->Area()), b = Seen(other.shown, other.area->Area());
      const float x = a.x + a.width, y = a.y + a.height;
      for (const Rect gap : {Common({x, a.y, b.x - x, a.height}, {x, b.y, b.x - x, b.height}),
                             Common({a.x, y, a.width, b.y - y}, {b.x, y, b.width, b.y - y})})
        if (const float width = std::min(gap.width, gap.height); width > 1 && width < kNear)
          EXPECT_NE(TouchAt({gap.x + gap.width / 2, gap.y + gap.height / 2}).get(), ground->area)
              << PathOf(ground->area->Node()) << " reacts between " << PathOf(first) << " and " << second.name;
    }
}

// Reports texts and buttons that are covered by something which opens over other screens. What is behind a window
// doesn't matter.
inline void CoveredBy(const Node& cover) {
  constexpr float kTouch = 2, kRim = 14;  // pixels of a text and of a button's edge that don't matter
  const Rect area = OnScreen(*cover.Get<Widget>());
  auto below = ShownWidgets();
  below.erase(std::ranges::find(below, cover.Get<Widget>().get(), &ShownWidget::widget), below.end());
  const float width = float(Module<engine::Screen>().width);
  const auto ground = std::find_if(below.rbegin(), below.rend(), [width](const ShownWidget& one) {
    return LookOf(one.widget->Node()) == "dim" && OnScreen(*one.widget).width >= width - 1;
  });
  for (const ShownWidget& one : std::span(ground.base(), below.end())) {
    const Node& node = one.widget->Node();
    const auto label = node.Get<Label>();
    const bool text = label && !label->Text().empty();
    if (one.alpha < 0.01f || !(text || HasCaption(node))) continue;
    const Rect both = Common(area, Seen(one, text ? LetterArea(*label) : one.widget->Area()));
    EXPECT_FALSE(std::min(both.width, both.height) > (text ? kTouch : kRim))
        << PathOf(cover) << " covers " << PathOf(node);
  }
}

// Reports lists of which something covers an end: the player can't scroll their first or last entries out.
inline void ListEnds() {
  for (const ShownWidget& one : ShownWidgets()) {
    const Node& node = one.widget->Node();
    const auto view = node.Get<ScrollView>();
    if (one.alpha <= 0 || !view || view->LargestOffset() == Vec2{}) continue;
    const Rect area = OnScreen(*one.widget);
    const Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
    const bool down = view->movement != Scrolling::Horizontal;
    const Vec2 way = down ? Vec2{0, area.height * 0.47f} : Vec2{area.width * 0.47f, 0};
    const auto covering = [&node](Vec2 pixel) {
      const auto reached = TouchAt(pixel);
      return reached && !reached->Node().IsBelow(node) ? PathOf(reached->Node()) : "";
    };
    if (!covering(middle).empty()) continue;  // by a dialog
    for (const Vec2 end : {middle + way, middle - way})
      EXPECT_EQ(covering(end), "") << "covers an end of " << PathOf(node);
  }
}

// Reports buttons that something else covers, and can't be tapped anywhere. What a scroll view holds can be moved.
inline void Reachable(const Node& root) {
  for (const ShownWidget& one : ShownWidgets()) {
    const Node& node = one.widget->Node();
    const auto button = node.Get<Button>();
    if (one.alpha <= 0 || !node.IsBelow(root) || !button || !button->IsEnabled() || !node.Get<TouchArea>()) continue;
    bool scrolls = false;
    for (const Node* above = node.Parent().get(); above && !scrolls; above = above->Parent().get())
      if (const auto panel = above->Get<engine::Panel>()) scrolls = panel->clip;
    if (scrolls) continue;
    const Rect area = OnScreen(*one.widget);
    const Vec2 pixel{area.x + area.width / 2, area.y + area.height / 2};
    const auto reached = TouchAt(pixel);
    // A dialog that is open on purpose covers the whole screen.
    const auto& screen = Module<engine::Screen>();
    const bool dialog = reached && Holds(OnScreen(reached->Node(), reached->Area()),
                                         {0, 0, float(screen.width), float(screen.height)}, 1);
    EXPECT_TRUE(!reached || dialog || reached->Node().IsBelow(node) || node.IsBelow(reached->Node()))
        << PathOf(node) << " is covered by " << PathOf(reached->Node());
  }
}

}  // namespace ScreenChecks
