/*
 * Keeps an icon for each fighting vehicle in the lines of its side, and a score text for both
 * sides. Bind collects the sample icons; on each update, UpdateVehicleStates drops the icons of
 * vehicles that are gone, adds missing ones and refreshes their look. Follow removes all icons, so
 * that the next update sorts them anew from the view of the vehicle now followed. UpdateGameScores
 * shows flag shares, points or kills, depending on the mode.
 */
#include "battle/hud/modes/BattleNormalModeTopUI.h"

#include "battle/arena/ArenaFlag.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/modes/FlagPanels.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"
#include "core/util/Text.h"
#include "engine/ui/arrange.h"
#include "resources/looks/Vehicles.h"

#include <algorithm>

namespace {

// The first is a sample, which stays hidden.
std::size_t IconsBeside(const Ref<engine::Node>& first) { return first->Parent()->Children().size() - 1; }

// In a single line, ten vehicles would be dots.
constexpr std::size_t kInLine = 5;
// Fills the lines one after the other up to five icons each, then adds to the line with the
// fewest. With two lines, the 11th vehicle goes into the first and the 12th into the second. There
// must be at least one line, as the result refers to an element of the list.
const Ref<engine::Node>& WithRoom(const std::vector<Ref<engine::Node>>& lines) {
  const auto found = std::ranges::find_if(lines, [](const auto& line) { return IconsBeside(line) < kInLine; });
  return found == lines.end() ? *std::ranges::min_element(lines, {}, IconsBeside) : *found;
}

}  // namespace

void BattleNormalModeTopUI::Bind() {
  const auto lines = [this](const char* side, std::vector<Ref<engine::Node>>& icons) {
    if (const auto all = GetUIGameObject(mRoot, side)) engine::FindAllBelow(*all, "EnemyIcon", icons);
  };
  lines("TeamBG", mTeam);
  lines("EnemyBG", mEnemies);
  mTeamKillCountText = GetUIComponet<engine::Label>(mRoot, "TeamKill");
  mEnemyKillCountText = GetUIComponet<engine::Label>(mRoot, "EnemyKill");
  // Each would shrink by itself: "0%" would be larger than the "47%" of the side that leads.
  constexpr float kPercent = 25;  // units; "47%" fits, with a gap beside it
  if (HudMode::CurrentMode() == EBattleMode::EBattleModeCenterFlag)
    for (const auto& score : {mTeamKillCountText, mEnemyKillCountText})
      if (score) score->fontSize = kPercent;
}

// A spectator may change to the other side: its vehicles then belong on the left.
void BattleNormalModeTopUI::Follow(const Ref<VehicleBase>&) {
  for (const auto& [id, icon] : mVehicleStates)
    if (icon) engine::DestroyNow(Ref<engine::Node>(&icon->Node()));
  mVehicleStates.clear();
}

void BattleNormalModeTopUI::Update(float) {
  UpdateVehicleStates();
  UpdateGameScores();
}

void BattleNormalModeTopUI::UpdateVehicleStates() {
  constexpr engine::Color kDead{1, 1, 1, 0.25f};
  constexpr engine::Vec2 kSmall{15, 15};  // six fit
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || mTeam.empty()) return;
  // Done before new icons are made, so that WithRoom no longer counts those of vehicles that are
  // gone.
  std::erase_if(mVehicleStates, [&](const auto& entry) {
    const bool gone = !arena->GetVehicle(entry.first);
    if (gone && entry.second) engine::DestroyNow(Ref<engine::Node>(&entry.second->Node()));
    return gone;
  });
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    if (vehicle->IsStaticVehicle() || vehicle->GetVehicleType() == EVehicleType::Vehicle_Blockhouse) continue;
    const bool team = vehicle->IsTeam() || vehicle->IsLocalVehicle();
    // Has to come before the lookup below, which would add an entry, and before WithRoom, which
    // needs a line.
    if (!team && mEnemies.empty()) continue;
    // A reference into the map: a new vehicle gets an empty entry here, and the icon made for it
    // below is stored there at once.
    Ref<engine::Sprite>& icon = mVehicleStates[id];
    if (!icon) {
      const Ref<engine::Node>& first = WithRoom(team ? mTeam : mEnemies);
      icon = NewUIObjectInstance(first)->Get<engine::Sprite>();
      // The sixth icon makes the whole line small, including the hidden sample from which later
      // icons are copied.
      if (IconsBeside(first) > kInLine)  // in rooms for twelve on a side
        for (engine::Node* one : first->Parent()->Children()) one->Get<engine::Place>()->size = kSmall;
      UpdateActive(icon, true);
      UpdateActive(icon->Node().Parent(), true);
    }
    const std::string sign = UICommonUtil::GetVehicleType(int(vehicle->GetVehicleType()));  // players may change theirs
    UpdateSprite(icon, sign.empty() ? UICommonUtil::GetVehicleType(int(EVehicleType::Vehicle_Razi)) : sign);
    if (icon) icon->color = vehicle->IsDie() ? kDead : team ? kFriendColor : kEnemyColor;
  }
}

void BattleNormalModeTopUI::UpdateGameScores() {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  if (!followed) return;
  const auto& flags = ArenaFlags::Ins().all;
  if (HudMode::CurrentMode() == EBattleMode::EBattleModeCenterFlag && !flags.empty()) {  // kills decide nothing there
    const FlagShares shares = FlagShares::Of(*flags.front());
    // The cast cuts off the fraction: a share of 0.479 is shown as 47 percent.
    const auto percent = [](float share) { return GameUtil::GetProcessingStr(int(100 * share)); };
    UpdateLabel(mTeamKillCountText, percent(shares.team));
    return UpdateLabel(mEnemyKillCountText, percent(shares.enemy));
  }
  if (HudMode::CurrentMode() == EBattleMode::EBattleModeMultiFlag) {  // nor with several flags
    // Points of a camp other than the followed vehicle's go to the enemy's text.
    for (const GameScroe& score : ArenaRoster::Ins().Scroes)
      UpdateLabel(score.Camp == followed->ArenaCamp ? mTeamKillCountText : mEnemyKillCountText,
                  std::to_string(score.Scroe));
    return;
  }
  const ArenaRoster::Kills kills = ArenaRoster::Ins().KillsOf(followed->ArenaCamp);
  UpdateLabel(mTeamKillCountText, std::to_string(kills.own));
  UpdateLabel(mEnemyKillCountText, std::to_string(kills.others));
}
