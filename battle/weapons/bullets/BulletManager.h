#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"

#include <functional>
#include <vector>

// A bullet in flight: empty once it has been returned, even if its object is used again.
class BulletRef {
public:
  BulletRef() = default;
  BulletRef(BattleBulletBase& bullet, std::uint32_t use) : bullet_(&bullet), use_(use) {}
  explicit operator bool() const { return get(); }
  BattleBulletBase* get() const;
  BattleBulletBase* operator->() const { return Ref<BattleBulletBase>(get()).operator->(); }
  BattleBulletBase& operator*() const { return *Ref<BattleBulletBase>(get()); }

private:
  Ref<BattleBulletBase> bullet_;
  std::uint32_t use_ = 0;
};

// The pools of all bullets: one for each row of StdBullet. They last for one battle.
namespace BulletManager {

BulletRef Spawn(int BulletID);  // empty: there is no such row, or no model for it
BulletRef Find(int GUID);       // by the server's number
std::vector<BulletRef> AliveBullets();
// The same without changing them, each frame.
void LookAtBullets(const std::function<void(const BattleBulletBase&)>& look);
Ref<engine::Node> GetTransform();  // the node above them

void PreInitBulletManager();             // loads models, effects and sounds: the first shot shouldn't wait
void SpawnBulletLight(engine::Vec3 at);  // a flash lights up what is around it; the weakest of the last ones goes out
void LateUpdateBulletManager(float DeltaTime);
void DestoryAliveBullets();  // after a reconnect: removes all that the server didn't place
void DestroyBulletManager();

void Destroy(BattleBulletBase& bullet);  // for the bullet itself

}  // namespace BulletManager
