#pragma once

#include "core/state/LoginDatas.h"
#include "tables/rows_general.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

// Large numbers in few characters, with the units of the game's language: 12.34K, 1234亿.
struct GlobaConvertManager : LoginDatas<GlobaConvertManager> {
  // With up to `most` digits; with more if there are more before the decimal point.
  std::string GetCarrying(std::uint64_t number, std::size_t most = 4);

private:
  void InitCarrying();
  std::vector<const StdCarrying*> CarryingDataList;  // the largest units first
};
