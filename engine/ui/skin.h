#pragma once

#include "engine/ui/painter.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Sprite;

// How sprites look, by their names. A picture "UI/<name>" among the assets wins; for all others data/ui/skin.txt tells
// what to draw, so that a name without art still shows what it stands for.
class Skin {
public:
  Skin();

  void Read(std::string_view text, std::string_view place);  // replaces the table
  void Draw(Painter& painter, const Sprite& sprite);
  Vec2 NaturalSize(std::string_view sprite);

  // A colour of the table, by name or as "#rrggbb"; may end in "*0.8" (darker), "*1.2" (lighter) or "@0.5"
  // (see-through).
  Color Tint(std::string_view text) const;

  struct Look {
    std::shared_ptr<const Texture> picture;
    BoxLook box;
    bool hasBox = false;
    std::string sign;  // glyph of the sign font, or a shape of the table
    Color signColor;
    float signSize = 0.7f;  // against the shorter side
    Vec2 size{48, 48};
  };
  const Look& Find(std::string_view sprite);

private:
  struct Rule {
    std::string pattern;  // with * for anything and {colour} for a colour's name, which the words may use
    std::string words;
  };
  Look LookUp(const std::string& sprite) const;
  void Apply(Look& look, std::string_view words, std::string_view sprite, int depth) const;
  void ApplyWord(Look& look, std::string_view key, std::string_view value, std::string_view sprite) const;

  std::string place_;
  std::vector<std::pair<std::string, Color>> colors_;
  std::vector<Rule> rules_;
  std::map<std::string, Look, std::less<>> looks_;  // found ones
};

}  // namespace engine
