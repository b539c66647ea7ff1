#pragma once

#include "engine/ui/widget.h"

#include <string>
#include <string_view>

namespace engine {

enum class Overflow : std::uint8_t {
  Shrink,    // smaller letters until it fits, so that no language breaks a screen
  Clamp,     // what doesn't fit is left out
  Grow,      // the widget becomes as large as the text
  GrowDown,  // the widget keeps its width and becomes as high as the text
};
enum class MarkUp : std::uint8_t {
  Bracket,  // [ff8800]…[-], [b], [i], [u], [s], [sub], [sup], [url=…], emoji codes
  Angle,    // <color=#ff8800>…</color>, <b>, <i>, <size=…>
  Plain,
};
enum class TextEffect : std::uint8_t { None, Shadow, Outline };

class Label : public Widget {
public:
  static constexpr std::string_view kName = "Label";
  float fontSize = 22;
  bool bold = false;
  Overflow overflow = Overflow::Shrink;
  MarkUp markUp = MarkUp::Bracket;
  Vec2 align{0, 0.5f};  // where the text lies in the widget: 0 is left or bottom, 1 right or top
  Vec2 spacing;         // between letters and between lines, added to the font's own
  int maxLines = 0;     // 0: as many as fit
  TextEffect effect = TextEffect::None;
  Color effectColor{0, 0, 0, 0.6f};
  bool gradient = false;  // from gradientTop to gradientBottom, times the colour
  Color gradientTop, gradientBottom;
  std::string layoutId;  // of the languages' own sizes and places
  static void Describe(auto& v) {
    DescribeWidget(v);
    v("text", &Label::text_);
    v("fontSize", &Label::fontSize);
    v("bold", &Label::bold);
    v("overflow", &Label::overflow);
    v("markUp", &Label::markUp);
    v("align", &Label::align);
    v("spacing", &Label::spacing);
    v("maxLines", &Label::maxLines);
    v("effect", &Label::effect);
    v("effectColor", &Label::effectColor);
    v("gradient", &Label::gradient);
    v("gradientTop", &Label::gradientTop);
    v("gradientBottom", &Label::gradientBottom);
    v("layoutId", &Label::layoutId);
  }

  const std::string& Text() const { return text_; }
  void SetText(std::string text);

  Vec2 PrintedSize() const;             // of the text as it is drawn now; right from the call that set it
  std::string UrlAt(Vec2 point) const;  // of the link there, against the node's origin; empty when there is none

  Vec2 NaturalSize() const override;  // of the whole text; the lines break at the widget's width, when it has one
  void Fill(Painter& painter) const override;

private:
  std::string text_;
};

}  // namespace engine
