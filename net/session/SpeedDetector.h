#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace PROTO_TEAM {
struct TSM_ARENA_COUNTRY_CITY;
}

struct SpeedDetectInfo {
  std::string IP;
  int Port = 0;
  std::uint32_t ProtoType = 0;
  std::string ArenaArea;  // the server's region
};

struct SpeedDetectedResultInfo {
  SpeedDetectInfo DetectInfo;
  float Speed = -1;                // mean milliseconds of a ping; -1: no answer
  std::uint32_t UseProtoType = 0;  // how the server was reached
};

// Measures how fast each of several servers answers, with a short connection to all at once. It belongs to the current
// scene: a scene switch or another start cancels it without a callback.
namespace SpeedDetector {
using Done = Callback<void(const std::vector<SpeedDetectedResultInfo>&)>;  // in the order in which the tests finished
void StartDetect(const std::vector<SpeedDetectInfo>& servers, Done done);
}  // namespace SpeedDetector

// The lobby server sends the gateways of all battle areas and gets back how far away they are.
namespace ArenaCountryCitySpeedDetector {
void ReceiveArenaCountryCityMessage(const std::shared_ptr<PROTO_TEAM::TSM_ARENA_COUNTRY_CITY>& areas);
}
