#pragma once

#include "ui/ScreenType.h"

#include <cstdint>

// The start screens of the special modes. Modes are EMatchModes.
const ScreenType& ModePageOf(std::uint32_t mode);
void OpenModePage(std::uint32_t mode);

// After one of their battles: single players find its start screen below the result, for the next one.
bool ReturnsToModePage();
void ReturnToModePage();
void ResultClosedInBattle();  // the lobby won't show a result, but returns to that screen
