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
  auto* voices = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>();
  if (!voice || !voices) return;
  voices->PlayVoiceSound(
      int(voice), [] { GameSetting::SetPlayVoiceSoundVolumeRate(0.2f); },
      [] { GameSetting::SetPlayVoiceSoundVolumeRate(1); });
}

}  // namespace

// ---- ArenaBattleBroadcastNoticeUI

void ArenaBattleBroadcastNoticeUI::Bind() {
  need("Notice", mNotice);
  BattleEvents::Ins().notice +=
      {*this, [this](const TSM_BATTLE_BROADCAST_CONTENT& line) { mBroadcastNoticeTips.push_back(line); }};
}

void ArenaBattleBroadcastNoticeUI::Update(float seconds) {
  constexpr float kLook = 1.5f;  // s
  if (bShowing && !IsCoveredByMap() && (mShowTime -= seconds) <= 0 && (bNeedClose || !mBroadcastNoticeTips.empty())) {
    bShowing = false;
    UpdateActive(mNotice, false);
  }
  if ((mTipDelay -= seconds) > 0) return;
  mTipDelay = kLook;
  if (bShowing || mBroadcastNoticeTips.empty()) return;
  Show(mBroadcastNoticeTips.front());
  mBroadcastNoticeTips.pop_front();
}

// A notice without a time stays until the next one comes.
void ArenaBattleBroadcastNoticeUI::Show(const TSM_BATTLE_BROADCAST_CONTENT& line) {
  constexpr float kLonger = 0.5f;  // s
  bShowing = true;
  bNeedClose = line.time > 0;
  mShowTime = float(line.time / 1000) + kLonger;
  UpdateActive(mNotice, true);
  UpdateLabel(mNotice, "NoticeText", Format(L(line.content), line.targetName));
  PlayHudSound(kAttention);
  Speak(line.AudioId);
  UICommonUtil::PlayAnimation(mNotice);
}

// ---- ArenaPveNoticeUI

void ArenaPveNoticeUI::Bind() {
  need("PveNotice", mPveNotice);
  need("PveDanger", mPveDanger);
  BattleEvents::Ins().progress += {this, &ArenaPveNoticeUI::OnNotice};
}

void ArenaPveNoticeUI::OnNotice(const MessageObject& Msg) {
  constexpr std::uint32_t kDanger = 2;  // and lower types; SpecialBattleMessages.cpp has the others
  constexpr float kShown = 5;           // s
  const auto notice = Msg.Rec<TSM_NOTICE>();
  if (!notice || notice->type > kDanger) return;
  mDamageInfoTime = mDangerTime = kShown;
  UpdateActive(mPveNotice, true);
  UpdateActive(mPveDanger, notice->type == kDanger);
  UpdateLabel(mPveNotice, "NoticeText", L(notice->notice));
  PlayHudSound(notice->type == kDanger ? "ui_target" : kAttention);
  Speak(notice->voice);
  UpdateSprite(GetUIComponet<engine::Sprite>(mPveNotice, "Image"),
               notice->type == kDanger ? "tp_rj_tishi2" : "tp_rj_tishi1");
  UICommonUtil::PlayAnimation(mPveNotice);
}

void ArenaPveNoticeUI::Update(float seconds) {
  if (mDangerTime > 0 && (mDangerTime -= seconds) <= 0) UpdateActive(mPveDanger, false);
  if (mDamageInfoTime <= 0 || IsCoveredByMap() || (mDamageInfoTime -= seconds) > 0) return;
  UpdateActive(mPveNotice, false);
}
