#pragma once

#include <string_view>

// Honest games fight, then the server alone hears again what they have said, and each time the first player says
// something else in one field of all messages of a kind, at other times, or not at all. Prints what that brings;
// returns the number of gains. `only`: one of the recorded battles, "inventions" for messages that these games have
// never sent, or a part of a command's name. Empty: all.
int TryFields(std::string_view only);
