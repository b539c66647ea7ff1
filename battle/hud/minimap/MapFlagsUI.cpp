/*
 * Draws a circle on the map for each flag of the arena, as wide as the flag's radius at the map's
 * scale, and colours it by holder and by progress of the side taking it. Update makes missing
 * items first and then pairs items with flags by index, so it relies on the flag list keeping its
 * order and not shrinking.
 */
#include "battle/hud/minimap/MapFlagsUI.h"

#include "battle/arena/ArenaFlag.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/modes/FlagPanels.h"
#include "battle/hud/parts/MapMarker.h"
#include "scene/EnvorimentSetter.h"

#include <algorithm>

void MapFlagsUI::Bind() {
  need("MapFlag", mTemplate);
  mRoot->SetSiblingIndex(0);  // below the markers of vehicles
}

void MapFlagsUI::Update(float seconds) {
  const auto& flags = ArenaFlags::Ins().all;
  while (mTemplate && mItems.size() < flags.size()) mItems.push_back(Make(*flags[mItems.size()]));
  for (std::size_t i = 0; i < mItems.size(); ++i) mItems[i].Show(*flags[i], seconds);
}

MapFlagsUI::Item MapFlagsUI::Make(const ArenaFlag& flag) {
  const Ref<engine::Node> object = NewUIObjectInstance(mTemplate);
  object->SetActive(true);
  object->Add<MapMarker>()->point = flag.Position;
  // Where there are several flags, a number counted from 1 replaces the icon.
  if (GameArenaManager::IsMultiFlagMode()) {
    UpdateLabel(GetUIComponet<engine::Label>(object, "Pos"), std::to_string(flag.ArenaFlagIndex + 1));
    UpdateActive(GetUIGameObject(object, "f_icon"), false);
  }
  const auto sprite = [&](const char* name) { return GetUIComponet<engine::Sprite>(object, name); };
  return {.object = object,
          .taken = GetUIGameObject(object, "f_Radius_a"),
          .ring = sprite("f_Radius"),
          .share = sprite("f_Radius_p"),
          .icon = sprite("f_icon"),
          .glow = sprite("f_Radius_a")};
}

void MapFlagsUI::Item::Show(const ArenaFlag& flag, float seconds) {
  constexpr float kTakenShows = 2;  // s
  const MapView& view = MapView::Ins();
  const float factor = view.Enlarged() ? EnvorimentSetter::GetMinMapZoomFlagCircleFactor()
                                       : EnvorimentSetter::GetMinMapFlagCircleFactor();
  // Converts the radius from world units to map units. With radius 10, a view of 200 and a map of
  // 400, the circle is 10 across. A factor below 1 counts as 1, so it never shrinks the circle.
  const float across = 2 * flag.FlagRadius * view.size / EnvorimentSetter::GetMapSize() * std::max(factor, 1.f);
  const FlagShares shares = FlagShares::Of(flag);
  for (const auto& sprite : {ring, share, glow})
    if (sprite) sprite->size = {across, across};
  for (const auto& sprite : {ring, icon, glow})
    if (sprite) sprite->color = shares.holder;
  if (share) {
    share->color = shares.taker;
    share->fillAmount = std::max(shares.team, shares.enemy);
  }
  // Only a change restarts or ends the effect. Because held starts as false, a flag that is
  // already held when first shown also counts as just taken.
  if (std::exchange(held, flag.IsHeld()) != flag.IsHeld()) takenTime = flag.IsHeld() ? kTakenShows : 0;
  takenTime -= seconds;
  UISetters::UpdateActive(taken, takenTime > 0);
}
