/*
 * Checks the stack of screens by the exact order of calls that each screen receives. Three screen
 * types write every step into one shared trace, and event handlers add the finished pushes and
 * pops. A test requests changes, lets the rig run for a while, and compares the trace since the
 * last look. Switches shared by all instances of a type decide whether it hides others, animates,
 * is outdated or fails.
 */
#include "ui/UISubsystem.h"

#include "core/log/LogSubsystem.h"
#include "engine/ui/layout.h"
#include "engine/ui/play_tween.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// The calls to all screens, in order: "A.sh(1)".
std::string sTrace;
// Empties the trace as well, so each expectation sees only the calls since the one before.
std::string TakeTrace() { return std::exchange(sTrace, {}); }

// A hide animation that ends when the test calls for it.
struct TestTween : UIPlayTween {
  // Hiding only leaves "wait" in the trace. The subsystem goes on once the test calls onFinished.
  void Play(bool forward) override { sTrace += forward ? "" : "wait "; }
};

// Each letter makes a separate type with its own switches. They are static because the subsystem
// creates the screens, and a test must be able to set them before an instance exists.
template <char Name> struct Screen : UIBase {
  static inline bool hidesOthers = true, animated = false, outdated = false, fails = false;
  void Say(const std::string& step) { sTrace += std::string(1, Name) + "." + step + " "; }
  static std::string Text(const Param& param) { return "(" + param.Text() + ")"; }

  Screen() { Say("ctor"); }
  void Init(Ref<UIBase> owner, Ref<Node> root, OnDelegateCloseUI) override {
    UIBase::Init(owner, root, {});
    // Read only here, so a test has to set it before the screen is created.
    if (animated) root->Add<TestTween>();
    Say("Init");
  }
  // The trace differs if the root is hidden, so every expected "LoadResource" also checks that the
  // root is active at that time.
  void LoadResource() override { Say(mRoot->Active() ? "LoadResource" : "LoadResource of a hidden root"); }
  bool IsHidePreUI() const override { return hidesOthers; }
  bool IsOutdated() const override { return outdated; }
  void PreShowUI(const Param& param) override {
    UIBase::PreShowUI(param);
    Say("pr" + Text(param));
  }
  void ShowUI(const Param& param) override {
    Say("sh" + Text(param));
    ActiveRoot(true);
    // Thrown after the root has become visible, so the screen is left half opened.
    if (fails) throw std::runtime_error("broken screen");
  }
  void PostShowUI() override { Say("po"); }
  void BeginShowAnimation(const VoidFunctionCallback& done) override {
    UIBase::BeginShowAnimation(done);
    Say("an");
  }
  void BeginHideAnimation(const VoidFunctionCallback& done) override {
    // Written before the base call, since without an animation that call may already lead to the
    // hiding steps.
    Say("out");
    UIBase::BeginHideAnimation(done);
  }
  void OnPreHideUI(HideUIType reason) override { Say(reason == HideUIType::Back ? "ph(Back)" : "ph(Forward)"); }
  void HideUI() override {
    Say("hide");
    ActiveRoot(false);
    UIBase::HideUI();
  }
  void PostHideUI() override { Say("hid"); }
  void ChangeUIPanelDepth(int depth) override {
    UIBase::ChangeUIPanelDepth(depth);
    Say("depth" + std::to_string(depth));
  }
  void RefreshUI() override { Say("refresh"); }
  void OnDestory() override { Say("gone"); }
};
using A = Screen<'A'>;
using B = Screen<'B'>;
using C = Screen<'C'>;

class Stack : public testing::Test {
protected:
  Stack() {
    for (const ScreenRow& row : {Add<A>(), Add<B>(), Add<C>()}) {
      const std::string name = "Test" + std::to_string(ScreenTable::Ins().All().size());
      Module<Layouts>().Put(name, name + " box fill");
      // The path must end with the name of the layout that was put in just before.
      ScreenTable::Ins().Add(row, "GuiPrefab/" + name);
    }
    // The switches outlive a test, so each one that a test changes has to be reset here.
    A::hidesOthers = B::hidesOthers = C::hidesOthers = true;
    A::animated = A::outdated = B::outdated = B::fails = false;
    EventSubsystem::RegisterEventFunc(
        MsgType_UI, MsgCmd_UI_Push_Finisded,
        {owner, [](const MessageObject& message) { sTrace += "pushed:" + NameOf(message) + " "; }});
    EventSubsystem::RegisterEventFunc(
        MsgType_UI, MsgCmd_UI_Pop_Finisded,
        {owner, [](const MessageObject& message) { sTrace += "popped:" + NameOf(message) + " "; }});
    TakeTrace();
  }
  static std::string NameOf(const MessageObject& message) {
    const Ref<UIBase> ui = message.Obj.Object<UIBase>();
    return !ui ? "none" : RefCast<A>(ui) ? "A" : RefCast<B>(ui) ? "B" : "C";
  }
  // Opens the screens one after the other.
  template <class... Screens> void Open() {
    (UISubsystem::PushUIPlugin<Screens>(), ...);
    rig.Step(0.3);
    TakeTrace();
  }
  // Lets the requests take effect first. Tests call TakeTrace() directly to see what happened
  // during the call itself.
  std::string Trace(double seconds = 0.3) {
    rig.Step(seconds);
    return TakeTrace();
  }

  UiRig rig;
  Tracked owner;
};

TEST_F(Stack, CreatesAScreenOnceForAllCallers) {
  const auto arrived = [](int who) { return [who](Ref<A> ui) { sTrace += ui ? std::to_string(who) + " " : "none "; }; };
  UISubsystem::GetUIPlugin<A>(arrived(1));
  UISubsystem::GetUIPlugin<A>(arrived(2));
  // One creation serves both callers, who are answered in order. Getting a screen doesn't show it.
  EXPECT_EQ(Trace(), "A.ctor A.Init A.LoadResource 1 2 ");
  EXPECT_FALSE(UISubsystem::IsVisible<A>());
  UISubsystem::GetUIPlugin<A>(arrived(3));
  EXPECT_EQ(TakeTrace(), "3 ");  // already during the call
}

TEST_F(Stack, ShowsAFullScreenOverAnother) {
  UISubsystem::PushUIPlugin<A>(nullptr, "p");
  EXPECT_EQ(Trace(), "A.ctor A.Init A.LoadResource A.pr(p) A.sh(p) A.po A.an pushed:A ");
  UISubsystem::PushUIPlugin<B>(nullptr, "q");
  // The new screen is loaded completely before the old one starts to hide, so the player doesn't
  // look at a gap meanwhile.
  EXPECT_EQ(Trace(),
            "B.ctor B.Init B.LoadResource A.out A.ph(Forward) A.hide A.hid "
            "B.pr(q) B.depth1 B.sh(q) B.po B.an pushed:B ");
  UISubsystem::PopUIPlugin();
  // A is shown again with an empty parameter, not with the "p" of its first opening. The event
  // names the screen that is now on top.
  EXPECT_EQ(Trace(), "B.out B.ph(Back) B.hide B.hid A.pr() A.sh() A.po A.an popped:A ");
  EXPECT_FALSE(UISubsystem::GetUI<A>()->IsCovered()) << "the player has returned";
  UISubsystem::PopUIPlugin();
  EXPECT_EQ(Trace(), "A.pr() A.sh() A.po A.an popped:A ");  // the last screen stays
  EXPECT_TRUE(UISubsystem::IsTop<A>());
}

TEST_F(Stack, KeepsTheScreenBelowAnOverlayVisible) {
  B::hidesOthers = C::hidesOthers = false;
  Open<A>();
  UISubsystem::PushUIPlugin<B>();
  EXPECT_EQ(Trace(), "B.ctor B.Init B.LoadResource B.pr() B.depth1 B.sh() B.po B.an pushed:B ");
  UISubsystem::PopUIPlugin();
  // A was never hidden, so it is only refreshed and not shown again.
  EXPECT_EQ(Trace(), "B.out B.ph(Back) B.hide B.hid A.refresh popped:A ");
  // A full screen hides them all, and closing it shows them again.
  C::hidesOthers = true;
  Open<B>();
  UISubsystem::PushUIPlugin<C>();
  // The screens are hidden from the top down, and only then is the new one shown.
  EXPECT_EQ(Trace(),
            "C.ctor C.Init C.LoadResource B.out B.ph(Forward) B.hide B.hid A.ph(Forward) A.hide A.hid "
            "C.pr() C.depth2 C.sh() C.po C.an pushed:C ");
  UISubsystem::PopUIPlugin();
  // A returns as well, because B lets it be seen. The event still names B, the top one.
  EXPECT_EQ(Trace(), "C.out C.ph(Back) C.hide C.hid B.pr() B.sh() B.po B.an A.pr() A.sh() A.po A.an popped:B ");
}

TEST_F(Stack, WaitsForTheHideAnimation) {
  A::animated = true;
  Open<A>();
  UISubsystem::PushUIPlugin<B>();
  UISubsystem::PushUIPlugin<C>();
  // Both new screens are loaded at once, but neither is shown before A has finished hiding.
  EXPECT_EQ(Trace(), "B.ctor B.Init B.LoadResource C.ctor C.Init C.LoadResource A.out wait ");
  EXPECT_TRUE(UISubsystem::IsAnimationUI());
  UISubsystem::GetUI<A>()->GetTween()->onFinished();
  // The steps are short enough to see the queue advance: B starts to open in the first, and C has
  // followed by the end of the second.
  EXPECT_TRUE(Trace(1.0 / 30).starts_with("A.ph(Forward) A.hide A.hid B.pr()"));
  EXPECT_TRUE(Trace(1.0 / 30).ends_with("C.an "));
}

TEST_F(Stack, MovesAScreenUpAndKeepsTheOthersInOrder) {
  A::hidesOthers = B::hidesOthers = C::hidesOthers = false;
  Open<A, B, C>();
  const auto depth = [](const Ref<UIBase>& ui) { return ui->GetUIPanelMaxDepth(); };
  for (int i = 0; i < 5; ++i) {
    // The order goes from A B C to B C A, and the two pushes at the end of the round restore it.
    Open<A>();
    EXPECT_TRUE(UISubsystem::IsTop<A>());
    EXPECT_LT(depth(UISubsystem::GetUI<B>()), depth(UISubsystem::GetUI<C>()));
    EXPECT_LT(depth(UISubsystem::GetUI<C>()), depth(UISubsystem::GetTopUI()));
    Open<B, C>();
  }
  // There have been 18 pushes by now, but only three screens share the depths.
  EXPECT_LT(depth(UISubsystem::GetTopUI()), 10) << "depths must not grow with every push";
}

TEST_F(Stack, ContainsAScreenOnceAfterSeveralRequests) {
  Open<A, B>();
  UISubsystem::PopAllUI();
  // The second push of A moves it up, which leaves B and A. The first pop therefore uncovers B,
  // and the second finds B alone and shows it again.
  Open<A, B, A>();
  EXPECT_TRUE(UISubsystem::IsTop<A>());
  UISubsystem::PopUIPlugin();
  UISubsystem::PopUIPlugin();
  EXPECT_EQ(Trace(),
            "A.out A.ph(Back) A.hide A.hid B.pr() B.sh() B.po B.an popped:B "
            "B.pr() B.sh() B.po B.an popped:B ");
}

TEST_F(Stack, ClosesOneScreenOnly) {
  B::hidesOthers = C::hidesOthers = false;
  Open<A, B, C>();
  UISubsystem::CloseUI(UISubsystem::GetUI<B>());
  UISubsystem::CloseUI(UISubsystem::GetUI<B>());  // it has closed by then
  // Closing a screen in the middle doesn't change the top, so no screen is refreshed and no pop is
  // reported.
  EXPECT_EQ(Trace(), "B.out B.ph(Back) B.hide B.hid ");
  UISubsystem::CloseUI(UISubsystem::GetUI<C>());
  UISubsystem::CloseUI(UISubsystem::GetUI<C>());
  EXPECT_EQ(Trace(), "C.out C.ph(Back) C.hide C.hid A.refresh popped:A ");
  // Unlike PopUIPlugin(), this removes even the last screen and leaves the stack empty.
  UISubsystem::CloseUI(UISubsystem::GetUI<A>());
  EXPECT_EQ(Trace(), "A.out A.ph(Back) A.hide A.hid popped:A ");
  EXPECT_FALSE(UISubsystem::GetTopUI());
}

TEST_F(Stack, ClosesAScreenThatIsOnlyAboutToOpen) {
  A::animated = true;
  Open<B, A>();
  for (const bool waits : {false, true}) {  // for the hide animation of the other one
    UISubsystem::PushUIPlugin<B>();
    if (waits) rig.Step(0.3);
    // In the first round not even a step has passed since the push; in the second, A is in the
    // middle of its hide animation. The end of that animation must not bring B up after all.
    UISubsystem::CloseUI(UISubsystem::GetUI<B>());
    rig.Step(0.3);
    UISubsystem::GetUI<A>()->GetTween()->onFinished();
    rig.Step(0.3);
    EXPECT_TRUE(UISubsystem::IsTop<A>()) << waits;
  }
}

TEST_F(Stack, SkipsAnOutdatedScreen) {
  Open<A, B, C>();
  // Set only now, because B must first open normally. The pop then removes it along with C,
  // without showing it in between.
  B::outdated = true;
  UISubsystem::PopUIPlugin();
  EXPECT_EQ(Trace(),
            "C.out C.ph(Back) C.hide C.hid B.ph(Back) B.hide B.hid "
            "A.pr() A.sh() A.po A.an popped:A ");
}

TEST_F(Stack, ContinuesAfterAnExceptionInAScreen) {
  B::fails = true;
  Open<A, B>();
  // The exception doesn't undo the push: B is on top and can be closed like any other screen.
  EXPECT_TRUE(UISubsystem::IsTop<B>());
  UISubsystem::PopUIPlugin();
  EXPECT_EQ(Trace(), "B.out B.ph(Back) B.hide B.hid A.pr() A.sh() A.po A.an popped:A ");
}

TEST_F(Stack, ClosesOrDestroysAll) {
  Open<A, B>();
  UISubsystem::PopAllUI();
  // Everything closes from the top down at once, without hide animations. The screens aren't
  // destroyed.
  EXPECT_EQ(Trace(), "B.ph(Back) B.hide B.hid A.ph(Back) A.hide A.hid ");
  Open<B, A>();
  const Ref<UIBase> top = UISubsystem::GetTopUI();
  // Still waiting when everything is cleared, so the trace has no "A.out" from it.
  UISubsystem::PopUIPlugin();
  UISubsystem::ClearAllUI();
  EXPECT_EQ(Trace(), "A.ph(Back) A.hide A.hid B.ph(Back) B.hide B.hid A.gone B.gone ")
      << "screens also restore what they have changed when the scene changes";
  // The reference becomes empty once its screen is destroyed.
  EXPECT_FALSE(top);
  EXPECT_FALSE(UISubsystem::IsContainsUI<A>());
}

TEST(Developers, SeeChangesOfLayoutFilesInOpenScreens) {
  // Debug mode is needed only while the rig is being built.
  LogSubsystem::SetDebug(true);
  UiRig rig;
  LogSubsystem::SetDebug(false);
  auto& layouts = Module<Layouts>();
  const auto write = [&](const std::string& name) { layouts.Put("Draft", "Draft box fill\n  " + name + " box 50x50"); };
  write("Old");
  ScreenTable::Ins().Add(Add<A>(), "GuiPrefab/Draft");
  UISubsystem::PushUIPlugin<A>(nullptr, "p");
  rig.Step(0.5);
  TakeTrace();
  write("New");
  layouts.onChange();
  // The replacement is made and shown with the same parameter before the old screen goes, all
  // within the call and without the usual opening steps.
  EXPECT_EQ(TakeTrace(), "A.ctor A.Init A.LoadResource A.sh(p) A.gone ");
  EXPECT_TRUE(UISubsystem::IsTop<A>());
  rig.Step();
  EXPECT_TRUE(UIBinding::GetUIGameObject(UISubsystem::GetTopUI()->GetGameObject(), "New"));
}

TEST_F(Stack, ReturnsNullForAnUnknownScreen) {
  int answers = 0;
  GameManager::GetSubsystem<ResourceSubsystem>()->OnCanTriggerEvent = [](bool on) { sTrace += on ? "on " : "off "; };
  struct Unwritten : UIBase {};
  // A screen would add 100 and null adds 1, so the sum also shows that there was exactly one
  // answer, already during the call.
  UISubsystem::GetUIPlugin<Unwritten>([&](const Ref<Unwritten>& ui) { answers += ui ? 100 : 1; });
  EXPECT_EQ(answers, 1);
  // A type without a definition must compile here, too.
  class OnlyDeclared;
  UISubsystem::PushUIPlugin<OnlyDeclared>();
  EXPECT_EQ(Trace(), "off on ");  // input works again
}

}  // namespace
