// Of two quick taps at the same place, the second one never spends anything; and if the server is far away, it gets no
// error message. On each button of each screen of the lobby.
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_TASKACH.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/AllScreens.h"

#include <algorithm>
#include <string>

namespace {

// Each test taps the buttons of some screens.
constexpr std::size_t kParts = 24;

constexpr double kBetween = 0.45, kTap = 0.07;  // s; screens ignore quicker taps
constexpr double kDelay = 0.3;                  // s in each direction; the second tap comes before the first answer

struct DoubleTaps : testing::TestWithParam<std::size_t> {
  explicit DoubleTaps(double delay = 0) : rig(delay) {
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

  // What was spent since the last call.
  std::string Spent() { return rig.Take("spent"); }

  // What a single tap spends after the time of the second one, such as at the end of an animation.
  std::string SpentLateByOne(const AllScreens::Way& way) {
    if (!rig.Follow(way)) return {};
    rig.Tap(way.taps.back());
    rig.Step(kBetween - kTap);
    Spent();
    rig.Step(kTap + 0.4);
    return Spent();
  }

  AllScreens rig;
  int refusals = 0;
};

TEST_P(DoubleTaps, SpendOnce) {
  rig.World().lobby.Do("a price",
                       [&] { rig.Player().Pay({{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), 1}, {1001, 1}}); });
  ASSERT_EQ(Spent(), "money 1; item 1001; ");

  rig.ForEachButton(GetParam(), kParts, [this](const AllScreens::Way& way) {
    rig.Tap(way.taps.back());
    rig.Step(kBetween - kTap);
    Spent();
    rig.FindButtons(way);
    rig.Tap(way.taps.back());
    rig.Step(0.4);
    const std::string spent = Spent();
    EXPECT_TRUE(spent.empty() || spent == SpentLateByOne(way))
        << way.name << " spends " << spent << "and needs the word `spends`";
  });
}

struct DistantDoubleTaps : DoubleTaps {
  DistantDoubleTaps() : DoubleTaps(kDelay) {}
};

TEST_P(DistantDoubleTaps, AreNotRefused) {
  const auto& tasks = GetMetaDataMap<StdTaskAch>();
  const auto later = std::ranges::find_if(tasks, [](const StdTaskAch& task) { return task.needTask != 0; });
  ASSERT_NE(later, tasks.end());
  NetSubsystem::Send(PROTO_TASKACH::TCM_TASKACH_GETREWARD{.ach_id = std::uint32_t((*later).protoID)});
  ASSERT_TRUE(rig.Until([this] { return refusals == 1; }));
  rig.ForEachButton(GetParam(), kParts, [this](const AllScreens::Way& way) {
    refusals = 0;
    rig.Tap(way.taps.back());
    rig.Step(kBetween - kTap);
    rig.Tap(way.taps.back());
    rig.Step(2 * kDelay - kBetween / 2);  // the first answer has come, the second one hasn't
    const bool refused = refusals > 0;
    rig.Step(kBetween);
    EXPECT_TRUE(refused || !refusals) << way.name << ": the second tap is refused, so the button needs an `AnswerWait`";
  });
}

INSTANTIATE_TEST_SUITE_P(, DoubleTaps, testing::Range(std::size_t(0), kParts));
INSTANTIATE_TEST_SUITE_P(, DistantDoubleTaps, testing::Range(std::size_t(0), kParts));

}  // namespace
