#include "core/setting/Setting.h"

#include "core/state/RunDatas.h"

namespace {
struct AllSettings : RunDatas<AllSettings> {
  std::vector<const SettingInfo*> list;
};
}  // namespace

void RegisterSettings(std::initializer_list<const SettingInfo*> settings) {
  auto& list = AllSettings::Ins().list;
  list.insert(list.end(), settings);
}

std::string DescribeSettings() {
  std::string text;
  for (const SettingInfo* setting : AllSettings::Ins().list)
    text += Format("\n{0} = {1}  {2}", setting->key, setting->value(*setting), setting->help);
  return text;
}
