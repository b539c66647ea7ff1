/*
 * Merges changed settings into the player's list by id and answers whether a feature counts as
 * used.
 */
#include "state/lobby/SettingDatas.h"

#include <algorithm>

using PROTO_SETTING::TCltSetting;

void SettingDatas::UpdateCustomSetting(const std::vector<TCltSetting>& changed) {
  for (const TCltSetting& one : changed) {
    const auto known = std::ranges::find(mReceiveCustomSetting, one.Id, &TCltSetting::Id);
    if (known == mReceiveCustomSetting.end())
      mReceiveCustomSetting.push_back(one);
    else
      *known = one;
  }
}

const TCltSetting* SettingDatas::GetCustomSetting(std::uint32_t id) const {
  const auto known = std::ranges::find(mReceiveCustomSetting, id, &TCltSetting::Id);
  return known == mReceiveCustomSetting.end() ? nullptr : &*known;
}

bool SettingDatas::UsedCustomSetting(E_Custon_Setting_Type type) const {
  const std::uint32_t rank = GlobalDatas::Datas().Militaryrank();
  // A high enough rank counts as use, whatever the server has stored: from 3 for the tasks, from 5
  // for the paint. Type_Coat_Seen has no such shortcut and depends on its stored value.
  if ((type == Type_Task_Use && rank > 2) || (type == Type_Coat_Use && rank >= 5)) return true;
  const TCltSetting* setting = GetCustomSetting(type);
  return setting && setting->nValue >= 1;
}
