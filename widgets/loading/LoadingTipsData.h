#pragma once

#include <string>

// Tips for players who wait. StdReminder tells which ones suit a military rank, StdRemindercontent has their texts.
namespace LoadingTipsData {

std::string GetRandomTip();  // empty when there is none

}  // namespace LoadingTipsData
