// Messages about voice chat.
#include "core/stage/IStageEventProcessor.h"
#include "io/voice/LobbyVoice.h"

using namespace PROTO_VOICE;

namespace {
// The handler is a template argument, so each message gets a plain function that needs no stored
// object. While no LobbyVoice runs, the message is dropped.
template <class T, void (LobbyVoice::*Handle)(const T&)> void ToVoiceChat(const T& record) {
  if (const auto service = LobbyVoice::Running()) (service.get()->*Handle)(record);
}
}  // namespace

std::span<const StageMessage> VoiceMessages() {
  // Static, because the returned span only refers to the rows and they must outlive the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_JOIN, HandledBy<ToVoiceChat<TSM_VOICE_JOIN, &LobbyVoice::Joined>>},
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_LEAVE, HandledBy<ToVoiceChat<TSM_VOICE_LEAVE, &LobbyVoice::Left>>},
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_MUTE, HandledBy<ToVoiceChat<TSM_VOICE_MUTE, &LobbyVoice::Muted>>},
      {CMD_TYPE_SOCIAL_VOICE, SM_VOICE_SOUND, HandledBy<ToVoiceChat<TSM_VOICE_SOUND, &LobbyVoice::PlayVoice>>},
  };
  return kMessages;
}
