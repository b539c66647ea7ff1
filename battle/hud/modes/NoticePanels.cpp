/*
 * Shows messages of the server as text with a sound and, where there is one, a voice. Broadcasts
 * wait in a queue and take turns, while a notice of a convoy or defence replaces the one before it
 * at once. Both panels subscribe in Bind and count down in Update, and the time of a text stands
 * still while the large map covers it.
 */
#include "battle/hud/modes/NoticePanels.h"

#include "base/Format.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// The large map covers the notices. They can be read when the player closes it.
bool IsCoveredByMap() { return MapView::Ins().Enlarged(); }

constexpr const char* kAttention = "arena_voice_foundane";  // most notices announce enemies

// Plays a voice message, with the music turned down.
void Speak(std::uint32_t voice) {
  // Does nothing for voice 0 or without the subsystem, so the volume isn't lowered with no one to
  // raise it again.
  auto* voices = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>();
  if (!voice || !voices) return;
  voices->PlayVoiceSound(
      int(voice), [] { GameSetting::SetPlayVoiceSoundVolumeRate(0.2f); },
      [] { GameSetting::SetPlayVoiceSoundVolumeRate(1); });
}

}  // namespace

// ---- ArenaBattleBroadcastNoticeUI

void ArenaBattleBroadcastNoticeUI::Bind() {
  need("Notice", notice_);
  BattleEvents::Ins().notice +=
      {*this, [this](const TSM_BATTLE_BROADCAST_CONTENT& line) { broadcastNoticeTips_.push_back(line); }};
}

void ArenaBattleBroadcastNoticeUI::Update(float seconds) {
  constexpr float kLook = 1.5f;  // s
  // The order of the conditions matters: time is subtracted only while a line is shown and the map
  // is closed. Once it has run out, a line with needClose_ goes, and one without it stays until
  // another is waiting.
  if (showing_ && !IsCoveredByMap() && (showTime_ -= seconds) <= 0 && (needClose_ || !broadcastNoticeTips_.empty())) {
    showing_ = false;
    UpdateActive(notice_, false);
  }
  // Looks at the queue every 1.5 s, so a line may wait that long even if nothing is shown.
  if ((tipDelay_ -= seconds) > 0) return;
  tipDelay_ = kLook;
  if (showing_ || broadcastNoticeTips_.empty()) return;
  // Show gets a reference to the front of the queue, so the line may be removed only afterwards.
  Show(broadcastNoticeTips_.front());
  broadcastNoticeTips_.pop_front();
}

// Servers count whole seconds: a notice that has less than one stays until the next one comes.
void ArenaBattleBroadcastNoticeUI::Show(const TSM_BATTLE_BROADCAST_CONTENT& line) {
  constexpr float kLonger = 0.5f;  // s
  showing_ = true;
  // The time comes in milliseconds: 3000 gives 3.5 s on the screen, while 800 leaves needClose_
  // false.
  needClose_ = line.time >= 1000;
  showTime_ = float(line.time / 1000) + kLonger;
  UpdateActive(notice_, true);
  UpdateLabel(notice_, "NoticeText", Format(L(line.content), line.targetName));
  PlayHudSound(kAttention);
  Speak(line.AudioId);
  UICommonUtil::PlayAnimation(notice_);
}

// ---- ArenaPveNoticeUI

void ArenaPveNoticeUI::Bind() {
  need("PveNotice", pveNotice_);
  need("PveDanger", pveDanger_);
  BattleEvents::Ins().progress += {this, &ArenaPveNoticeUI::OnNotice};
}

void ArenaPveNoticeUI::OnNotice(const MessageObject& Msg) {
  constexpr std::uint32_t kDanger = 2;  // and lower types; SpecialBattleMessages.cpp has the others
  constexpr float kShown = 5;           // s
  const auto notice = Msg.Rec<TSM_NOTICE>();
  if (!notice || notice->type > kDanger) return;
  // A new notice restarts both times, whatever was left of the last one. For lower types the
  // second one runs without effect, as the edges are hidden just below.
  damageInfoTime_ = dangerTime_ = kShown;
  UpdateActive(pveNotice_, true);
  UpdateActive(pveDanger_, notice->type == kDanger);
  UpdateLabel(pveNotice_, "NoticeText", L(notice->notice));
  PlayHudSound(notice->type == kDanger ? "ui_target" : kAttention);
  Speak(notice->voice);
  UpdateSprite(GetUIComponet<engine::Sprite>(pveNotice_, "Image"),
               notice->type == kDanger ? "tp_rj_tishi2" : "tp_rj_tishi1");
  UICommonUtil::PlayAnimation(pveNotice_);
}

void ArenaPveNoticeUI::Update(float seconds) {
  if (dangerTime_ > 0 && (dangerTime_ -= seconds) <= 0) UpdateActive(pveDanger_, false);
  // The subtraction comes last, so an open map stops it. If the map stays open for 5 s, the red
  // edges are gone by then, but the text keeps its remaining time.
  if (damageInfoTime_ <= 0 || IsCoveredByMap() || (damageInfoTime_ -= seconds) > 0) return;
  UpdateActive(pveNotice_, false);
}
