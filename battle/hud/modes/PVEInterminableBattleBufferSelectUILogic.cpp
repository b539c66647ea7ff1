#include "battle/hud/modes/PVEInterminableBattleBufferSelectUILogic.h"

#include "base/Format.h"
#include "core/util/EffectRandom.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

// ---- the buff

std::uint32_t InterminableBufferData::GetBufferId() const { return mStdScienceBuff ? std::uint32_t(mStdScienceBuff->id) : 0; }
std::string InterminableBufferData::GetBufferName() const { return mStdBattleEffect ? L(mStdBattleEffect->buffer_name) : ""; }
std::string InterminableBufferData::GetBufferDesc() const { return mStdBattleEffect ? L(mStdBattleEffect->effect_desc) : ""; }
std::string InterminableBufferData::GetBufferIcon() const { return mStdBattleEffect ? mStdBattleEffect->icon : ""; }
std::string InterminableBufferData::QualityColorSprite() const {
  constexpr const char* kColors[] = {"bai", "lv", "lan", "zi", "cheng"};
  if (!mStdBattleEffect) return "";
  const auto quality = std::size_t(mStdBattleEffect->QualityColor);
  return std::string("tp_pinjiekuang_") + kColors[quality < std::size(kColors) ? quality : 0];
}

// ---- a card

void InterminableBattleBufferSelectItem::LoadUI() {
  need("SureButton").click({*this, [this](const Ref<engine::Node>&) { taken(*this); }});
}

void InterminableBattleBufferSelectItem::ReloadDatas(InterminableBufferData buffer) {
  mTData = buffer;
  UpdateSprite("BufferIcon", buffer.GetBufferIcon());
  UpdateSprite("BufferQuality", buffer.QualityColorSprite());
  UpdateLabel("BufferName", buffer.GetBufferName());
  UpdateLabel("BufferDesc", buffer.GetBufferDesc());
  Select(false);
}

void InterminableBattleBufferSelectItem::Select(bool on) {
  UpdateActive("Select", on);
  UpdateActive("SureButton", on);
}

// ---- the screen

void PVEInterminableBattleBufferSelectUILogic::LoadResource() {
  need("Grid", mGrid);
  mGrid.OnNew([this](InterminableBattleBufferSelectItem& item) {
    item.chosen += {*this, [this](InterminableBattleBufferSelectItem& one) {
                      mGrid.Each([&](InterminableBattleBufferSelectItem& other, int) { other.Select(&other == &one); });
                    }};
    item.taken += {*this, [this](InterminableBattleBufferSelectItem& one) { Take(one.ItemDatas()); }};
  });
}

void PVEInterminableBattleBufferSelectUILogic::ShowUI(const Param& param) {
  mCover.emplace(BattleCover::kStopsAndHides);
  bClickSelectFinish = false;
  Screen::ShowUI(param);
}
void PVEInterminableBattleBufferSelectUILogic::HideUI() {
  mCover.reset();
  Screen::HideUI();
}

void PVEInterminableBattleBufferSelectUILogic::ReloadDatas() {
  constexpr float kOtherwise = 10;  // s
  const InterminableBuffs& buffs = InterminableBuffs::Ins();
  mAutoCloseTime = buffs.SelectBufferMaxTime > 0 ? buffs.SelectBufferMaxTime : kOtherwise;
  UpdateLabel("CurProgress", Format(L("ID_Endless_CurProgress"), "[ffe600]", buffs.CurChallengeProgress, "[-]"));
  mGrid.Show(buffs.offer, &InterminableBattleBufferSelectItem::ReloadDatas);
}

void PVEInterminableBattleBufferSelectUILogic::OnUpdate(float DeltaTime) {
  if (bClickSelectFinish) return;
  if (const int left = int(mAutoCloseTime); std::exchange(mAutoCloseCountdown, left) != left)
    UpdateLabel("AutoCloseTimeDesc", Format(L("ID_Battle_SelectSkill_CountDown_Desc"), left));
  if ((mAutoCloseTime -= DeltaTime) >= 1) return;
  const auto& offer = InterminableBuffs::Ins().offer;
  if (offer.empty()) return UISubsystem::CloseUI(this);
  Take(offer[std::size_t(FRandom::RangedRandom(EffectRandom::Ins().random, 0, int(offer.size())))]);
}

void PVEInterminableBattleBufferSelectUILogic::Take(const InterminableBufferData& buffer) {
  if (std::exchange(bClickSelectFinish, true)) return;
  if (buffer.mStdScienceBuff) NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_CHOOSE_SCENE_BUFF{.buff_std_id = buffer.GetBufferId()});
  UISubsystem::CloseUI(this);
}
