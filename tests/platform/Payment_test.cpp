/*
 * Follows a purchase from Pay through the server's order to the platform, and checks what becomes
 * of it if a step fails or is repeated. The order that the server returns carries an id but no
 * goods here, so it has to be matched with the purchase that is waiting. Many tests therefore send
 * a second purchase and look at which goods the next order gets. Bank stands in for the platform
 * and keeps the order that it is given.
 */
#include "platform/Payment.h"

#include "base/Files.h"
#include "core/Services.h"
#include "net/wait/AnswerWait.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/Journal.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_VIP.h"
#include "tests/rig/GuildRig.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

using namespace PROTO_CHARGE;

namespace {

TChargeItem Goods(std::string name, std::uint32_t cents) {
  return {.ItemType = 1, .ItemID = name, .ItemName = name, .PriceType = "USD", .Price = cents};
}

struct Shopper : PlayerRig {
  Shopper() { SDKChannelManager::InitSDK(); }
  void Order(const std::string& id) {
    Receive(TSM_CHARGE_ORDER{.OrderID = id, .UrlParams = ""});
    // Gives the game time to act on the order, for example to open its dialog.
    Step(1);
  }
};

// The shop can't be reached here. A payment that reaches it late mustn't count: the player may have ordered again.
TEST(Payment, CancelsUnpaidOrders) {
  // Both ways out must cancel: the first because the player declines, the second because the shop
  // doesn't answer.
  for (const char* button : {"CancelButton", "OKButton"}) {
    SCOPED_TRACE(button);
    Shopper ui;
    Services::Ins().LauncherHost = [] { return "127.0.0.1:1"; };
    SDKChannelManager::Pay(Goods("flag", 499));
    EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "flag");
    ui.Order("7");
    ui.Click(button);
    auto cancelled = ui.Sent<TCM_CANCEL_ORDER>();
    // The failure of a connection takes real time, which the game's clock doesn't measure. So this
    // sleeps between steps, for at least 2 s in all before it gives up.
    for (int i = 0; i < 2000 && !cancelled; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      ui.Step();
      cancelled = ui.Sent<TCM_CANCEL_ORDER>();
    }
    ASSERT_TRUE(cancelled);
    EXPECT_EQ(cancelled->OrderID, "7");
  }
}

// The connection drops before the server can answer, so the next answer belongs to the next order.
TEST(Payment, ForgetsOrdersWithoutAnAnswer) {
  Shopper ui;
  SDKChannelManager::Pay(Goods("flag", 499));
  // A login means a new connection, over which the answer for the flag can't come any more.
  ui.Receive(PROTO_ROOM_MAIN::TSM_LOGIN{});
  SDKChannelManager::Pay(Goods("statue", 9999));
  ui.Order("8");
  EXPECT_THAT(ui.Text("DialogDescTmp"), testing::HasSubstr("statue"));
}

TEST(Payment, ForgetsOrdersThatTheServerDoesNotAnswer) {
  Shopper ui;
  SDKChannelManager::Pay(Goods("flag", 499));
  // Just past the longest wait, after which the flag no longer counts as ordered.
  ui.Step(AnswerWait::kLongest + 1);
  SDKChannelManager::Pay(Goods("statue", 9999));
  ui.Order("8");
  EXPECT_THAT(ui.Text("DialogDescTmp"), testing::HasSubstr("statue"));
}

// A platform that takes real money needs to know who pays.
struct Bank : SDKConnectorBase {
  explicit Bank(PaymentOrder& received) : received(received) {}
  void Logout() override {}
  void CleanAccount(std::string_view) override {}
  // Copies the order into the variable of the test, which can read it after the call.
  void Pay(const PaymentOrder& order) override { received = order; }
  PaymentOrder& received;
};

TEST(Payment, NamesTheBuyer) {
  GuildRig ui;
  ui.Join(GuildRig::CopperFoxes());
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1200);
  ui.Receive(PROTO_VIP::TSM_VIP_INFO{.level = 3, .exp = 0});
  PaymentOrder order;
  // Replaces the connector before Pay, so that the order ends in the test's variable.
  SDKChannelManager::Channel::Ins().mSdkConnector = std::make_unique<Bank>(order);
  SDKChannelManager::Pay(Goods("flag", 499));
  ui.Receive(TSM_CHARGE_ORDER{.OrderID = "9", .UrlParams = ""});
  EXPECT_EQ(order.buyer.roleID, "1");
  EXPECT_EQ(order.buyer.roleLevel, "6");
  EXPECT_EQ(order.buyer.vipLevel, "3");
  // The gold paid in above; the VIP level likewise comes from the message, not from the goods.
  EXPECT_EQ(order.buyer.gold, "1200");
  EXPECT_EQ(order.guild, "Copper Foxes");
}

// Some platforms answer only that the payment has succeeded.
TEST(Payment, IsRecordedWithItsPrice) {
  Shopper ui;
  PaymentOrder order;
  SDKChannelManager::Channel::Ins().mSdkConnector = std::make_unique<Bank>(order);
  SDKChannelManager::Pay(Goods("flag", 499));
  ui.Order("7");
  // The callback names neither goods nor price, so the journal must take them from the order: 499
  // cents become "4.99".
  SDKChannelManager::ReceiveSDKCallback(R"({"EventType": 3, "state": "1"})");
  EXPECT_THAT(GameUtil::GetStringFromFile(Journal::File()), testing::HasSubstr(R"("amount":"4.99","priceType":"USD")"));
}

TEST(Payment, ASecondTapBeforeTheAnswerOrdersNothingMore) {
  Shopper ui;
  PaymentOrder order;
  SDKChannelManager::Channel::Ins().mSdkConnector = std::make_unique<Bank>(order);
  // The second tap comes while the first is unanswered and must be dropped. Otherwise the order
  // "8" would go to a second flag, and the statue would still be waiting.
  for (int tap = 0; tap < 2; ++tap) SDKChannelManager::Pay(Goods("flag", 499));
  ui.Order("7");
  SDKChannelManager::Pay(Goods("statue", 9999));
  ui.Order("8");
  EXPECT_EQ(order.itemId, "statue");
}

}  // namespace
