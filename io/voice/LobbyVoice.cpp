#include "io/voice/LobbyVoice.h"

#include "base/Clock.h"
#include "engine/audio/microphone.h"
#include "engine/audio/mixer.h"
#include "engine/engine.h"
#include "io/voice/EchoCanceller.h"
#include "net/session/LobbyServer.h"
#include "net/session/NetSubsystem.h"

#include <opus/opus.h>

#include <algorithm>
#include <array>

using namespace PROTO_VOICE;

namespace {

constexpr std::size_t kPiece = engine::Mixer::kRate / 50;  // 20 ms
// Voice data arrives with the frames, not evenly, so playback begins after a silence of kBuffer. When more than kMost
// has piled up because the game or the connection hung, the excess is skipped.
constexpr std::size_t kBuffer = 3 * kPiece, kMost = 12 * kPiece;
constexpr int kSilence = 2;  // bytes: size of an encoded piece without speech

struct Service : RunDatas<Service> {
  Ref<LobbyVoice> running;
};

}  // namespace

void LobbyVoice::Register() {
  VoicePlatform::Ins().create = [](Events events) { return std::make_unique<LobbyVoice>(std::move(events)); };
  VoicePlatform::Ins().worksHere = [] { return LobbyServer::Ins().hasExtensions; };  // others don't know its requests
}
Ref<LobbyVoice> LobbyVoice::Running() { return Service::Ins().running; }

LobbyVoice::LobbyVoice(Events events)
    : events_(std::move(events)),
      encoder_(opus_encoder_create(engine::Mixer::kRate, 1, OPUS_APPLICATION_VOIP, nullptr), opus_encoder_destroy),
      said_(std::make_shared<engine::LiveSound>()),
      played_(std::make_shared<engine::LiveSound>()) {
  opus_encoder_ctl(encoder_.get(), OPUS_SET_BITRATE(24000));
  opus_encoder_ctl(encoder_.get(), OPUS_SET_DTX(1));
  opus_encoder_ctl(encoder_.get(), OPUS_SET_COMPLEXITY(5));
  Service::Ins().running = this;
}
LobbyVoice::~LobbyVoice() = default;

void LobbyVoice::Retire() {
  OpenMicrophone(false);
  events_ = {};
  Service::Ins().running = nullptr;
}

// ---- LobbyVoice: channel

bool LobbyVoice::JoinChannel(const std::string& channel, const std::string&, std::uint32_t user) {
  OpenMicrophone(false);
  ForgetOthers();
  channel_ = channel;
  self_ = user;
  in_ = wasIn_ = hasLeft_ = deaf_ = paused_ = false;
  muted_ = true;
  NetSubsystem::Send(TCM_VOICE_JOIN{.channel = channel});
  return true;
}

bool LobbyVoice::LeaveChannel() {
  if (channel_.empty()) return true;
  OpenMicrophone(false);
  ForgetOthers();
  channel_.clear();
  in_ = wasIn_ = false;
  hasLeft_ = true;
  NetSubsystem::Send(CMD_TYPE_SOCIAL_VOICE, CM_VOICE_LEAVE);
  return true;
}

void LobbyVoice::Return() {
  if (channel_.empty()) return;
  ForgetOthers();
  wasIn_ |= std::exchange(in_, false);
  NetSubsystem::Send(TCM_VOICE_JOIN{.channel = channel_});
}

void LobbyVoice::Joined(const TSM_VOICE_JOIN& who) {
  if (who.user != self_) {
    talkers_.try_emplace(who.user);
    events_.OnUserJoined(who.user);
    return events_.OnUserMuteAudio(who.user, who.muted);
  }
  if (channel_.empty()) return;
  in_ = true;
  if (!std::exchange(wasIn_, false)) return events_.OnJoinChannelSuccess(self_);
  if (!muted_) NetSubsystem::Send(TCM_VOICE_MUTE{.muted = false});
  events_.OnReJoinChannelSuccess(self_);
}

void LobbyVoice::Left(const TSM_VOICE_LEAVE& who) {
  if (who.user != self_) {
    talkers_.erase(who.user);
    return events_.OnUserOffline(who.user);
  }
  if (who.channel != channel_) return;  // the player has joined another channel in the meantime
  OpenMicrophone(false);
  ForgetOthers();
  channel_.clear();
  in_ = wasIn_ = false;
  events_.OnLeaveChannel();
}

void LobbyVoice::ForgetOthers() {
  for (const auto& [user, talker] : std::exchange(talkers_, {})) events_.OnUserOffline(user);
}

// While the channel is being joined again after a reconnection, the choice counts from the answer on.
bool LobbyVoice::MuteLocalAudioStream(bool mute) {
  if (!in_ && !wasIn_ && !mute) return false;
  if (!OpenMicrophone(!mute)) return false;
  if (in_ && muted_ != mute) NetSubsystem::Send(TCM_VOICE_MUTE{.muted = mute});
  muted_ = mute;
  return true;
}
bool LobbyVoice::MuteAllRemoteAudioStreams(bool mute) {
  deaf_ = mute;
  return true;
}
void LobbyVoice::Pause(bool pause) {
  paused_ = pause;
  OpenMicrophone(!pause && !muted_);
}

// ---- LobbyVoice: sending the player's voice

bool LobbyVoice::OpenMicrophone(bool open) {
  if (open == bool(microphone_)) return true;
  engine::Mixer& mixer = engine::Module<engine::Mixer>();
  if (!open) {
    microphone_ = nullptr;
    mixer.CopyTo({});
    return true;
  }
  said_ = std::make_shared<engine::LiveSound>();
  played_ = std::make_shared<engine::LiveSound>();
  microphone_ = engine::Module<engine::Microphone>().open(said_);
  if (!microphone_) return false;
  mixer.CopyTo(played_);
  echo_ = std::make_unique<EchoCanceller>();
  return true;
}

// One that delivers nothing stays open, also after it was unplugged: closing it would wait for its next sample, and so
// would the game.
void LobbyVoice::KeepMicrophone() {
  constexpr double kPause = 3;  // s between two tries
  const double now = Clock::Now();
  const bool works = microphone_ && !engine::Module<engine::Microphone>().lost(microphone_);
  if (muted_ || paused_ || channel_.empty() || works) workedAt_ = now;
  if (now - workedAt_ < kPause) return;
  workedAt_ = now;
  OpenMicrophone(false);
  OpenMicrophone(true);
}

void LobbyVoice::Update() {
  if (std::exchange(hasLeft_, false)) events_.OnLeaveChannel();
  KeepMicrophone();
  if (!microphone_) return;
  constexpr double kRest = 0.2;  // s; a microphone that was plugged in first delivers the loudspeakers' last sound
  if (!engine::Module<engine::Microphone>().exists()) missedAt_ = Clock::Now();
  if (Clock::Now() - missedAt_ < kRest) {
    said_->Take(said_->Waiting());
    played_->Take(played_->Waiting());
    return;
  }
  if (const std::size_t waiting = said_->Waiting(); waiting > kMost) {  // the game hung
    said_->Take(waiting - kBuffer);
    played_->Take(waiting - kBuffer);
  }
  while (said_->Waiting() >= kPiece) {
    std::vector<float> piece = said_->Take(kPiece), played = played_->Take(kPiece);
    played.resize(kPiece);
    echo_->Clean(piece, played);
    SendVoice(piece);
    DropLatePlayed();
  }
}

// The loudspeakers may have begun before the microphone, or run a little faster. The echo canceller needs what they
// play now: samples that were left over for a whole second are too old.
void LobbyVoice::DropLatePlayed() {
  constexpr std::uint32_t kSecond = 50;  // pieces
  spare_ = std::min(spare_, played_->Waiting());
  if (number_ % kSecond) return;
  if (spare_ > kPiece / 2) played_->Take(spare_);
  spare_ = played_->Waiting();
}

void LobbyVoice::SendVoice(std::span<const float> piece) {
  std::array<unsigned char, 400> packed{};
  const int size =
      opus_encode_float(encoder_.get(), piece.data(), int(piece.size()), packed.data(), int(packed.size()));
  ++number_;
  if (size <= kSilence) return;
  TCM_VOICE_SOUND sound{.number = number_};
  sound.sound.assign(packed.begin(), packed.begin() + size);
  NetSubsystem::Send(std::move(sound));
}

// ---- LobbyVoice: playing the others' voices

LobbyVoice::Talker& LobbyVoice::Of(std::uint32_t user) {
  Talker& talker = talkers_[user];
  if (!talker.sound) {
    talker.decoder = {opus_decoder_create(engine::Mixer::kRate, 1, nullptr), opus_decoder_destroy};
    talker.sound = std::make_shared<engine::LiveSound>();
    engine::Module<engine::Mixer>().PlayLive(talker.sound);
  }
  return talker;
}

void LobbyVoice::PlayVoice(const TSM_VOICE_SOUND& piece) {
  if (deaf_ || !in_) return;
  const Talker& talker = Of(piece.user);
  std::array<float, 6 * kPiece> samples{};  // the longest possible packet
  const int count = opus_decode_float(talker.decoder.get(), reinterpret_cast<const unsigned char*>(piece.sound.data()),
                                      int(piece.sound.size()), samples.data(), int(samples.size()), 0);
  if (count <= 0) return;
  const std::span said = std::span(samples).first(std::size_t(count));
  // A broken packet can be a hundred thousand times too loud. The mixer would turn everything else down for it.
  for (float& sample : said) sample = std::clamp(sample, -1.0f, 1.0f);
  const std::size_t waiting = talker.sound->Waiting();
  if (!waiting) talker.sound->Add(std::vector<float>(kBuffer));
  if (waiting > kMost) talker.sound->Take(waiting - kBuffer);
  talker.sound->Add(said);
}
