#pragma once

#include "engine/ui/painter.h"
#include "engine/ui/text_lines.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

enum class TextEffect : std::uint8_t {
  None,
  Shadow,       // one copy below the letters
  Outline,      // four, towards the corners
  FullOutline,  // eight, all around
};

struct TextInk {
  Color color;
  bool gradient = false;  // of each letter, times the colour
  Color top, bottom;
  TextEffect effect = TextEffect::None;
  Color effectColor;
  Vec2 effectDistance;  // to the right and down
  friend bool operator==(const TextInk&, const TextInk&) = default;
};

// A text that is ready to be drawn, for one number of pixels in a unit.
class TextPicture {
public:
  // `feet` are the positions of the letters; see PlaceLetters.
  TextPicture(const TextRow& row, const TextLines& lines, std::span<const Vec2> feet, const TextInk& ink, float pixels);
  void Draw(Painter& painter) const;

private:
  struct Batch {
    std::shared_ptr<const Texture> page;
    std::vector<UiVertex> vertices;
  };
  struct Stroke {
    Rect area;
    Color color;
  };
  struct Emoji {
    Rect area;
    std::string sprite;
  };
  void AddLetters(const TextRow& row, const TextLines& lines, std::span<const Vec2> feet, const TextInk& ink,
                  Vec2 shift_, bool copy);
  void AddLetter(const Letter& letter, Vec2 foot, float size, Color top, Color bottom, bool slanted);
  void AddStrokes(const TextRow& row, const TextLines& lines, std::span<const Vec2> feet, const TextInk& ink);

  float pixels_;
  std::size_t pass_ = 0;  // the first batch that the letters at work may go to
  std::vector<Batch> batches_;
  std::vector<Stroke> strokes_;
  std::vector<Emoji> emojis_;
  float alpha_;
};

}  // namespace engine
