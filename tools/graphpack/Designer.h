#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// Creates the text of a graph file (battle/nodegraph/NodeSession.h) from the files that designers write
// (data/ai/README.md). Throws std::runtime_error, with file and line, for unknown operations.
//
// The graph of a vehicle depends on its side: `friend` files are for those on the player's side, `enemy` files for the
// others.
struct GraphSide {
  std::string_view role;  // "friend" or "enemy"
  char camp;              // 'A' or 'B'
};
std::string PackDesign(const std::filesystem::path& folder, std::string_view name, GraphSide side);

// The files of a folder that no other file uses: the complete graphs, without "friend" and "enemy" in their names.
std::vector<std::string> FindDesigns(const std::filesystem::path& folder);
