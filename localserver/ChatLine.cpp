#include "localserver/ChatLine.h"

#include "base/BBCodeHelper.h"
#include "localserver/lobby/Names.h"

#include <cstdint>

std::string localserver::ChatLine(const std::string& text, std::size_t longest) {
  std::string line;
  std::size_t characters = 0;
  for (const char c : text) {
    const auto byte = std::uint8_t(c);
    if (byte < 0x20 || byte == 0x7F) continue;
    if ((byte & 0xC0) != 0x80 && ++characters > longest) break;
    line += c;
  }
  return line.find_first_not_of(' ') == std::string::npos ? std::string() : line;
}

std::string localserver::LobbyLine(const std::string& text) {
  constexpr std::size_t kLongest = 110;  // as the chat's input
  constexpr std::size_t kRead = 600;     // bytes; nested mark-up in long texts takes very long to find
  return ChatLine(BBCodeHelper::Format(VisiblePart(std::string_view(text).substr(0, kRead))),
                  kLongest);  // invisible characters are removed first: they could hide mark-up
}
