/*
 * Moves the game between its stages and checks which stage events fire and in what order. Each
 * bound stage writes its events to a shared log, which Log() returns and empties, so an
 * expectation covers just the steps since the last one. Two further tests cover the messages that
 * a stage's processor listens to and the background music. Messages are delivered by game.Step(),
 * so the event subsystem has to run beside the stages.
 */
#include "core/stage/StageSubsystem.h"

#include "base/Files.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "engine/assets/store.h"
#include "engine/audio/source.h"
#include "engine/platform.h"
#include "engine/render/camera.h"
#include "engine/workers.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct StageTest : testing::Test {
  TestGame game{{Subsystem<EventSubsystem>("EventSubsystem"), Subsystem<StageSubsystem>("StageSubsystem")}};
  std::string log;

  StageTest() {
    Bind(StageSubsystem::LoginStage(), "login");
    Bind(StageSubsystem::DepotStage(), "lobby");
    Bind(StageSubsystem::ArenaStage(), "battle");
  }
  // An entry is the stage's name, a sign and the number of the other stage: + for create, - for
  // destroy, > for enter and < for leave. "login-2" means that login is destroyed on the way to
  // stage 2, the lobby. An update writes the bare name.
  void Bind(IStage& stage, std::string name) {
    const auto write = [this, name](const char* what) {
      return [this, name, what](StageType other) { log += name + what + std::to_string(int(other)) + " "; };
    };
    StageEvent events;
    events.CreateStageEvent = write("+");
    events.DestoryStageEvent = write("-");
    events.EnterStageEvent = write(">");
    events.LeaveStageEvent = write("<");
    events.StageUpdateEvent = [this, name] { log += name + " "; };
    stage.SetStageEvent(events);
  }
  std::string Log() { return std::exchange(log, {}); }
};

TEST_F(StageTest, FromLoginToTheLobbyIntoABattleAndBack) {
  StageSubsystem::EnterLoginStage(true);
  EXPECT_EQ(Log(), "login+0 login>0 ");
  EXPECT_TRUE(StageSubsystem::LoginStage().IsFromBattleGuideFinished);
  // Login is already the current stage, so entering it again fires nothing.
  StageSubsystem::EnterLoginStage(false);
  EXPECT_EQ(Log(), "");
  StageSubsystem::EnterDepotStage();
  EXPECT_EQ(Log(), "login-2 login<2 lobby+1 lobby>1 ");
  StageSubsystem::EnterArenaStage();
  // On the way into a battle the lobby is left but not destroyed. It still gets its create event
  // when the player returns.
  EXPECT_EQ(Log(), "lobby<3 battle+2 battle>2 ");
  game.Step();
  EXPECT_EQ(Log(), "battle ");
  StageSubsystem::EnterDepotStage();
  EXPECT_EQ(Log(), "battle-2 battle<2 lobby+3 lobby>3 ");
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_Depot);
}

TEST_F(StageTest, AFailingStageIsLeftAllTheSame) {
  StageSubsystem::EnterLoginStage(false);
  StageEvent events;
  events.DestoryStageEvent = [](StageType) { throw std::runtime_error("broken"); };
  // Replaces all events of the login stage, so it writes nothing more to the log.
  StageSubsystem::LoginStage().SetStageEvent(events);
  Log();
  StageSubsystem::EnterDepotStage();
  // The exception from the destroy event doesn't keep the lobby from being created and entered.
  EXPECT_EQ(Log(), "lobby+1 lobby>1 ");
}

TEST_F(StageTest, GuideEventsAreHeardInTheTutorialOnly) {
  // Static, because the handler in the constexpr table below can't capture anything. It is reset
  // here since it outlives a run of the test.
  static int received;
  received = 0;
  static constexpr StageMessage kMessages[] = {
      {MsgType_Arean_Guide, MsgCmd_Aeran_Guide_End, [](const MessageObject& msg) { received += int(*msg.Obj.Int()); }}};
  IStageEventProcessor processor;
  processor.RegisteStageEvents(kMessages);
  // Sends a payload of 1 and returns the sum so far, so a result that stays the same means that
  // the message wasn't heard.
  const auto post = [this] {
    StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_End), 1);
    game.Step();
    return received;
  };
  EXPECT_EQ(post(), 0);
  StageSubsystem::EnterGuideStage();
  EXPECT_EQ(post(), 1);
  processor.UnRegisteStageEvents();
  // Still in the tutorial, but the processor no longer listens.
  EXPECT_EQ(post(), 1);
}

TEST_F(StageTest, MusicPlaysFromTheCamera) {
  // Ten samples of silence.
  constexpr std::uint8_t kWav[] = {'R', 'I', 'F', 'F', 56,  0,   0,   0,   'W',  'A',  'V', 'E', 'f', 'm',  't', ' ',
                                   16,  0,   0,   0,   1,   0,   1,   0,   0x80, 0xBB, 0,   0,   0,   0x77, 1,   0,
                                   2,   0,   16,  0,   'd', 'a', 't', 'a', 20,   0,    0,   0,   0,   0,    0,   0,
                                   0,   0,   0,   0,   0,   0,   0,   0,   0,    0,    0,   0,   0,   0,    0,   0};
  const auto folder = engine::Module<engine::Folders>().Temporary();
  GameUtil::CheckFolder(folder / "Sounds/theme.wav");
  GameUtil::SaveByteToFile(folder / "Sounds/theme.wav", kWav);
  engine::assets::Store().AddPlace(engine::AssetFiles::InFolder(folder));
  engine::Module<engine::Workers>().waits = true;

  const auto node = engine::Node::New("camera");
  node->tag = "MainCamera";
  node->Add<engine::Camera>();
  IStageEventProcessor::PlayStageBGM("");
  IStageEventProcessor::PlayStageBGM("theme");
  // The music is checked after a few steps, not right after the call.
  for (int i = 0; i < 3; ++i) game.Step();
  // The test gave the node just a camera, so the source was added by PlayStageBGM.
  const auto music = node->Get<engine::AudioSource>();
  // Ends the test on failure, because the lines below use the pointer.
  ASSERT_TRUE(music);
  EXPECT_TRUE(music->Playing() && music->loop);
  EXPECT_FLOAT_EQ(music->volume, 0.1f);
}

}  // namespace
