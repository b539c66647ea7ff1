/*
 * Tests of the daily sign-in and of fuel refills, run against a World in the same process through
 * a LobbyClient. Rewards are checked as differences in the player's item balance, so each test
 * reads the balance first. Every request is followed by Settle before anything is checked.
 */
#include "localserver/economy/Fuel.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SIGNIN.h"
#include "protocol/access.h"
#include "tests/rig/LobbyClient.h"

namespace sign_test {

using namespace localserver;
using namespace PROTO_SIGNIN;

// Later messages overwrite earlier ones, so this is the newest calendar; it is empty if none was
// received.
std::string LastCalendar(const LobbyClient& client) {
  std::string last;
  for (const MessageObject& message : client.received)
    if (const auto record = message.Rec<TSM_SIGNIN>()) last = proto::Describe(*record);
  return last;
}

TEST(SignFeature, GivesEachRewardOnce) {
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player player = ann.OnServer();
  const auto ask = [&](auto request) {
    ann.Send(request);
    ann.Settle();
  };
  const auto signIn = [&] {
    ann.Send(PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, CM_SIGNIN);
    ann.Settle();
  };
  const std::int64_t silver = player.Count(2002);
  signIn();
  EXPECT_EQ(player.Count(2002), silver) << "their rank doesn't open it";
  player.SetLevel(2);
  // Read again after the level change, so that only the sign-in can explain the 3000; the second
  // signIn of the day must add nothing.
  const std::int64_t more = player.Count(2002);
  signIn();
  signIn();
  EXPECT_EQ(player.Count(2002), more + 3000);

  // The player comes back on the fourth day.
  player.db.Run("UPDATE sign_first SET day = day - 3");
  ask(TCM_GET_REWARD{.reward_id = 103});
  EXPECT_EQ(player.Count(2002), more + 3000) << "they haven't come three times";
  signIn();
  // Days 1 and 4 are signed. Only the first request for day 2 is accepted: the repeat, the signed
  // day 4, the future day 5 and day 0 change nothing. That makes three days, enough for reward
  // 103.
  for (const std::uint32_t day : {2, 2, 4, 5, 0}) ask(TCM_FILL_CHECK{.day = day});
  for (int i = 0; i < 2; ++i) ask(TCM_GET_REWARD{.reward_id = 103});
  EXPECT_EQ(player.Count(2002), more + 3000 + 8000);
  EXPECT_EQ(LastCalendar(ann), "{total_days=4 sign_list=[1 4 2] fill_check=1 idx_list=[103]}");
}

// On some machines the clock is far ahead until the network time corrects it.
TEST(ClockAhead, DoesNotDelayRewardsAfterItIsCorrected) {
  constexpr std::int64_t kNow = 1'700'000'000, kAhead = 365 * 86400;
  Clock::Stepped clock(kNow + kAhead);
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player player = ann.OnServer();
  player.SetLevel(60);
  clock.SetUnixTime(kNow);
  // Paying away all fuel makes the later balance exactly what two intervals of kSeconds refill.
  player.Pay({Fuel::Item(), player.Count(Fuel::Item())});
  Fuel::Refill(player);
  clock.SetUnixTime(kNow + 2 * Fuel::kSeconds);
  Fuel::Refill(player);
  EXPECT_EQ(player.Count(Fuel::Item()), 2);
  const std::int64_t silver = player.Count(2002);
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, CM_SIGNIN);
  ann.Settle();
  EXPECT_GT(player.Count(2002), silver);
}

}  // namespace sign_test
