#pragma once

#include "protocol/PROTO_CHARGE.h"

#include <functional>
#include <nlohmann/json_fwd.hpp>

#include <string>
#include <string_view>
#include <vector>

// Purchases for real money: the lobby server creates an order, the platform of this build takes the payment, and the
// lobby server is notified by the platform and gives the goods.
namespace SDKChannelManager {

// The player wants to buy it. False, and they are told why, if nothing was ordered.
bool Pay(const PROTO_CHARGE::TChargeItem& item, std::string_view activityID = {});
void Pay(const std::string& orderId, const std::string& goodsTokenUrl);  // the server's answer, in turn
void OnOrderRefused();                                                   // its other answer
void ForgetOrders();                           // those that a new connection won't get news of
void CancelOrder(const std::string& orderId);  // the player has changed their mind
void AddPrice(nlohmann::ordered_json& event);  // to a platform's answer that doesn't repeat it

// Opens the window in which the game hall sells its membership. Empty: there is none, and our server does.
std::function<void()> OpenVIP();

// What the platform's store takes for them in the player's own currency. ChargeItemManager gets the answer.
void GetSkuDetailsList(const std::vector<std::string>& items);

}  // namespace SDKChannelManager
