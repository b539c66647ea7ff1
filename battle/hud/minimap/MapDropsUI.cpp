/*
 * Goes through the current bullets on each update, marks the drop boxes that are on the ground and
 * draws a line for one that is still in the air. Markers are created on demand and reused by their
 * place in the list, so a marker belongs to no particular box and is dressed and moved anew each
 * time.
 */
#include "battle/hud/minimap/MapDropsUI.h"

#include "battle/hud/parts/MapMarker.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/supplies/DropBoxBullet.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

void MapDropsUI::Bind() {
  need("Box", mTemplate);
  need("Path", mPath);
}

void MapDropsUI::ShowPath(const DropBoxBullet& box) {
  constexpr float kWidth = 2;
  const auto [from, to] = box.GetDropBoxRunPaths();
  MapMarker::LayLine(*mPath, from, to, kWidth);
}

// The icon of what is in the box, and the colour of the ring that draws attention to it.
void MapDropsUI::Dress(const Ref<engine::Node>& marker, const StdMeleeMapDrop* look) {
  UpdateSprite(GetUIComponet<engine::Sprite>(marker, "Mark"), look ? look->icon : "map.drop");
  const auto ring = GetUIComponet<engine::Sprite>(marker, "Ring");
  if (!ring) return;
  // The table gives channels from 0 to 255, so "255|51|0" becomes 1, 0.2, 0.
  const engine::Vec3 color =
      look && !look->effectColor.empty() ? GameUtil::ToVector3(look->effectColor, '|') * (1 / 255.f) : engine::kOne;
  ring->color = {color.x, color.y, color.z, 1};
}

void MapDropsUI::Update(float) {
  std::size_t shown = 0;
  const DropBoxBullet* flying = nullptr;
  BulletManager::LookAtBullets([&](const BattleBulletBase& bullet) {
    if (EBattleBulletType(bullet.GetBulletType()->type) != EBattleBulletType::BT_DropBox) return;
    const auto* box = dynamic_cast<const DropBoxBullet*>(&bullet);
    // There is only one line, so with several boxes in the air the last one visited gets it.
    if (box && !box->IsGround()) flying = box;
    if (!box || !box->IsGround()) return;
    if (shown == mMarkers.size()) mMarkers.push_back(NewUIObjectInstance(mTemplate)->Add<MapMarker>());
    mMarkers[shown]->point = box->Position;
    Dress(&mMarkers[shown]->Node(), GetMetaData<StdMeleeMapDrop>(box->Values.TrapBattleEffect));
    UpdateActive(mMarkers[shown++], true);
  });
  UpdateActive(mPath, flying != nullptr);
  if (flying && mPath) ShowPath(*flying);
  // Here shown is the number of boxes on the ground. With three markers and one box, markers 1 and
  // 2 are hidden and kept for later.
  for (; shown < mMarkers.size(); ++shown) UpdateActive(mMarkers[shown], false);
}
