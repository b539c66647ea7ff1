#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// What the game would report to publishers, advertisers and phone makers about the player and their device. Nothing is
// sent: it is written into the day's journal beside the logs, one line of JSON each, where the player can read it.
//
//   {"time": "2026-02-01 20:15:07", "service": "VrdkSDK", "operation": "RecordAction", "id": "20001", …}
//
// Never write secrets: no passwords, no sessions, no texts that players wrote to each other.
namespace Journal {

using Values = std::vector<std::pair<std::string, std::string>>;

void Write(std::string_view service, std::string_view operation, const Values& values = {});
std::string File();  // of today

}  // namespace Journal
