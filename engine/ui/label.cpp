#include "engine/ui/label.h"

#include "base/Utf8.h"
#include "engine/ui/painter.h"

#include <algorithm>

namespace engine {

void Label::SetText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  AskArrangement();
}

// Until there are fonts, a text is a bar as long as its letters would roughly be.
Vec2 Label::NaturalSize() const {
  float width = 0;
  for (std::size_t at = 0; at < text_.size();) width += NextCharacter(text_, at) < 0x2E80 ? 0.55f : 1.0f;
  return {width * fontSize, text_.empty() ? 0 : fontSize * 1.3f};
}

Vec2 Label::PrintedSize() const {
  const Vec2 natural = NaturalSize();
  return {std::min(natural.x, size.x), std::min(natural.y, size.y)};
}

std::string Label::UrlAt(Vec2) const { return {}; }

void Label::Fill(Painter& painter) const {
  const Rect area = Area();
  const Vec2 text = PrintedSize();
  painter.Fill(
      {area.x + (area.width - text.x) * align.x, area.y + (area.height - text.y) * align.y, text.x, text.y * 0.6f},
      color);
}

}  // namespace engine
