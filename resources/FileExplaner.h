#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Node-graph files: those of computer players ("AI/"), of levels ("LevelKismit/") and of board-game maps ("RichMan/").
namespace FileExplaner {

// The text of a graph, from the downloads if it is there, else from the game's own files. Empty if there is none, and
// for names that lead out of these folders, because names come from servers.
std::string LoadContent(const std::filesystem::path& downloads, std::string_view resources, std::string_view name);

}  // namespace FileExplaner
