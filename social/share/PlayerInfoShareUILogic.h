#pragma once

#include "protocol/PROTO_SHARE.h"
#include "ui/Screen.h"

#include <cstdint>
#include <string>

// A picture of the player himself for his friends: who he is, how long he has been here, and what he drives most.
class PlayerInfoShareUILogic final : public Dialog<PROTO_SHARE::TSM_VEHICLE_MOMENT> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

  static std::string AccountAge(std::int64_t seconds);  // "10d", "1mo", "2y3mo"; empty before its beginning
};
