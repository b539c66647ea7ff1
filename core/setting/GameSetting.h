#pragma once

#include "core/setting/Setting.h"
#include "core/state/RunDatas.h"

// The player's options. Plain ones are settings: `GameSetting::AimedHelper()`, `GameSetting::AimedHelper.Set(true)`.
// Options that take effect at once have a function: `GameSetting::SetHighFps(60)`. The graphics half is in
// core/setting/GameQuality.h.
namespace GameSetting {

// Sound. What plays is volume × factors: the factors duck it for voice chat and voice lines.
inline constexpr Setting<float> SoundVolume{"PrefsType_SoundVolume", 0.35f, "volume of sounds, 0 to 1"};
inline constexpr Setting<float> MusicVolume{"PrefsType_MusicVolume", 0.5f, "volume of music, 0 to 1"};
struct VolumeRates : RunDatas<VolumeRates> {
  float SoundVolumeRate = 1, MusicVolumeRate = 1;
  float PlayVoiceSoundVolumeRate = 1;
};
void SetPlayVoiceSoundVolumeRate(float rate);
float PlaySoundVolume();
float PlayMusicVolume();
void UpdateMusicVolume();  // of the running stage music, after any of these changed
void EnableGlobalAudioListener(bool Enable);

// Camera and frame rate.
inline constexpr Setting<float> CamRotateSpeed{"PrefsType_CamRotateSpeed", 0.4f, "how fast the camera turns, 0 to 1"};
inline constexpr Setting<float> CamKickoffRotateSpeed{"PrefsType_CamKickoffRotateSpeed", 0.4f,
                                                      "the same while looking around freely"};
float GetCameraRotateFactor(float SpeedFactor);
int HighFps();  // frames a second in battle
void SetHighFps(int fps);
bool EnabledFullScreen();
void SetEnabledFullScreen(bool full);

// Voice chat.
bool DeviceIsSupportVoice();
bool EnabledRealTimeVoice();
void SetEnabledRealTimeVoice(bool on);
inline constexpr Setting<bool> LocalCacheMicOpen{"PrefsType_RealTimeVoice_Mic_OnOff", false, "microphone in battle"};
inline constexpr Setting<bool> LocalCacheListenOpen{"PrefsType_RealTimeVoice_Listen_OnOff", false,
                                                    "hears others in battle"};
inline constexpr Setting<int> RealTimeVoiceEnableBattleCount{"PrefsType_RealTimeVoice_Battle_Count", 0,
                                                             "battles fought; voice chat needs more than 2"};
inline bool IsRealTimeVoiceEnableBattleCount() { return RealTimeVoiceEnableBattleCount() > 2; }
void AddRealTimeCallback(VoidFunctionCallback Callback);
void RemoveRealTimeCallback(const VoidFunctionCallback& Callback);
void ClearRealTimeCallback();

// Battle.
inline constexpr Setting<bool> AimedHelper{"PrefsType_AimedHelper", true, "helps to aim"};
inline constexpr Setting<bool> HideArmor{"PrefsType_HideVehicleArmor", false, "showroom vehicles without armour"};
inline constexpr Setting<bool> StoredShowPlayerName{"PrefsType_ShowPlayerName", true, "names above vehicles"};
bool ShowPlayerName();  // race battles always show them
inline constexpr Setting<bool> CamKickoffHigh{"PrefsType_CamKickHigh", false, "battle camera looks higher"};
inline constexpr Setting<bool> ShowPlayerType{"PrefsType_ShowPlayerHP", true, "hit points above vehicles"};
inline constexpr Setting<bool> IsBattleCameraNear{"PrefsType_CamNear", true, "battle camera is near"};
inline constexpr Setting<bool> AimedToFire{"PrefsType_AimedToFire", false, "fires only once the gun has turned"};
inline constexpr Setting<bool> RightCameraKickoff{"PrefsType_RightCameraKickoff", true,
                                                  "looks around with the right side"};
inline constexpr Setting<bool> AutoManualControl{"PrefsType_ControlType", true, "drives with the joystick"};
inline constexpr Setting<bool> AutoManualControlPc{"PrefsType_ControlType_Pc", true, "the same with keys"};
inline constexpr Setting<bool> EnableBattleCloseTaskChallenge{"PrefsType_BattleCloseTaskChallenge", false,
                                                              "challenge panel closed in battle"};
inline constexpr Setting<bool> VeteranPop{"PrefsType_VeteranPop", false, "the returning player's pop-up was shown"};

void Register();  // adds these to the list of all settings

}  // namespace GameSetting
