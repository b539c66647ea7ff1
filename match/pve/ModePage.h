#pragma once

#include <cstdint>

// The special modes' own pages, from which their battles begin. Modes are EMatchModes.
void OpenModePage(std::uint32_t mode);

// Back in the lobby from one of their battles: who has fought alone finds its page below the result, for the next
// one.
bool ReturnsToModePage();
void ReturnToModePage();
