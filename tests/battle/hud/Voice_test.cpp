#include "core/setting/GameSetting.h"
#include "core/stage/IStageEventProcessor.h"
#include "io/voice/LobbyVoice.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "net/session/LobbyServer.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"
#include "tests/rig/HudRig.h"

#include <gtest/gtest.h>

namespace {

// A voice service that lets players join at once.
struct Host : VoiceEngine {
  explicit Host(Events received) : events(std::move(received)) {}
  // Accepts the request but doesn't report success yet. As with a real service, the answer comes
  // later, from Update.
  bool JoinChannel(const std::string& channel, const std::string&, std::uint32_t user) override {
    joined = channel;
    self = user;
    return true;
  }
  void Update() override {
    // The exchange clears the user, so each join is reported once and not in every update. The 7
    // is the RoleNumID that Open sets.
    if (std::exchange(self, 0)) events.OnJoinChannelSuccess(7);
  }
  bool LeaveChannel() override { return true; }
  bool MuteLocalAudioStream(bool) override { return true; }
  bool MuteAllRemoteAudioStreams(bool) override { return true; }
  void Pause(bool) override {}
  Events events;
  std::uint32_t self = 0;
  // Static, because the subsystem owns the Host and a test has no pointer to it. The value
  // outlasts the Host.
  static inline std::string joined;
};

struct HudVoice : testing::Test {
  // Everything here has to be in place before Begin.
  void Open(HudRig& hud) {
    VoicePlatform::Ins().create = [](VoiceEngine::Events received) {
      return std::make_unique<Host>(std::move(received));
    };
    GlobalDatas::Datas().RoleNumID = 7;
    ArenaMatch::Ins().VoiceRoomId = "battle_1";
    GameSetting::SetEnabledRealTimeVoice(true);  // the display existed before the service
    hud.Begin();
  }
  static VoiceChatSubSystem& Chat() { return *GameManager::GetSubsystem<VoiceChatSubSystem>(); }
};

TEST_F(HudVoice, KeysSwitchMicrophoneAndVoiceChat) {
  HudRig hud;
  Open(hud);
  EXPECT_TRUE(hud.Shown("VoiceButton") && hud.Shown("MicButton"));
  hud.Play("key b tap");
  EXPECT_EQ(Host::joined, "battle_1");
  EXPECT_TRUE(Chat().IsMicOpen());
  hud.Play("key b tap");
  EXPECT_TRUE(Chat().IsMicOpen()) << "a second press within three seconds is ignored";
  // Works directly after the other key, so the three seconds apply to the microphone key and not
  // to this one.
  hud.Play("key l tap");
  EXPECT_TRUE(Chat().IsListenOpen());
  hud.Look("voice");
  hud.Step(3);
  hud.Play("key b tap");
  EXPECT_FALSE(Chat().IsMicOpen());
  // The buttons disappear at once, without a step in between.
  GameSetting::SetEnabledRealTimeVoice(false);
  EXPECT_FALSE(hud.Shown("VoiceButton") || hud.Shown("MicButton"));
}

// After each login the server says so to players without a team.
TEST_F(HudVoice, ItsChannelBelongsToTheSideAndOutlastsATeam) {
  HudRig hud;
  Open(hud);
  // Registers the handlers of lobby messages, so that the team message below reaches the code that
  // handles it.
  IStageEventProcessor lobby;
  lobby.RegisteStageEvents(AllLobbyMessages());
  hud.Play("key b tap");
  // Without a channel to begin with, the check at the end would say nothing.
  ASSERT_TRUE(Chat().IsInChannel());
  EventSubsystem::InnerProcessMessage(
      MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::SM_TEAM_EXIT));
  hud.Step(1);
  EXPECT_TRUE(Chat().IsInChannel());
}

TEST_F(HudVoice, OtherServersHaveNone) {
  HudRig hud;
  Open(hud);
  LobbyVoice::Register();
  // The first pass shows that the buttons do appear with LobbyVoice registered. Their absence in
  // the second is therefore due to the server alone.
  for (const bool own : {true, false}) {
    LobbyServer::Ins().hasExtensions = own;
    GameSetting::SetEnabledRealTimeVoice(true);  // updates the buttons
    hud.Step(0.1);
    EXPECT_EQ(hud.Shown("VoiceButton"), own);
  }
}

TEST_F(HudVoice, SpectatorsHaveNone) {
  HudRig hud(EBattleMode::EBattleModeNormal, 4, true);
  Open(hud);
  EXPECT_FALSE(hud.Shown("VoiceButton") || hud.Shown("MicButton"));
}

}  // namespace
