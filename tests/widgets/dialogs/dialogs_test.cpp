/*
 * Asks questions in all the ways the game has and checks which answer comes back. PushDialog puts
 * a question on the stack of screens, where it waits its turn, while ShowDialog opens one outside
 * the stack; both appear under the node name DialogFrame, so several tests mix them to see that
 * neither closes or replaces the other. Other kinds of dialog are pushed as screens with their own
 * data. Answers arrive in callbacks that write to local variables, and steps of half a second let
 * a dialog finish opening or closing before the next check.
 */
#include "base/Enum.h"
#include "base/Format.h"
#include "engine/ui/touch.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

class BigDiaLogUILogic;
class CustomDialogUILogic;
class DialogInputUILogic;
class TimeDialogUILogic;
class WaitingUILogic;

namespace {

TEST(Dialogs, AQuestionAskedByAnAnswerKeepsItsOwnAnswer) {
  UiRig ui(StageType_Depot);
  int bought = 0;
  // The answer opens the next dialog while the click on the first is still being handled. If the
  // first cleared its callbacks after calling them, it would wipe out those of "Buy?" and bought
  // would stay 0.
  UIHelper::ShowDialog({"Retry?", "OK", [&] { UIHelper::ShowDialog({"Buy?", "OK", [&] { ++bought; }, "Cancel"}); }});
  ui.Click("OKButton");
  EXPECT_EQ(ui.Text("DialogDescTmp"), "Buy?");
  EXPECT_TRUE(ui.Shown("CancelButton"));
  ui.Click("OKButton");
  EXPECT_EQ(bought, 1);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

// The first dialog is closing when its answer asks the second question, whichever way both are shown.
TEST(Dialogs, AClosingDialogDoesntCloseTheNextOne) {
  UiRig ui;
  // The chain goes from the stack to outside and back to the stack, so that both changes are
  // tried.
  UIHelper::PushDialog(
      {"First", "OK", [] { UIHelper::ShowDialog({"Second", "OK", [] { UIHelper::PushDialog({"Third", "OK"}); }}); }});
  for (const char* text : {"First", "Second", "Third"}) {
    ui.Step(0.5);
    EXPECT_EQ(ui.Text("DialogDescTmp"), text);
    ui.Click("OKButton");
  }
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
}

TEST(Dialogs, QuestionsOutsideTheStackOpenLikeThoseOnIt) {
  UiRig ui;
  UIHelper::PushDialog({"On the stack", "OK"});
  // The first round closes the dialog on the stack, the second the one that the first round opened
  // outside it. Either way the next one has to begin small again.
  for (int i = 0; i < 2; ++i) {
    ui.Step(0.5);
    ui.Click("OKButton");
    ui.Step(0.5);
    UIHelper::ShowDialog({"Outside", "OK"});
    const auto window = ui.Find("DialogFrame/Window");
    // Read before any Step: a scale below 1 shows that the opening has begun anew and isn't left
    // at its end.
    EXPECT_LT(window->LocalScale().x, 1);
    ui.Step(0.5);
    EXPECT_FLOAT_EQ(window->LocalScale().x, 1);
  }
}

TEST(Dialogs, NothingOfTheScreenBelowCanBeTouched) {
  UiRig ui;
  UIHelper::ShowRuleDes({.Title = "Help", .Rule = "Rules"});
  ui.Step(0.5);
  const auto close = ui.Find("CloseButton");
  // Its own panel lifts the button above the rest of its screen; the dialog has to lie higher
  // still.
  close->GetOrAdd<engine::Panel>()->depth = 3;
  const engine::Vec2 place = engine::ToScreen(*close);
  // Makes sure that the button does get touches at this place before the dialog opens. Otherwise
  // the last check would prove nothing.
  ASSERT_TRUE(engine::TouchAt(place)->Node().IsBelow(*close));
  UIHelper::ShowDialog({"Really?", "OK"});
  ui.Step(0.5);
  EXPECT_TRUE(engine::TouchAt(place)->Node().IsBelow(*ui.Find("DialogFrame")));
}

TEST(Dialogs, EachQuestionIsAskedAfterTheOthers) {
  UiRig ui;
  std::string answers;
  // The text is captured by value because the answer comes long after ask has returned.
  const auto ask = [&](const char* text) { UIHelper::PushDialog({text, "OK", [&answers, text] { answers += text; }}); };
  ask("A");
  ask("B");  // in the same frame
  ui.Step(0.5);
  // A is on the screen by now, so this one joins a queue that has already begun.
  ask("C");
  for (const char* text : {"A", "B", "C"}) {
    EXPECT_EQ(ui.Text("DialogDescTmp"), text);
    ui.Click("OKButton");
    ui.Step(0.5);
  }
  EXPECT_EQ(answers, "ABC");
  EXPECT_FALSE(ui.Shown("DialogFrame"));
}

// "The server can't be reached: try again" mustn't be replaced by a less urgent question.
TEST(Dialogs, AQuestionOutsideTheStackIsntReplaced) {
  UiRig ui;
  UIHelper::ShowDialog({"Try again?", "OK"});
  ui.Step(0.5);
  UIHelper::PushDialog({"Lower quality?", "OK"});
  for (const char* text : {"Try again?", "Lower quality?"}) {
    // In the first round this gives the pushed question time to push in wrongly; "Try again?" must
    // still be there.
    ui.Step(0.5);
    EXPECT_EQ(ui.Text("DialogDescTmp"), text);
    ui.Click("OKButton");
  }
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
}

TEST(Dialogs, ASecondTapClosesNothingElse) {
  UiRig ui;
  UIHelper::PushDialog({"Below", "OK"}, true);
  UISubsystem::PushUIPlugin<BigDiaLogUILogic>(nullptr, BigDialogData{.mTitle = "Above", .mOKStr = "OK"});
  ui.Step(0.5);
  // The place is kept because the second tap has to hit the same spot while the upper dialog is
  // closing. It must not reach the dialog below.
  const engine::Vec2 button = ToScreen(*ui.Find("BigDiaLogFrame/OKButton"));
  ui.Tap(button);
  ui.clock.Advance(0.4);  // long enough for a second click
  ui.Tap(button);
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("BigDiaLogFrame"));
  EXPECT_TRUE(ui.Shown("DialogFrame"));
}

TEST(Dialogs, ACoveredDialogStillAnswers) {
  UiRig ui;
  int answers = 0;
  UIHelper::PushDialog({"Below", "OK", [&] { ++answers; }});
  UISubsystem::PushUIPlugin<WaitingUILogic>();  // it hides the screens below it
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
  // Once uncovered, the dialog must still have its callback, not only its look.
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  ui.Click("OKButton");
  EXPECT_EQ(answers, 1);
}

TEST(Dialogs, ShowOnlyTheButtonsThatHaveCaptions) {
  UiRig ui;
  const auto place = [&](const char* button) { return ui.Find(button)->LocalPosition().x; };
  UIHelper::ShowDialog({"Both", "Yes", {}, "No"});
  ui.Step(0.5);
  EXPECT_EQ(place("OKButton"), 135);
  EXPECT_EQ(place("CancelButton"), -135);
  // Shown without closing the one before, so the places of two buttons must be replaced: a single
  // OK moves from 135 to the middle.
  UIHelper::ShowDialog({"One", "OK"});
  EXPECT_EQ(place("OKButton"), 0);
  EXPECT_FALSE(ui.Shown("CancelButton"));
  // A lone "no" isn't centred but keeps its place at the left.
  UIHelper::ShowDialog({.Desc = "Later", .CancelStr = "No"});
  EXPECT_FALSE(ui.Shown("OKButton"));
  EXPECT_EQ(place("CancelButton"), -135);
}

// × and the Back key answer "no". With a single answer they choose that, so that the game never waits in vain.
TEST(Dialogs, LeavingIsAnAnswer) {
  UiRig ui(StageType_Login);
  std::string received;
  const VoidFunctionCallback ok = [&] { received += "ok "; }, no = [&] { received += "no "; };
  // Eight cases: on the stack or outside it, two answers or one, Back or a click.
  for (const bool onStack : {true, false})
    for (const bool two : {true, false})
      for (const bool back : {true, false}) {
        // With an empty caption there is no second answer. The callback for "no" is passed all the
        // same, to show that it isn't called then.
        const DialogData asked{"Sure?", "OK", ok, two ? "Cancel" : "", no};
        if (onStack)
          UIHelper::PushDialog(asked);
        else
          UIHelper::ShowDialog(asked);
        ui.Step(0.5);
        EXPECT_EQ(ui.Shown("CloseButton"), two);
        received.clear();
        if (back)
          UISubsystem::BackUIFrame();
        else
          ui.Click(two ? "CloseButton" : "OKButton");
        ui.Step(0.5);
        // The failing case is printed as two digits, for example 10 for a question on the stack
        // that was clicked.
        EXPECT_EQ(received, two ? "no " : "ok ") << onStack << back;
        EXPECT_FALSE(ui.Shown("DialogFrame"));
      }
}

TEST(Dialogs, ReportWhetherToAskAgain) {
  UiRig ui;
  std::string received;
  const auto answer = [&](DialogClikeType button, int check) {
    // Writes the number of the button, then the state of the toggle: "11 " is button 1 with the
    // toggle on.
    received += std::to_string(Num(button)) + std::to_string(check) + " ";
  };
  UIHelper::PushCheckDialog({0, "Sell?", "Not today", answer});
  ui.Step(0.5);
  ui.Click("Toggle");
  ui.Click("OKButton");
  EXPECT_EQ(received, "11 ");
  ui.Step(0.5);
  UIHelper::PushCheckDialog({0, "Sell?", "Not today", answer});
  ui.Step(0.5);
  // A tap beside the dialog counts as button 2. The toggle reads 0, so the new dialog didn't take
  // over the state of the last one.
  ui.Tap({20, 300});  // beside the dialog
  ui.Step(0.5);
  EXPECT_EQ(received, "11 20 ");
  EXPECT_FALSE(ui.Shown("DialogCheckFrame"));
}

TEST(Dialogs, CountDownBeforeTheyCanBeAnswered) {
  UiRig ui;
  int answers = 0;
  const auto answered = [&] { ++answers; };
  UISubsystem::PushUIPlugin<TimeDialogUILogic>(nullptr, TimeDiaLogData{{"Leave?", "OK", answered, "Cancel"}, 10});
  ui.Step(0.5);
  // After half a second 9.5 s remain, shown as 10: a second that has begun counts in full.
  EXPECT_EQ(ui.Text("DialogTime"), "10" + L("ID_ProTime"));
  ui.Click("OKButton");
  EXPECT_EQ(answers, 0);
  ui.Step(10);
  EXPECT_FALSE(ui.Shown("DialogTime"));
  ui.Click("OKButton");
  EXPECT_EQ(answers, 1);

  UISubsystem::PushUIPlugin<CustomDialogUILogic>(nullptr, DialogData{"Pay?", "OK", answered});
  ui.Step(1);
  ui.clock.SetUnixTime(1000);  // the system's clock is set back
  EXPECT_EQ(ui.Text("ProtectTime"), Format(L("ID_XGuardTime"), 10));
  ui.clock.Advance(10);  // the device was suspended
  // One short frame must be enough to notice the ten seconds, so the countdown has to follow the
  // clock and not add up frames.
  ui.Step(0.1);
  ui.Click("OKButton");
  EXPECT_EQ(answers, 2);
}

TEST(Dialogs, TakeATypedText) {
  UiRig ui;
  std::string name;
  UISubsystem::PushUIPlugin<DialogInputUILogic>(
      nullptr, DiaLogInputData{"Your name?", [&](const std::string& text) { name = text; }});
  ui.Step(0.5);
  ui.Type("InputLab", "红隼");
  ui.Click("OKButton");
  EXPECT_EQ(name, "红隼");
  ui.Step(0.5);
  // Nothing is typed in these rounds; OK sends what the field holds when it opens. In the second
  // round name still has the old answer, so an empty one proves that the callback ran.
  for (const char* question : {"Your name?", "What went wrong?"}) {  // only the same question keeps the answer
    UISubsystem::PushUIPlugin<DialogInputUILogic>(
        nullptr, DiaLogInputData{question, [&](const std::string& text) { name = text; }});
    ui.Step(0.5);
    ui.Click("OKButton");
    ui.Step(0.5);
    EXPECT_EQ(name, std::string_view(question) == "Your name?" ? "红隼" : "");
  }
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Dialogs, OverABattleHaveAHeading) {
  UiRig ui(StageType_Arena);
  UIHelper::ShowDialog(
      {.Desc = "Leave?", .OKStr = "OK", .CancelStr = "Cancel", .Desc2 = "You lose points.", .TitleEx = "Battle"}, true,
      true);
  ui.Step(0.5);
  // Here the heading comes from TitleEx and the smaller text from Desc2. The two buttons stand as
  // in any other question.
  EXPECT_EQ(ui.Text("DialogTitleDesc"), "Battle");
  EXPECT_EQ(ui.Text("DialogDesc"), "You lose points.");
  EXPECT_EQ(ui.Find("OKButton")->LocalPosition().x, 135);
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
