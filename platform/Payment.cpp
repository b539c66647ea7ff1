#include "platform/Payment.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "core/state/LoginDatas.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "platform/SDKChannelManager.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/login/LoginData.h"
#include "state/social/guild/LegionDataMod.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <deque>
#include <optional>
#include <utility>

namespace SDKChannelManager {
namespace {

struct Orders : LoginDatas<Orders> {
  struct Wanted {
    PROTO_CHARGE::TChargeItem item;
    double since;  // of Clock::Now
  };
  std::deque<Wanted> wanted;                        // requested orders; the server answers in the same order
  std::optional<PROTO_CHARGE::TChargeItem> paying;  // the last one that the platform was given
};

constexpr std::uint32_t kGold = 0;  // TChargeItem::ItemType; all others are cards and packages

}  // namespace

bool Pay(const PROTO_CHARGE::TChargeItem& item, std::string_view activityID) {
  // After a login by QR code, the owner of the account can't be asked here.
  if (LoginData::Ins().ScanCodeLogin == "1") return UIHelper::ShowToast({L("ID_SQCode_PayError")}), false;
  // A server may leave a request without an answer. The next answer isn't for that one.
  auto& wanted = Orders::Ins().wanted;
  std::erase_if(wanted, [](const auto& one) { return Clock::Now() - one.since >= AnswerWait::kLongest; });
  // A second tap may come while the first one waits for its answer: that is one order, and one answer.
  if (NetSubsystem::Send(PROTO_CHARGE::TCM_CREATE_ORDER{
          .ItemID = item.ItemID, .Activity = std::string(activityID), .price = item.Price}))
    wanted.push_back({item, Clock::Now()});
  return true;
}

void Pay(const std::string& orderId, const std::string& goodsTokenUrl) {
  auto& wanted = Orders::Ins().wanted;
  if (wanted.empty()) return;
  const PROTO_CHARGE::TChargeItem item = std::move(wanted.front().item);
  wanted.pop_front();
  constexpr std::string_view kOrderFailed = "20003";  // its text begins with this number, for the support
  if (orderId.empty()) return UIHelper::ShowToast({.mDesc = Format("C{0}", L(kOrderFailed)), .mColor = {1, 0, 0, 1}});
  const auto& connector = Channel::Ins().mSdkConnector;
  if (!connector) return;
  Orders::Ins().paying = item;
  const bool gold = item.ItemType == kGold;
  const LegionDataMod& guild = LegionDataMod::Ins();
  connector->Pay({.orderId = orderId,
                  .itemId = item.ItemID,
                  .itemName = gold ? L("ID_Gold") : L(std::string(item.ItemName)),
                  .priceType = item.PriceType,
                  .goodsTokenUrl = goodsTokenUrl,
                  .price = float(item.Price) / 100,
                  .count = gold ? int(item.Diamond) : 1,
                  .bonus = gold ? int(item.First ? item.FirstDiamond : item.RewardDiamond) : 0,
                  .buyer = DescribeRole(VipDatas::Ins().GetVipLv()),
                  .guild = guild.Exist() ? guild.Info->Name : ""});
  Services::Ins().PointEvent("创建订单",
                             Format("{0}|{0}|{1}|{2}", item.ItemID, GlobalDatas::Datas().CurServerTime(), orderId));
}

std::function<void()> OpenVIP() {
  const auto& connector = Channel::Ins().mSdkConnector;
  return connector ? connector->OpenVIP() : std::function<void()>();
}

void OnOrderRefused() {
  if (auto& wanted = Orders::Ins().wanted; !wanted.empty()) wanted.pop_front();
}

void ForgetOrders() { Orders::Ins().wanted.clear(); }

void AddPrice(nlohmann::ordered_json& event) {
  const auto& item = Orders::Ins().paying;
  if (!item) return;
  if (!event.contains("amount")) event["amount"] = item->Price / 100.0;
  if (!event.contains("priceType")) event["priceType"] = std::string(item->PriceType);
}

void CancelOrder(const std::string& orderId) {
  if (!orderId.empty()) NetSubsystem::Send(PROTO_CHARGE::TCM_CANCEL_ORDER{.OrderID = orderId});
}

void GetSkuDetailsList(const std::vector<std::string>& items) {
  constexpr std::size_t kAtOnce = 8;  // stores accept no longer lists
  const auto& connector = Channel::Ins().mSdkConnector;
  for (std::size_t i = 0; connector && i < items.size(); i += kAtOnce)
    connector->GetSkuDetailsList(
        {items.begin() + std::ptrdiff_t(i), items.begin() + std::ptrdiff_t(std::min(i + kAtOnce, items.size()))});
}

}  // namespace SDKChannelManager
