#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

namespace localserver {

// Throw it in a handler to refuse a request. Everything that the request did is undone, and the player gets the error
// record of the request's area with this number; their game shows the text with that number
// (rules/lobby/Errors.h).
struct Refused : std::runtime_error {
  explicit Refused(std::uint32_t number, const std::string& message = {})
      : std::runtime_error("refused with " + std::to_string(number) + (message.empty() ? "" : ": " + message)),
        code(number),
        text(message) {}
  std::uint32_t code;
  std::string text;  // for responses over HTTP
};

}  // namespace localserver
