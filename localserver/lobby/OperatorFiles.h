#pragma once

#include <string>
#include <string_view>

namespace localserver {

class Lobby;

// Adds an entry to a file in the server's folder, which its operators read: main.cpp tells them about it. Without a
// folder, the entry goes into the log. A file that has become too long is kept as `old-…` until the next one is.
// Returns false if the entry couldn't be written: players shouldn't read then that it was.
//
//   TellOperators(lobby, "complaints.txt", "Ann complains about Bob", "cheats\nThey fly");
bool TellOperators(const Lobby& lobby, const std::string& file, std::string_view heading, std::string_view text);

}  // namespace localserver
