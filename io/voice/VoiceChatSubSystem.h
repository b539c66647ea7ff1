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
  // ---- channel. A callback comes once, also when there is no voice chat at all.
  void SDKJoinChannel(const std::string& Channel, std::uint32_t Uid, bool OpenMic, bool OpenListen,
                      VoidFunctionCallback Callback, const std::string& Info);
  void SDKLeaveChannel(bool RestoreVolume, VoidFunctionCallback Callback = {});
  bool IsInChannel() const { return bChannel; }
  std::string ChannelName() const { return mRtcEngine && bChannel ? mChannelName : std::string(); }
  bool IsJoinChannelProcessing() const { return bJoinChannelProcessing || bVoiceChatDestroying; }
  static void ShowJoinChannelProcessingTipMsg();

  // A click on one of the two buttons switches the microphone, or hearing the others. A player who is in no channel
  // joins this one.
  void Press(ERealTimeButtonType Button, const std::string& Channel);

  // ---- the own microphone, and hearing the others. `Save` remembers the choice for the next battle.
  void SDKMuteLocalAudioStream(bool Mute, bool Save);
  void SDKMuteAllRemoteAudioStreams(bool Mute, bool Save);
  bool IsMicOpen() const { return bMicOpen; }
  bool IsListenOpen() const { return bListen; }
  bool MicCloseAndListenCloseProceedSDKDeseroy = false;  // players who neither talk nor listen leave the channel

  // ---- the others
  bool CheckPlayerIsMicOpen(std::uint32_t Uid) const;
  VoidFunctionCallback changed;  // players joined, left or switched their microphone, or the own state changed

  void OnRequestCallBack() { InitSDK(); }  // the player allows the microphone
  void SDKDestroyClearUp(bool RestoreVolume);

  void Update() override;
  void OnApplicationPause(bool pause) override;
  void OnApplicationQuit() override { SDKDestroyClearUp(true); }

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

  std::shared_ptr<VoiceEngine> mRtcEngine;
  std::vector<VoiceChatInChannelPlayerInfo> mListVoiceChatInChannelPlayerInfo;  // as they appeared
  VoidFunctionCallback OnActJoinChannelSuccessCallback, OnActLeaveChannelCallback;
  std::string mChannelName;
  bool bChannel = false, bMicOpen = false, bListen = false;
  bool bTempMicOpen = false, bTempListenOpen = false;  // what the pending join asks for
  bool bJoinChannelProcessing = false, bVoiceChatDestroying = false;
  float mJoinStartTime = 0;  // s left for the pending join
};
