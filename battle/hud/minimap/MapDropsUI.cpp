#include "battle/hud/minimap/MapDropsUI.h"

#include "battle/hud/parts/MapMarker.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/supplies/DropBoxBullet.h"

void MapDropsUI::Bind() { need("Box", mTemplate); }

void MapDropsUI::Update(float) {
  std::size_t shown = 0;
  for (const BulletRef& bullet : BulletManager::AliveBullets()) {
    const auto* box = dynamic_cast<const DropBoxBullet*>(bullet.get());
    if (!box || !box->IsGround()) continue;
    if (shown == mMarkers.size()) mMarkers.push_back(NewUIObjectInstance(mTemplate)->Add<MapMarker>());
    mMarkers[shown]->point = box->Position;
    UpdateActive(mMarkers[shown++], true);
  }
  for (; shown < mMarkers.size(); ++shown) UpdateActive(mMarkers[shown], false);
}
