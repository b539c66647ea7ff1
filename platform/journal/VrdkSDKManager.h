#pragma once

#include "platform/journal/Journal.h"

#include <cstdint>

// Records for the publisher's data collection. Each contains what is known about the player so far.
namespace VrdkSDKManager {

enum EVrdkTCommonEventType : std::int32_t {
  BT_SDKLogin = 20003,
  BT_RequestServerList = 20004,
  BT_CreateRole = 20006,
  BT_RoleLogin = 20007,
};

void RecordAction(const std::string& name, const std::string& id, Journal::Values extra);

// Empty: unchanged.
struct Common {
  std::string role_id{}, server_id{}, user_id{}, role_key{};
};
void VrdkRecordCommonValue(EVrdkTCommonEventType type, const Common& known, Journal::Values extra = {});
void ForgetRole();  // at logout: the next player is another one

}  // namespace VrdkSDKManager
