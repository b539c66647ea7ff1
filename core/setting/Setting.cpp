/*
 * Collects pointers to settings, not copies, in one list, so a registered setting must outlive it;
 * the text reads each value anew through the setting's own function pointer.
 */
#include "core/setting/Setting.h"

#include "core/state/RunDatas.h"

namespace {
struct Known : RunDatas<Known> {
  std::vector<const SettingInfo*> list;
};
}  // namespace

void RegisterSettings(std::initializer_list<const SettingInfo*> settings) {
  auto& list = Known::Ins().list;
  list.insert(list.end(), settings);
}

std::span<const SettingInfo* const> AllSettings() { return Known::Ins().list; }

std::string DescribeSettings() {
  std::string text;
  for (const SettingInfo* setting : AllSettings())
    text += Format("\n{0} = {1}  {2}", setting->key, setting->value(*setting), setting->help);
  return text;
}
