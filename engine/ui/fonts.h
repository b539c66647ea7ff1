#pragma once

#include "engine/assets/asset.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct hb_buffer_t;
struct hb_font_t;

namespace engine {

// A font below "Fonts/" among the assets.
struct FontFile : Asset {
  static const AssetKind kKind;
  std::vector<std::uint8_t> bytes;
};

enum class LetterCase : std::uint8_t { AsWritten, Upper, Lower };

// One glyph of a text. Lengths count against the size of the text's letters.
struct Letter {
  std::int16_t font = -1;  // of Module<Glyphs>(); below 0: none
  std::uint16_t style = 0;
  bool breakBefore = false;  // a line may end there
  bool joined = false;       // combines with the letter before it: a Thai vowel or tone
  bool emoji = false;
  std::uint32_t glyph = 0;  // the glyph's number in the font; for an emoji the number in its name
  char32_t character = 0;
  std::uint32_t at = 0;  // place of its character in the text, in bytes
  float scale = 1;
  float advance = 0;  // to the next one
  Vec2 shift;
};

// Fonts and text layout: Module<Fonts>(). Characters that a font lacks are taken from the next one of its family.
class Fonts {
public:
  Fonts();
  ~Fonts();
  Fonts(const Fonts&) = delete;
  Fonts& operator=(const Fonts&) = delete;

  // The family that begins with the font "Fonts/<name>". An empty or unknown name is the game's own font.
  int Find(std::string_view name);
  // Adds a font under its own name. False if it can't be read; the name then means the game's own font.
  bool Add(std::string_view name, const std::shared_ptr<const FontFile>& file);

  // Appends the letters of a text without mark-up. Neither style nor breaks are set.
  void Shape(std::string_view text, int family, bool bold, LetterCase letterCase, std::vector<Letter>& letters);

private:
  struct Family {
    std::string name;
    std::vector<int> fonts[2];  // thin and bold
  };
  int FontFor(const std::vector<int>& fonts, char32_t character) const;
  int FontForWord(const std::vector<int>& fonts, std::string_view word) const;
  void Flush(std::string_view text, int font, std::uint32_t script, std::vector<Letter>& letters);
  hb_font_t* Shaper(int font);

  std::vector<Family> families_;
  std::vector<hb_font_t*> shapers_;  // by font
  hb_buffer_t* buffer_;              // what is being shaped
  bool wide_ = false;                // in it, quotation marks take the room of an ideograph
};

}  // namespace engine
