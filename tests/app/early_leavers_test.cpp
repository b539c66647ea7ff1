// Players leave a screen before the answer to their tap has come from a distant server. If that takes or gives
// something, they are told all the same. On what looks like a button in each screen; with DEEP=1 wherever a touch
// counts.
#include "net/session/NetSubsystem.h"
#include "tests/rig/AllScreens.h"

#include <string>

class DepotMainUILogic;
class ToastUILogic;

namespace {

// Each test taps the buttons of some screens.
constexpr std::size_t kVisits = 4;

struct EarlyLeavers : testing::TestWithParam<std::size_t> {
  EarlyLeavers() : rig(0.3) {
    rig.wanted = [](const engine::Node& button) { return std::getenv("DEEP") || ScreenChecks::IsControl(button); };
    rig.World().db.Execute(R"(
      CREATE TEMP TABLE changed (what);
      CREATE TEMP TRIGGER other_money BEFORE INSERT ON money
        WHEN NEW.amount <> (SELECT amount FROM money WHERE role = NEW.role AND currency = NEW.currency) BEGIN
        INSERT INTO changed VALUES ('money ' || NEW.currency); END;
      CREATE TEMP TRIGGER other_count AFTER UPDATE ON item WHEN NEW.count <> OLD.count BEGIN
        INSERT INTO changed VALUES ('item ' || OLD.item); END;
      CREATE TEMP TRIGGER new_item AFTER INSERT ON item BEGIN INSERT INTO changed VALUES ('item ' || NEW.item); END;
      CREATE TEMP TRIGGER no_item AFTER DELETE ON item BEGIN INSERT INTO changed VALUES ('item ' || OLD.item); END;
      CREATE TEMP TRIGGER vehicle AFTER INSERT ON vehicle BEGIN INSERT INTO changed VALUES ('a vehicle'); END;
      CREATE TEMP TRIGGER crew AFTER INSERT ON crew BEGIN INSERT INTO changed VALUES ('a crew member'); END;)");
    NetTap::Ins().sent += [this](SocketType, const MessageObject&) { ++requests; };
  }

  // What has changed since the last call.
  std::string Changed() { return rig.Take("changed"); }

  static bool IsToastShown() {
    const Ref<UIBase> toasts = UISubsystem::GetUI(kScreenType<ToastUILogic>);
    const auto toast = toasts ? engine::FindBelow(*toasts->GetGameObject(), "Toast1") : nullptr;
    return toast && toast->LocalScale().y > 0;
  }

  // On the main screen, before it opens offers by itself.
  bool IsTold() {
    bool home = false;
    for (const double end = Clock::Now() + 1.8; Clock::Now() < end; rig.Step()) {
      home |= UISubsystem::IsTop<DepotMainUILogic>();
      if (IsToastShown() || (home && !UISubsystem::IsTop<DepotMainUILogic>())) return true;
    }
    return false;
  }

  AllScreens rig;
  int requests = 0, changes = 0;
};

TEST_P(EarlyLeavers, AreToldWhatTheAnswerBrings) {
  rig.ForEachButton(GetParam(), kVisits, [this](const AllScreens::Way& way) {
    Changed();
    requests = 0;
    rig.Tap(way.taps.back());
    if (!requests) {
      rig.Step(0.5);
      return rig.FindButtons(way);
    }
    UISubsystem::PopAllUI();
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    const bool told = IsTold();
    const std::string changed = Changed();
    changes += !changed.empty();
    EXPECT_TRUE(told || changed.empty()) << way.name << " has changed " << changed << "see widgets/toast/Unseen.h";
  });
  EXPECT_GT(changes, 0);
}

INSTANTIATE_TEST_SUITE_P(, EarlyLeavers, testing::Range(std::size_t(0), kVisits));

}  // namespace
