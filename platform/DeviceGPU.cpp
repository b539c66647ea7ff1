/*
 * Downloads a text list of rated graphics processors and sorts it into one vector for each family.
 * StartDownload fetches the text, Read parses it line by line with the help of kFamilies, and the
 * caller's function runs only if at least one entry was valid.
 */
#include "platform/DeviceGPU.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "net/http/EngineWebRequestUtil.h"

#include <algorithm>

namespace {

struct Family {
  std::string_view name;
  // Which vector of a DeviceGPUAsset the family fills; Read and the check in StartDownload both go
  // through it.
  std::vector<DeviceGPU> DeviceGPUAsset::* list;
};
constexpr Family kFamilies[] = {
    {"Adreno", &DeviceGPUAsset::Adreno},   {"Tegra", &DeviceGPUAsset::Tegra},
    {"PowerVR", &DeviceGPUAsset::PowerVR}, {"PowerVR_SGX", &DeviceGPUAsset::PowerVR_SGX},
    {"Mali", &DeviceGPUAsset::Mali},       {"Computer", &DeviceGPUAsset::Computer},
};

// Levels in the list count from 1; others are clamped.
template <class Level> Level ToLevel(int number) { return Level(std::clamp(number - 1, 0, 2)); }

}  // namespace

DeviceGPUAsset DeviceGPUDownloader::Read(std::string_view list) {
  DeviceGPUAsset asset;
  ForEachPart(list, "\r\n", [&](std::string_view line) {
    if (line.starts_with("//")) return;
    std::vector<std::string_view> cells;
    ForEachPart(line, "|", [&](std::string_view cell) { cells.push_back(cell); });
    if (cells.size() != 4) return;
    const auto family = std::ranges::find(kFamilies, cells[0], &Family::name);
    // A line needs a readable quality, whereas an unreadable resolution counts as 1, the lowest. A
    // quality of 9 becomes 9 - 1 = 8 and is clamped to 2, the highest.
    const auto quality = ReadNumber<int>(cells[2]);
    if (family == std::end(kFamilies) || !quality) return;
    (asset.*family->list)
        .push_back({std::string(cells[1]), ToLevel<EQuality>(*quality),
                    ToLevel<EResolution>(ReadNumber<int>(cells[3]).value_or(1))});
  });
  return asset;
}

void DeviceGPUDownloader::StartDownload(const std::string& server, TFunctionCallback<const DeviceGPUAsset&> done) {
  const auto read = [done](const auto& answer) {
    const DeviceGPUAsset list = Read(answer.Value);
    // Networks that want a login answer everything with their own page.
    if (std::ranges::any_of(kFamilies, [&list](const Family& family) { return !(list.*family.list).empty(); }))
      done(list);
  };
  // The time makes the address differ from second to second, so that a cache doesn't answer with
  // an older list.
  EngineWebRequestUtil{}.GetHttpContent(server + "MobileDeviceInfo/GPU.txt", Format("t={0}", Clock::UnixTime()), read,
                                        {});
}
