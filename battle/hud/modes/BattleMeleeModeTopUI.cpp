/*
 * Shows a player's place and points, and the icon of the vehicle that is followed. The texts
 * change when the panel is bound, when a score event comes and when another vehicle is followed;
 * Update only sets the icon and fades it once the vehicle is destroyed.
 */
#include "battle/hud/modes/BattleMeleeModeTopUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"
#include "resources/looks/Vehicles.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

// Only the places of a usual battle have a text. Servers can let more players in.
std::string MeleePlaceText(int place) {
  return TextOr(Format("ID_ScufflePlayer_Rank_{0}", place), std::to_string(place));
}

void BattleMeleeModeTopUI::Bind() {
  BattleEvents::Ins().score += {this, &BattleMeleeModeTopUI::SyncMeleeScore};
  SyncMeleeScore();
}

void BattleMeleeModeTopUI::Update(float) {
  constexpr engine::Color kDead{1, 1, 1, 0.25f};
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const auto icon = GetUIComponet<engine::Sprite>(mRoot, "TopEnemyIcon");
  if (!vehicle || !icon) return;
  UpdateSprite(icon, UICommonUtil::GetVehicleType(int(vehicle->GetVehicleType())));
  icon->color = vehicle->IsDie() ? kDead : kFriendColor;
}

void BattleMeleeModeTopUI::SyncMeleeScore() {
  ArenaRoster& roster = ArenaRoster::Ins();
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  // Places count from 1; 0 means that there is no own place, and the player of the followed
  // vehicle is used instead. The place shown is the position in ArenaLoadingPlayers: the third
  // entry is 2 behind the start, plus 1 gives 3. So the list must be in the order of rank, and
  // player must point into it.
  const int own = roster.OwnPlace();
  const LoadingPlayerInfo* player = own        ? &roster.ArenaLoadingPlayers[std::size_t(own - 1)]
                                    : followed ? roster.Player(std::uint32_t(followed->GetVehicleID()))
                                               : nullptr;
  if (!player) return;
  UpdateLabel(mRoot, "Score", std::to_string(player->MeleeScore));
  UpdateLabel(mRoot, "SelfRank", MeleePlaceText(int(player - roster.ArenaLoadingPlayers.data()) + 1));
}
