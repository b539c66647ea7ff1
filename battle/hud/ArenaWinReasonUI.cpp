#include "battle/hud/ArenaWinReasonUI.h"

#include "battle/arena/BattleEvents.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/SideColors.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/vehicle/VehicleBase.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void ArenaWinReasonUI::Bind() {
  need("Banner", mBanner);
  BattleEvents::Ins().reported += {this, &ArenaWinReasonUI::OnReport};
}

void ArenaWinReasonUI::OnReport(const MessageObject& Msg) {
  const auto report = Msg.Rec<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT>();
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (report && own) Show(own->ArenaCamp == int(report->winnerCamp), report->winReason);
}

void ArenaWinReasonUI::Show(bool won, std::uint32_t reason) {
  const Ref<engine::Node> canvas = engine::Node::New("_WinReason_", GameArenaManager::ArenaGlobalGameObject());
  canvas->Add<engine::Canvas>()->band = engine::Band::Hud;
  mRoot->SetParent(canvas, engine::Keep::Local);
  UpdateActive(mBanner, true);
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "BattleResult"), L(won ? "ID_Battle_Won" : "ID_Battle_Lost"),
              won ? kFriendColor : kEnemyColor);
  const StdBattleNotice* row = GetMetaData<StdBattleNotice>(reason);
  UpdateLabel(mRoot, "BattleWinReasonLabel", row ? L(won ? row->WinNotice : row->FailNotice) : "");
  PlayHudSound(won ? "ui_win" : "ui_lose");
}
