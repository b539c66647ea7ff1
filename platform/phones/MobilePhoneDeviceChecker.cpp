/*
 * Rates the device by its graphics processor and memory, and suggests a quality and a resolution
 * to the settings. StartCheck requests the lists and passes Apply as the callback; Apply has Rate
 * look up the driver's name and lower the quality if memory is short. IsChecked is set at the end
 * of Apply, and from then on StartCheck returns at once.
 */
#include "platform/phones/MobilePhoneDeviceChecker.h"

#include "base/Enum.h"
#include "base/Split.h"
#include "core/log/LogSubsystem.h"
#include "engine/assets/files.h"
#include "engine/platform.h"
#include "net/http/ResolveHost.h"

#include <algorithm>
#include <optional>
#include <span>

namespace MobilePhoneDeviceChecker {
namespace {

// Compared with the memory that Apply has rounded up to whole gigabytes: 5700 MB becomes 6144 and
// still allows high quality.
constexpr int kMemoryForMedium = 4096, kMemoryForHigh = 6144;  // MB
constexpr std::string_view kDeviceName = "GPU";                // stored for support

using Words = std::span<const std::string_view>;

Rating RatingOf(const DeviceGPU& device) { return {device.quality, device.resolution}; }
bool Names(const DeviceGPU& device, std::string_view word) { return device.name == word; }

// The last device of the list whose name is among the words.
std::optional<Rating> FindLast(const std::vector<DeviceGPU>& list, Words words) {
  std::optional<Rating> found;
  for (const DeviceGPU& device : list)
    if (std::ranges::find(words, device.name) != words.end()) found = RatingOf(device);
  return found;
}

// The first device whose name is among the words, or the name at the same index in the list of the older family.
std::optional<Rating> FindPowerVR(const DeviceGPUAsset& list, Words words) {
  for (std::size_t i = 0; i < list.PowerVR.size(); ++i)
    for (const std::string_view word : words) {
      if (Names(list.PowerVR[i], word)) return RatingOf(list.PowerVR[i]);
      if (i < list.PowerVR_SGX.size() && Names(list.PowerVR_SGX[i], word)) return RatingOf(list.PowerVR_SGX[i]);
    }
  return {};
}

std::vector<std::string_view> WordsOf(std::string_view name, std::string_view separator) {
  std::vector<std::string_view> words;
  ForEachPart(name, separator, [&](std::string_view word) { words.push_back(word); });
  return words;
}

std::optional<Rating> Find(std::string_view name, const DeviceGPUAsset& list) {
  const std::vector<std::string_view> words = WordsOf(name, " ");
  const std::string_view family = words.front();
  const Words rest = Words(words).subspan(1);
  const auto is = [&](auto... names) { return ((family == names) || ...); };
  if (is("vivante")) return Rating{EQuality_Low, EResolution_Low};
  if (is("adreno")) return FindLast(list.Adreno, rest);
  if (is("tegra", "nvidia")) return FindLast(list.Tegra, rest);
  if (is("powervr", "imagination", "sgx")) return FindPowerVR(list, rest);
  // "mali-g76" has no space, so its family word is the whole name; therefore Mali is searched for
  // within the name. Names without "arm" or "mali" are compared with the computer list by all
  // their words, the first included.
  if (name.find("arm") == name.npos && name.find("mali") == name.npos) return FindLast(list.Computer, words);
  // "mali-g76" gives "mali" and "g76", and only "g76" is looked up.
  const std::vector<std::string_view> parts = WordsOf(name, "-");
  return FindLast(list.Mali, Words(parts).subspan(1));
}

EQuality CheckMemory(EQuality quality, int megabytes) {
  // The two steps build on each other: high quality with 3072 MB falls to medium and then to low.
  if (quality == EQuality_High && megabytes < kMemoryForHigh) quality = EQuality_Medium;
  if (quality == EQuality_Medium && megabytes < kMemoryForMedium) quality = EQuality_Low;
  return quality;
}

void Apply(const DeviceGPUAsset& list) {
  const std::string& name = engine::Module<engine::Desktop>().graphicsDevice;
  // What is built in: the system keeps a part of the last gigabyte for itself and the graphics.
  const int memory = int((engine::MemoryMegabytes() + 1023) / 1024 * 1024);
  const Rating rating = Rate(name, memory, list);
  LogSubsystem::Log("当前GPU型号:{0}, 当前内存:{1}, 当前品质:{2} ,当前分辨率:{3}", name, memory, Num(rating.quality),
                    Num(rating.resolution));
  GamePrefs::SetStringValue(kDeviceName, name);
  GameSetting::SuggestResolution(rating.resolution);
  GameSetting::SuggestQuality(rating.quality);
  IsChecked.Set(true);
}

}  // namespace

Rating Rate(std::string_view graphicsDevice, int megabytes, const DeviceGPUAsset& list) {
  // An unlisted processor starts at medium for both values; with 2048 MB its quality drops to low
  // while the resolution stays medium. Names in the list have to be lower case here, because they
  // are compared exactly with the lowered name.
  Rating rating = Find(engine::LowerCase(graphicsDevice), list).value_or(Rating());
  rating.quality = CheckMemory(rating.quality, megabytes);
  return rating;
}

void StartCheck() {
  if (IsChecked() || engine::Module<engine::Desktop>().graphicsDevice.empty()) return;
  GameSetting::SetDefaultQualityByMemorySize();
  // A DomainName that is set wins over the launcher service. If both are empty, nothing is
  // downloaded and IsChecked stays false.
  const std::string other = DomainName(), server = other.empty() ? ResolveHost::LauncherUrl("/") : other;
  if (!server.empty()) DeviceGPUDownloader::StartDownload(server, Apply);
}

}  // namespace MobilePhoneDeviceChecker
