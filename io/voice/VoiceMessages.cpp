// Messages about voice chat.
#include "core/stage/IStageEventProcessor.h"
#include "io/voice/LobbyVoice.h"

using namespace PROTO_VOICE;

namespace {
template <class T, void (LobbyVoice::*Take)(const T&)> void Tell(const T& record) {
  if (const auto service = LobbyVoice::Running()) (service.get()->*Take)(record);
}
}  // namespace

std::span<const StageMessage> VoiceMessages() {
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_JOIN, HandledBy<Tell<TSM_VOICE_JOIN, &LobbyVoice::Joined>>},
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_LEAVE, HandledBy<Tell<TSM_VOICE_LEAVE, &LobbyVoice::Left>>},
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_MUTE, HandledBy<Tell<TSM_VOICE_MUTE, &LobbyVoice::Muted>>},
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_SOUND, HandledBy<Tell<TSM_VOICE_SOUND, &LobbyVoice::Hear>>},
  };
  return kMessages;
}
