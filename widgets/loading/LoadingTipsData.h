#pragma once

#include <string>

// Tips on loading screens. StdReminder selects those for a military rank, StdRemindercontent has their texts.
namespace LoadingTipsData {

std::string GetRandomTip();  // empty when there is none

}  // namespace LoadingTipsData
