/*
 * Feeds SDL's sound output from the mixer, which SDL's thread pulls from through a callback. Open
 * and Close tell the mixer whether a device takes its sound. Keep starts over when the device is
 * missing or has stopped.
 */
#include "engine_gl/sound_device.h"

#include "base/Clock.h"
#include "engine/audio/mixer.h"
#include "engine/log.h"

#include <SDL2/SDL.h>

namespace engine {

SoundDevice::SoundDevice(Mixer& mixer) : mixer_(mixer) {
  Open();
  if (!device_) LogWarning("There is no sound: {0}", SDL_GetError());
}

void SoundDevice::Open() {
  triedAt_ = Clock::Now();
  SDL_AudioSpec wanted{};
  wanted.freq = Mixer::kRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 1024;  // 21 ms
  wanted.userdata = &mixer_;
  wanted.callback = [](void* mixer, Uint8* bytes, int length) {  // on SDL's own thread
    static_cast<Mixer*>(mixer)->Pull({reinterpret_cast<float*>(bytes), std::size_t(length) / sizeof(float)});
  };
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) > 0)
    device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!device_) return;
  // The device opens paused, so the mixer knows of it before the first callback.
  mixer_.TakeDevice(true);
  SDL_PauseAudioDevice(device_, 0);
}

void SoundDevice::Close() {
  if (device_) {
    SDL_CloseAudioDevice(device_);  // waits for a running callback
    mixer_.TakeDevice(false);
    device_ = 0;
  }
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Keep() {
  constexpr double kPause = 5;  // s between two tries, which take some 8 ms each
  // A try at 100 s makes calls before 105 s return here; a working device is also looked at only
  // this often.
  if (Clock::Now() - triedAt_ < kPause) return;
  triedAt_ = Clock::Now();
  if (device_ && SDL_GetAudioDeviceStatus(device_) != SDL_AUDIO_STOPPED) return;
  Close();
  Open();
}

}  // namespace engine
