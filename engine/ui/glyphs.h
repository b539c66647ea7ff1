#pragma once

#include "engine/render/growing_texture.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace engine {

struct FontFile;

// A glyph's place in a texture. Its box is in pixels from the pen, y up.
struct GlyphPicture {
  std::shared_ptr<const Texture> page;  // null: a glyph without ink, such as a blank
  Rect box;
  Rect part;  // of the page
};

// Fonts, and the pictures of their glyphs: each is drawn once a size, when it is first needed, into pages of one
// channel that all texts and signs share. Module<Glyphs>().
class Glyphs {
public:
  Glyphs();
  ~Glyphs();
  Glyphs(const Glyphs&) = delete;
  Glyphs& operator=(const Glyphs&) = delete;

  // A font file, opened once; collections hold several faces. Below 0, and a log line, when it can't be read.
  int Open(const std::string& file, int face = 0);
  int Open(std::shared_ptr<const FontFile> file);
  FT_FaceRec_* Face(int font) const { return font >= 0 ? fonts_[std::size_t(font)].face : nullptr; }

  // A font's own numbers for its glyphs; 0 when it has none.
  std::uint32_t Named(int font, const std::string& name) const;
  std::uint32_t Of(int font, char32_t character) const;

  float Advance(int font, std::uint32_t glyph);  // from one letter to the next, against the letters' size

  // `glyph` is the glyph's number in the font. `pixels` is the size of the letter square.
  const GlyphPicture& Get(int font, std::uint32_t glyph, int pixels);

private:
  struct Font {
    std::string file;
    int index = 0;
    FT_FaceRec_* face = nullptr;
    std::shared_ptr<const FontFile> content;  // of a font that isn't a file of the system
  };
  int Keep(Font font);
  // Pages fill with rows of glyphs from the bottom up.
  struct Page {
    std::shared_ptr<GrowingTexture> texture;
    int x = 1, y = 1, rowHeight = 0;
  };
  GlyphPicture Draw(int font, std::uint32_t glyph, int pixels);
  Page& PageFor(int width, int height);

  FT_LibraryRec_* library_ = nullptr;
  std::vector<Font> fonts_;
  std::vector<Page> pages_;
  std::map<std::tuple<int, std::uint32_t, int>, GlyphPicture> pictures_;
  std::map<std::pair<int, std::uint32_t>, float> advances_;
};

}  // namespace engine
