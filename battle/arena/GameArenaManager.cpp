/*
 * Gives the battle its shared scene roots and its queue of quick phrases. The roots are looked up
 * by name and made when absent, so callers needn't create them in order: asking for the HUD root
 * also yields the canvas root below BattleRoot(). ShowArenaCanvas switches that canvas root, then
 * tells the callback. PushVoice stores a phrase and sends an event without it; the phrase itself
 * is fetched with PopVoice.
 */
#include "battle/arena/GameArenaManager.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "engine/ui/widget.h"
#include "scene/BattleRoot.h"

namespace {

// Finds or creates the child of this name.
Ref<engine::Node> FindOrCreate(const char* name, const Ref<engine::Node>& parent) {
  const Ref<engine::Node> found = engine::FindBelow(*parent, name);
  return found ? found : engine::Node::New(name, parent);
}

}  // namespace

GameArenaManager::GameArenaManager() = default;
GameArenaManager::~GameArenaManager() { Leave(); }
// The cast isn't checked, so what Now() returns must be a GameArenaManager or null; null stays
// null.
GameArenaManager* GameArenaManager::Manager() { return static_cast<GameArenaManager*>(Now()); }

Ref<engine::Node> GameArenaManager::CanvasRootGameObject() {
  const Ref<engine::Node> root = FindOrCreate("_CanvasRoot_", BattleRoot());
  // The band is set only when the canvas is added, so later calls leave an existing canvas as it
  // is.
  if (!root->Get<engine::Canvas>()) root->Add<engine::Canvas>()->band = engine::Band::Hud;
  return root;
}
void GameArenaManager::AddArenaCanvas(const Ref<engine::Node>& Root, GameUtil::ECANVAS_SORTING_LAYER Layer) {
  constexpr int kLayerDepth = 100;
  Root->SetParent(CanvasRootGameObject(), engine::Keep::Local);
  // Layers lie 100 apart, so layer 3 starts at depth 300 and widgets up to 399 stay below layer 4.
  Root->GetOrAdd<engine::Panel>()->depth = kLayerDepth * int(Layer);
}
Ref<engine::Node> GameArenaManager::LocalHudUIRootObj() { return FindOrCreate("_HUDs_", CanvasRootGameObject()); }
void GameArenaManager::InitRootGameObject() {
  // Called for its side effect: the HUD root, and the canvas root above it, exist from here on.
  LocalHudUIRootObj();
  RaceRoadCheckPointManage& race = RaceRoadCheckPointManage::Ins();
  race.InitRaceCheckPointInfo(engine::Find("CheckPoints"));
  race.InitAwardStages(engine::Find("AwardStages"));
}
void GameArenaManager::ShowArenaCanvas(bool Show) {
  if (!Manager() || StageSubsystem::CurStateType() == StageType_Depot) return;
  // Only showing is refused after the end; hiding still works.
  if (Show && Manager()->IsGameEnd()) return;  // a dialog was closed during the last scene
  CanvasRootGameObject()->SetActive(Show);
  Manager()->OnShowArenaCanvasCallback(Show);
}

void GameArenaManager::PushVoice(PROTO_ARENA_LOGIC::TSM_VOICE Voice) {
  // Each phrase is shown for 2 s. When many speak, or while the battle loads, the oldest are dropped: nobody can help a
  // player who called half a minute ago.
  constexpr std::size_t kMostWaiting = 4;
  // Dropping comes before adding, so at most 4 wait. Five pushes send five events but leave four
  // phrases, so PopVoice may come back empty.
  if (voices_.size() >= kMostWaiting) voices_.pop_front();
  voices_.push_back(std::move(Voice));
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Arena, MsgCmd_Arean_Receive_Server_Voice));
}
std::optional<PROTO_ARENA_LOGIC::TSM_VOICE> GameArenaManager::PopVoice() {
  if (voices_.empty()) return {};
  auto voice = std::move(voices_.front());
  voices_.pop_front();
  return voice;
}
