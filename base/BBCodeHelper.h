#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Chat lines are shown with colours and links that the game writes. What a player types must not look like them.
namespace BBCodeHelper {

std::string Format(std::string_view text);  // without any mark-up and line breaks

// A line with a link: "Come! [ffc850][url=ZDYQ|812|17]ID_AddTeam[/url][-]".
struct LinkedLine {
  std::string before, text, after;  // `text` is the visible text of the link
  std::vector<std::string> link;    // where it leads, the kind first
  std::string color = "ffc850";     // of the link: six hexadecimal digits
};
std::string Write(const LinkedLine& line);
std::optional<LinkedLine> Read(std::string_view line);  // nothing, unless it has just one link

}  // namespace BBCodeHelper
