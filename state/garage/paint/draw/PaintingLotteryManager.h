#pragma once

#include "core/setting/Setting.h"
#include "core/state/LoginDatas.h"

#include <cstdint>
#include <string>
#include <vector>

struct StdItem;

// A sector of the paints' wheel, and its possible prizes.
struct PaintingJackpotData {
  std::int64_t StdGroupID = 0;  // row of StdPaintingDropGroup, which the results of draws refer to
  int SortID = 0;
  bool IsSpecialDrop = false;
  std::string Icon;  // empty: the first item's icon
  std::vector<const StdItem*> ItemList;

  const StdItem* FirstItem() const { return ItemList.empty() ? nullptr : ItemList.front(); }
};
std::vector<PaintingJackpotData> JackpotDataList();  // in display order

struct PaintingLotteryManager : LoginDatas<PaintingLotteryManager> {
  static constexpr Setting<bool> SkinLotteryAni{"Prefs_SkinPaintingLotteryAni", false,
                                                "draws of paint show at once what they bring"};
  bool IsTurntableing = false;  // the wheel is turning
};
