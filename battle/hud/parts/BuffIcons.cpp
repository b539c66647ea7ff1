/*
 * Collects the sprites below a node once, then fills them from the left with a vehicle's buffs.
 */
#include "battle/hud/parts/BuffIcons.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "tables/rows_battle.h"
#include "ui/setters.h"

BuffIcons::BuffIcons(Ref<engine::Node> row) : mRow(std::move(row)) {
  if (mRow)
    for (engine::Node* child : mRow->Children()) mIcons.push_back(child->Get<engine::Sprite>());
}

void BuffIcons::Show(VehicleBase& vehicle) {
  const auto buffs = vehicle.EffectManager().Icons(mIcons.size(), BattleEffectManager::IconsFor::OverVehicle);
  UISetters::UpdateActive(mRow, !buffs.empty());
  for (std::size_t i = 0; i < mIcons.size(); ++i) {
    // Each sprite is switched on or off first. Spare ones are then skipped, since `buffs` has no
    // entry for them.
    if (UISetters::UpdateActive(mIcons[i], i < buffs.size()); i >= buffs.size()) continue;
    UISetters::UpdateSprite(mIcons[i], buffs[i]->EffectData->icon);
  }
}
