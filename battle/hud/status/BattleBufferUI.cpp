/*
 * Shows the buffs of the followed vehicle in a fixed row of slots, and a tip for the one being
 * touched. Bind finds the widgets and connects the touches; Update then places the row, asks the
 * effect manager for the current buffs and hands them to the slots by index. Slots and tip hold
 * weak references, so a buff that has ended isn't kept alive by its icon.
 */
#include "battle/hud/status/BattleBufferUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/hud/status/SpectatorsUI.h"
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
    // The handler keeps a reference into mSlots, which works because the array never reallocates.
    // Which buff the slot holds is looked up at the touch, not here.
    AddCanvasPressDownCallback(slot.object,
                               {*this, [this, &slot](Ref<engine::Node>, int, engine::Vec2) { ShowTip(&slot); }});
    AddCanvasPressUpCallback(slot.object, {*this, [this](Ref<engine::Node>, int, engine::Vec2) { ShowTip(nullptr); }});
  }
  need("Buffers", mBuffers);
  need("BufferTip", mTip);
  const Ref<engine::Node> buffers = GetUIGameObject(mRoot, "Buffers");
  if (GameArenaManager::IsPveRaceMode())
    PlaceForFingers(buffers, engine::Side::Top, {0, 206});  // the racer's own state is at the bottom
  else
    PlaceForFingers(buffers, engine::Side::Bottom, {0, 4});  // between the driving controls and the weapons
  PlaceForFingers(GetUIGameObject(mRoot, "BufferTip"), engine::Side::Bottom, {0, 96});
}

// Above the weapons or a spectator's buttons; with touch controls, between the driving controls and the weapons. Where
// the spectator's buttons are higher, they are below these, beside the vehicle's panel.
void BattleBufferUI::Place() {
  // units
  constexpr float kOverWeapons = 122, kOverButtons = 138, kBelow = 44, kFingers = 4, kPanel = 326, kTip = 92;
  UpdateActive(mBuffers, !MapView::Ins().Enlarged());  // it covers them
  const Ref<engine::Widget> row = mBuffers ? mBuffers->Node().Get<engine::Widget>() : nullptr,
                            all = mRoot->Get<engine::Widget>();
  // Only a row at the bottom is moved here; at another side it keeps its place.
  if (!row || !all || mBuffers->side != engine::Side::Bottom) return;
  const bool fingers = PlayedByFingers::Now(), watches = ArenaWatch::IsWatching();
  const auto spectators = Hud<SpectatorsUI>();
  engine::Vec2 place{0, watches ? kOverButtons : fingers ? kFingers : kOverWeapons};
  // The offset counts from the middle, so this puts the row's left edge at kPanel. A row of 400 on
  // a root of 1000 starts at 300 and needs 326 - 300 = 26. On a root of 1200 the sum is -74, and
  // the row stays in the middle, already clear of the panel.
  if (watches && spectators && !spectators->IsLow())
    place = {fingers ? 0 : std::max(0.f, kPanel + (row->size.x - all->size.x) / 2), kBelow};
  // Anchors are laid out again only when the place changes, although this runs at each update.
  if (std::exchange(mBuffers->offset, place) == place) return;
  mBuffers->ResetTrans();
  const auto tip = GetUIComponet<engine::UIAnchor>(mRoot, "BufferTip");
  if (!tip) return;
  // The tip stays kTip above the row: with touch controls 4 + 92 = 96, as in Bind.
  tip->offset.y = place.y + kTip;
  tip->ResetTrans();
}

void BattleBufferUI::Update(float) {
  if (!mVehicle) return;
  Place();
  const auto buffs = mVehicle->EffectManager().Icons(mSlots.size(), BattleEffectManager::IconsFor::OwnList);
  // Without a touch, mExplained gives null, which isn't among the buffs either, so the tip is
  // hidden then too.
  if (std::ranges::find(buffs, mExplained.lock()) == buffs.end()) UpdateActive(mTip, false);  // it ended meanwhile
  for (std::size_t i = 0; i < mSlots.size(); ++i) {
    UpdateActive(mSlots[i].object, i < buffs.size());
    if (i < buffs.size()) Fill(mSlots[i], buffs[i]);
  }
}

void BattleBufferUI::Fill(Slot& slot, const std::shared_ptr<const BattleEffect>& buff) {
  constexpr int kWithoutTime = 2;
  const StdBattleEffect& row = *buff->EffectData;
  // Icon and name are written only when the slot gets another buff. Time and stacks change during
  // the same buff and are written at each call.
  if (slot.buff.lock() != buff) {
    // When a buff ends, those after it move up; only new ones slide in.
    const bool isNew = std::ranges::none_of(mSlots, [&](const Slot& other) { return other.buff.lock() == buff; });
    // This must follow the search above, which includes this slot: stored earlier, the buff would
    // be found here and never count as new.
    slot.buff = buff;
    UpdateSprite(slot.icon, row.icon);
    UpdateLabel(slot.name, L(row.buffer_name), row.good_buffer ? kFriendColor : kEnemyColor);
    if (isNew) UICommonUtil::PlayAnimation(slot.object);
  }
  const std::size_t stacks = buff->EffectItems.size();
  UpdateLabel(slot.time, row.effect_display == kWithoutTime ? "" : GameUtil::GetCDStr(int(buff->TimeLeft() * 10)));
  UpdateLabel(slot.count, stacks > 1 ? "×" + std::to_string(stacks) : "");
}

// A null slot means that the touch has ended. A slot whose buff is gone gives null as well, so
// both hide the tip.
void BattleBufferUI::ShowTip(const Slot* slot) {
  const auto buff = slot ? slot->buff.lock() : nullptr;
  mExplained = buff;
  UpdateActive(mTip, buff != nullptr);
  if (buff) UpdateLabel(mTip, L(buff->EffectData->effect_desc));
}
