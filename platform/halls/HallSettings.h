#pragma once

#include "core/setting/Setting.h"

#include <string>

// What the publisher has agreed on with the hall of this edition.
inline constexpr Setting<std::string_view> HallAppKey{"HallAppKey", "", "what the game hall calls this program"};
inline constexpr Setting<std::string_view> HallPayGateway{"HallPayGateway", "",
                                                          "opens payment pages for the game hall; empty: our server"};
inline constexpr Setting<std::string_view> HallPayNotice{"HallPayNotice", "",
                                                         "where the game hall reports payments; empty: our server"};
// Not declared as a Setting, so that no list of settings shows it.
inline std::string HallAppSecret() { return GamePrefs::GetStringValue("HallAppSecret"); }
