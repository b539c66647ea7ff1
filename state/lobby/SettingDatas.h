#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SETTING.h"

#include <cstdint>
#include <vector>

// Flags that the server keeps for the player, whatever device they play on.
struct SettingDatas : LoginDatas<SettingDatas> {
  enum E_Custon_Setting_Type : std::uint32_t {
    Default,
    Type_Coat_Use,   // they have painted a vehicle
    Type_Task_Use,   // they have opened the tasks while a main task's reward waited there
    Type_Coat_Seen,  // they have opened the paint shop
  };
  std::vector<PROTO_SETTING::TCltSetting> mReceiveCustomSetting;

  void UpdateCustomSetting(const std::vector<PROTO_SETTING::TCltSetting>& changed);
  const PROTO_SETTING::TCltSetting* GetCustomSetting(std::uint32_t id) const;  // null: never set
  bool UsedCustomSetting(E_Custon_Setting_Type type) const;                    // or their rank implies it
};

namespace DepotStageEvent {
void SendCustonSetting(std::vector<PROTO_SETTING::TCltSetting> Settings);
}
