#pragma once

#include "core/app/ISubsystem.h"
#include "io/voice/RealTimeVoiceButton.h"
#include "io/voice/VoiceEngine.h"

#include <string>
#include <vector>

struct VoiceChatInChannelPlayerInfo {
  std::uint32_t Uid = 0;  // number of the player's role
  bool MicOpen = false;
};

// Players talk to each other in channels: a team in its room, and all of a side in battle. While the own microphone is
// open, the game becomes quieter.
class VoiceChatSubSystem final : public ISubsystem {
public:
  static bool IsOffered();  // whether players can talk to each other on this server

  // ---- channel. A callback comes once, also when there is no voice chat at all.
  void SDKJoinChannel(const std::string& Channel, std::uint32_t Uid, bool OpenMic, bool OpenListen,
                      VoidFunctionCallback Callback, const std::string& Info);
  void SDKLeaveChannel(bool RestoreVolume, VoidFunctionCallback Callback = {});
  bool IsInChannel() const { return channel_; }
  std::string ChannelName() const { return rtcEngine_ && channel_ ? channelName_ : std::string(); }
  bool IsJoinChannelProcessing() const { return joinChannelProcessing_ || voiceChatDestroying_; }
  static void ShowJoinChannelProcessingTipMsg();

  // A click on one of the two buttons switches the microphone, or hearing the others. A player who is in no channel
  // joins this one.
  void Press(ERealTimeButtonType Button, const std::string& Channel);

  // ---- the own microphone, and hearing the others. `Save` remembers the choice for the next battle.
  void SDKMuteLocalAudioStream(bool Mute, bool Save);
  void SDKMuteAllRemoteAudioStreams(bool Mute, bool Save);
  bool IsMicOpen() const { return micOpen_; }
  bool IsListenOpen() const { return listen_; }
  bool MicCloseAndListenCloseProceedSDKDeseroy = false;  // players who neither talk nor listen leave the channel

  // ---- the others
  bool CheckPlayerIsMicOpen(std::uint32_t Uid) const;
  VoidFunctionCallback changed;  // players joined, left or switched their microphone, or the own state changed

  void SDKDestroyClearUp(bool RestoreVolume);

  void Update() override;
  void OnApplicationPause(bool pause) override;
  void OnApplicationQuit() override { SDKDestroyClearUp(true); }

  // ---- Nothing in the game calls what follows.
  void OnRequestCallBack() { InitSDK(); }  // the player allows the microphone

private:
  void CheckSDKInitedAndInit();
  void InitSDK();
  void OnJoinChannelSuccess(std::uint32_t uid);
  void OnReJoinChannelSuccess(std::uint32_t uid);
  void OnLeaveChannel();
  void SetPlayer(std::uint32_t uid, bool micOpen);
  void RemovePlayer(std::uint32_t uid);
  void Forget();  // it is in no channel
  void LeaveWhenSilent();

  std::shared_ptr<VoiceEngine> rtcEngine_;
  std::vector<VoiceChatInChannelPlayerInfo> listVoiceChatInChannelPlayerInfo_;  // as they appeared
  VoidFunctionCallback onActJoinChannelSuccessCallback_, onActLeaveChannelCallback_;
  std::string channelName_;
  bool channel_ = false, micOpen_ = false, listen_ = false;
  bool tempMicOpen_ = false, tempListenOpen_ = false;  // what the pending join asks for
  bool joinChannelProcessing_ = false, voiceChatDestroying_ = false;
  float joinStartTime_ = 0;  // s left for the pending join
};
