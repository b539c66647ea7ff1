/*
 * Feeds two bars from the arena's blockhouses on each update, choosing the bar by the building's
 * side, and passes 0 hit points for a destroyed one, whatever GetHP still returns.
 */
#include "battle/hud/modes/BasePanels.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/SideColors.h"
#include "ui/language/StringMessageLoc.h"

void BattleBasesUI::Bind() {
  mOwn = TargetBar(GetUIGameObject(mRoot, "Own"), kFriendColor);
  mEnemy = TargetBar(GetUIGameObject(mRoot, "Enemy"), kEnemyColor);
}

void BattleBasesUI::Update(float seconds) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena) return;
  for (const Ref<VehicleBase>& base : arena->Blockhouses())
    (base->IsTeam() ? mOwn : mEnemy).Show(base->IsDie() ? 0 : base->GetHP(), base->GetMaxHp(), seconds);
}
