#pragma once

#include "core/app/ISubsystem.h"
#include "engine/node.h"

#include <cstdint>

struct StdFunctionGuideStep;

// Guides new players through the lobby, step by step. A step is a row of StdFunctionGuideStep: a conversation, or a
// control that the player should tap, while a mask covers everything else. The top screen starts it
// (lobby/guide/uibase_guide.cpp). The server stores the progress, and the main screen resumes the guide
// (lobby/main/Arrival.h).
//
// Another lesson is a few rows: its controls by the names of the objects above them (StdFunctionGuidePath), and in
// `trigger_components` the taps that lead from the main screen to a step on another one.
class FunctionGuideSubsystem final : public ISubsystem {
public:
  static const StdFunctionGuideStep* GetFunctionGuideStep(std::uint32_t stepId);
  static bool CanUseCompoentCheck(const StdFunctionGuideStep* step);  // whether the step's target can be found
  static bool IsShowSkip(std::uint32_t stepId);
  static float FpsFactor();                                             // for delays: longer on slow devices
  static Ref<engine::Node> TargetOf(const StdFunctionGuideStep& step);  // while it can be seen

  // The next step. Lessons about screens that don't exist yet are left out.
  static int NextStep(const StdFunctionGuideStep& step);
  static int StepToResume();      // where a player who is on the main screen resumes; 0: nowhere
  static bool LeadsIntoBattle();  // they are to tap the play button
  static bool IsLeading();        // something of the guide is on the screen
  static void BattleOver();       // called when the battle's report has arrived

  // The player leaves, or the guide can't continue: everything that waited for its end is done at once.
  enum class Skip { Failed, ByPlayer };
  static void ProcessingSkilGuideStepToEnd(Skip why);
  // A step's target never appears: the rest of its lesson is skipped, and the guide continues with the battle after it.
  static void GiveUpLesson(int guideId);
  // Another screen covers the guide's target, such as a question: it waits, and blocks nothing.
  static bool IsDisturbed();

  // A step that waits until its target is on the screen. After 10 s its lesson ends.
  static void SetFunctionGuide(int guideId);
  // Taps its way to a step of another screen. False when there is none to tap.
  static bool TriggerAutoGoToGuideUI(int guideId);
  // The lesson about guns upgrades the first vehicle, even if the hall shows a better one after a login.
  static void SelectLessonVehicle(int guideId);
  // The player has tapped what the step pointed at.
  static void Follow(const StdFunctionGuideStep& step);

  void Init() override;  // the console's commands "OpenGuide" and "CloseGuide"
  void Update() override;
};
