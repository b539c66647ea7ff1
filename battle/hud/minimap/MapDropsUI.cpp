#include "battle/hud/minimap/MapDropsUI.h"

#include "battle/hud/parts/MapMarker.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/supplies/DropBoxBullet.h"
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

void MapDropsUI::Update(float) {
  std::size_t shown = 0;
  const DropBoxBullet* flying = nullptr;
  BulletManager::LookAtBullets([&](const BattleBulletBase& bullet) {
    if (EBattleBulletType(bullet.GetBulletType()->type) != EBattleBulletType::BT_DropBox) return;
    const auto* box = dynamic_cast<const DropBoxBullet*>(&bullet);
    if (box && !box->IsGround()) flying = box;
    if (!box || !box->IsGround()) return;
    if (shown == mMarkers.size()) mMarkers.push_back(NewUIObjectInstance(mTemplate)->Add<MapMarker>());
    mMarkers[shown]->point = box->Position;
    if (const auto* look = GetMetaData<StdMeleeMapDrop>(box->Values.TrapBattleEffect))
      UpdateSprite(GetUIComponet<engine::Sprite>(Ref<engine::Node>(&mMarkers[shown]->Node()), "Mark"), look->icon);
    UpdateActive(mMarkers[shown++], true);
  });
  UpdateActive(mPath, flying != nullptr);
  if (flying && mPath) ShowPath(*flying);
  for (; shown < mMarkers.size(); ++shown) UpdateActive(mMarkers[shown], false);
}
