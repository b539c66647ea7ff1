#include "platform/Payment.h"

#include "core/Services.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "tests/rig/PlayerRig.h"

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
    Step(1);
  }
};

// The shop can't be reached here. A payment that reaches it late mustn't count: the player may have ordered again.
TEST(Payment, CancelsUnpaidOrders) {
  for (const char* button : {"CancelButton", "OKButton"}) {
    SCOPED_TRACE(button);
    Shopper ui;
    Services::Ins().LauncherHost = [] { return "127.0.0.1:1"; };
    SDKChannelManager::Pay(Goods("flag", 499));
    EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "flag");
    ui.Order("7");
    ui.Click(button);
    auto cancelled = ui.Sent<TCM_CANCEL_ORDER>();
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
  ui.Receive(PROTO_ROOM_MAIN::TSM_LOGIN{});
  SDKChannelManager::Pay(Goods("statue", 9999));
  ui.Order("8");
  EXPECT_THAT(ui.Text("DialogDescTmp"), testing::HasSubstr("statue"));
}

}  // namespace
