/*
 * Applies the options for sound, frame rate, window and voice chat, and registers all settings,
 * the graphics ones included. Setters here store the value first and then tell whoever has to act:
 * the music source, GameManager or the voice listeners. Volumes are computed on demand from the
 * player's choice and the temporary factors, so ducking never overwrites what the player has set.
 */
#include "core/setting/GameSetting.h"

#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GameQuality.h"
#include "core/setting/Listeners.h"
#include "core/setting/PageVolume.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalConfig.h"
#include "engine/audio/source.h"
#include "engine/platform.h"
#include "engine/render/camera.h"

namespace GameSetting {
namespace {

constexpr Setting<int> kHighFps{"PrefsType_HighFPS", 30, "frames a second in battle"};
constexpr Setting<bool> kFullScreen{"PrefsType_FullScreen", false, "the game takes the whole screen"};
constexpr Setting<bool> kRealTimeVoice{"PrefsType_RealTimeVoice", true, "voice chat in battle"};

// One instance for the run holds the callbacks for the voice chat switch.
struct VoiceListeners : RunDatas<VoiceListeners>, Listeners<> {
  VoiceListeners() : Listeners("GameSetting.UpdateRealTimeCallback") {}
};

}  // namespace

void SetPlayVoiceSoundVolumeRate(float rate) {
  VolumeRates::Ins().PlayVoiceSoundVolumeRate = std::clamp(rate, 0.0f, 1.0f);
  // Only running music is updated here; sounds get the new factor when PlaySoundVolume is next
  // asked.
  UpdateMusicVolume();
}

float PlaySoundVolume() {
  const VolumeRates& rates = VolumeRates::Ins();
  return SoundVolume() * rates.SoundVolumeRate * rates.PlayVoiceSoundVolumeRate;
}

float PlayMusicVolume() {
  const VolumeRates& rates = VolumeRates::Ins();
  // The factors multiply: a stored 0.5 with a voice factor of 0.2 gives 0.1, and a page rate of 0
  // silences the music whatever the others are.
  return MusicVolume() * rates.MusicVolumeRate * rates.PlayVoiceSoundVolumeRate * PageVolume::Ins().rate;
}

void UpdateMusicVolume() {
  const auto camera = engine::Camera::Main();
  if (!camera) return;
  // The music source sits on the main camera's node. Its volume is scaled down once more: 0.5 with
  // all factors at 1 plays at 0.1. Without a camera or a source nothing happens, so this must be
  // called again once they exist.
  if (const auto music = camera->Node().Get<engine::AudioSource>()) music->volume = PlayMusicVolume() * 0.2f;
}

// Pauses the whole mixer rather than changing a volume, so the stored volumes and factors stay
// untouched.
void EnableGlobalAudioListener(bool Enable) { engine::Module<engine::Mixer>().paused = !Enable; }

float GetCameraRotateFactor(float SpeedFactor) {
  constexpr float slowest = 0.5f, fastest = 1.5f;
  // Maps the setting's 0 to 1 onto 0.5 to 1.5, so the camera still turns at 0. The default 0.4
  // gives 0.9.
  return slowest + (fastest - slowest) * std::clamp(SpeedFactor, 0.0f, 1.0f);
}

int HighFps() {
  const int stored = kHighFps();
  if (stored == 1) return 60;  // earlier versions stored a flag
  // Zero and negative values read as 30; others, such as 144, are returned unchanged. Use this
  // function instead of `kHighFps`, whose raw value may be the old flag.
  return stored <= 0 ? 30 : stored;
}

void SetHighFps(int fps) {
  kHighFps.Set(fps);
  GameManager::UpdateGameTargetFps(StageSubsystem::CurStateType());
}

bool EnabledFullScreen() { return kFullScreen(); }
void SetEnabledFullScreen(bool full) {
  // Without a change, the window isn't resized.
  if (kFullScreen() == full) return;
  kFullScreen.Set(full);
  GameManager::SetWindowSize(full);
}

// Decided by the global configuration, not by testing the device.
bool DeviceIsSupportVoice() { return GlobalConfig::Ins().EnableVoiceChat; }
bool EnabledRealTimeVoice() { return kRealTimeVoice(); }
void SetEnabledRealTimeVoice(bool on) {
  kRealTimeVoice.Set(on);
  // Notifies even if the value is the same. A second change within a frame reaches the listeners
  // in the next one, with the setting already stored.
  VoiceListeners::Ins().Notify();
}
void AddRealTimeCallback(VoidFunctionCallback Callback) { VoiceListeners::Ins().Add(std::move(Callback)); }
void RemoveRealTimeCallback(const VoidFunctionCallback& Callback) { VoiceListeners::Ins().Remove(Callback); }
void ClearRealTimeCallback() { VoiceListeners::Ins().Clear(); }

bool ShowPlayerName() { return StoredShowPlayerName() || Services::Ins().InRaceBattle(); }

// A new setting must be added to this list or to RegisterQuality to be registered. Those in the
// unnamed namespace can only be listed here, as other files can't see them.
void Register() {
  RegisterSettings({&SoundVolume,
                    &MusicVolume,
                    &CamRotateSpeed,
                    &CamKickoffRotateSpeed,
                    &kHighFps,
                    &kFullScreen,
                    &kRealTimeVoice,
                    &LocalCacheMicOpen,
                    &LocalCacheListenOpen,
                    &RealTimeVoiceEnableBattleCount,
                    &AimedHelper,
                    &HideArmor,
                    &StoredShowPlayerName,
                    &CamKickoffHigh,
                    &ShowPlayerType,
                    &IsBattleCameraNear,
                    &AimedToFire,
                    &RightCameraKickoff,
                    &AutoManualControl,
                    &AutoManualControlPc,
                    &EnableBattleCloseTaskChallenge,
                    &VeteranPop});
  RegisterQuality();
}

}  // namespace GameSetting
