/*
 * Sends the quick phrases that the player picks and plays those that arrive, one at a time. An
 * arriving message only starts PlayNext if nothing is playing; otherwise it waits in the arena's
 * queue until OnPlayEnd asks for the next one. isPlaying_ links these steps: it is set when Play
 * succeeds and cleared by the timer.
 */
#include "battle/hud/BattleQuickVoice.h"

#include "base/Number.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/minimap/MapTalk.h"
#include "battle/visual/SideColors.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/Text.h"
#include "engine/ui/label.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"

#include <random>

namespace {

constexpr double kShown = 2;           // s
constexpr std::uint32_t kLines = 100;  // per phrase, at most
constexpr std::string_view Quick_Talk_BG_Blue = "tp_kuaijie_lan", Quick_Talk_BG_Red = "tp_kuaijie_hong";

}  // namespace

BattleQuickVoice::BattleQuickVoice(Ref<engine::Node> Root) : root_(Root) {
  UISetters::UpdateActive(root_, false);
  EventSubsystem::RegisterEventFunc(MsgType_Arena, MsgCmd_Arean_Receive_Server_Voice,
                                    {this, &BattleQuickVoice::OnReceiveServerVoice});
}

void BattleQuickVoice::OnClickPlay(const StdQuickTalk* QuickTalk) {
  if (!QuickTalk) return;
  // At least 1, because the remainder below would otherwise divide by zero.
  const std::size_t lines = std::max<std::size_t>(1, StringHelper::StringSplit(QuickTalk->voices_id, ',').size());
  const std::uint32_t voice = std::uint32_t(QuickTalk->id) * kLines + std::uint32_t(std::random_device()() % lines);
  GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (own && GameArenaManager::IsRunMapMode())  // no other players
    arena->PushVoice({.RemoteID = std::uint32_t(own->GetVehicleID()), .voiceId = voice});
  else
    NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_VOICE{.voiceId = voice});
}

void BattleQuickVoice::OnReceiveServerVoice(const MessageObject&) {
  if (!isPlaying_) PlayNext();
}

// Skips messages that can't be played.
void BattleQuickVoice::PlayNext() {
  GameArenaManager* arena = GameArenaManager::Manager();
  while (!isPlaying_ && arena) {
    const auto voice = arena->PopVoice();
    if (!voice) return;
    isPlaying_ = Play(*voice);
  }
}

// Returns true only once the timer is running. Otherwise isPlaying_ would stay set and later
// messages would never be played. PlayNext has already made sure that there is an arena.
bool BattleQuickVoice::Play(const PROTO_ARENA_LOGIC::TSM_VOICE& voice) {
  const Ref<VehicleBase> speaker = GameArenaManager::Manager()->GetVehicle(int(voice.RemoteID));
  const StdQuickTalk* phrase = GetMetaData<StdQuickTalk>(voice.voiceId / kLines);
  if (!speaker || !phrase) return false;
  const auto lines = StringHelper::StringSplit(phrase->voices_id, ',');
  const std::size_t line = voice.voiceId % kLines;
  const auto id = line < lines.size() ? ReadNumber<int>(lines[line]) : std::nullopt;
  if (!id) return false;
  if (auto* voices = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>()) voices->PlayVoiceSound(*id, {}, {});
  ShowSpeaker(*speaker, *phrase);
  OnSpeak(speaker, *phrase);
  // The time is fixed and doesn't depend on the length of the recording. It also runs if there is
  // no sound system, so the queue moves on.
  TimerSubsystem::After(kShown, {this, &BattleQuickVoice::OnPlayEnd});
  return true;
}

void BattleQuickVoice::OnPlayEnd() {
  // The flag must be cleared before PlayNext, whose loop doesn't run while it is set. Hiding comes
  // first too, since PlayNext may show the next speaker at once.
  isPlaying_ = false;
  UISetters::UpdateActive(root_, false);
  PlayNext();
}

void BattleQuickVoice::ShowSpeaker(const VehicleBase& speaker, const StdQuickTalk& phrase) {
  if (!root_) return;
  // A speaker without a name is heard but not shown here.
  root_->SetActive(!speaker.Name.empty());
  UISetters::UpdateSprite(root_->Get<engine::Sprite>(),
                          std::string(speaker.IsTeam() ? Quick_Talk_BG_Blue : Quick_Talk_BG_Red));
  UISetters::UpdateLabel(UIBinding::GetUIComponet<engine::Label>(root_, "Desc"), speaker.Name, SideColorOf(speaker));
  ShowPhraseIcon(UIBinding::GetUIComponet<engine::Sprite>(root_, "Says"), phrase);
  UISetters::UpdateLabel(root_, "Phrase", L(phrase.name));
}
