/*
 * Writes journal records about the player, each completed with four identifiers that are
 * remembered between calls. VrdkRecordCommonValue updates them before it writes, so its own record
 * already contains the new values; RecordAction only reads them. Until a value is known, it is
 * recorded as "0".
 */
#include "platform/journal/VrdkSDKManager.h"

#include "core/state/RunDatas.h"

namespace VrdkSDKManager {
namespace {

constexpr std::pair<EVrdkTCommonEventType, const char*> kEvents[] = {{BT_SDKLogin, "sdk账号登录"},
                                                                     {BT_RequestServerList, "区服状态请求"},
                                                                     {BT_CreateRole, "角色创建"},
                                                                     {BT_RoleLogin, "角色登录"}};

struct Remembered : RunDatas<Remembered> {
  Common common{"0", "0", "0", "0"};
};

void AddCommon(Journal::Values& values) {
  const Common& common = Remembered::Ins().common;
  values.insert(values.end(), {{"role_id", common.role_id},
                               {"server_id", common.server_id},
                               {"user_id", common.user_id},
                               {"role_key", common.role_key}});
}

}  // namespace

void RecordAction(const std::string& name, const std::string& id, Journal::Values extra) {
  extra.insert(extra.begin(), {{"name", name}, {"id", id}});
  AddCommon(extra);
  Journal::Write("VrdkSDK", "RecordAction", extra);
}

void VrdkRecordCommonValue(EVrdkTCommonEventType type, const Common& known, Journal::Values extra) {
  Common& common = Remembered::Ins().common;
  for (const auto member : {&Common::role_id, &Common::server_id, &Common::user_id, &Common::role_key})
    if (!(known.*member).empty()) common.*member = known.*member;
  // BT_RoleLogin puts event_id "20007" and its name before the caller's values; a type that
  // kEvents lacked would be written without both.
  for (const auto& [event, name] : kEvents)
    if (event == type) extra.insert(extra.begin(), {{"event_id", std::to_string(type)}, {"event_name", name}});
  AddCommon(extra);
  Journal::Write("VrdkSDK", "RecordCommonValue", extra);
}

void ForgetRole() {
  Common& common = Remembered::Ins().common;
  // Back to the start value "0"; server_id and user_id keep what was last passed.
  common.role_id = common.role_key = "0";
}

}  // namespace VrdkSDKManager
