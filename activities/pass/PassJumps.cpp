/*
 * Opens the main screen of either pass from a quick jump, passing the kind of pass as a number.
 */
#include "rules/activities/PassLevels.h"
#include "ui/UISubsystem.h"
#include "widgets/jumps/QuickJump.h"

class BattlePassMainUILogic;

std::span<const QuickJump> PassJumps() {
  // Static, because the returned span only points at this array.
  static constexpr QuickJump kJumps[] = {
      {QUI_BattlePass,
       [](const Param&) { UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle)); }},
      {QUI_CareerBp,
       [](const Param&) { UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Career)); }},
  };
  return kJumps;
}
