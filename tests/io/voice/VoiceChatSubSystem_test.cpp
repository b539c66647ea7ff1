/*
 * Plays the voice service's side of a conversation with the voice chat subsystem and checks the
 * channel state, the caller's answer and the game's sound volume. OpenService replaces the factory
 * that makes the engine; when the subsystem calls it, the fixture keeps the events it passes
 * along, and a test then sends them by hand. Join only asks for a channel, so the player is in it
 * once OnJoinChannelSuccess has been sent. A test that doesn't call OpenService runs without a
 * service.
 */
#include "io/voice/VoiceChatSubSystem.h"

#include "core/setting/GameSetting.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kSelf = 7, kOther = 8;

// A voice service that accepts or refuses calls as set; the test sends its events.
struct Service : VoiceEngine {
  bool JoinChannel(const std::string&, const std::string&, std::uint32_t) override { return takes; }
  bool LeaveChannel() override { return takes; }
  bool MuteLocalAudioStream(bool) override { return takes; }
  bool MuteAllRemoteAudioStreams(bool) override { return takes; }
  void Pause(bool) override {}
  // Static, since the subsystem owns the instance that the factory makes and a test can't reach
  // it. The value outlives a test, so the fixture sets it again.
  static inline bool takes;
};

class VoiceChat : public testing::Test {
protected:
  VoiceChat() {
    Service::takes = true;
    GlobalDatas::Datas().RoleNumID = kSelf;
  }
  void OpenService() {
    VoicePlatform::Ins().create = [this](VoiceEngine::Events received) {
      events = received;
      return std::make_unique<Service>();
    };
  }
  void Join(bool mic, bool listen) {
    chat().SDKJoinChannel("team", kSelf, mic, listen, [this] { ++answers; }, "");
  }
  static VoiceChatSubSystem& chat() { return *GameManager::GetSubsystem<VoiceChatSubSystem>(); }
  static float Volume() { return GameSetting::VolumeRates::Ins().SoundVolumeRate; }

  UiRig game{{Subsystem<VoiceChatSubSystem>("VoiceChatSubSystem")}};
  VoiceEngine::Events events;
  int answers = 0;
};

TEST_F(VoiceChat, WorksWithoutAService) {
  Join(true, true);
  // Without a service the callback still runs, and at once, so a caller that waits for it goes on.
  EXPECT_EQ(answers, 1);
  EXPECT_FALSE(chat().IsInChannel());
  EXPECT_FALSE(chat().IsJoinChannelProcessing());
  chat().SDKMuteLocalAudioStream(false, true);
  EXPECT_FALSE(chat().IsMicOpen());
  EXPECT_EQ(Volume(), 1);
  chat().SDKLeaveChannel(true);

  OpenService();
  GlobalConfig::Ins().EnableVoiceChat = false;
  Join(true, true);
  EXPECT_EQ(answers, 2);
  EXPECT_FALSE(chat().IsInChannel());
}

TEST_F(VoiceChat, DucksTheGameWhileThePlayerTalks) {
  OpenService();
  Join(true, false);
  EXPECT_TRUE(chat().IsJoinChannelProcessing());
  EXPECT_EQ(answers, 0);
  events.OnJoinChannelSuccess(kSelf);
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(chat().ChannelName(), "team");
  EXPECT_TRUE(chat().CheckPlayerIsMicOpen(kSelf));
  EXPECT_EQ(Volume(), 0.2f);

  events.OnUserJoined(kOther);
  EXPECT_TRUE(chat().CheckPlayerIsMicOpen(kOther));
  events.OnUserMuteAudio(kOther, true);
  EXPECT_FALSE(chat().CheckPlayerIsMicOpen(kOther));

  chat().SDKMuteLocalAudioStream(true, true);
  EXPECT_EQ(Volume(), 1);
  EXPECT_FALSE(GameSetting::LocalCacheMicOpen());
}

TEST_F(VoiceChat, IsLeftIfThePlayerNeitherTalksNorListens) {
  OpenService();
  chat().MicCloseAndListenCloseProceedSDKDeseroy = true;
  Join(true, false);
  events.OnJoinChannelSuccess(kSelf);
  EXPECT_TRUE(chat().IsInChannel());
  // The player joined with listening off, so closing the microphone leaves no reason to stay.
  chat().SDKMuteLocalAudioStream(true, false);
  EXPECT_FALSE(chat().IsInChannel());

  Join(false, false);
  events.OnJoinChannelSuccess(kSelf);
  EXPECT_FALSE(chat().IsInChannel());
}

TEST_F(VoiceChat, StopsWaitingForAnAnswerAfterTenSeconds) {
  OpenService();
  Join(true, true);
  // 9.5 seconds are within the limit, 10.5 in all are beyond it.
  game.Step(9.5);
  EXPECT_TRUE(chat().IsJoinChannelProcessing());
  game.Step(1);
  EXPECT_FALSE(chat().IsJoinChannelProcessing());
  Service::takes = false;
  Join(true, true);
  EXPECT_EQ(answers, 1);
}

TEST_F(VoiceChat, EndsTheServiceOnAnotherThread) {
  OpenService();
  Join(true, true);
  chat().SDKDestroyClearUp(true);
  EXPECT_TRUE(chat().IsJoinChannelProcessing());
  // Bounded to 1000 frames of 0.03 seconds, 30 in all, so a thread that doesn't end fails the test
  // instead of hanging it.
  for (int frame = 0; frame < 1000 && chat().IsJoinChannelProcessing(); ++frame) game.Step(0.03);
  EXPECT_FALSE(chat().IsJoinChannelProcessing());
  EXPECT_FALSE(chat().IsInChannel());
}

}  // namespace
