#include "io/voice/VoiceChatSubSystem.h"

#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/state/GlobalDatas.h"
#include "engine/workers.h"

#include <algorithm>

namespace {

constexpr float kJoinWindow = 10;  // s
constexpr float kQuiet = 0.2f;     // of the volume, while the player talks

void UpdateMusicSoundVolume(float rate) {
  auto& rates = GameSetting::VolumeRates::Ins();
  rates.MusicVolumeRate = rates.SoundVolumeRate = rate;
  GameSetting::UpdateMusicVolume();
}

std::uint32_t Self() { return std::uint32_t(GlobalDatas::Datas().RoleNumID); }

}  // namespace

// ---- VoiceChatSubSystem: the voice service

void VoiceChatSubSystem::CheckSDKInitedAndInit() {
  if (mRtcEngine) return;
  if (VoicePlatform::Ins().microphoneAllowed())
    InitSDK();
  else
    VoicePlatform::Ins().askForMicrophone();
}

void VoiceChatSubSystem::InitSDK() {
  if (!GameSetting::DeviceIsSupportVoice() || mRtcEngine || !VoicePlatform::Ins().create) return;
  mRtcEngine = VoicePlatform::Ins().create({
      .OnJoinChannelSuccess = {this, &VoiceChatSubSystem::OnJoinChannelSuccess},
      .OnReJoinChannelSuccess = {this, &VoiceChatSubSystem::OnReJoinChannelSuccess},
      .OnLeaveChannel = {this, &VoiceChatSubSystem::OnLeaveChannel},
      .OnUserJoined = {*this, [this](std::uint32_t user) { SetPlayer(user, true); }},
      .OnUserOffline = {this, &VoiceChatSubSystem::RemovePlayer},
      .OnUserMuteAudio = {*this, [this](std::uint32_t user, bool muted) { SetPlayer(user, !muted); }},
  });
}

// Destroying the service takes long, so another thread does it.
void VoiceChatSubSystem::SDKDestroyClearUp(bool RestoreVolume) {
  if (bChannel) SDKLeaveChannel(true);
  if (mRtcEngine) {
    mRtcEngine->Retire();
    bVoiceChatDestroying = true;
    engine::Module<engine::Workers>().Run([ended = std::exchange(mRtcEngine, nullptr), life = Life(), this]() mutable {
      ended.reset();
      return [life, this] {
        if (!life.expired()) bVoiceChatDestroying = false;
      };
    });
  }
  mListVoiceChatInChannelPlayerInfo.clear();
  OnActJoinChannelSuccessCallback = OnActLeaveChannelCallback = {};
  bJoinChannelProcessing = false;
  Forget();
  if (RestoreVolume) UpdateMusicSoundVolume(1);
}

void VoiceChatSubSystem::OnApplicationPause(bool pause) {
  if (mRtcEngine && bChannel && (bListen || bMicOpen)) mRtcEngine->Pause(pause);
}

// ---- VoiceChatSubSystem: channel

void VoiceChatSubSystem::SDKJoinChannel(const std::string& Channel, std::uint32_t Uid, bool OpenMic, bool OpenListen,
                                        VoidFunctionCallback Callback, const std::string& Info) {
  if (!GameSetting::DeviceIsSupportVoice()) return Callback();
  CheckSDKInitedAndInit();
  mChannelName = Channel;
  bTempMicOpen = OpenMic;
  bTempListenOpen = OpenListen;
  OnActJoinChannelSuccessCallback = std::move(Callback);
  bJoinChannelProcessing = true;
  mJoinStartTime = kJoinWindow;
  bChannel = mRtcEngine && mRtcEngine->JoinChannel(Channel, Info, Uid);
  if (bChannel) return;
  bJoinChannelProcessing = false;
  Forget();
  UpdateMusicSoundVolume(1);
  std::exchange(OnActJoinChannelSuccessCallback, {})();
}

void VoiceChatSubSystem::OnJoinChannelSuccess(std::uint32_t uid) {
  bChannel = true;
  bMicOpen = false;
  bListen = bTempListenOpen;
  bJoinChannelProcessing = false;
  SDKMuteLocalAudioStream(!bTempMicOpen, false);  // there may be no microphone
  if (!bListen) SDKMuteAllRemoteAudioStreams(true, false);
  SetPlayer(uid, bMicOpen);
  Services::Ins().PointEvent("战场语音使用", "");
  std::exchange(OnActJoinChannelSuccessCallback, {})();
}

void VoiceChatSubSystem::OnReJoinChannelSuccess(std::uint32_t uid) {
  bChannel = true;
  bJoinChannelProcessing = false;
  SetPlayer(uid, bMicOpen);
}

void VoiceChatSubSystem::Update() {
  if (mRtcEngine) mRtcEngine->Update();
  if (mRtcEngine && bJoinChannelProcessing && (mJoinStartTime -= GameManager::RealDeltaTime()) <= 0)
    bJoinChannelProcessing = false;
}

void VoiceChatSubSystem::SDKLeaveChannel(bool RestoreVolume, VoidFunctionCallback Callback) {
  OnActLeaveChannelCallback = std::move(Callback);
  if (!mRtcEngine || !mRtcEngine->LeaveChannel()) return;
  Forget();
  if (RestoreVolume) UpdateMusicSoundVolume(1);
}

// Also called when the service has removed the player from the channel.
void VoiceChatSubSystem::OnLeaveChannel() {
  bJoinChannelProcessing = false;
  if (bChannel) {
    Forget();
    UpdateMusicSoundVolume(1);
  }
  RemovePlayer(Self());
  std::exchange(OnActLeaveChannelCallback, {})();
}

void VoiceChatSubSystem::Forget() {
  bChannel = bMicOpen = bListen = false;
  mChannelName.clear();
}

void VoiceChatSubSystem::ShowJoinChannelProcessingTipMsg() {
  Services::Ins().Toast(Services::Ins().L("ID_Voice_Operating_Desc"));
}

// ---- VoiceChatSubSystem: microphone and loudspeakers

void VoiceChatSubSystem::SDKMuteLocalAudioStream(bool Mute, bool Save) {
  if (!mRtcEngine) {
    bMicOpen = false;
  } else if (mRtcEngine->MuteLocalAudioStream(Mute)) {
    bMicOpen = !Mute;
    if (Save) GameSetting::LocalCacheMicOpen.Set(bMicOpen);
  }
  SetPlayer(Self(), bMicOpen);
  UpdateMusicSoundVolume(bMicOpen ? kQuiet : 1);
  LeaveWhenSilent();
}

void VoiceChatSubSystem::SDKMuteAllRemoteAudioStreams(bool Mute, bool Save) {
  if (!mRtcEngine) {
    bListen = false;
  } else if (mRtcEngine->MuteAllRemoteAudioStreams(Mute)) {
    bListen = !Mute;
    if (Save) GameSetting::LocalCacheListenOpen.Set(bListen);
  }
  changed();
  LeaveWhenSilent();
}

void VoiceChatSubSystem::Press(ERealTimeButtonType Button, const std::string& Channel) {
  const bool mic = Button == ERealTimeButtonType::MicOnOff;
  if (IsJoinChannelProcessing()) return ShowJoinChannelProcessingTipMsg();
  const auto pressed = [this, mic] {
    if (mic && !bMicOpen) Services::Ins().Toast(Services::Ins().L("ID_Voice_NoMicrophone"));
  };
  if (!bChannel) {
    const VoidFunctionCallback joined{*this, [this, mic, pressed] {
                                        if (mic)
                                          GameSetting::LocalCacheMicOpen.Set(bMicOpen);
                                        else
                                          GameSetting::LocalCacheListenOpen.Set(bListen);
                                        pressed();
                                      }};
    return SDKJoinChannel(Channel, Self(), mic, !mic || GameSetting::LocalCacheListenOpen(), joined, "extra");
  }
  if (!mic) return SDKMuteAllRemoteAudioStreams(bListen, true);
  const bool opens = !bMicOpen;
  SDKMuteLocalAudioStream(bMicOpen, true);
  if (opens) pressed();
}

void VoiceChatSubSystem::LeaveWhenSilent() {
  if (MicCloseAndListenCloseProceedSDKDeseroy && bChannel && !bMicOpen && !bListen) SDKLeaveChannel(true);
}

// ---- VoiceChatSubSystem: players in the channel

bool VoiceChatSubSystem::CheckPlayerIsMicOpen(std::uint32_t Uid) const {
  return std::ranges::any_of(mListVoiceChatInChannelPlayerInfo,
                             [Uid](const auto& player) { return player.Uid == Uid && player.MicOpen; });
}

void VoiceChatSubSystem::SetPlayer(std::uint32_t uid, bool micOpen) {
  auto& players = mListVoiceChatInChannelPlayerInfo;
  const auto player = std::ranges::find(players, uid, &VoiceChatInChannelPlayerInfo::Uid);
  if (player == players.end())
    players.push_back({uid, micOpen});
  else
    player->MicOpen = micOpen;
  changed();
}

void VoiceChatSubSystem::RemovePlayer(std::uint32_t uid) {
  std::erase_if(mListVoiceChatInChannelPlayerInfo, [uid](const auto& player) { return player.Uid == uid; });
  changed();
}
