#pragma once

#include "core/app/ISubsystem.h"
#include "engine/node.h"

#include <cstdint>

struct StdFunctionGuideStep;

// Leads new players through the lobby, step by step. A step is a row of StdFunctionGuideStep: a conversation, or a
// control that the player should tap, while a mask covers all else. The screen on top enters it
// (lobby/guide/uibase_guide.cpp). The server keeps how far they have come, and the main screen leads on whoever returns
// to it (lobby/main/Arrival.h).
//
// Another lesson is a few rows: its controls by the names of the objects above them (StdFunctionGuidePath), and in
// `trigger_components` the taps that lead from the main screen to a step on another one.
class FunctionGuideSubsystem final : public ISubsystem {
public:
  static constexpr std::uint32_t kEnd = 201502;  // the last step

  static bool IsFunctionGuideFinish();
  static const StdFunctionGuideStep* GetFunctionGuideStep(std::uint32_t stepId);
  static bool CanUseCompoentCheck(const StdFunctionGuideStep* step);  // it can be told what the step points at
  static bool IsShowSkip(std::uint32_t stepId);
  static float FpsFactor();                                             // for delays: longer on slow devices
  static Ref<engine::Node> TargetOf(const StdFunctionGuideStep& step);  // while it can be seen

  // What follows a step. Lessons about screens that nobody has written yet are left out.
  static int NextStep(const StdFunctionGuideStep& step);
  static int StepToResume();      // where a player who stands on the main screen goes on; 0: nowhere
  static bool LeadsIntoBattle();  // they are to tap the play button
  static bool IsLeading();        // something of the guide is on the screen
  static void BattleOver();       // its report has come

  // The player goes, or the guide can't go on: what waited for its end is there at once.
  enum class Skip { Failed, ByPlayer };
  static void ProcessingSkilGuideStepToEnd(Skip why);
  // What a step needs never comes: the rest of its lesson is left out, and the guide goes on with the battle after it.
  static void GiveUpLesson(int guideId);
  // Another screen lies over those that the guide points at, such as a question: it waits, and holds nobody up.
  static bool IsDisturbed();

  // A step that waits until what it points at is on the screen. After 10 s in vain its lesson ends.
  static void SetFunctionGuide(int guideId);
  // Taps its way to a step of another screen. False when there is none to tap.
  static bool TriggerAutoGoToGuideUI(int guideId);
  // The player has tapped what the step pointed at.
  static void Follow(const StdFunctionGuideStep& step);

  void Update() override;
};
