#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>
#include <span>

namespace engine {

// Parses a file that people write: comments are allowed, and damage throws std::runtime_error with its line.
nlohmann::json ParseJson(std::span<const std::uint8_t> bytes);

}  // namespace engine
