#pragma once

#include <span>
#include <string_view>

// Which frame rates the options offer besides 30: those that the display can show.
namespace FrameRateAvailable {

std::span<const int> GetDatas();  // on this device
std::span<const int> GetDatas(std::string_view model, int refreshRate);
std::span<const int> GetRealRefreshRates(int refreshRate);

bool IsVivoDevice();

}  // namespace FrameRateAvailable
