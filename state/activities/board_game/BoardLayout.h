#pragma once

#include "engine/math/types.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The positions of a board's fields, from the files in data/boards, which tools/boards.py writes.
struct BoardLayout {
  static constexpr std::size_t kPlaces = 50;
  int scrolling = 2;                 // 0 horizontal, 1 vertical, 2 both
  std::optional<engine::Vec2> size;  // of the board
  // Offsets from the board's centre, y upwards; nullopt keeps the position in the layout.
  std::vector<std::optional<engine::Vec2>> places;

  // nullopt if the text has too few places.
  static std::optional<BoardLayout> Read(std::string_view text);
  static std::optional<BoardLayout> Load(const std::string& name);
  // The name of the layout for a board with this content: any of them, but always the same one.
  static std::string For(std::string_view board);
};
