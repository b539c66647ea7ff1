#pragma once

#include "engine/particles/value.h"
#include "engine/render/renderer.h"

#include <random>

namespace engine {

enum class ParticleShape { Point, Sphere, Cone, Box };   // where they start; all but Sphere send them along +z
enum class ParticleFacing { Camera, Ground, Velocity };  // Velocity: stretched along their way

// Emits small pictures with a limited lifetime. The material's shader defines how they blend: "Particles/Additive" or
// "Particles/Blend".
//
// All systems together keep at most kMostLive particles. The same seed gives the same particles for the same steps.
class ParticleSystem : public Renderer {
public:
  static constexpr std::string_view kName = "ParticleSystem";
  static constexpr std::size_t kMostLive = 4000;

  // The system.
  float duration = 5;  // seconds of one round
  bool loop = true, playOnAwake = true;
  bool world = false;  // particles stay behind when the node moves
  int maxParticles = 1000;
  int seed = 0;  // 0: another at each start

  // Emission; its curves run over a round.
  ParticleValue rateOverTime = 10;     // a second
  ParticleValue rateOverDistance = 0;  // a metre that the node moves
  std::vector<ParticleBurst> bursts;
  ParticleShape shape = ParticleShape::Cone;
  float radius = 1, angle = 25;  // of sphere and cone; degrees the cone opens to each side
  Vec3 box = kOne;               // its size
  bool around = false;           // in the world: what leaves the box comes in on its other side, as around a camera

  // A particle at its start …
  ParticleValue lifetime = 5, speed = 5, size = 1;
  ParticleValue rotation = 0, spin = 0;  // degrees, and a second
  Color color, otherColor;               // starts between the two
  float gravity = 0;                     // 1: falls like a stone

  // … and over its life, from 0 to 1. What has no keys stays as it is.
  Curve sizeOverLife, speedOverLife;  // factors
  std::vector<ColorKey> colorOverLife;
  ParticleFacing facing = ParticleFacing::Camera;
  float stretch = 0.05f;  // Velocity: how many seconds of its way a particle covers

  static void Describe(auto& v);

  void Play();     // starts, or continues
  void Stop();     // emits no more; what lives stays until its end
  void Restart();  // from its start, without the particles it had
  void Clear();
  bool Playing() const { return emitting_ || !particles_.empty(); }
  std::size_t Count() const { return particles_.size(); }

  void Advance(float seconds);  // each frame does, while it plays

  Bounds WorldBounds() const override { return bounds_; }
  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnDestroy() override { Clear(); }

protected:
  void AddTriangles(const View& view, FrameList& frame) const override;

private:
  friend struct PlayingParticles;
  struct Particle {
    Vec3 position, velocity;  // in the world, or in the node's space
    float age = 0, life = 1, size = 1, rotation = 0, spin = 0;
    Color color;
  };
  void Move(float seconds);
  void Fly(Particle& p, float seconds, float haste) const;
  void KeepAround(Particle& p, Vec3 middle) const;
  void Emit(float seconds);
  void EmitSpread(float count, float& owed, float seconds, Vec3 way);
  void EmitBursts(float from, float to);
  void EmitOne(float ago, Vec3 back);
  void RefreshBounds();
  float Chance();  // 0 … 1

  std::vector<Particle> particles_;
  std::minstd_rand random_;
  Bounds bounds_;  // in the world
  Vec3 lastPlace_;
  Vec3 pull_;  // of gravity, in the space of the particles
  float time_ = 0, owedTime_ = 0, owedDistance_ = 0;
  std::size_t most_ = 0;  // that it may have in this step
  bool emitting_ = false, slept_ = true, begun_ = false;
  std::size_t place_ = kNowhere;  // among those that play
  double until_ = 0;              // when it was last advanced; seconds of the engine's clock
  static constexpr std::size_t kNowhere = ~std::size_t();
};

void ParticleSystem::Describe(auto& v) {
  v("duration", &ParticleSystem::duration);
  v("loop", &ParticleSystem::loop);
  v("playOnAwake", &ParticleSystem::playOnAwake);
  v("world", &ParticleSystem::world);
  v("maxParticles", &ParticleSystem::maxParticles);
  v("seed", &ParticleSystem::seed);
  v("rateOverTime", &ParticleSystem::rateOverTime);
  v("rateOverDistance", &ParticleSystem::rateOverDistance);
  v("bursts", &ParticleSystem::bursts);
  v("shape", &ParticleSystem::shape);
  v("radius", &ParticleSystem::radius);
  v("angle", &ParticleSystem::angle);
  v("box", &ParticleSystem::box);
  v("around", &ParticleSystem::around);
  v("lifetime", &ParticleSystem::lifetime);
  v("speed", &ParticleSystem::speed);
  v("size", &ParticleSystem::size);
  v("rotation", &ParticleSystem::rotation);
  v("spin", &ParticleSystem::spin);
  v("color", &ParticleSystem::color);
  v("otherColor", &ParticleSystem::otherColor);
  v("gravity", &ParticleSystem::gravity);
  v("sizeOverLife", &ParticleSystem::sizeOverLife);
  v("speedOverLife", &ParticleSystem::speedOverLife);
  v("colorOverLife", &ParticleSystem::colorOverLife);
  v("facing", &ParticleSystem::facing);
  v("stretch", &ParticleSystem::stretch);
  Renderer::DescribeRenderer(v);
}

// An effect: starts all systems at and below a node from their start, or lets them run out.
void PlayParticles(const Node& root, bool play);

void RegisterParticleComponents();

}  // namespace engine
