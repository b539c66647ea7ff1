#pragma once

// Makes the game's own widgets known to layout files, and lets the resources switch all listeners. Runs once the
// subsystems exist.
void RegisterWidgets();
