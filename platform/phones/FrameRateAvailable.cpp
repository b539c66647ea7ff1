/*
 * Turns the display's refresh rate into the list of frame rates to offer. If the model is in the
 * table, the table's rate replaces the reported one; the result decides how much of a fixed list
 * is returned.
 */
#include "platform/phones/FrameRateAvailable.h"

#include "engine/engine.h"
#include "engine/platform.h"

#include <algorithm>

namespace FrameRateAvailable {
namespace {

// Phones that report a wrong refresh rate.
struct Phone {
  std::string_view model;
  int refreshRate;
};
constexpr Phone kPhones[] = {
    {"V1981A", 144}, {"V1986A", 144},       {"V2118A", 144},       {"V2005A", 90},        {"V2001A", 90},
    {"V2011A", 120}, {"V2012A", 120},       {"V2024A", 120},       {"V2025A", 120},       {"V2049A", 120},
    {"V2056A", 120}, {"SHARK KLE-A0", 120}, {"SHARK KSR-A0", 144}, {"SHARK PRS-A0", 144},
};

}  // namespace

std::span<const int> GetDatas() {
  return GetDatas(engine::DeviceModel(), engine::Module<engine::Desktop>().refreshRate);
}

std::span<const int> GetDatas(std::string_view model, int refreshRate) {
  constexpr int kUnknown = 130;
  const auto phone = std::ranges::find(kPhones, model, &Phone::model);
  if (phone != std::end(kPhones)) refreshRate = phone->refreshRate;
  // An unknown rate counts as 130, which gives 60, 90 and 120.
  return GetRealRefreshRates(refreshRate < 1 ? kUnknown : refreshRate);
}

bool IsVivoDevice() {
  const std::string model = engine::DeviceModel();
  // The table also contains SHARK models, so being listed isn't enough.
  return model.starts_with("V") && std::ranges::find(kPhones, model, &Phone::model) != std::end(kPhones);
}

std::span<const int> GetRealRefreshRates(int refreshRate) {
  // Ascending, since first() takes 2, 3 or 4 from the front; static, since the returned span
  // refers to it.
  static constexpr int kRates[] = {60, 90, 120, 144};
  return std::span(kRates).first(refreshRate < 120 ? 2 : refreshRate < 144 ? 3 : 4);
}

}  // namespace FrameRateAvailable
