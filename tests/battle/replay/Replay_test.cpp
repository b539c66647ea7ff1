/*
 * Records a short run of the game and replays it, expecting the same states at any frame rate.
 * Recorded plays with uneven frames and a key press and returns the recording as text. Replayed
 * feeds such text to a new game and returns the first difference, or nothing. Runner is the
 * vehicle in both: it turns the key into an action for the lockstep, and its logic turns the
 * action's effect into a distance.
 */
#include "battle/replay/Replay.h"

#include "base/Files.h"
#include "battle/actions/ControlActions.h"
#include "battle/lockstep/FrameLogic.h"
#include "battle/replay/Recorder.h"
#include "battle/vehicle/ActorProperty.h"
#include "engine/input.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "tests/battle/FreeRun.h"

namespace {

// Moves while the key W is held.
struct Runner : LateVehicle {
  using LateVehicle::LateVehicle;

  struct Logic : FrameLogic {
    float place = 0;
    // Counted in OnTick and not in the synchronised step, so DescribeState leaves it out of what
    // is compared.
    int shown = 0;
    ControlEvent GetLogicType() const override { return ControlEvent::MoveAndRot; }
    void OnSyncTick(int, int deltaTime, bool) override {
      // The property is 1 while the vehicle runs and 0 otherwise, so the place only changes
      // between the two actions.
      place += 0.1f * float(deltaTime * Owner()->GetActorProperty()->GetActorPropertyI(ActPropDef::ControlType));
    }
    void OnTick(int deltaTime) override { shown += OnTickStep(deltaTime); }
    void DescribeState(LogicState& state) const override {
      FrameLogic::DescribeState(state);
      state("place", place);
    }
  };

  void Update(float time) override {
    LateVehicle::Update(time);
    if (!VehicleResLoadFinished) return;
    // Made once the vehicle has loaded, and only if it has none yet, as Update comes here again
    // and again.
    if (!FrameLogicManager::Instance().GetOwnerFrameLogicByType<Logic>(*this))
      FrameLogic::CreateFrameLogic<Logic>(*this, 0);
    const bool run = engine::Module<engine::Input>().Held('w');
    // Only a change is sent: holding the key for 70 frames gives one action at the start and one
    // at the end. The property isn't set here, since it has to change through the lockstep.
    if (std::exchange(runs, run) != run)
      LockStepManager::Instance().AddAction(ChangeControlTypeAction(GetVehicleID(), run));
  }
  ActorProperty* GetActorProperty(const FrameLogic* = nullptr) override { return &properties; }
  void DescribeState(LogicState& state) const override {
    state("running", properties.GetActorPropertyI(ActPropDef::ControlType));
  }
  ActorProperty properties;
  bool runs = false;
};

struct Running : FreeRun {
  Running() {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    VehicleClasses::Ins().make[EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<Runner>(made);
    };
  }
  // Running is created as a plain object inside the tests, which needs a body for the pure virtual
  // function.
  void TestBody() override {}
};

std::string Recorded() {
  Running test;
  const std::string file = (engine::Module<engine::Folders>().Temporary() / "run.txt").string();
  {
    // Starts before the map is entered and ends with this block, so the file is read only after
    // the recorder is gone.
    Recorder recorder(file);
    RunMapStageEvent::Enter("");
    test.StepUntil([] { return LockStepManager::Instance().IsReady(); });
    for (int i = 0; i < 200; ++i) {
      if (i == 50 || i == 120) engine::Module<engine::Input>().FeedKey('w', i == 50);
      // Every third frame is shorter, so the recording itself doesn't rest on an even frame rate.
      test.game.Step(i % 3 ? 0.03 : 0.017);
    }
  }
  return GameUtil::GetStringFromFile(file);
}

std::string Replayed(const std::string& text, double frameRate, int* frames = nullptr) {
  Running test;
  const auto file = engine::Module<engine::Folders>().Temporary() / "run.txt";
  GameUtil::SaveStringToFile(file, text);
  Replay replay(Recording::Read(file.string()), frameRate);
  EXPECT_TRUE(replay.Enter());
  // The bound ends a replay that neither finishes nor differs, which the check after the loop then
  // reports.
  for (int i = 0; i < 10000 && !replay.Done() && replay.Difference().empty(); ++i) test.game.Step(replay.NextFrame());
  EXPECT_TRUE(replay.Done() || !replay.Difference().empty());
  if (frames) *frames = replay.GameFrames();
  return replay.Difference();
}

}  // namespace

TEST(Replay, TheSameOrdersGiveTheSameStateAtAnyFrameRate) {
  const std::string text = Recorded();
  for (const double frameRate : {0., 10., 30., 144.}) {
    int frames = 0;
    EXPECT_EQ(Replayed(text, frameRate, &frames), "") << frameRate;
    // A replay that hardly ran would have no differences either.
    EXPECT_GT(frames, 100) << frameRate;
  }
}

TEST(Replay, NamesTheFirstDifference) {
  std::string text = Recorded();
  const std::size_t order = text.find("key w down");
  ASSERT_NE(order, text.npos);
  // With another key the vehicle stays at rest in the replay, 0, where the recording has it
  // running, 1.
  text.replace(order, 10, "key x down");
  const std::string difference = Replayed(text, 0);
  EXPECT_NE(difference.find("vehicle 10001 running: 0 and 1"), std::string::npos) << difference;
}
