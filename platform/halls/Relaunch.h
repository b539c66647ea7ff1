#pragma once

#include <string>
#include <vector>

// Ends the game and lets the launcher that has started it (ENTRANCE=… on the command line) do it again. `more` are
// further words of its command line, "NAME=value".
void Relaunch(const std::vector<std::string>& more = {});

// Shows the player a message, then exits the game.
void EndGameAfter(const std::string& text);
