#pragma once

#include "engine/audio/live_sound.h"
#include "io/voice/VoiceEngine.h"
#include "protocol/PROTO_VOICE.h"

#include <map>
#include <memory>
#include <span>
#include <string>

class EchoCanceller;
struct OpusDecoder;
struct OpusEncoder;

// Voices over the connection to the lobby, which holds during battles too: pieces of 20 ms, packed with Opus, that the
// server hands to all others of the channel.
class LobbyVoice final : public VoiceEngine, public Tracked {
public:
  static void Register();            // from now on voice chat has a service
  static Ref<LobbyVoice> Running();  // or none

  explicit LobbyVoice(Events events);
  ~LobbyVoice() override;
  bool JoinChannel(const std::string& channel, const std::string& info, std::uint32_t user) override;
  bool LeaveChannel() override;
  bool MuteLocalAudioStream(bool mute) override;
  bool MuteAllRemoteAudioStreams(bool mute) override;
  void Pause(bool pause) override;
  void Update() override;
  void Retire() override;

  void Return();  // the player is back in the lobby after a reconnect

  // The server's messages.
  void Joined(const PROTO_VOICE::TSM_VOICE_JOIN& who);
  void Left(const PROTO_VOICE::TSM_VOICE_LEAVE& who);
  void Muted(const PROTO_VOICE::TSM_VOICE_MUTE& who) { events_.OnUserMuteAudio(who.user, who.muted); }
  void PlayVoice(const PROTO_VOICE::TSM_VOICE_SOUND& piece);

private:
  struct Talker {
    std::shared_ptr<OpusDecoder> decoder;
    std::shared_ptr<engine::LiveSound> sound;
  };
  bool OpenMicrophone(bool open);
  void KeepMicrophone();
  void DropLatePlayed();
  void SendVoice(std::span<const float> piece);
  Talker& Of(std::uint32_t user);
  void ForgetOthers();

  Events events_;
  std::string channel_;  // the channel that the player wants to join; empty: none
  std::uint32_t self_ = 0;
  bool in_ = false, wasIn_ = false;  // whether the player is in a channel: now; before the connection dropped
  bool hasLeft_ = false;             // and the owner hasn't been told yet
  bool muted_ = true, deaf_ = false;
  bool paused_ = false;  // the game is minimised
  std::map<std::uint32_t, Talker> talkers_;

  std::shared_ptr<OpusEncoder> encoder_;
  std::unique_ptr<EchoCanceller> echo_;
  std::shared_ptr<engine::LiveSound> said_, played_;  // the player's voice; the output of their loudspeakers
  std::shared_ptr<void> microphone_;
  double workedAt_ = 0;       // Clock::Now() when the microphone last worked, or was opened again
  double missedAt_ = -1;      // Clock::Now() when the machine last had none
  std::uint32_t number_ = 0;  // number of voice packets sent
  std::size_t spare_ = 0;     // samples that `played_` has had too many since the last whole second
};
