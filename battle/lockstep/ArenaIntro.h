#pragma once

namespace ArenaIntro {

// Shows the briefing of a special battle once all players have loaded. The briefing calls
// LockStepManager::DoPlayerLoadOver when the player has seen it. False: there is none, and the battle can begin.
// The display defines it, in battle/hud/modes/.
bool Show();

}  // namespace ArenaIntro
