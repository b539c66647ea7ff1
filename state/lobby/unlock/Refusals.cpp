#include "state/lobby/unlock/Refusals.h"

#include "base/Format.h"
#include "core/Services.h"
#include "protocol/PROTO_ERROR.h"
#include "resources/looks/Players.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

bool UICommon::FunctionUnlockPrompt(std::int32_t functionId) {
  if (FunctionUnlockManager::QueryFunctionUnlockState(functionId)) return true;
  ShowLevelLimitToast(functionId, L(Format("ID_SourceName_{0}", functionId)));
  return false;
}

std::string UICommon::LevelLimitText(std::int32_t functionType, const std::string& unlockTitle) {
  const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(functionType);
  return row ? Format(L("ID_FunctionLockTip"), unlockTitle, UICommonUtil::GetMilitaryRankName(row->level), row->level)
             : "";
}
void UICommon::ShowLevelLimitToast(std::int32_t functionType, const std::string& unlockTitle) {
  if (const std::string text = LevelLimitText(functionType, unlockTitle); !text.empty()) Services::Ins().Toast(text);
}

std::string UICommon::TextOfRefusal(std::uint32_t code) {
  constexpr std::uint32_t kClosed = PROTO_ERROR::eRoom_FunctionClosed, kFunctions = 1000;
  if (code > kClosed && code < kClosed + kFunctions) {
    const std::uint32_t function = code - kClosed;
    const std::string text = LevelLimitText(std::int32_t(function), L(Format("ID_SourceName_{0}", function)));
    if (!text.empty()) return text;
  }
  const std::string id = std::to_string(code);
  return StringMessageLoc::Exists(id) ? L(id) : Format(L("ID_ServerRefused"), code);
}
