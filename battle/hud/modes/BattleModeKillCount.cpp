/*
 * Draws the kills of both sides as rows of cells, copied from a sample in the layout. Update reads
 * the goal and the kills from the roster and hides the panel if no vehicle is followed or no goal
 * is set; Row::Show adds the cells still missing and colours them.
 */
#include "battle/hud/modes/BattleModeKillCount.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"

#include <algorithm>

void BattleModeKillCount::Bind() {
  mTeam.cell = GetUIGameObject(GetUIGameObject(mRoot, "Team"), "Item");
  mEnemy.cell = GetUIGameObject(GetUIGameObject(mRoot, "Enemy"), "Item");
}

void BattleModeKillCount::Row::Show(int needed, int kills, engine::Color color) {
  constexpr engine::Color kOpen{1, 1, 1, 0.25f};
  constexpr int kRoom = 40;  // more cells would be too narrow to be seen: then each stands for several kills
  // With 100 kills needed, there are 40 cells, and 50 kills fill 50 * 40 / 100 = 20. The division
  // rounds down, so the last cell stays open until the goal is reached: 99 kills fill 39. The max
  // prevents a division by 0.
  const int count = std::min(needed, kRoom), filled = kills * count / std::max(needed, 1);
  while (cell && int(cells.size()) < count) {
    const Ref<engine::Node> made = NewUIObjectInstance(cell);
    made->SetActive(true);
    cells.push_back(made->Get<engine::Sprite>());
  }
  for (int i = 0; i < int(cells.size()); ++i) cells[std::size_t(i)]->color = i < filled ? color : kOpen;
}

void BattleModeKillCount::Update(float) {
  const ArenaRoster& roster = ArenaRoster::Ins();
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  UpdateActive(mRoot, followed && roster.WinScroe > 0);  // otherwise only the time ends the battle
  if (!followed) return;
  const ArenaRoster::Kills kills = roster.KillsOf(followed->ArenaCamp);
  mTeam.Show(int(roster.WinScroe), kills.own, kFriendColor);
  mEnemy.Show(int(roster.WinScroe), kills.others, kEnemyColor);
}
