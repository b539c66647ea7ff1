/*
 * Follows screens through their life: being stacked inside an owner, shown, hidden, refreshed,
 * moved in depth and destroyed. Page appends each callback with its name to a trace shared by all
 * pages of a test, so the order between owner and children can be compared as one string. Take
 * returns the trace and empties it, which limits each check to the steps since the last one.
 */
#include "ui/uibase.h"

#include "core/event/TimerSubsystem.h"
#include "engine/ui/widget.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

struct Store : Tracked {
  VoidFunctionCallback onChange;
};

struct Page : UIBase {
  Page(std::string& trace, std::string name, bool hides = true) : trace(trace), name(std::move(name)), hides(hides) {
    // The parameter has been moved from by now, hence this->name. The node hangs below the camera,
    // which the rig has to provide before a page is made.
    Init({}, engine::Node::New(this->name, engine::Find("Camera")), {});
  }
  bool IsHidePreUI() const override { return hides; }
  void ShowUI(const Param& param) override {
    Say("show" + param.Text());
    // Subscribes at each showing, so a page shown twice asks for the same notification twice.
    if (store) Listen(store->onChange, &Page::ReloadDatas);
  }
  void HideUI() override { Say("hide"); }
  void ReloadDatas() override { Say("data"); }
  void OnDestory() override { Say("gone"); }
  void Later(double seconds) {
    // The callback holds a bare pointer to the page, so it must not run once the page is
    // destroyed.
    After(seconds, [this] { Say("late"); });
  }
  void Say(const std::string& step) { trace += name + "." + step + " "; }

  std::string& trace;
  const std::string name;
  const bool hides;
  Ref<Store> store;
};
// Behaves the same but has a type of its own, for owners that hold children of different classes.
struct OtherPage : Page {
  using Page::Page;
};

class Screens : public testing::Test {
protected:
  std::string Take() { return std::exchange(trace, {}); }
  UiRig rig;
  std::string trace;
};

TEST_F(Screens, ShowOthersInsideThemselves) {
  Page owner(trace, "owner");
  const auto a = owner.AddSubUI(std::make_unique<Page>(trace, "a"));
  const auto b = owner.AddSubUI(std::make_unique<OtherPage>(trace, "b"));
  owner.PushUIBase(a, "1");
  owner.PushUIBase(b);
  EXPECT_EQ(Take(), "a.show1 a.hide b.show ");
  // A page on top of another is moved 100 towards the viewer, and back to 0 when it is popped.
  EXPECT_EQ(b->GetGameObject()->LocalPosition().z, -100);
  // Pushing an open page only shows it again with the new parameter. It isn't stacked twice, so a
  // single pop leads back to a.
  owner.PushUIBase(b, "2");  // it is open already
  owner.PopUIBase();
  EXPECT_EQ(Take(), "b.show2 b.hide a.show ");
  EXPECT_EQ(b->GetGameObject()->LocalPosition().z, 0);
  EXPECT_EQ(owner.GetSubTopUI(), Ref<UIBase>(a));
}

TEST_F(Screens, AreDestroyedWithTheirChildren) {
  auto owner = std::make_unique<Page>(trace, "owner");
  const auto first = owner->AddSubUI(std::make_unique<Page>(trace, "first"));
  const auto second = owner->AddSubUI(std::make_unique<Page>(trace, "second"));  // of the same class
  // With two children of the same class, the lookup returns the one added first.
  EXPECT_EQ(owner->GetSubUI<Page>(), first);
  owner->PushUIBase(second);
  const Ref<engine::Node> root = second->GetGameObject();
  Take();
  // The owner is told before its children, and these in the order they were added. References to
  // pages and nodes turn empty, even that to the page on top.
  owner->Destory();
  EXPECT_EQ(Take(), "owner.gone first.gone second.gone ");
  EXPECT_FALSE(first || second || root);
  EXPECT_FALSE(owner->GetSubTopUI());
}

TEST_F(Screens, AreNotifiedOnceAndNotAfterTheirDestruction) {
  Store store;
  Page page(trace, "page");
  page.store = &store;
  page.ShowUI({});
  page.ShowUI({});  // again, without HideUI in between
  Take();
  store.onChange();
  EXPECT_EQ(Take(), "page.data ");
  // Due at 0.1 seconds, well within the 0.5 that pass after the destruction.
  page.Later(0.1);
  page.Destory();
  store.onChange();
  rig.Step(0.5);
  EXPECT_EQ(Take(), "page.gone ");
}

TEST_F(Screens, RefreshOnlyWhileTheyAreVisible) {
  Page owner(trace, "owner");
  const auto inner = owner.AddSubUI(std::make_unique<OtherPage>(trace, "inner"));
  owner.Reflesh();  // no widgets are bound yet
  owner.InitUI();
  // The inner page was never pushed; being active and bound is enough for the owner to refresh it.
  inner->InitUI();
  owner.Reflesh();
  EXPECT_EQ(Take(), "owner.data inner.data ");
  inner->ActiveRoot(false);
  owner.Reflesh();
  EXPECT_EQ(Take(), "owner.data ");
}

TEST_F(Screens, AreInFrontOfADepthUntilTheyAreRestored) {
  Page page(trace, "page");
  // Two different depths show that the order among the panels of a page is kept.
  for (int depth : {2, 5}) engine::Node::New("Panel", page.GetGameObject())->Add<engine::Panel>()->depth = depth;
  const auto depths = [&] {
    std::vector<int> all;
    for (const auto& panel : page.GetCachedUIPanels())
      if (panel->Node().name == "Panel") all.push_back(panel->ShownDepth());
    return all;
  };
  page.ChangeUIPanelDepth(30);
  // The base is added to the original depth, so a repeated call still gives 30 + 2 and 30 + 5, not
  // 62 and 65.
  page.ChangeUIPanelDepth(30);
  EXPECT_EQ(depths(), (std::vector{32, 35}));
  EXPECT_EQ(page.GetUIPanelMaxDepth(), 35);
  page.RestoreUIPanelDepth();
  EXPECT_EQ(depths(), (std::vector{2, 5}));
}

}  // namespace
