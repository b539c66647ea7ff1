#pragma once

#include "base/Callback.h"
#include "core/setting/GameQuality.h"

#include <string>
#include <string_view>
#include <vector>

// What a graphics processor can do, as the publisher rates it.
struct DeviceGPU {
  std::string name;
  EQuality quality;
  EResolution resolution;
};

// The rated ones by family, each in the list's order.
struct DeviceGPUAsset {
  std::vector<DeviceGPU> Adreno, Tegra, PowerVR, PowerVR_SGX, Mali;
  std::vector<DeviceGPU> Computer;  // all others
};

namespace DeviceGPUDownloader {

// "Adreno|640|3|3" in each line: family, name, quality and resolution from 1 (low) to 3. Invalid lines are ignored.
DeviceGPUAsset Read(std::string_view list);

// Without a valid list nothing is called.
void StartDownload(const std::string& server, TFunctionCallback<const DeviceGPUAsset&> done);

}  // namespace DeviceGPUDownloader
