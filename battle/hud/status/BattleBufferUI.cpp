#include "battle/hud/status/BattleBufferUI.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/visual/SideColors.h"
#include "core/util/Text.h"
#include "tables/rows_battle.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

void BattleBufferUI::Bind() {
  for (std::size_t i = 0; i < mSlots.size(); ++i) {
    Slot& slot = mSlots[i];
    slot.object = GetUIGameObject(mRoot, "Buff" + std::to_string(i + 1));
    slot.icon = GetUIComponet<engine::Sprite>(slot.object, "Icon");
    slot.name = GetUIComponet<engine::Label>(slot.object, "BufferDesc");
    slot.time = GetUIComponet<engine::Label>(slot.object, "Time");
    slot.count = GetUIComponet<engine::Label>(slot.object, "Num");
    AddCanvasPressDownCallback(slot.object,
                               {*this, [this, &slot](Ref<engine::Node>, int, engine::Vec2) { ShowTip(&slot); }});
    AddCanvasPressUpCallback(slot.object, {*this, [this](Ref<engine::Node>, int, engine::Vec2) { ShowTip(nullptr); }});
  }
  PlaceForFingers(GetUIGameObject(mRoot, "Buffers"), engine::Side::Top,
                  {0, 206});  // at the bottom they would cover the buttons
  need("BufferTip", mTip);
}

void BattleBufferUI::Update(float) {
  if (!mVehicle) return;
  const auto buffs = mVehicle->EffectManager().Icons(mSlots.size());
  for (std::size_t i = 0; i < mSlots.size(); ++i) {
    UpdateActive(mSlots[i].object, i < buffs.size());
    if (i < buffs.size()) Fill(mSlots[i], buffs[i]);
  }
}

void BattleBufferUI::Fill(Slot& slot, const std::shared_ptr<const BattleEffect>& buff) {
  constexpr int kWithoutTime = 2;
  const StdBattleEffect& row = *buff->EffectData;
  if (slot.buff.lock() != buff) {
    // When a buff ends, those after it move up; only new ones slide in.
    const bool isNew = std::ranges::none_of(mSlots, [&](const Slot& other) { return other.buff.lock() == buff; });
    slot.buff = buff;
    UpdateSprite(slot.icon, row.icon);
    UpdateLabel(slot.name, L(row.buffer_name), row.good_buffer ? kFriendColor : kEnemyColor);
    if (isNew) UICommonUtil::PlayAnimation(slot.object);
  }
  const std::size_t stacks = buff->EffectItems.size();
  UpdateLabel(slot.time, row.effect_display == kWithoutTime ? "" : GameUtil::GetCDStr(int(buff->TimeLeft() * 10)));
  UpdateLabel(slot.count, stacks > 1 ? "x" + std::to_string(stacks) : "");
}

void BattleBufferUI::ShowTip(const Slot* slot) {
  const auto buff = slot ? slot->buff.lock() : nullptr;
  UpdateActive(mTip, buff != nullptr);
  if (buff) UpdateLabel(mTip, L(buff->EffectData->effect_desc));
}
