/*
 * Simulates and draws particle systems. In the Sound phase, a list of the playing systems passes
 * them the time since their last update. A system then ages and moves its particles, emits new
 * ones into the room that is left, and computes its bounds; drawing turns the particles into quads
 * without changing them. The list also keeps the particle count of all systems, so code that adds
 * or drops particles must keep that count in step.
 */
#include "engine/particles/system.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/math/trig.h"
#include "engine/render/build_list.h"
#include "engine/render/triangles.h"

#include <algorithm>

namespace engine {

// Updates the particle systems that are playing. In a long battle, thousands of others are idle in pools.
struct PlayingParticles {
  std::size_t count = 0;  // particles of all systems
  unsigned nextSeed = 1;

  explicit PlayingParticles(Engine& engine) {
    engine.At(Phase::Sound, [this] { Step(); });  // after everything has moved
  }

  // Ignores a system that is already listed, hasn't begun, isn't running or has nothing to play,
  // so OnEnable, OnStart and Restart can call it without checks of their own.
  void Add(ParticleSystem& system) {
    if (system.place_ != ParticleSystem::kNowhere || !system.begun_ || !system.Running() || !system.Playing()) return;
    system.place_ = systems_.size();
    // Added at 10 s in a frame of 0.02 s, before the frame's step, a system starts at 9.98 and
    // gets 0.02 s in that step. Added after it, it starts at 10.
    system.until_ = Time().now - (stepped_ == Time().frame ? 0 : double(Time().delta));  // including the current frame
    systems_.push_back(&system);
  }
  // Only empties the slot: erasing it would shift the systems behind it, whose `place_` would then
  // be wrong, and would disturb the loops in Advance.
  void Remove(ParticleSystem& system) {
    if (system.place_ != ParticleSystem::kNowhere) systems_[system.place_] = nullptr;
    system.place_ = ParticleSystem::kNowhere;
  }

private:
  // When pictures are only drawn on request, one step per second is enough, and one more for a requested picture.
  void Step() {
    constexpr double kUnseen = 1;  // s
    auto& pictures = Module<FrameBuilder>();
    stepped_ = Time().frame;
    if (!pictures.waits || Time().now - until_ > kUnseen)
      Advance();
    else
      pictures.Make([this] { Advance(); });
  }

  void Advance() {
    until_ = Time().now;
    for (ParticleSystem* system : systems_)
      if (system)
        Guard("ParticleSystem", [&] { system->Advance(float(until_ - std::exchange(system->until_, until_))); });
    for (ParticleSystem* system : systems_)
      if (system && !system->Playing()) Remove(*system);
    std::erase(systems_, nullptr);
    // Closing the gaps has moved systems, and Remove finds them by their place.
    for (std::size_t i = 0; i < systems_.size(); ++i) systems_[i]->place_ = i;
  }

  std::vector<ParticleSystem*> systems_;  // null: removed
  double until_ = 0;
  std::uint64_t stepped_ = 0;  // number of the last frame with a step
};

namespace {

constexpr float kGravity = 9.81f;
constexpr float kHalfDiagonal = 0.7072f;  // of a square with sides of 1

}  // namespace

void RegisterParticleComponents() { RegisterComponent<ParticleSystem>(); }

// ---- ParticleSystem: playing

void PlayParticles(const Node& root, bool play) {
  std::vector<Ref<ParticleSystem>> systems;
  root.Collect(systems);
  for (const Ref<ParticleSystem>& system : systems) {
    if (play)
      system->Restart();
    else
      system->Stop();
  }
}

// While particles live, an enabled system is still listed, so setting the flag is enough and the
// round goes on from `time_`.
void ParticleSystem::Play() {
  if (emitting_) return;
  if (!Playing()) return Restart();
  emitting_ = true;
}

void ParticleSystem::Stop() { emitting_ = false; }

// Before OnStart or while disabled, Add refuses the system, but `emitting_` stays set, so OnStart
// or OnEnable can add it later.
void ParticleSystem::Restart() {
  Clear();
  random_.seed(seed != 0 ? unsigned(seed) : Module<PlayingParticles>().nextSeed++);
  time_ = owedTime_ = owedDistance_ = 0;
  // Otherwise the way from the old place would count as travelled and emit particles through
  // rateOverDistance.
  lastPlace_ = Node().Position();
  emitting_ = true;
  auto& playing = Module<PlayingParticles>();
  playing.Remove(*this);  // so that Add resets the time of its last update
  playing.Add(*this);
}

void ParticleSystem::Clear() {
  // Must come before the particles are cleared, as it needs their number.
  Module<PlayingParticles>().count -= particles_.size();
  particles_.clear();
  bounds_ = {};
}

void ParticleSystem::OnEnable() {
  Renderer::OnEnable();
  // `slept_` is true at first, so the first enabling counts as waking up. A component that was
  // merely switched off keeps its particles; Add sets its clock anew, so the pause isn't
  // simulated.
  if (std::exchange(slept_, false) && playOnAwake) Restart();
  Module<PlayingParticles>().Add(*this);
}

void ParticleSystem::OnStart() {
  begun_ = true;
  Module<PlayingParticles>().Add(*this);
}

void ParticleSystem::OnDisable() {
  Renderer::OnDisable();
  Module<PlayingParticles>().Remove(*this);
  if (Node().Active()) return;  // only this component was disabled: it will resume
  slept_ = true;
  Stop();
  Clear();
}

// ---- ParticleSystem: emitting and moving particles

float ParticleSystem::Chance() {
  // Both ends can occur. Each call advances the sequence, so adding or reordering calls changes
  // what a given seed produces.
  return float(random_() - std::minstd_rand::min()) / float(std::minstd_rand::max() - std::minstd_rand::min());
}

void ParticleSystem::Advance(float seconds) {
  if (!Playing()) return;
  std::size_t& all = Module<PlayingParticles>().count;
  const std::size_t others = all - particles_.size();
  pull_ = kUp * (-kGravity * gravity);
  if (!world && gravity != 0) pull_ = Node().DirectionToLocal(pull_);
  // Moves before emitting: the dead make room, and new particles, which EmitOne has already moved
  // by their own age, aren't moved twice.
  Move(seconds);
  // With 3900 particles in other systems and maxParticles at 1000, this one may have min(1000,
  // 4000 - 3900) = 100. The inner minimum keeps the unsigned subtraction from wrapping around.
  most_ = std::min(std::size_t(std::max(maxParticles, 0)), kMostLive - std::min(others, kMostLive));
  if (emitting_) Emit(seconds);
  all = others + particles_.size();
  RefreshBounds();
}

void ParticleSystem::Move(float seconds) {
  // Erasing first keeps age / life below 1 for the curves that are read with it.
  std::erase_if(particles_, [seconds](Particle& p) { return (p.age += seconds) >= p.life; });
  for (Particle& p : particles_) {
    Fly(p, seconds, speedOverLife ? speedOverLife.At(p.age / p.life) : 1);
    p.rotation += p.spin * seconds;
  }
  if (!around || !world) return;
  const Vec3 middle = Node().Position();
  for (Particle& p : particles_) KeepAround(p, middle);
}

void ParticleSystem::KeepAround(Particle& p, Vec3 middle) const {
  // Shifts by whole boxes to within half a box of the middle: with a box of 10 around 0, 6 becomes
  // -4 and 23 becomes 3. An axis without size is left alone, which also avoids a division by zero.
  for (int i = 0; i < 3; ++i)
    if (box[i] > 0) p.position[i] -= box[i] * std::round((p.position[i] - middle[i]) / box[i]);
}

// Gravity is exact for steps of any length.
void ParticleSystem::Fly(Particle& p, float seconds, float haste) const {
  // `haste` scales the way covered but not the velocity, so speedOverLife doesn't build up from
  // step to step.
  p.position += (p.velocity + pull_ * (seconds / 2)) * (seconds * haste);
  p.velocity += pull_ * seconds;
}

void ParticleSystem::Emit(float seconds) {
  const float round = std::max(duration, 0.01f);
  const Vec3 place = Node().Position(), way = place - std::exchange(lastPlace_, place);
  EmitSpread(rateOverTime.At(time_ / round, Chance()) * seconds, owedTime_, seconds, way);
  EmitSpread(rateOverDistance.At(time_ / round, Chance()) * Length(way), owedDistance_, seconds, way);
  // A step may cross the end of the round. With a round of 5 s, a step of 0.3 s from 4.9 emits the
  // bursts from 4.9 to 5 here and, if it loops, those from 0 to 0.2 below.
  EmitBursts(time_, std::min(time_ + seconds, round));
  time_ += seconds;
  if (time_ < round) return;
  emitting_ = loop;
  time_ = std::fmod(time_, round);
  if (loop) EmitBursts(0, time_);
}

// Spreads the particles over the step, so that a fast node leaves an even trail at any frame rate.
void ParticleSystem::EmitSpread(float count, float& owed, float seconds, Vec3 way) {
  if (!(count > 0)) return;
  // The fraction left over waits for the next step. The cap limits what piles up while there is no
  // room.
  owed = std::min(owed + count, float(most_) + 1);
  for (; owed >= 1 && particles_.size() < most_; owed -= 1) {
    // With 0.5 owed and a count of 2.5, 3 are due: they were emitted 0.8, 0.4 and 0 of the step
    // ago. The limit of 1 is for those owed from earlier steps.
    const float part = std::min((owed - 1) / count, 1.0f);  // fraction of the step since its emission
    EmitOne(part * seconds, way * -part);
  }
}

// Emits the bursts that are due between two times of the cycle.
void ParticleSystem::EmitBursts(float from, float to) {
  for (const ParticleBurst& burst : bursts) {
    const float interval = std::max(burst.interval, 0.001f);
    // The first repetition at or after `from`: for a burst at 1 s with an interval of 0.5, 1.7
    // gives ceil(1.4) = 2, which is due at 2 s. As `to` is excluded, a burst on the border of two
    // steps comes once.
    int cycle = std::max(0, TruncToInt(std::ceil((from - burst.time) / interval)));
    for (; burst.cycles == 0 || cycle < burst.cycles; ++cycle) {
      const float time = burst.time + float(cycle) * interval;
      if (time >= to) break;
      const int count = TruncToInt(burst.count.At(time / duration, Chance()) + 0.5f);
      for (int i = 0; i < count && particles_.size() < most_; ++i) EmitOne(to - time, {});
    }
  }
}

// Emits a particle that is already `ago` seconds old; the node was `back` away from its current position then.
void ParticleSystem::EmitOne(float ago, Vec3 back) {
  const auto ball = [this] {  // random direction
    // An even height and an even angle around the axis give directions spread evenly over the
    // sphere.
    const float z = Chance() * 2 - 1, around = Chance() * 360, flat = std::sqrt(1 - z * z);
    return Vec3{flat * trig::CosDegrees(around), flat * trig::SinDegrees(around), z};
  };
  Vec3 from, way = kForward;
  if (shape == ParticleShape::Sphere) {
    way = ball();
    // The cube root fills the volume evenly; without it, particles would crowd at the centre. The
    // square root does the same for the cone's disc.
    from = way * (radius * std::cbrt(Chance()));
  } else if (shape == ParticleShape::Cone) {
    const float around = Chance() * 360, out = std::sqrt(Chance());
    const Vec3 side{trig::CosDegrees(around), trig::SinDegrees(around), 0};
    from = side * (out * radius);
    // The lean grows with the distance from the axis: straight ahead in the middle, the full angle
    // at the rim.
    way = kForward * trig::CosDegrees(angle * out) + side * trig::SinDegrees(angle * out);
  } else if (shape == ParticleShape::Box) {
    from = {(Chance() - 0.5f) * box.x, (Chance() - 0.5f) * box.y, (Chance() - 0.5f) * box.z};
  }

  const float moment = time_ / std::max(duration, 0.01f);
  Particle p;
  p.age = ago;
  p.life = std::max(lifetime.At(moment, Chance()), 0.001f);
  p.velocity = way * speed.At(moment, Chance());
  p.size = size.At(moment, Chance());
  p.rotation = rotation.At(moment, Chance());
  p.spin = spin.At(moment, Chance());
  p.color = Lerp(color, otherColor, Chance());
  p.position = from;
  // Particles in the world take the node's scale now, since drawing won't apply it.
  // DirectionToWorld only rotates, so the speed needs it separately. In the node's space `back` is
  // unused, as the particles move along with the node.
  if (world) {
    const float scale = Node().WorldScale().x;
    p.position = Node().PointToWorld(from) + back;
    p.velocity = Node().DirectionToWorld(p.velocity) * scale;
    p.size *= scale;
  }
  Fly(p, ago, 1);
  // One whose life is shorter than its age at birth is dropped, but still counts as emitted.
  if (p.age < p.life) particles_.push_back(p);
}

void ParticleSystem::RefreshBounds() {
  bounds_ = {};
  float most = 0;
  for (const Particle& p : particles_) {
    bounds_.Add(p.position);
    // Matches the quads of AddTriangles, which are longer by `stretch` seconds of way when they
    // face along their velocity.
    most = std::max(most, p.size + (facing == ParticleFacing::Velocity ? Length(p.velocity) * stretch : 0));
  }
  if (bounds_.Empty()) return;
  // Starts at 1, so a curve that only shrinks particles doesn't narrow the bounds.
  float widest = 1;
  for (const Curve::Key& key : sizeOverLife.keys) widest = std::max(widest, key.value);
  const Vec3 rim = kOne * (most * widest * kHalfDiagonal);
  bounds_ = {bounds_.min - rim, bounds_.max + rim};
  if (!world) bounds_ = Transform(Node().ToWorld(), bounds_);
}

// ---- ParticleSystem: drawing

void ParticleSystem::AddTriangles(const View& view, FrameList& frame) const {
  const Mat4 toWorld = world ? Mat4() : Node().ToWorld();
  const float scale = world ? 1 : Node().WorldScale().x;
  const bool flat = facing == ParticleFacing::Ground;
  // The numbers taken from the view matrix are the camera's right and up in the world, so the
  // quads lie parallel to the picture.
  const Vec3 right = flat ? kRight : Vec3{view.view(0, 0), view.view(0, 1), view.view(0, 2)};
  const Vec3 up = flat ? kForward : Vec3{view.view(1, 0), view.view(1, 1), view.view(1, 2)};
  for (const Particle& p : particles_) {
    const float life = p.age / p.life;
    const float half = p.size * scale * 0.5f * (sizeOverLife ? sizeOverLife.At(life) : 1);
    const Vec3 center = TransformPoint(toWorld, p.position);
    Vec3 x = right * half, y = up * half;
    if (facing == ParticleFacing::Velocity) {
      const Vec3 way = TransformVector(toWorld, p.velocity);
      // At right angles to both the way and the line of sight, so the strip turns its broad side
      // to the camera.
      x = Normalize(Cross(way, SightTo(view, center))) * half;
      // With size 0.2, speed 10 and stretch 0.05, half the length is 0.1 + 0.25 = 0.35.
      y = Normalize(way) * half + way * (stretch * 0.5f);
    } else if (p.rotation != 0) {
      const float c = std::cos(p.rotation / trig::kDegrees), s = std::sin(p.rotation / trig::kDegrees);
      const Vec3 turned = x * c + y * s;
      y = y * c - x * s;
      x = turned;
    }
    const std::uint32_t color = PackColor(colorOverLife.empty() ? p.color : p.color * ColorAt(colorOverLife, life));
    AddQuad(frame, {center - x - y, center - x + y, center + x + y, center + x - y}, color);
  }
}

}  // namespace engine
