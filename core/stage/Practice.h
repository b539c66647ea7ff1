#pragma once

// The practice map and the tutorial take place in the player's own program, while the lobby stays connected.
bool IsPractising();
void LeavePractice();  // for the lobby, if the player is there
bool HasLeftLobby();   // for a battle, or to practise
