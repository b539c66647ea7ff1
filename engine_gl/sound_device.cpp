#include "engine_gl/sound_device.h"

#include "engine/audio/mixer.h"
#include "engine/log.h"

#include <SDL2/SDL.h>

namespace engine {

SoundDevice::SoundDevice(Mixer& mixer) : mixer_(mixer) {
  SDL_AudioSpec wanted{};
  wanted.freq = Mixer::kRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 1024;  // 21 ms
  wanted.userdata = &mixer;
  wanted.callback = [](void* mixer, Uint8* bytes, int length) {  // on SDL's own thread
    static_cast<Mixer*>(mixer)->Pull({reinterpret_cast<float*>(bytes), std::size_t(length) / sizeof(float)});
  };
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) > 0)
    device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!device_) {
    LogWarning("There is no sound: {0}", SDL_GetError());
    return;
  }
  mixer_.TakeDevice(true);
  SDL_PauseAudioDevice(device_, 0);
}

SoundDevice::~SoundDevice() {
  if (device_) {
    SDL_CloseAudioDevice(device_);  // waits for a running callback
    mixer_.TakeDevice(false);
  }
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace engine
