#pragma once

namespace engine {

// From now on the game may open the machine's microphone. Needs a SoundDevice.
void UseMicrophone();

}  // namespace engine
