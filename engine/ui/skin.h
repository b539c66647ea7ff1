#pragma once

#include "engine/ui/painter.h"

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The look of sprites, by name. An image file of that name in one of `folders` is preferred; all others are drawn as
// data/ui/skin.txt describes, so that sprites without art are still recognisable.
class Skin {
public:
  Skin();

  void Reload();                                             // the game's own table
  void Read(std::string_view text, std::string_view place);  // replaces it

  struct Use {
    Color color;
    bool mirrored = false, grey = false;
  };
  void Draw(Painter& painter, std::string_view sprite, Rect area, const Use& use);
  Vec2 NaturalSize(std::string_view sprite);
  bool Has(std::string_view sprite) const;  // something is meant for just this name

  // A colour of the table, by name or as "#rrggbb"; may end in "*0.8" (darker), "*1.2" (lighter) or "@0.5"
  // (see-through).
  Color Tint(std::string_view text) const;

  // Whether a name matches a pattern of the tables; `colour` gets the name in place of {colour}.
  bool Fits(std::string_view pattern, std::string_view name, std::string& colour) const;

  std::vector<std::string> folders{"UI/"};  // among the assets; the first one that has the file counts
  // Null if there is no such file. The game also searches what it has downloaded.
  std::function<std::shared_ptr<const Texture>(const std::string& path)> load;

  // Distinguishes pictures without an icon: a character of the item's name. The game fills it.
  std::function<std::string(std::string_view sprite)> mark = [](std::string_view) { return std::string(); };

private:
  struct Look {
    std::shared_ptr<const Texture> picture;
    BoxLook box;
    bool hasBox = false;
    std::vector<Look> below;  // drawn first
    std::string sign;         // a glyph of the sign font, or a shape of the table
    std::string letters;      // instead of a sign
    Color ink;
    float part = 0.7f;  // of the shorter side that the sign takes
    Vec2 size{48, 48};
  };
  struct Stroke {  // a line with round ends, in a square from -1 to 1
    Vec2 from, to;
    float width;
    float light = 1;  // against the ink
  };
  struct Rule {
    std::string pattern;  // with * for anything and {colour} for a colour's name
    std::string words;    // may use that colour, the {name} without folders, and its last {number}
  };
  const Look& Find(std::string_view sprite);
  Look LookUp(const std::string& sprite) const;
  std::shared_ptr<const Texture> PictureOf(std::string_view sprite) const;  // null: there is none
  void ApplyRule(Look& look, std::string_view name, std::string_view sprite, int depth) const;
  void ApplyWord(Look& look, std::string_view key, std::string_view value, std::string_view sprite) const;
  void AddShape(std::string_view name, std::span<const std::string_view> strokes);
  void DrawLook(Painter& painter, const Look& look, Rect area, const Use& use) const;
  void DrawMark(Painter& painter, const Look& look, Rect area, Color ink) const;
  void DrawLetters(Painter& painter, std::string_view letters, Rect area, float size, Color ink) const;

  std::string place_;
  std::vector<std::pair<std::string, Color>> colors_;
  std::vector<Rule> rules_;
  std::map<std::string, std::vector<Stroke>, std::less<>> shapes_;
  std::map<std::string, Look, std::less<>> looks_;  // found ones
  int signs_, letters_;                             // fonts
};

}  // namespace engine
