#pragma once

#include <cstdint>
#include <string>

// Hours of the server in texts, for players in any time zone. Texts contain them as "<17:00>", "<00:00 midnight>" or,
// with a weekday from 0 for Sunday on, "<1 00:00 Monday>".
namespace ServerHours {

// What the player's clock shows at that time: "11:00", "18:00", "Sunday 18:00". In the server's time zone, the words.
std::string Fill(std::string text);

std::string OfToday(std::uint32_t hour);  // what the player's clock shows at that hour of the server's today: "11:00"
std::string Weekday(int day);             // 0: "Sunday", localised

}  // namespace ServerHours
