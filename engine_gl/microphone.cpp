#include "engine_gl/microphone.h"

#include "engine/audio/microphone.h"
#include "engine/audio/mixer.h"
#include "engine/engine.h"
#include "engine/log.h"

#include <SDL2/SDL.h>

namespace engine {
namespace {

// Without one, sound servers record what the loudspeakers play instead, also that of other programs.
bool Exists() { return SDL_GetNumAudioDevices(1) > 0; }

std::shared_ptr<void> Open(std::shared_ptr<LiveSound> said) {
  if (!Exists()) return nullptr;
  SDL_AudioSpec wanted{};
  wanted.freq = Mixer::kRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 1;
  wanted.samples = 512;  // 11 ms
  wanted.userdata = said.get();
  wanted.callback = [](void* sound, Uint8* bytes, int length) {  // on SDL's own thread
    static_cast<LiveSound*>(sound)->Add({reinterpret_cast<const float*>(bytes), std::size_t(length) / sizeof(float)});
  };
  const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 1, &wanted, nullptr, 0);
  if (!device) {
    LogWarning("There is no microphone: {0}", SDL_GetError());
    return nullptr;
  }
  SDL_PauseAudioDevice(device, 0);
  // Closing waits for a running callback.
  return {new SDL_AudioDeviceID(device), [said](SDL_AudioDeviceID* open) {
            SDL_CloseAudioDevice(*open);
            delete open;
          }};
}

bool Lost(const std::shared_ptr<void>& opened) {
  return SDL_GetAudioDeviceStatus(*static_cast<SDL_AudioDeviceID*>(opened.get())) == SDL_AUDIO_STOPPED;
}

}  // namespace

void UseMicrophone() { Module<Microphone>() = {.open = Open, .lost = Lost, .exists = Exists}; }

}  // namespace engine
