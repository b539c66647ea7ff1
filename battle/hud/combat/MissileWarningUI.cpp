/*
 * Each frame looks through the bullets for those that target the player's living vehicle and come
 * from another team, and points an arrow at the nearest one.
 */
#include "battle/hud/combat/MissileWarningUI.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "ui/motion/TweenPlayback.h"

void MissileWarningUI::Bind() {
  need("MissileInfo", mMissileNoticeObj);
  mArrow = DirectionArrow(GetUIGameObject(mRoot, "MissileDirection"));
}

void MissileWarningUI::Update(float seconds) {
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const BattleBulletBase* nearest = nullptr;
  if (own && !own->IsDie())
    BulletManager::LookAtBullets([&](const BattleBulletBase& bullet) {
      // A bullet without an owner gives no warning, since its team can't be compared.
      if (bullet.TargetVehicle() == own && bullet.BulletOwer() && !bullet.BulletOwer()->IsTeam(*own) &&
          (!nearest || Distance(bullet.Position, own->GetPosition()) < Distance(nearest->Position, own->GetPosition())))
        nearest = &bullet;
    });
  // Acts only on a change, so the animation starts once per warning and not in every frame.
  if (mMissileNoticeObj && mMissileNoticeObj->ActiveSelf() != (nearest != nullptr)) {
    mMissileNoticeObj->SetActive(nearest != nullptr);
    if (nearest) UICommonUtil::PlayAnimation(mMissileNoticeObj);
  }
  if (nearest)
    mArrow.PointTo(nearest->Position, seconds);
  else
    mArrow.Hide();
}
