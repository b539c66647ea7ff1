#pragma once

#include "core/state/RunDatas.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

// A service that transmits voices between the players of a channel. Calls return whether they were accepted; their
// results are reported by the events, on the main thread.
class VoiceEngine {
public:
  struct Events {
    Callback<void(std::uint32_t self)> OnJoinChannelSuccess, OnReJoinChannelSuccess;
    VoidFunctionCallback OnLeaveChannel;
    Callback<void(std::uint32_t user)> OnUserJoined, OnUserOffline;
    Callback<void(std::uint32_t user, bool muted)> OnUserMuteAudio;
  };

  virtual ~VoiceEngine() = default;  // may take long, and runs on another thread
  virtual void Retire() {}           // called before that: it must stop all activity and report nothing more
  virtual void Update() {}           // each frame
  virtual bool JoinChannel(const std::string& channel, const std::string& info, std::uint32_t user) = 0;
  virtual bool LeaveChannel() = 0;
  virtual bool MuteLocalAudioStream(bool mute) = 0;
  virtual bool MuteAllRemoteAudioStreams(bool mute) = 0;
  virtual void Pause(bool pause) = 0;
};

// What the platform has for voice chat: by default nothing, and the game plays without it.
struct VoicePlatform : RunDatas<VoicePlatform> {
  std::function<std::unique_ptr<VoiceEngine>(VoiceEngine::Events events)> create;
  std::function<bool()> worksHere = [] { return true; };  // on this server
  std::function<bool()> microphoneAllowed = [] { return true; };
  VoidFunctionCallback askForMicrophone;  // the answer comes by VoiceChatSubSystem::OnRequestCallBack
};
