#pragma once

#include "engine/node.h"

class VehicleBase;
struct StdClientMap;

// Scenery that vehicles and shells destroy. Its layer decides how: trees fall, other objects break.
//
//   DestoryObjManager::AddFalldownObj(vehicle, tree, hit.point, DestoryObjManager::FalldownTreeEffectID());
//
// The battle server is told which trees the player's own vehicle fells, and forwards it to the others.
namespace DestoryObjManager {

// Rows of StdBattleEffect: effects and sounds.
void PlayEffect(int id, engine::Vec3 at);
int DestoryWoodEffectID();
int DestoryConvreteEffectID();
int FalldownTreeEffectID();
constexpr int kTouchEffectID = 10018;  // of two vehicles

// Wood, concrete and cover go at once; cover that has pieces leaves them.
void AddDestoryObj(const Ref<VehicleBase>& Vehicle, const Ref<engine::Node>& DestoryObj, int EffectID);

// A tree falls away from the hit. Objects that can't lie on the ground disappear.
void AddFalldownObj(const Ref<VehicleBase>& Vehicle, const Ref<engine::Node>& FallObj, engine::Vec3 HitPos,
                    int EffectID);

// From the server: a tree fell this many seconds ago. `InitObj`: before this player joined, so it already lies there.
void ServerAddFalldownObj(int InstanceID, engine::Vec3 FallDir, bool InitObj, float DeltaLiveTime);

// From the server: shells have broken this cover. `Reconnect`: while the player was away, so nothing is seen or heard.
void ServerBreakCover(std::uint32_t Id, bool Reconnect);

// ---- the battle calls these
void InitDestoryObjManager(const StdClientMap* Map);  // null: the usual effects
void UpdateObjManager(float DeltaTime);
void ClearDestoryObjManager();

}  // namespace DestoryObjManager
