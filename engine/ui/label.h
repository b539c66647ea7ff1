#pragma once

#include "engine/ui/text_picture.h"
#include "engine/ui/widget.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Label : public Widget {
public:
  static constexpr std::string_view kName = "Label";
  Label();
  ~Label() override;

  float fontSize = 22;
  bool bold = false;
  std::string font;  // a file below "Fonts/" among the assets, without its ending; empty: the game's own
  Overflow overflow = Overflow::Shrink;
  MarkUp markUp = MarkUp::Bracket;
  bool emoji = false;  // "E00" to "E99" are pictures, as in chat lines
  LetterCase letterCase = LetterCase::AsWritten;
  Vec2 align{0, 0.5f};     // the text's place in the widget: 0 is left or bottom, 1 right or top
  bool justified = false;  // wrapped lines are stretched to the widget's width
  Vec2 spacing;            // between letters and between lines, added to the font's own
  int maxLines = 0;        // 0: as many as fit
  TextEffect effect = TextEffect::None;
  Color effectColor{0, 0, 0, 0.6f};
  Vec2 effectDistance{1.5f, 1.5f};  // to the right and down
  bool gradient = false;            // from gradientTop to gradientBottom, times the colour
  Color gradientTop, gradientBottom;
  std::string layoutId;          // of the languages' own sizes and places
  bool bCreateTextRoll = false;  // one line, which runs through when it is too long: engine/ui/marquee.h
  float rolled = 0;              // how far it has run to the left
  static constexpr int kAll = -1;
  int revealed = kAll;  // only this many letters are drawn; the layout stays the same
  static void Describe(auto& v) {
    DescribeWidget(v);
    v("text", &Label::text_);
    v("fontSize", &Label::fontSize);
    v("bold", &Label::bold);
    v("font", &Label::font);
    v("overflow", &Label::overflow);
    v("markUp", &Label::markUp);
    v("emoji", &Label::emoji);
    v("letterCase", &Label::letterCase);
    v("align", &Label::align);
    v("justified", &Label::justified);
    v("spacing", &Label::spacing);
    v("maxLines", &Label::maxLines);
    v("effect", &Label::effect);
    v("effectColor", &Label::effectColor);
    v("effectDistance", &Label::effectDistance);
    v("gradient", &Label::gradient);
    v("gradientTop", &Label::gradientTop);
    v("gradientBottom", &Label::gradientBottom);
    v("layoutId", &Label::layoutId);
    v("bCreateTextRoll", &Label::bCreateTextRoll);
  }

  const std::string& Text() const { return text_; }
  void SetText(std::string text);  // up to its first zero byte

  // All of these hold right from the call that set the text. Points count from the node's origin, places in the text
  // are bytes.
  Vec2 PrintedSize() const;               // of the text as it is drawn
  std::string UrlAt(Vec2 point) const;    // of the link there; empty when there is none
  Rect CaretAt(std::size_t place) const;  // before the character there; without width
  std::size_t PlaceAt(Vec2 point) const;  // of the gap between two characters that is nearest
  int CountLetters() const;
  float RollLength() const;  // distance after which a scrolling text repeats; 0 if it fits

  Vec2 NaturalSize() const override;  // of the whole text; the lines break at the widget's width, when it has one
  float WidthInOneLine() const;       // of the whole text, however wide the widget is
  void Fill(Painter& painter) const override;
  void OnEnable() override;

private:
  struct Print;
  const TextRow& Row() const;
  const Print& Placed() const;
  TextRoom Room(Vec2 size) const;
  void Settle() const;

  std::string text_;
  mutable std::unique_ptr<Print> print_;  // what was worked out for the last picture
};

// Called for each label when it becomes active: Module<LabelHooks>().
struct LabelHooks {
  Callback<void(Label& label)> onEnable;
};

}  // namespace engine
