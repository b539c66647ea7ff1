/*
 * Turns text into a row of glyphs with advances and offsets, using HarfBuzz. Family 0 holds the
 * system fonts, and each family added later is a copy of it with its own font in front, so missing
 * characters fall through to the system's. Shape picks a font per character and gathers runs of
 * one font and script in buffer_; Flush shapes each run and appends its letters. As buffer_ and
 * wide_ are shared between the two, calls of Shape must not overlap.
 */
#include "engine/ui/fonts.h"

#include "base/Utf8.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/ui/font_faces.h"
#include "engine/ui/glyphs.h"

#include <harfbuzz/hb-ft.h>
#include <harfbuzz/hb.h>

#include <algorithm>

namespace engine {
namespace {

// The first font has all letters of the game's languages but Thai, which the second one has. The third one is for what
// players write in others, such as Polish, Turkish, Greek or Ukrainian. Each has a regular and a bold file.
struct SystemFont {
  const char* files[2];
  int face, traditional;  // face in the file for the Chinese mainland, and for Taiwan
};
constexpr SystemFont kFonts[] = {
    {{"/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc", "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"},
     2,
     3},
    {{"/usr/share/fonts/truetype/noto/NotoSansThaiUI-Regular.ttf",
      "/usr/share/fonts/truetype/noto/NotoSansThaiUI-Bold.ttf"},
     0,
     0},
    {{"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"}, 0, 0},
};

constexpr std::uint8_t kFirstIdeographs = 0xE3;  // first UTF-8 byte of Chinese characters
constexpr char32_t kLatinEnd = 0x530;            // Latin, Greek and Cyrillic letters are below

std::shared_ptr<Asset> LoadFont(const AssetFile& file) {
  auto font = std::make_shared<FontFile>();
  font->bytes = file.bytes;
  return font;
}
std::shared_ptr<Asset> NoFont() { return std::make_shared<FontFile>(); }

// Converts Latin and Cyrillic letters, as far as the game's languages need it.
char32_t Changed(char32_t c, LetterCase to) {
  if (to == LetterCase::AsWritten) return c;
  const auto within = [c](char32_t first, char32_t last) { return c >= first && c <= last; };
  const bool up = to == LetterCase::Upper;
  // Moves the ranges below onto the letters that are to be changed: for Upper, 'A' … 'Z' becomes
  // 'a' … 'z'.
  const char32_t lower = up ? 0x20 : 0;  // small letters are 0x20 after their capitals
  // 0xD7 and 0xF7 are the signs × and ÷ in the midst of the letters.
  if (within('A' + lower, 'Z' + lower) || (within(0xC0 + lower, 0xDE + lower) && c != 0xD7 && c != 0xF7) ||
      within(0x410 + lower, 0x42F + lower))
    return up ? c - 0x20 : c + 0x20;
  // This Cyrillic block is 0x50 apart: 0x451 (ё) and 0x401 (Ё).
  if (up ? within(0x450, 0x45F) : within(0x400, 0x40F)) return up ? c - 0x50 : c + 0x50;
  // Here capitals are even and their small letters follow: 0x111 (đ) becomes 0x110. The gap from
  // 0x138 to 0x149 is left out because its capitals are odd.
  const bool pairs = within(0x100, 0x137) || within(0x14A, 0x177) || within(0x1E00, 0x1E95) || within(0x1EA0, 0x1EFF);
  if (pairs) return up ? c & ~char32_t(1) : c | 1;
  if (c == 0x1A0 || c == 0x1A1) return up ? 0x1A0 : 0x1A1;  // Vietnamese o and u with horn
  if (c == 0x1AF || c == 0x1B0) return up ? 0x1AF : 0x1B0;
  return c;
}

hb_script_t ScriptOf(char32_t c) {
  // Setting bit 0x20 folds capitals onto small letters, so one range covers both. Digits, spaces
  // and punctuation are common and don't split a run.
  if (c < 0x80) return (c | 0x20) >= 'a' && (c | 0x20) <= 'z' ? HB_SCRIPT_LATIN : HB_SCRIPT_COMMON;
  return hb_unicode_script(hb_unicode_funcs_get_default(), c);
}

}  // namespace

constinit const AssetKind FontFile::kKind{"font", {".ttf", ".otf", ".ttc"}, &LoadFont, &NoFont};

Fonts::Fonts() : buffer_(hb_buffer_create()) {
  Family& own = families_.emplace_back();
  for (const SystemFont& font : kFonts) {
    // Read only in this constructor, so a later change of FontFaces doesn't reach the fonts opened
    // here.
    const int face = Module<FontFaces>().traditional ? font.traditional : font.face;
    for (int bold : {0, 1})
      if (const int opened = Module<Glyphs>().Open(font.files[bold], face); opened >= 0)
        own.fonts[bold].push_back(opened);
  }
}
Fonts::~Fonts() {
  // Entries for fonts that were never used for shaping are null, which HarfBuzz ignores.
  for (hb_font_t* shaper : shapers_) hb_font_destroy(shaper);
  hb_buffer_destroy(buffer_);
}

// A name whose font can't be opened still gets a family, made of the system fonts alone, so the
// next call finds it and doesn't load again.
int Fonts::Find(std::string_view name) {
  const auto known = std::ranges::find(families_, name, &Family::name);
  if (known != families_.end()) return int(known - families_.begin());
  Add(name, assets::Load<FontFile>("Fonts/" + std::string(name)));
  return int(families_.size()) - 1;
}

bool Fonts::Add(std::string_view name, const std::shared_ptr<const FontFile>& file) {
  // A copy, not a reference: push_back below may move the families.
  Family family = families_[0];
  family.name = name;
  const int font = file ? Module<Glyphs>().Open(file) : -1;
  if (font >= 0)
    for (auto& fonts : family.fonts) fonts.insert(fonts.begin(), font);
  families_.push_back(std::move(family));
  return font >= 0;
}

// Fonts are asked in order. If none has the character, the first one is used anyway; -1 means that
// there is no font at all, and Flush then drops the text.
int Fonts::FontFor(const std::vector<int>& fonts, char32_t character) const {
  for (int font : fonts)
    if (Module<Glyphs>().Of(font, character)) return font;
  return fonts.empty() ? -1 : fonts[0];
}

// A word isn't mixed from fonts that draw the same alphabet differently: -1, or the font that has the letters that the
// first one lacks.
int Fonts::FontForWord(const std::vector<int>& fonts, std::string_view word) const {
  // ASCII letters don't decide. If the first font lacks the "Ł" of "Łódź" and a later one has it,
  // the later one is returned for the whole word, "ó" included.
  for (std::size_t at = 0; at < word.size();)
    if (const char32_t c = NextCharacter(word, at); c >= 0x80 && c < kLatinEnd)
      if (const int font = FontFor(fonts, c); font >= 0 && font != fonts[0]) return font;
  return -1;
}

hb_font_t* Fonts::Shaper(int font) {
  // May move the shapers, so the reference is taken afterwards.
  if (std::size_t(font) >= shapers_.size()) shapers_.resize(std::size_t(font) + 1);
  hb_font_t*& shaper = shapers_[std::size_t(font)];
  if (!shaper) {
    hb_face_t* face = hb_ft_face_create_referenced(Module<Glyphs>().Face(font));
    shaper = hb_font_create(face);  // in the font's own units
    // The font keeps its own reference to the face, so this one can go.
    hb_face_destroy(face);
  }
  return shaper;
}

// Neighbouring characters of one font and script are shaped together.
void Fonts::Shape(std::string_view text, int family, bool bold, LetterCase letterCase, std::vector<Letter>& letters) {
  const std::vector<int>& fonts = families_[std::size_t(family)].fonts[bold];
  int font = -1;
  hb_script_t script = HB_SCRIPT_COMMON;
  // First bytes of UTF-8 rise with the character and the following ones stay below 0xC0, so
  // comparing single bytes finds everything from U+3000 up.
  wide_ = std::ranges::any_of(text, [](char byte) { return std::uint8_t(byte) >= kFirstIdeographs; });
  int wordFont = -1;
  for (std::size_t at = 0, wordEnd = 0; at < text.size();) {
    const auto start = std::uint32_t(at);
    if (at >= wordEnd) {
      // A word includes the space or line end after it: in "ab cd" the first ends at 3. Without
      // another one, npos is cut down to the text's end, 5.
      wordEnd = std::min(text.find_first_of(" \n", at), text.size() - 1) + 1;
      wordFont = FontForWord(fonts, text.substr(at, wordEnd - at));
    }
    char32_t character = Changed(NextCharacter(text, at), letterCase);
    // "\r\n" thus makes a single line end.
    if (character == '\r') continue;
    if (character == '\n') {
      // The run so far has to come out before the line end, or the letters would be out of order.
      Flush(text, font, script, letters);
      Letter end;
      end.character = '\n';
      end.at = start;
      letters.push_back(end);
      continue;
    }
    if (character < ' ') character = ' ';
    // Only letters that the word's font really has are taken from it; an ideograph in the same
    // word goes through FontFor.
    const bool ofWord = wordFont >= 0 && character < kLatinEnd && Module<Glyphs>().Of(wordFont, character);
    const int own = ofWord ? wordFont : FontFor(fonts, character);
    const hb_script_t ownScript = ScriptOf(character);
    const bool common = ownScript == HB_SCRIPT_COMMON || ownScript == HB_SCRIPT_INHERITED;
    // A run ends at another font or a second real script. In "abc 12 где" the digits stay with the
    // Latin letters, and "г" begins a new run.
    if (own != font || (!common && script != HB_SCRIPT_COMMON && ownScript != script)) {
      Flush(text, font, script, letters);
      font = own;
      script = HB_SCRIPT_COMMON;
    }
    if (!common) script = ownScript;
    // The cluster is the byte offset in the original text, so each glyph can be traced back to its
    // place there, whatever the case conversion did.
    hb_buffer_add(buffer_, character, start);
  }
  Flush(text, font, script, letters);
}

void Fonts::Flush(std::string_view text, int font, std::uint32_t script, std::vector<Letter>& letters) {
  if (font >= 0 && hb_buffer_get_length(buffer_) > 0) {
    hb_font_t* shaper = Shaper(font);
    // Clearing the buffer also resets these properties, so they are set for each run.
    hb_buffer_set_content_type(buffer_, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_set_direction(buffer_, HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer_, hb_script_t(script));
    // Asks for proportional widths up to the run's end. Passing 0 as the count below turns it off
    // for text with wide characters.
    static constexpr hb_feature_t kNarrow{HB_TAG('p', 'w', 'i', 'd'), 1, 0, unsigned(-1)};
    hb_shape(shaper, buffer_, &kNarrow, wide_ ? 0 : 1);
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer_, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer_, nullptr);
    // Makes the results shares of the font size: 550 units of 1000 become 0.55.
    const float unit = 1 / float(hb_face_get_upem(hb_font_get_face(shaper)));
    for (unsigned i = 0; i < count; ++i) {
      Letter& letter = letters.emplace_back();
      letter.font = std::int16_t(font);
      letter.glyph = glyphs[i].codepoint;
      letter.at = glyphs[i].cluster;
      // Glyphs of one cluster, such as a letter and its mark, belong together; the first one isn't
      // marked.
      letter.joined = i > 0 && glyphs[i].cluster == glyphs[i - 1].cluster;
      std::size_t at = letter.at;
      // Read from the text again, so it is the character as written, before any change of case.
      letter.character = NextCharacter(text, at);
      letter.advance = float(places[i].x_advance) * unit;
      letter.shift = {float(places[i].x_offset) * unit, float(places[i].y_offset) * unit};
    }
  }
  // Also done when there was no font, or the dropped characters would turn up in the next run.
  hb_buffer_clear_contents(buffer_);
}

}  // namespace engine
