/*
 * Turns the battle report into a result, a reason and a sound. OnReport tells four cases apart, in
 * this order: melee, draw, a spectator in a custom match, and a plain victory or defeat. Each ends
 * in Show, which moves the panel to a canvas of its own and plays the banner.
 */
#include "battle/hud/ArenaWinReasonUI.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/modes/BattleMeleeModeTopUI.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"
#include "core/app/GameManager.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "rules/battle/RoomRules.h"
#include "scene/BattleRoot.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

void ArenaWinReasonUI::Bind() {
  need("Banner", mBanner);
  BattleEvents::Ins().reported += {this, &ArenaWinReasonUI::OnReport};
}

void ArenaWinReasonUI::OnReport(const MessageObject& Msg) {
  const auto report = Msg.Rec<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT>();
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();  // on the side that a spectator watches
  if (!report || !followed) return;
  if (GameArenaManager::IsMeleeBattleMode()) {                          // there are no losers; spectators have no rank
    const int place = BattleReportDataManager::Of(*report).OwnPlace();  // the result shows the same one
    return Show(true, L("ID_Scuffle_Over"), place ? MeleePlaceText(place) : "");
  }
  if (BattleReportDataManager::IsDraw(*report)) return Show(false, L("ID_Battle_Even"), L("ID_Battle_EvenReason"));
  // Melee and draws have returned by now, so there is a winning side to compare with. For a
  // spectator, won means that the side of the followed vehicle has won.
  const bool won = followed->ArenaCamp == int(report->winnerCamp);
  if (GlobalDatas::Datas().IsLookBattle && ArenaMatch::Ins().MatchMode == EMatchMode::EMatchModeCustom) {
    const char* const side = report->winnerCamp == CAMP_BULE ? "ID_FreedomModeBlueTeam" : "ID_FreedomModeRedTeam";
    return Show(won, Format(L("ID_Battle_SideWon"), L(side)), "");
  }
  // If the table has no row for this reason, the result still appears, but with an empty reason
  // and without a voice.
  const StdBattleNotice* row = GetMetaData<StdBattleNotice>(report->winReason);
  Show(won, L(won ? "ID_Battle_Won" : "ID_Battle_Lost"), row ? L(won ? row->WinNotice : row->FailNotice) : "");
  if (auto* voices = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>(); voices && row)
    voices->PlayVoiceSound(int(won ? row->WinVoices : row->FailVoives), {}, {});
}

void ArenaWinReasonUI::Show(bool won, std::string result, std::string reason) {
  // The new canvas hangs directly below the battle's root, so hiding the panel's former parent no
  // longer affects it.
  const Ref<engine::Node> canvas = engine::Node::New("_WinReason_", BattleRoot());
  canvas->Add<engine::Canvas>()->band = engine::Band::Hud;
  mRoot->SetParent(canvas, engine::Keep::Local);
  UpdateActive(mBanner, true);
  UICommonUtil::PlayAnimation(mBanner);
  // The flag also picks the colour and the sound: a melee passes true and looks like a victory, a
  // draw passes false and gets the enemy's colour and the losing sound.
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "BattleResult"), std::move(result), won ? kFriendColor : kEnemyColor);
  UpdateLabel(mRoot, "BattleWinReasonLabel", std::move(reason));
  PlayHudSound(won ? "ui_win" : "ui_lose");
}
