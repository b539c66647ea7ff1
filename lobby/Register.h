#pragma once

// Makes the components of the hall known to its scene files, and the lobby's settings to the console.
void RegisterLobby();
