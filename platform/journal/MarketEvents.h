#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Events for the advertising channels, by which they know which advert has brought the player. Services::MarketEvent
// calls it.
namespace MarketEvent {

void SendOpenChannelMarketEvent(std::string_view key);  // a row of StdMarketEvent; nothing for another key
// The same for a purchase. Without a row its name is the key.
void SendOpenChannelMarketRechargeEvent(std::string_view key, float amount, const std::string& priceType,
                                        const std::string& rechargeID, std::uint32_t insideID,
                                        const std::string& orderID);
// The ranks that the player has just reached: those of StdMarketEventPointLevel are reported.
void UserMilitaryrankEvent(std::uint32_t first, std::uint32_t last);

}  // namespace MarketEvent
