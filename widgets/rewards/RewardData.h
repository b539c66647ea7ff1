#pragma once

#include "tables/helpers.h"

#include <string>
#include <vector>

// The content of a box that the player can't open yet.
struct BoxPreviewParam {
  std::string Name = {};
  std::vector<ItemCount> RewardInfo = {};
};

// What can be won, in groups: rows of StdMedalExchangepreview.
struct RewardDropParam {
  std::string RewardTitle = {};
  std::vector<const MetaDataBase*> AwardDataList = {};
};
