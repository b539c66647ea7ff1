#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <cstdint>
#include <string_view>

// Play_NotLoop ends by itself: in battles after 2 seconds, among widgets after 5; longer bursts with their last
// particle. The others stay until they are returned.
enum class ParticlePlayType : std::int32_t { Play_NotLoop, Play_Loop, Play_Default };
using enum ParticlePlayType;

struct ParticleRecycle;

// One effect that was spawned. After its end the handle does nothing, even if its object is used again.
class ParticleObjectRef {
public:
  ParticleObjectRef() = default;
  explicit ParticleObjectRef(ParticleRecycle& instance);
  explicit operator bool() const { return Instance(); }  // it plays, or will once its template is loaded
  Ref<engine::Node> ParticleGameObj() const;             // empty until then
  void EnableParticle(bool Enable) const;                // shows it from its start, or hides it
  ParticleRecycle* Instance() const;                     // for the pools

private:
  Ref<ParticleRecycle> instance_;
  std::uint32_t use_ = 0;
};

// All effects of the 3D world. They come from pools: a template is loaded on first use, and its copies are reused until
// the scene changes.
//
//   ParticleManager::Spawn(Play_NotLoop, "hit_ground", hit.point);
//   smoke_ = ParticleManager::Spawn(Play_Loop, "vehicle_burning", vehicle);   // goes where that goes
//   ParticleManager::RecycleParticle(smoke_);
//
// Templates are in data/assets/Particles. A `ParticleQuality` there marks what can be reduced on slow machines.
namespace ParticleManager {

// Receives the effect's object, at once if the template is already loaded. It is empty if there is no such effect, or
// its parent is hidden or destroyed. If the scene changes before, it isn't called.
using Loaded = TFunctionCallback<Ref<engine::Node>>;

// Angles are in degrees.
ParticleObjectRef Spawn(ParticlePlayType Loop, std::string_view ParticleTemplate, engine::Vec3 Position,
                        engine::Vec3 Rotation = {}, Loaded ResCallback = {});
ParticleObjectRef Spawn(ParticlePlayType Loop, std::string_view ParticleTemplate, const Ref<engine::Node>& Root,
                        Loaded ResCallback = {}, engine::Vec3 LocPos = {}, engine::Vec3 LocRot = {},
                        engine::Vec3 LocScale = engine::kOne);
void RecycleParticle(const ParticleObjectRef& Particle);
void Prespawn(std::string_view ParticleTemplate);  // loads the template, so that the first effect isn't delayed

void UpdateParticleManager();   // in each frame of a battle
void DestoryParticleManager();  // the scene changes

// ---- Nothing in the game calls what follows.
std::size_t ParticleCount();  // templates, and copies of them

}  // namespace ParticleManager
