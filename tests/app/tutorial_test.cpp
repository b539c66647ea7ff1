// The battle in which new players learn to drive and shoot.
#include "base/Format.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/offline/GuidePlaces.h"
#include "battle/offline/GuideStageEvent.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/Geometry.h"
#include "engine/input.h"
#include "engine/input_script.h"
#include "engine/physics/query.h"
#include "engine/ui/touch.h"
#include "scene/BattleRoot.h"
#include "tests/rig/WholeGame.h"

#include <gtest/gtest.h>

namespace {

using engine::Vec3;
using GameUtil::DistanceWithoutY;
using GuidePlaces::GetCreatePos;

struct Tutorial : testing::Test {
  Tutorial() { game.StepUntil(IsGuide); }
  static bool IsGuide() { return StageSubsystem::IsGuideStage(); }
  static int StepNumber() { return GuideStageEvent::Ins().CurGuideStep(); }
  static VehicleBase& Tank() { return *GameArenaManager::Manager()->GetLocalVehicle(); }
  bool Reaches(int step) {
    return game.StepUntil([step] { return StepNumber() >= step || !IsGuide(); }) && StepNumber() == step;
  }
  void Play(const char* event, double seconds = 0.1) {
    engine::PlayInput(event);
    for (double passed = 0; passed < seconds; passed += 1 / 30.) game.Step();
  }
  WholeGame game{[entered = false]() mutable {  // called again when the tutorial ends with the login
    if (std::exchange(entered, true)) return;
    GameSetting::AutoManualControl.Set(false);
    StageSubsystem::EnterGuideStage();
  }};
};

// The first stretch is driven without steering, so it must be straight and even. The other places must match what the
// script tells players to do.
TEST_F(Tutorial, ItsMapFitsTheScript) {
  ASSERT_TRUE(Reaches(30003));
  const Vec3 start = GetCreatePos(POS_ID::CGStartPos), end = GetCreatePos(POS_ID::CGEndPos),
             drive = GetCreatePos(POS_ID::SelfMoveTo), turn = GetCreatePos(POS_ID::SelfTurnTo);
  const float ahead = GameUtil::GetLineAngle(start, drive);
  EXPECT_NEAR(GameUtil::DeltaAngle(ahead, GameUtil::GetLineAngle(end, drive)), 0, 0.5);
  for (float along = 0; along <= 1; along += 0.05f)
    EXPECT_NEAR(Tank().GetVehicleTerrainHeight(Lerp(start, drive, along)), start.y, 0.3);
  const float aside = GameUtil::DeltaAngle(ahead, GameUtil::GetLineAngle(drive, turn));
  EXPECT_LT(aside, -20) << "to the left";
  EXPECT_NEAR(DistanceWithoutY(drive, turn), 30, 3);

  const auto sees = [](POS_ID from, POS_ID to) {
    const Vec3 up{0, 2.5f, 0};
    return !engine::Linecast(GetCreatePos(from) + up, GetCreatePos(to) + up,
                             engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN));
  };
  const float right = GameUtil::DeltaAngle(ahead, GameUtil::GetLineAngle(turn, GetCreatePos(POS_ID::EnemyOneBireth)));
  EXPECT_GT(right, 30);
  EXPECT_TRUE(sees(POS_ID::SelfTurnTo, POS_ID::EnemyOneBireth));
  EXPECT_TRUE(sees(POS_ID::EnemyTwoBireth, POS_ID::MisllileHit));
  const Vec3 left = GetCreatePos(POS_ID::EnemyTwoMoveL), back = GetCreatePos(POS_ID::EnemyTwoMoveR);
  const Vec3 birth = GetCreatePos(POS_ID::EnemyTwoBireth);
  EXPECT_NEAR(GameUtil::DeltaAngle(GameUtil::GetLineAngle(birth, left), GameUtil::GetLineAngle(back, left)), 0, 3);
}

// The player goes the wrong way, behind the houses, and presses the requested keys until one works.
TEST_F(Tutorial, LeadsAClumsyPlayerToTheLogin) {
  const auto hold = [](const char* key, bool down) {
    engine::PlayInput(std::string("key ") + key + (down ? " down" : " up"));
  };
  const auto aim = [] {  // at the living enemy
    for (const auto& [id, other] : GameArenaManager::Manager()->GetAllVehicles()) {
      if (other->IsTeam() || other->IsDie()) continue;
      const float to = GameUtil::GetLineAngle(Tank().GetPosition(), other->GetPosition());
      engine::PlayInput("look " + std::to_string(GameUtil::DeltaAngle(Tank().GetCameraFollowAngle(), to) * 3) + " 0");
    }
  };
  int last = 0, aimed = 0;  // aimed: frames
  bool sought = false;
  double since = Clock::Now();
  for (int frame = 0; IsGuide(); ++frame) {
    const int step = StepNumber();
    if (std::exchange(last, step) != step) since = Clock::Now();
    ASSERT_LT(Clock::Now() - since, 90) << "stuck at step " << step;
    if (frame % 30 == 0) engine::PlayInput("key space tap");
    if (frame % 30 == 10 && step != 30037) engine::PlayInput("key w tap");
    if (step == 30014 && frame % 60 == 20) hold("d", frame % 120 == 20);
    if (step == 30024 && frame % 60 == 20) engine::PlayInput("key 2 tap");
    if (step == 30026 && frame % 30 == 20) engine::PlayInput("key right-button tap");
    // They look away from the last enemy until a sign shows where it is.
    const bool searches = step == 30037 && !sought;
    if (searches) engine::PlayInput(Clock::Now() - since < 0.01 ? "look 540 0" : "look 0 0");
    if (searches && engine::Find("CanvasGuide/Place")) sought = true;
    aimed = AimedEnemy() ? aimed + 1 : 0;
    if (step == 30037 && aimed > 2) EXPECT_FALSE(engine::Find("CanvasGuide/Place")) << "it covers the hit points";
    if (step == 30020 || (step == 30037 && sought)) aim();
    if (frame % 30 == 25 && !searches) hold("left-button", frame % 60 == 25);
    game.Step(0.05);
  }
  EXPECT_EQ(last, 30040);
  EXPECT_TRUE(sought);
}

// From the first start of the game, with touch alone: there is neither a keyboard nor a mouse.
TEST_F(Tutorial, CanBePlayedWithTouchInputOnly) {
  const auto at = [](const char* button) {
    const Ref<engine::Node> found = engine::Find(button);
    return found ? std::optional(engine::ToScreen(*found)) : std::nullopt;
  };
  const auto touch = [](int finger, const char* how, engine::Vec2 place) {
    engine::PlayInput(Format("touch {0} {1} {2} {3}", finger, how, place.x, place.y));
  };
  // Each finger presses its button for 30 of 40 frames.
  struct Finger {
    int id;
    std::optional<engine::Vec2> place = {};
  } thumb{1}, trigger{2}, swipe{3};
  const auto press = [&](Finger& finger, int frame, const char* button) {
    if (frame % 40 == 0 && !finger.place && (finger.place = at(button))) touch(finger.id, "down", *finger.place);
    if (frame % 40 == 30 && finger.place) touch(finger.id, "up", *std::exchange(finger.place, {}));
  };
  float way = 0;                     // length of the swipe, pixels
  const auto aim = [&](int frame) {  // towards the living enemy, by swipes in the middle of the screen
    const engine::Vec2 middle{700, 300};
    const int beat = frame % 10;
    if (beat == 0)
      for (const auto& [id, other] : GameArenaManager::Manager()->GetAllVehicles())
        if (!other->IsTeam() && !other->IsDie())
          way = std::clamp(3 * GameUtil::DeltaAngle(Tank().GetCameraFollowAngle(),
                                                    GameUtil::GetLineAngle(Tank().GetPosition(), other->GetPosition())),
                           -250.f, 250.f);
    if (beat < 8) touch(swipe.id, beat == 0 ? "down" : "move", middle + engine::Vec2{way * float(beat) / 7, 0});
    if (beat == 8) touch(swipe.id, "up", middle + engine::Vec2{way, 0});
  };
  int last = 0;
  double since = Clock::Now();
  for (int frame = 0; IsGuide(); ++frame) {
    const int step = StepNumber();
    if (std::exchange(last, step) != step) since = Clock::Now();
    ASSERT_LT(Clock::Now() - since, 90) << "stuck at step " << step;
    const bool looks = step == 30020;  // the step asks for no button
    press(thumb, frame, at("NextButton") ? "NextButton" : looks ? "none" : step == 30014 ? "PadLeft" : "PadUp");
    press(trigger, frame + 20,
          looks           ? "none"
          : step == 30024 ? "SkillButton1"
          : step == 30026 ? "KickoffButton"
                          : "FireButton");
    if (step == 30020 || step == 30037) aim(frame);
    game.Step(0.05);
  }
  EXPECT_EQ(last, 30040);
}

// A player who makes mistakes: they let go, shoot when they should drive, and stop on the way.
TEST_F(Tutorial, WaitsForThePlayerAndAcceptsOnlyTheInputOfItsStep) {
  ASSERT_TRUE(Reaches(30010));
  Play("key w tap", 4);  // the officer still speaks
  EXPECT_EQ(StepNumber(), 30010);
  Play("key space tap", 1);
  ASSERT_EQ(StepNumber(), 30011);
  const Vec3 before = Tank().GetPosition();
  for (const char* other : {"key a tap", "key left-button tap", "key right-button tap", "key s tap", "look 90 0"})
    Play(other, 0.5);
  EXPECT_EQ(StepNumber(), 30011);
  EXPECT_LT(Distance(Tank().GetPosition(), before), 0.5);
  Play("key tab down", 0.5);
  EXPECT_FALSE(engine::Find("BluePlayers")) << "there are no players to list";
  Play("key tab up");
  Play("key escape tap", 1);
  EXPECT_TRUE(engine::Find("DialogFrame")) << "it asks whether to quit: there are no options";
  Play("key escape tap", 1);
  EXPECT_TRUE(engine::Find("CanvasArenaUI"));
  Play("key w tap", 1);
  EXPECT_EQ(StepNumber(), 30012);
  DrivingGuide::Ins().OnStop();  // like a wall
  Play("look 0 0", 1);
  const Vec3 stands = Tank().GetPosition();
  Play("look 0 0", 1);
  EXPECT_LT(Distance(Tank().GetPosition(), stands), 0.1);
  Play("key w tap", 1);
  EXPECT_GT(Distance(Tank().GetPosition(), stands), 1);
  EXPECT_TRUE(Reaches(30013));

  // One press of Backspace doesn't end the tutorial, nor does one tap on the button; a second one soon afterwards does.
  const auto skip = engine::ToScreen(*engine::FindBelow(*BattleRoot(), "SkipButton"));
  for (const auto& [how, seconds] : {std::pair{"down", 0.1}, {"up", 4.0}})
    Play(Format("touch 1 {0} {1} {2}", how, skip.x, skip.y).c_str(), seconds);
  Play("key backspace tap", 4);
  Play("key backspace tap", 0.5);
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_Guide);
  EXPECT_FALSE(GameSetting::AutoManualControl()) << "who closes the game now would lose their own choice";
  Play("key backspace tap", 0.5);
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_Login);
}

}  // namespace
