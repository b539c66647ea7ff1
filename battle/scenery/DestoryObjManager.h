#pragma once

#include "engine/node.h"

class VehicleBase;
struct StdClientMap;

// Scenery that vehicles and shells take down. Whoever hits something decides by its layer: trees fall, all else breaks.
//
//   DestoryObjManager::AddFalldownObj(vehicle, tree, hit.point, DestoryObjManager::FalldownTreeEffectID());
//
// The battle server hears which trees the player's own vehicle fells, and tells the others.
namespace DestoryObjManager {

// Rows of StdBattleEffect: what is seen and heard.
void PlayEffect(int id, engine::Vec3 at);
int DestoryWoodEffectID();
int DestoryConvreteEffectID();
int FalldownTreeEffectID();
constexpr int kTouchEffectID = 10018;  // of two vehicles

// Wood, concrete and cover go at once; cover that has pieces leaves them.
void AddDestoryObj(const Ref<VehicleBase>& Vehicle, const Ref<engine::Node>& DestoryObj, int EffectID);

// A tree falls away from where it was hit. What can't lie on the ground vanishes.
void AddFalldownObj(const Ref<VehicleBase>& Vehicle, const Ref<engine::Node>& FallObj, engine::Vec3 HitPos,
                    int EffectID);

// The server says that a tree fell so many seconds ago. `InitObj`: before this player came, who finds it lying.
void ServerAddFalldownObj(int InstanceID, engine::Vec3 FallDir, bool InitObj, float DeltaLiveTime);

// ---- the battle calls these
void InitDestoryObjManager(const StdClientMap* Map);  // null: the usual effects
void UpdateObjManager(float DeltaTime);
void ClearDestoryObjManager();

}  // namespace DestoryObjManager
