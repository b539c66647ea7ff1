// Of two quick taps at the same place, the second one never spends anything; and if the server is far away, it gets no
// error message. On each button of each screen of the lobby. With DEEP=1 also on those that a tap or two bring, which
// takes an hour. SCREEN=ShopMainUILogic tests one screen alone.
#include "engine/ui/touch_router.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_TASKACH.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "tests/rig/AllEvents.h"
#include "tests/rig/RichAccount.h"
#include "tests/rig/ScreenChecks.h"
#include "ui/ScreenTable.h"

#include <cstdlib>
#include <deque>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace {

// Each test taps the buttons of some screens.
constexpr std::size_t kParts = 24;

constexpr double kBetween = 0.45, kTap = 0.07;  // s; screens ignore quicker taps
constexpr double kDelay = 0.3;                  // s in each direction; the second tap comes before the first answer

struct DoubleTaps : testing::TestWithParam<std::size_t> {
  explicit DoubleTaps(double delay = 0) : rig({.lobby = {.line = {.delay = delay}}}) {
    rig.Login("Ann", 40);
    MakeRich(rig);
    rig.World().lobby.Do("money of all kinds", [&] {
      for (const StdItem& item : GetMetaDataMap<StdItem>())
        if (const std::uint32_t money = CurrencyOf(&item); money && money != PROTO_ITEMPACK::CurrencyType_Exp)
          rig.Player().Give({item.id, 900'000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
    StartAllEvents(rig.World().lobby);
    rig.Step(3);
    rig.World().db.Execute(R"(
      CREATE TEMP TABLE spent (what);
      CREATE TEMP TRIGGER less_money BEFORE INSERT ON money
        WHEN NEW.amount < (SELECT amount FROM money WHERE role = NEW.role AND currency = NEW.currency) BEGIN
        INSERT INTO spent VALUES ('money ' || NEW.currency); END;
      CREATE TEMP TRIGGER fewer_items AFTER UPDATE ON item WHEN NEW.count < OLD.count BEGIN
        INSERT INTO spent VALUES ('item ' || OLD.item); END;
      CREATE TEMP TRIGGER last_item AFTER DELETE ON item BEGIN INSERT INTO spent VALUES ('item ' || OLD.item); END;)");
    NetTap::Ins().received += [this](SocketType, const MessageObject& message) {
      const proto::Command& refusal = proto::RefusalOf(message.CmdType);
      refusals += message.Is(refusal.type, refusal.command);
    };
  }

  // Buttons of a screen that lead to the last one.
  struct Way {
    std::string name;
    std::vector<engine::Vec2> taps;
  };

  static bool InHall() { return StageSubsystem::CurStateType() == StageType_Depot; }
  // A tap may have led into a battle, or out of the game.
  bool Return() {
    return rig.Until([this] {
      if (const auto login = rig.Find("LoginButton")) engine::Module<engine::TouchRouter>().Press(*login);
      if (InHall()) return rig.InLobby();
      if (!UIHelper::IsLoading()) StageSubsystem::EnterDepotStage();
      return false;
    });
  }
  bool Open(const ScreenType& type) {
    if (!InHall() && !Return()) return false;
    UISubsystem::ClearAllUI();
    rig.Step(0.1);
    UISubsystem::PushUIPlugin(type, {}, {});
    rig.Step(1);
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible();
  }

  // What was spent since the last call.
  std::string Spent() {
    std::string all;
    for (const std::string& what : rig.World().db.Rows<std::string>("SELECT DISTINCT what FROM spent"))
      all += what + "; ";
    rig.World().db.Execute("DELETE FROM spent");
    return all;
  }

  // Adds the buttons that can be reached now, unless earlier ways have shown them.
  void FindButtons(const Way& way) {
    const std::size_t deepest = std::getenv("DEEP") ? 3 : 1;
    if (!InHall() || way.taps.size() >= deepest) return;
    for (const engine::TouchTarget& target : engine::TouchTargets()) {
      const engine::Node& node = target.area->Node();
      const engine::Vec2 pixel = engine::ToScreen(node, target.area->Center());
      const auto reached = engine::TouchAt(pixel);
      if (!reached || &reached->Node() != &node || !known.insert(ScreenChecks::PathOf(node)).second) continue;
      Way& more = ways.emplace_back(way);
      more.name += " > " + node.name;
      more.taps.push_back(pixel);
    }
  }

  bool Follow(const ScreenType& type, const Way& way) {
    if (!Open(type)) return false;
    for (std::size_t i = 0; i + 1 < way.taps.size(); ++i) {
      rig.Tap(way.taps[i]);
      rig.Step(1);
    }
    return true;
  }

  // Calls `tap` for each button, at the end of its way.
  void ForEachButton(const std::function<void(const Way& way)>& tap) {
    const char* one = std::getenv("SCREEN");
    const auto& screens = ScreenTable::Ins().All();
    for (std::size_t i = one ? 0 : GetParam(); i < screens.size(); i += one ? 1 : kParts) {
      const ScreenType& type = *screens[i].row.type;
      if (one ? type.name != one : !screens[i].path.starts_with("GuiPrefab/")) continue;
      if (!Open(type)) continue;
      for (FindButtons({std::string(type.name), {}}); !ways.empty(); ways.pop_front()) {
        const Way way = ways.front();
        if (Follow(type, way)) tap(way);
      }
    }
    EXPECT_TRUE(known.size());
  }

  LobbyRig rig;
  std::set<std::string> known;
  std::deque<Way> ways;
  int refusals = 0;
};

TEST_P(DoubleTaps, SpendOnce) {
  rig.World().lobby.Do("a price", [&] {
    rig.Player().Pay({{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), 1}, {1001, 1}});
  });
  ASSERT_EQ(Spent(), "money 1; item 1001; ");

  ForEachButton([this](const Way& way) {
    rig.Tap(way.taps.back());
    rig.Step(kBetween - kTap);
    Spent();
    FindButtons(way);
    rig.Tap(way.taps.back());
    rig.Step(0.4);
    EXPECT_EQ(Spent(), "") << way.name << ": the button needs the word `spends`";
  });
}

struct DistantDoubleTaps : DoubleTaps {
  DistantDoubleTaps() : DoubleTaps(kDelay) {}
};

TEST_P(DistantDoubleTaps, AreNotRefused) {
  NetSubsystem::Send(PROTO_TASKACH::TCM_TASKACH_GETREWARD{.ach_id = 999'999});
  ASSERT_TRUE(rig.Until([this] { return refusals == 1; }));
  ForEachButton([this](const Way& way) {
    refusals = 0;
    rig.Tap(way.taps.back());
    rig.Step(kBetween - kTap);
    rig.Tap(way.taps.back());
    rig.Step(2 * kDelay - kBetween / 2);  // the first answer has come, the second one hasn't
    const bool refused = refusals > 0;
    rig.Step(kBetween);
    EXPECT_TRUE(refused || !refusals) << way.name << ": the second tap is refused; see `SendOnce`";
  });
}

INSTANTIATE_TEST_SUITE_P(, DoubleTaps, testing::Range(std::size_t(0), kParts));
INSTANTIATE_TEST_SUITE_P(, DistantDoubleTaps, testing::Range(std::size_t(0), kParts));

}  // namespace
