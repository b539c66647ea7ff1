/*
 * Turns the number of a jump into its table row, the function that unlocks it and, for some, a
 * special entry, then opens the destination if all checks pass. An entry's own action takes
 * precedence over the screen of the row.
 */
#include "widgets/jumps/UICommon.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_general.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/QuickJump.h"

#include <algorithm>
#include <charconv>

namespace {

// The function that must be unlocked: nearly all jumps up to 108 have the ids of functions, others name one in their
// row.
std::int32_t FunctionOf(std::int32_t jump, const StdQuickJump* row) {
  constexpr std::int32_t kLastFunction = 108;
  // Jump 128 takes the function from its row, or None without a row. Below, 43 becomes
  // MemberSystem, 48 and 49 share ArmyGroup, and 25 stays 25.
  if (jump > kLastFunction) return row ? row->stdFunctionId : int(FunctionType::None);
  switch (jump) {
    case QUI_Member: return int(FunctionType::MemberSystem);
    case QUI_Legion_Welfare:
    case QUI_Legion_Shop: return int(FunctionType::ArmyGroup);
    default: return jump;
  }
}

// The first match in the order of AllJumps wins. An entry with a screen name is compared by that
// name alone, so its id doesn't count, and it can't match an id that has no row.
const QuickJump* Find(std::int32_t id) {
  const StdQuickJump* row = GetMetaData<StdQuickJump>(id);
  for (QuickJumps* rows : AllJumps())
    for (const QuickJump& jump : rows())
      if (jump.screen.empty() ? jump.id == id : row && row->script_name == jump.screen) return &jump;
  return nullptr;
}

Param ParamOf(const std::string& text) {
  if (text == "-1") return {};
  std::int32_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Only a text that is a number up to its last character becomes one: "12" gives 12, while "12a",
  // an empty text or a number beyond 32 bits stays text.
  return error == std::errc() && end == text.data() + text.size() ? Param(number) : Param(text);
}

}  // namespace

void UICommon::ShowQuickUI(const QuickUIData& data) {
  const StdQuickJump* row = GetMetaData<StdQuickJump>(data.UIID);
  const std::int32_t function = FunctionOf(data.UIID, row);
  const QuickJump* jump = Find(data.UIID);
  // Jumps that don't have a condition of their own lead to a part of their function's activity.
  const std::int32_t activity = jump && jump->isOpen ? data.UIID : function;
  // The order matters: the toast about a closed activity can only appear once the function is
  // unlocked.
  if (!FunctionUnlockPrompt(function) || !IsActivityOpen(activity) || !row) return;
  // This applies to jumps with their own action too: their row must also name a known screen.
  // Returning here leaves the function marked as new.
  if (!ScreenTable::Ins().FindByName(row->script_name))
    return engine::LogError("jump {0} leads to no screen: \"{1}\"", data.UIID, row->script_name);
  // A new function is no longer new, as after a tap on its own button.
  FunctionUnlockManager::OpenFunction(FunctionType(function));
  if (jump && jump->open)
    jump->open(data.ObjParam);
  else
    UISubsystem::PushUIPlugin(row->script_name, data.ObjParam ? data.ObjParam : ParamOf(row->param));
}

bool UICommon::IsUnlocked(std::int32_t quickId) {
  return FunctionUnlockManager::QueryFunctionUnlockState(FunctionOf(quickId, GetMetaData<StdQuickJump>(quickId)));
}

bool UICommon::IsActivityOpen(std::int32_t quickId) {
  const QuickJump* jump = Find(quickId);
  if (!jump || !jump->isOpen || jump->isOpen()) return true;
  UIHelper::ShowToast({L("ID_OP_UnOpenTask")});
  return false;
}

bool UICommon::EnterFightAndJudgIsMatchTeam() {
  // True goes with the refusal: there is team data and the toast was shown. False means there is
  // no team.
  if (!MatchDatas::Ins().mTeamInfodata) return false;
  UIHelper::ShowToast({TextOfRefusal(eTeam_InTeam)});
  return true;
}
