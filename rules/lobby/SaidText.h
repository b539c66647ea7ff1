#pragma once

#include <string>

// What a chat message says. Games with voice messages send the recognised words apart, and leave the text empty.
template <class T> const std::string& SaidText(const T& message) {
  return message.TextContent.empty() ? message.voiceInfo->voiceText : message.TextContent;
}
