#include "localserver/ChatLine.h"

#include "base/BBCodeHelper.h"
#include "base/Utf8.h"
#include "localserver/lobby/Names.h"

#include <unicode/uchar.h>

#include <string_view>

namespace {

// Phones write emoji that the game's fonts don't have: every reader would see crossed boxes. These are in the fonts.
constexpr std::u32string_view kInFonts = U"#*0123456789©®‼⁉™↔↕↖↗↘↙Ⓜ▪▫▶◀☀☁☂☃☎☝☯♀♂♠♣♥♦♨♻⚠⚽⚾✂➡⤴⤵⬅⬆⬇〰〽㊗㊙";

bool IsMissingEmoji(char32_t letter) {
  constexpr char32_t kKeycap = 0x20E3;     // around the letter before it
  constexpr char32_t kPictures = 0x1F000;  // from here on also those that this library is too old to know
  const auto is = [letter](UProperty property) { return u_hasBinaryProperty(UChar32(letter), property) != 0; };
  return letter == kKeycap || ((is(UCHAR_EMOJI) || (letter >= kPictures && is(UCHAR_EXTENDED_PICTOGRAPHIC))) &&
                               kInFonts.find(letter) == kInFonts.npos);
}

}  // namespace

std::string localserver::ChatLine(const std::string& text, std::size_t longest) {
  std::string line;
  std::size_t characters = 0;
  for (std::size_t at = 0; at < text.size();) {
    char32_t letter = NextCharacter(text, at);
    if (letter == U'❤') letter = U'♥';
    if (letter < 0x20 || letter == 0x7F || IsMissingEmoji(letter)) continue;
    if (++characters > longest) break;
    AppendCharacter(line, letter);
  }
  return line.find_first_not_of(' ') == std::string::npos ? std::string() : line;
}

std::string localserver::LobbyLine(const std::string& text) {
  constexpr std::size_t kLongest = 110;  // as the chat's input
  // What readers don't see is removed first: it could hide mark-up.
  return ChatLine(BBCodeHelper::Format(ChatLine(VisiblePart(text), text.size())), kLongest);
}
