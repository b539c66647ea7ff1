#pragma once

#include "core/setting/Setting.h"
#include "platform/DeviceGPU.h"

// Chooses the initial graphics quality: once after the installation, by the publisher's list of graphics processors and
// by the memory. It never changes the player's own choice.
namespace MobilePhoneDeviceChecker {

inline constexpr Setting<std::string_view> DomainName{"MobilePhoneDeviceCheckDomainName", "",
                                                      "address of the device lists, up to its last /; empty: the "
                                                      "launcher service"};
inline constexpr Setting<bool> IsChecked{"IsChecked", false, "the device was rated"};

struct Rating {
  EQuality quality = EQuality_Medium;
  EResolution resolution = EResolution_Medium;
  friend bool operator==(const Rating&, const Rating&) = default;
};
// `graphicsDevice` as its driver calls it: "Adreno (TM) 640", "Mali-G76".
Rating Rate(std::string_view graphicsDevice, int megabytes, const DeviceGPUAsset& list);

// Without an answer the next start tries again. Without a window there is nothing to rate.
void StartCheck();

}  // namespace MobilePhoneDeviceChecker
