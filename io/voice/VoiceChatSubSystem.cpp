/*
 * Keeps the player in at most one voice channel through the platform's VoiceEngine, and tracks who
 * has an open microphone there. A join stores its wishes, asks the engine and is completed by
 * OnJoinChannelSuccess, which applies them; leaving is completed by OnLeaveChannel. The engine's
 * events about users go through SetPlayer and RemovePlayer, which both report by changed(). The
 * flags channel_, micOpen_ and listen_ hold what the engine has accepted, and Forget clears them
 * together.
 */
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

// Users of the voice service have 32-bit numbers, so the role's number is converted to match those
// in the player list.
std::uint32_t Self() { return std::uint32_t(GlobalDatas::Datas().RoleNumID); }

}  // namespace

// ---- VoiceChatSubSystem: the voice service

bool VoiceChatSubSystem::IsOffered() {
  const VoicePlatform& platform = VoicePlatform::Ins();
  // `create` comes first: it is empty by default, and then there is nothing else to ask.
  return platform.create && platform.worksHere() && GameSetting::DeviceIsSupportVoice();
}

void VoiceChatSubSystem::CheckSDKInitedAndInit() {
  if (rtcEngine_) return;
  // Unless the player's answer comes at once, rtcEngine_ stays null after asking, and the join
  // that led here ends without a channel.
  if (VoicePlatform::Ins().microphoneAllowed())
    InitSDK();
  else
    VoicePlatform::Ins().askForMicrophone();
}

void VoiceChatSubSystem::InitSDK() {
  // Checked here too, since OnRequestCallBack comes here without passing SDKJoinChannel.
  if (rtcEngine_ || !IsOffered()) return;
  // A user who joins counts as having an open microphone until the engine reports them muted.
  rtcEngine_ = VoicePlatform::Ins().create({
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
  // Must come while the engine still exists, since SDKLeaveChannel has nobody to ask without it.
  if (channel_) SDKLeaveChannel(true);
  if (rtcEngine_) {
    rtcEngine_->Retire();
    voiceChatDestroying_ = true;
    // The exchange leaves rtcEngine_ null at once, so the other methods already treat the service
    // as gone. Until the returned function runs, voiceChatDestroying_ makes Press refuse clicks.
    // That function checks `life` first, because this object may have ended before the engine did.
    engine::Module<engine::Workers>().Run([ended = std::exchange(rtcEngine_, nullptr), life = Life(), this]() mutable {
      ended.reset();
      return [life, this] {
        if (!life.expired()) voiceChatDestroying_ = false;
      };
    });
  }
  // A retired engine reports nothing more, so no event would empty this list.
  listVoiceChatInChannelPlayerInfo_.clear();
  onActJoinChannelSuccessCallback_ = onActLeaveChannelCallback_ = {};
  joinChannelProcessing_ = false;
  Forget();
  if (RestoreVolume) UpdateMusicSoundVolume(1);
}

void VoiceChatSubSystem::OnApplicationPause(bool pause) {
  if (rtcEngine_ && channel_ && (listen_ || micOpen_)) rtcEngine_->Pause(pause);
}

// ---- VoiceChatSubSystem: channel

void VoiceChatSubSystem::SDKJoinChannel(const std::string& Channel, std::uint32_t Uid, bool OpenMic, bool OpenListen,
                                        VoidFunctionCallback Callback, const std::string& Info) {
  if (!IsOffered()) return Callback();
  CheckSDKInitedAndInit();
  channelName_ = Channel;
  tempMicOpen_ = OpenMic;
  tempListenOpen_ = OpenListen;
  onActJoinChannelSuccessCallback_ = std::move(Callback);
  joinChannelProcessing_ = true;
  joinStartTime_ = kJoinWindow;
  // An accepted join already counts as being in the channel, while both audio flags wait for
  // OnJoinChannelSuccess.
  channel_ = rtcEngine_ && rtcEngine_->JoinChannel(Channel, Info, Uid);
  if (channel_) return;
  joinChannelProcessing_ = false;
  Forget();
  UpdateMusicSoundVolume(1);
  // Emptied before it is called, so that it runs once and may itself start a join whose new
  // callback isn't lost.
  std::exchange(onActJoinChannelSuccessCallback_, {})();
}

void VoiceChatSubSystem::OnJoinChannelSuccess(std::uint32_t uid) {
  channel_ = true;
  // Stays false if the engine refuses to open the microphone, since SDKMuteLocalAudioStream
  // changes it only on success.
  micOpen_ = false;
  // Must be set before the microphone is switched: for a player who only listens, LeaveWhenSilent
  // would otherwise find both flags false and could leave the channel just joined.
  listen_ = tempListenOpen_;
  joinChannelProcessing_ = false;
  SDKMuteLocalAudioStream(!tempMicOpen_, false);  // there may be no microphone
  if (!listen_) SDKMuteAllRemoteAudioStreams(true, false);
  SetPlayer(uid, micOpen_);
  Services::Ins().PointEvent("战场语音使用", "");
  std::exchange(onActJoinChannelSuccessCallback_, {})();
}

void VoiceChatSubSystem::OnReJoinChannelSuccess(std::uint32_t uid) {
  // The flags for microphone and listening keep their values, and no callback runs, since nobody
  // asked for this join.
  channel_ = true;
  joinChannelProcessing_ = false;
  SetPlayer(uid, micOpen_);
}

void VoiceChatSubSystem::Update() {
  if (rtcEngine_) rtcEngine_->Update();
  // Running out of time only lets the buttons work again. The join isn't cancelled, so a late
  // success is still handled.
  if (rtcEngine_ && joinChannelProcessing_ && (joinStartTime_ -= GameManager::RealDeltaTime()) <= 0)
    joinChannelProcessing_ = false;
}

void VoiceChatSubSystem::SDKLeaveChannel(bool RestoreVolume, VoidFunctionCallback Callback) {
  onActLeaveChannelCallback_ = std::move(Callback);
  if (!rtcEngine_ || !rtcEngine_->LeaveChannel()) return;
  Forget();
  if (RestoreVolume) UpdateMusicSoundVolume(1);
}

// Also called when the service has removed the player from the channel.
void VoiceChatSubSystem::OnLeaveChannel() {
  joinChannelProcessing_ = false;
  // SDKLeaveChannel clears channel_ itself, so an event that follows it doesn't restore a volume
  // that its caller wanted kept.
  if (channel_) {
    Forget();
    UpdateMusicSoundVolume(1);
  }
  RemovePlayer(Self());
  std::exchange(onActLeaveChannelCallback_, {})();
}

void VoiceChatSubSystem::Forget() {
  channel_ = micOpen_ = listen_ = false;
  channelName_.clear();
}

void VoiceChatSubSystem::ShowJoinChannelProcessingTipMsg() {
  Services::Ins().Toast(Services::Ins().L("ID_Voice_Operating_Desc"));
}

// ---- VoiceChatSubSystem: microphone and loudspeakers

void VoiceChatSubSystem::SDKMuteLocalAudioStream(bool Mute, bool Save) {
  if (!rtcEngine_) {
    micOpen_ = false;
  } else if (rtcEngine_->MuteLocalAudioStream(Mute)) {
    // If the engine refuses, the flag and the saved choice stay as they were.
    micOpen_ = !Mute;
    if (Save) GameSetting::LocalCacheMicOpen.Set(micOpen_);
  }
  SetPlayer(Self(), micOpen_);
  UpdateMusicSoundVolume(micOpen_ ? kQuiet : 1);
  // Comes last, since leaving clears micOpen_ and sets the volume back to 1.
  LeaveWhenSilent();
}

void VoiceChatSubSystem::SDKMuteAllRemoteAudioStreams(bool Mute, bool Save) {
  if (!rtcEngine_) {
    listen_ = false;
  } else if (rtcEngine_->MuteAllRemoteAudioStreams(Mute)) {
    listen_ = !Mute;
    if (Save) GameSetting::LocalCacheListenOpen.Set(listen_);
  }
  changed();
  LeaveWhenSilent();
}

void VoiceChatSubSystem::Press(ERealTimeButtonType Button, const std::string& Channel) {
  const bool mic = Button == ERealTimeButtonType::MicOnOff;
  if (IsJoinChannelProcessing()) return ShowJoinChannelProcessingTipMsg();
  const auto pressed = [this, mic] {
    if (mic && !micOpen_) Services::Ins().Toast(Services::Ins().L("ID_Voice_NoMicrophone"));
  };
  if (!channel_) {
    // The join itself saves nothing, so this stores the result for the pressed button and leaves
    // the other's saved choice alone.
    const VoidFunctionCallback joined{*this, [this, mic, pressed] {
                                        if (mic)
                                          GameSetting::LocalCacheMicOpen.Set(micOpen_);
                                        else
                                          GameSetting::LocalCacheListenOpen.Set(listen_);
                                        pressed();
                                      }};
    // The voice button joins with the microphone closed and listening on; the microphone button
    // asks for an open microphone and takes listening from the saved choice.
    return SDKJoinChannel(Channel, Self(), mic, !mic || GameSetting::LocalCacheListenOpen(), joined, "extra");
  }
  // The current state is passed as `Mute`, which toggles it: a player who hears the others mutes
  // them.
  if (!mic) return SDKMuteAllRemoteAudioStreams(listen_, true);
  // Read before the call changes micOpen_, so that closing the microphone doesn't bring the
  // message about a missing one.
  const bool opens = !micOpen_;
  SDKMuteLocalAudioStream(micOpen_, true);
  if (opens) pressed();
}

void VoiceChatSubSystem::LeaveWhenSilent() {
  if (MicCloseAndListenCloseProceedSDKDeseroy && channel_ && !micOpen_ && !listen_) SDKLeaveChannel(true);
}

// ---- VoiceChatSubSystem: players in the channel

bool VoiceChatSubSystem::CheckPlayerIsMicOpen(std::uint32_t Uid) const {
  return std::ranges::any_of(listVoiceChatInChannelPlayerInfo_,
                             [Uid](const auto& player) { return player.Uid == Uid && player.MicOpen; });
}

void VoiceChatSubSystem::SetPlayer(std::uint32_t uid, bool micOpen) {
  auto& players = listVoiceChatInChannelPlayerInfo_;
  // Keeps one entry for each user: a mute event for an unknown user adds them, and a repeated join
  // only updates them.
  const auto player = std::ranges::find(players, uid, &VoiceChatInChannelPlayerInfo::Uid);
  if (player == players.end())
    players.push_back({uid, micOpen});
  else
    player->MicOpen = micOpen;
  changed();
}

void VoiceChatSubSystem::RemovePlayer(std::uint32_t uid) {
  std::erase_if(listVoiceChatInChannelPlayerInfo_, [uid](const auto& player) { return player.Uid == uid; });
  changed();
}
