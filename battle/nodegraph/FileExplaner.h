#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Node-graph files: those of computer players ("AI/"), of levels ("LevelKismit/") and of board-game maps ("RichMan/").
namespace FileExplaner {

// The text of one, from the downloads if it is there, else from what came with the game. Empty when there is none, and
// for a name of anything but letters, digits and single dots: names come from servers.
std::string LoadContent(const std::filesystem::path& downloads, std::string_view resources, std::string_view name);

}  // namespace FileExplaner
