#include "match/GamePlayType.h"
#include "ui/UISubsystem.h"
#include "ui/jumps/QuickJump.h"

class MatchTimeUILogic;

namespace {
void FindBattle(const Param&) { UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Single_Game); }
}  // namespace

std::span<const QuickJump> MatchJumps() {
  static constexpr QuickJump kJumps[] = {{QUI_NormalBattle, &FindBattle}, {QUI_HighLadderBattle, &FindBattle}};
  return kJumps;
}
