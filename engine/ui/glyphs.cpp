/*
 * Opens fonts with FreeType and draws their glyphs into shared texture pages. Open hands out a
 * font's index in a list that only grows, so the number stays valid. Get looks a picture up by
 * font, glyph and size; on a miss, Draw renders it and copies it to the place that PageFor finds.
 * Each load overwrites the face's single glyph slot, so Advance and Draw take what they need
 * before anything else is loaded.
 */
#include "engine/ui/glyphs.h"

#include "engine/log.h"
#include "engine/ui/fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <stdexcept>

namespace engine {
namespace {
constexpr int kPageSize = 2048, kRim = 1;  // empty pixels between glyphs, so that they don't bleed into each other
}

Glyphs::Glyphs() {
  if (FT_Init_FreeType(&library_)) throw std::runtime_error("the font library doesn't start");
}
// This runs before the members are destroyed, so the bytes of fonts opened from memory still exist
// while their faces are closed.
Glyphs::~Glyphs() { FT_Done_FreeType(library_); }  // frees all faces too

int Glyphs::Open(const std::string& file, int face) {
  const auto known =
      std::ranges::find_if(fonts_, [&](const Font& font) { return font.file == file && font.index == face; });
  // Failed fonts are in the list as well, so asking again gives -1 without another attempt or log
  // line.
  if (known != fonts_.end()) return known->face ? int(known - fonts_.begin()) : -1;
  Font font{file, face, nullptr, {}};
  if (FT_New_Face(library_, file.c_str(), face, &font.face)) font.face = nullptr;
  return Keep(std::move(font));
}
int Glyphs::Open(std::shared_ptr<const FontFile> file) {
  Font font{file->name, 0, nullptr, {}};
  const auto size = FT_Long(file->bytes.size());
  if (FT_New_Memory_Face(library_, file->bytes.data(), size, 0, &font.face)) font.face = nullptr;
  // FreeType reads from these bytes for as long as the face is open and makes no copy, so the font
  // has to hold on to the file.
  font.content = std::move(file);
  return Keep(std::move(font));
}
int Glyphs::Keep(Font font) {
  if (!font.face)
    LogError("The font {0} can't be read, so letters are missing (./setup installs the fonts)", font.file);
  fonts_.push_back(std::move(font));
  return fonts_.back().face ? int(fonts_.size()) - 1 : -1;
}

std::uint32_t Glyphs::Named(int font, const std::string& name) const {
  return Face(font) ? FT_Get_Name_Index(Face(font), name.c_str()) : 0;
}
std::uint32_t Glyphs::Of(int font, char32_t character) const {
  return Face(font) ? FT_Get_Char_Index(Face(font), character) : 0;
}

float Glyphs::Advance(int font, std::uint32_t glyph) {
  // A new entry starts at 0 and stays so if the font or glyph can't be loaded; it isn't tried
  // again.
  const auto [found, fresh] = advances_.try_emplace({font, glyph});
  // Without scaling the metrics are in font units, whatever pixel size Draw has set: 1024 of 2048
  // units give 0.5, which is 10 at a letter size of 20.
  if (FT_Face face = Face(font); fresh && face && !FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE))
    found->second = float(face->glyph->metrics.horiAdvance) / float(face->units_per_EM);
  return found->second;
}

const GlyphPicture& Glyphs::Get(int font, std::uint32_t glyph, int pixels) {
  // Glyphs without a picture are remembered too. References into a map survive later insertions,
  // so callers may keep the result.
  const auto [found, fresh] = pictures_.try_emplace({font, glyph, pixels});
  if (fresh) found->second = Draw(font, glyph, pixels);
  return found->second;
}

GlyphPicture Glyphs::Draw(int font, std::uint32_t glyph, int pixels) {
  FT_Face face = Face(font);
  if (!face || FT_Set_Pixel_Sizes(face, 0, FT_UInt(std::clamp(pixels, 1, kPageSize / 2))) ||
      FT_Load_Glyph(face, glyph, FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT))
    return {};
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  const int width = int(bitmap.width), height = int(bitmap.rows);
  if (width == 0 || height == 0 || width + 2 * kRim > kPageSize || height + 2 * kRim > kPageSize) return {};
  Page& page = PageFor(width, height);
  // With a height of 10 and page.y at 1, row 0 goes to texture row 10 and row 9 to texture row 1.
  for (int row = 0; row < height; ++row)  // bitmaps run from the top down, textures from the bottom up
    std::copy_n(bitmap.buffer + row * bitmap.pitch, width,
                &page.texture->pixels[std::size_t((page.y + height - 1 - row) * kPageSize + page.x)]);
  ++page.texture->revision;
  constexpr float kShare = 1.0f / kPageSize;
  // The box's lower edge is the bitmap's top less its height: 12 - 15 = -3 reaches three pixels
  // below the baseline.
  const GlyphPicture picture{
      page.texture,
      {float(face->glyph->bitmap_left), float(face->glyph->bitmap_top - height), float(width), float(height)},
      {float(page.x) * kShare, float(page.y) * kShare, float(width) * kShare, float(height) * kShare}};
  page.x += width + kRim;
  page.rowHeight = std::max(page.rowHeight, height);
  // Rows from here up are still empty and those below `finished` no longer change, so new pixels
  // appear only in between.
  page.texture->begun = page.y + page.rowHeight;
  return picture;
}

// Only the last page is tried; gaps in earlier ones stay empty. At x = 2000 a glyph 60 wide would
// need 2061 pixels, so it starts a new row. Draw has already refused glyphs too large for an empty
// page. The reference holds only until the next page is added.
Glyphs::Page& Glyphs::PageFor(int width, int height) {
  if (!pages_.empty()) {
    Page& page = pages_.back();
    if (page.x + width + kRim > kPageSize) {
      page.x = kRim;
      page.y += page.rowHeight + kRim;
      page.rowHeight = 0;
      page.texture->finished = page.y;
    }
    if (page.y + height + kRim <= kPageSize) return page;
  }
  auto texture = std::make_shared<GrowingTexture>();
  texture->name = "glyphs";
  texture->width = texture->height = kPageSize;
  texture->channels = 1;
  texture->mipmaps = false;
  texture->wrap = TextureWrap::Clamp;
  texture->pixels.resize(std::size_t(kPageSize) * kPageSize);
  return pages_.emplace_back(Page{std::move(texture)});
}

}  // namespace engine
