// A connection to the lobby that transports nothing for a while, and then everything.
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Prices.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/ScreenChecks.h"
#include "ui/UISubsystem.h"

#include <algorithm>
#include <cstdint>
#include <string>

class BuyEnergyUILogic;

namespace {

struct SilentLobby : LobbyRig {
  bool silent = false;

protected:
  // While silent, only the game moves on. The rig's own frame is left out, so what was sent stays
  // on its way until silent is false again.
  void Frame(double seconds) override {
    if (silent)
      game->Step();
    else
      LobbyRig::Frame(seconds);
  }
};

TEST(SilentLobbyTest, SellsOnceToPlayersWhoTapAgainMeanwhile) {
  const std::uint32_t gold = MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold);
  SilentLobby rig;
  rig.Login("Ann", 10);
  rig.Player().Give({gold, 900}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  UISubsystem::PushUIPlugin<BuyEnergyUILogic>();
  rig.Step(2);
  const auto buttons = ScreenChecks::Tappables();
  // The button is looked up before the silence. Later taps go to its pixel, whatever covers it by
  // then, as a player's finger would.
  const auto buy = std::ranges::find(buttons, "BuyButton", [](const auto& one) { return one.node->name; });
  ASSERT_NE(buy, buttons.end());
  const std::int64_t before = rig.Player().Count(gold), price = std::stoll(rig.Text("Price"));

  rig.silent = true;
  rig.Tap(buy->pixel);
  // This ends just before the longest wait is over. The five taps below come after it, when the
  // waiting screen may no longer catch them.
  rig.Step(AnswerWait::kLongest - 0.1);
  EXPECT_TRUE(rig.Shown("WaitingExFrame")) << "nobody tells them";
  for (int taps = 0; taps < 5; ++taps) {
    rig.Step(1);
    rig.Tap(buy->pixel);
  }
  rig.silent = false;
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("WaitingExFrame"));
  // Six taps were made, but exactly one price is gone.
  EXPECT_EQ(before - rig.Player().Count(gold), price);
  rig.Tap(buy->pixel);
  rig.Step(1);
  EXPECT_GT(before - rig.Player().Count(gold), price) << "the button sells nothing more";
}

}  // namespace
