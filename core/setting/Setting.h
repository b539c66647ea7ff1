#pragma once

#include "base/Format.h"
#include "core/setting/GamePrefs.h"

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

// What the list of all settings shows of one.
struct SettingInfo {
  std::string_view key, help;
  std::string (*value)(const SettingInfo& setting);
};

// One stored setting, declared where it is used:
//
//   inline constexpr Setting<bool> AimedHelper{"PrefsType_AimedHelper", true, "helps to aim"};
//   if (AimedHelper()) …   AimedHelper.Set(false);
//
// The subject's register function hands it to `RegisterSettings`, for the list of all.
template <class T> struct Setting : SettingInfo {
  constexpr Setting(std::string_view key, T fallback, std::string_view help)
      : SettingInfo{key, help, [](const SettingInfo& s) { return Format("{0}", static_cast<const Setting&>(s)()); }},
        fallback(fallback) {}

  T operator()() const {
    if constexpr (std::is_same_v<T, float>)
      return GamePrefs::GetFloatValue(key, fallback);
    else
      return static_cast<T>(GamePrefs::GetIntValue(key, static_cast<int>(fallback)));
  }
  void Set(T value) const {
    if constexpr (std::is_same_v<T, float>)
      GamePrefs::SetFloatValue(key, value);
    else
      GamePrefs::SetIntValue(key, static_cast<int>(value));
  }

  T fallback;
};

// A text, such as the address of a server.
template <> struct Setting<std::string_view> : SettingInfo {
  constexpr Setting(std::string_view key, std::string_view fallback, std::string_view help)
      : SettingInfo{key, help, [](const SettingInfo& s) { return static_cast<const Setting&>(s)(); }},
        fallback(fallback) {}

  std::string operator()() const { return GamePrefs::GetStringValue(key, std::string(fallback)); }
  void Set(std::string value) const { GamePrefs::SetStringValue(key, std::move(value)); }

  std::string_view fallback;
};

void RegisterSettings(std::initializer_list<const SettingInfo*> settings);
std::span<const SettingInfo* const> AllSettings();
std::string DescribeSettings();  // each after a line break: key, value, help
