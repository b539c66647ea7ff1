#pragma once

namespace ArenaIntro {

// Everybody has loaded: shows what a special battle is about. Whoever shows it calls LockStepManager::DoPlayerLoadOver
// when the player has seen enough. False: there is nothing to show, and the battle may begin.
bool Show();

}  // namespace ArenaIntro
