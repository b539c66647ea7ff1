#pragma once

#include "protocol/PROTO_CHARGE.h"

#include <string>
#include <string_view>

// Purchases for real money: the lobby server makes an order, the platform of this build lets the player pay it, and the
// lobby server learns of that from the platform and gives the goods.
namespace SDKChannelManager {

void Pay(const PROTO_CHARGE::TChargeItem& item, std::string_view activityID = {});  // the player wants it
void Pay(const std::string& orderId, const std::string& goodsTokenUrl);             // the server's answer, in turn
void OnOrderRefused();                                                              // its other answer
void ForgetOrders();                           // those that a new connection won't hear of any more
void CancelOrder(const std::string& orderId);  // the player has thought better of it

}  // namespace SDKChannelManager
