#pragma once

#include "tables/helpers.h"

#include <cstdint>
#include <string>
#include <vector>

enum class CarnivalActiveBoxState : std::int32_t {
  E_Normal,
  E_Close,
  E_Open,   // can be claimed
  E_Opend,  // was claimed
};

// A box of rewards that a bar's progress opens.
struct RewardBox {
  std::uint32_t id = 0;
  std::int64_t needs = 0;  // of the progress
  std::vector<ItemCount> rewards = {};
  bool claimed = false;
  std::string name = {};          // title over the list of rewards; empty: "Rewards"
  std::string caption = {};       // on the box until it can be claimed
  std::string icon = "baoxiang";  // a sprite
  std::string picture = {};       // shown instead of the box, such as a vehicle: its path
  std::string ground = "tp_7r_baoxiangdi1", openGround = "tp_7r_baoxiangdi2";

  static CarnivalActiveBoxState StateOf(const RewardBox& box, std::int64_t progress);
  static bool Waits(const std::vector<RewardBox>& boxes, std::int64_t progress);  // one can be claimed: for red dots
};
