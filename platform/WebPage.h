#pragma once

#include <string>

// Opens a page that a server names in the player's browser. Without one the player gets its address to paste elsewhere.
// False: that is no web page, and could start a program.
bool OpenWebPage(const std::string& address);
