/*
 * Plays short sounds through pools of reusable audio sources, one pool for each clip path, and
 * steers the lasting sources that objects own. Begin only enters a player in its pool's playing
 * list; LateUpdateSoundPlayer starts it once the clip is there and moves it to the idle list when
 * it ends. Without that call each frame no pooled sound is heard. Sources from CreateAudioSource
 * stay outside the pools, and their owner fades them with PlaySound and StopSound.
 */
#include "battle/sound/SoundManager.h"

#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/util/EffectRandom.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "scene/BattleRoot.h"
#include "ui/UISoundPlayer.h"

#include <algorithm>
#include <map>
#include <vector>

using engine::AudioSource;

namespace {

constexpr float kFade = 1.5f;  // volume per second

// An audio source that is playing, or waits to be reused.
struct Player {
  Ref<AudioSource> source;
  float volume = 1;    // without the volume from the settings
  double asked = 0;    // s; when the sound was requested
  bool begun = false;  // false while the clip is still loading
};

// All `Player`s of one sound.
struct Pool {
  std::shared_ptr<const engine::SoundClip> clip;
  bool missing = false;
  float longest = 2.5f;  // s; after that the sound ends
  std::vector<Player> playing, idle;
};

struct Pools : RunDatas<Pools> {
  std::map<std::string, Pool> byPath;
  Ref<engine::Node> root;
};

void SetDistances(AudioSource& source, float min, float max) {
  source.minDistance = min;
  source.maxDistance = max;
}

Player MakePlayer() {
  Ref<engine::Node>& root = Pools::Ins().root;
  if (!root) root = engine::Node::New("_RT_AudioSounds_", BattleRoot());
  return {engine::Node::New("_AudioObj_", root)->Add<AudioSource>()};
}

// Drops idle entries whose source is gone and goes on to the one before; a new player is made only
// when none is left.
Player TakePlayer(Pool& pool) {
  while (!pool.idle.empty()) {
    const Player player = pool.idle.back();
    pool.idle.pop_back();
    if (player.source) return player;
  }
  return MakePlayer();
}

// The first request for a path creates the pool and starts the load; later ones get the same pool,
// loaded or not. The reference stays good while other paths are added, since a std::map doesn't
// move its entries.
Pool& PoolOf(const std::string& path) {
  const auto [entry, isNew] = Pools::Ins().byPath.try_emplace(path);
  if (!isNew) return entry->second;
  if (path.find("ui_") != path.npos) entry->second.longest = 5;
  ResourceSubsystem::LoadResourceAsyn<engine::SoundClip>(
      path, {Pools::Ins(), [path](const std::shared_ptr<engine::SoundClip>& clip) {
               // Looked up again by path, not captured: DesotrySoundPlayer may have cleared the
               // map while the clip was loading, and a reference would then dangle.
               const auto pool = Pools::Ins().byPath.find(path);
               if (pool == Pools::Ins().byPath.end()) return;
               pool->second.clip = clip;
               pool->second.missing = !clip;
             }});
  return entry->second;
}

void Begin(std::string_view name, engine::Vec3 at, float volume, float min, float max, float pitch, float spatial = 1) {
  if (name.empty()) return;
  Pool& pool = PoolOf(GamePathHelper::GetSoundPath(name));
  const double now = GameManager::RealtimeSinceStartup();
  // What happens several times in one frame sounds once on the display, or it would be several times as loud.
  const auto same = [&](const Player& one) { return one.source && one.source->spatial == 0 && one.asked == now; };
  // A clip that failed to load isn't tried again until the pools are cleared. Only flat sounds are
  // thinned out; two explosions at different places in one frame both sound.
  if (pool.missing || (spatial == 0 && std::ranges::any_of(pool.playing, same))) return;
  Player player = TakePlayer(pool);
  player.volume = volume;
  player.asked = now;
  // A reused player still has true from its last sound. Without the reset UpdatePlayer would find
  // its source silent and take the new sound for ended.
  player.begun = false;
  player.source->pitch = pitch;
  player.source->spatial = spatial;
  player.source->Node().SetPosition(at);
  player.source->Node().SetActive(true);
  SetDistances(*player.source, min, max);
  pool.playing.push_back(player);
}

// Updates a sound. False if it has ended, and its player can be reused.
bool UpdatePlayer(const Pool& pool, Player& player, double now) {
  // The age counts from the request, so loading uses up part of it: a clip that takes 1 s to load
  // has 1.5 s of the usual 2.5 left, and one that comes later than that is never heard.
  if (!player.source || pool.missing || now - player.asked > pool.longest) return false;
  // Set anew each frame, so that a change of the setting also reaches sounds that are already
  // playing.
  player.source->volume = player.volume * GameSetting::PlaySoundVolume();
  if (player.begun) return player.source->Playing();
  if (!pool.clip) return true;
  player.source->clip = pool.clip;
  player.source->Play();
  return player.begun = true;
}

}  // namespace

void SoundManager::PlayAudioSource(std::string_view AudioRes, engine::Vec3 Pos, float Volume, float MinDistance,
                                   float MaxDistance) {
  Begin(AudioRes, Pos, Volume, MinDistance, MaxDistance, 1);
}
void SoundManager::PlayBlow(std::string_view AudioRes, engine::Vec3 Pos, float Volume, float MinDistance,
                            float MaxDistance) {
  Begin(AudioRes, Pos, Volume, MinDistance, MaxDistance, EffectRandom::Between(0.93f, 1.07f));
}

void SoundManager::PlayFlat(std::string_view AudioRes, float Volume) {
  Begin(AudioRes, {}, Volume, NORMAL_MIN_DISTANCE, NORMAL_MAX_DISTANCE, 1, 0);
}

// Does nothing for a list of sounds, which contains commas.
void SoundManager::PreplayAudioSource(std::string_view AudioRes) {
  if (AudioRes.empty() || AudioRes.find(',') != AudioRes.npos) return;
  Pool& pool = PoolOf(GamePathHelper::GetSoundPath(AudioRes));
  // Repeated calls don't pile up sources, as one is made only while none is idle.
  if (!pool.missing && pool.idle.empty()) pool.idle.push_back(MakePlayer());
}

void SoundManager::LateUpdateSoundPlayer() {
  const double now = GameManager::RealtimeSinceStartup();
  for (auto& [path, pool] : Pools::Ins().byPath)
    std::erase_if(pool.playing, [&, &pool = pool](Player& player) {
      if (UpdatePlayer(pool, player, now)) return false;
      if (player.source) {
        player.source->Node().SetActive(false);  // this stops the sound
        // The copy is made before erase_if drops the original from the playing list. A player
        // without a source is dropped for good.
        pool.idle.push_back(player);
      }
      return true;
    });
}

void SoundManager::DesotrySoundPlayer() {
  Pools::Ins().byPath.clear();
  engine::Destroy(Pools::Ins().root);
  UISoundPlayer::StopAll();
}

// ---- sounds of objects

Ref<AudioSource> SoundManager::CreateAudioSource(std::string_view AudioRes, bool Loop, float Volume,
                                                 const Ref<engine::Node>& Owner, float MinDistance, float MaxDistance) {
  const Ref<AudioSource> source = Owner->Add<AudioSource>();
  source->loop = Loop;
  source->volume = GameSetting::PlaySoundVolume() * Volume;
  SetDistances(*source, MinDistance, MaxDistance);
  if (!AudioRes.empty())
    ResourceSubsystem::LoadResourceAsyn<engine::SoundClip>(
        GamePathHelper::GetSoundPath(AudioRes),
        {*source, [source](const std::shared_ptr<engine::SoundClip>& clip) { source->clip = clip; }});
  return source;
}

// Calls Play whenever the source is silent, which also covers a clip that arrives late. A fade
// rises by 1.5 per second: with frames of 0.02 s, from 0.3 to 0.33. As the wanted volume is the
// upper limit, a lower one takes effect at once, without a fade.
void SoundManager::PlaySound(const Ref<AudioSource>& Sound, float Volume, bool FadeIn, bool ForcePlay) {
  if (!Sound) return;
  const float wanted = GameSetting::PlaySoundVolume() * Volume;
  Sound->volume = FadeIn ? std::min(wanted, Sound->volume + kFade * engine::Time().delta) : wanted;
  if (ForcePlay || !Sound->Playing()) Sound->Play();
}

void SoundManager::StopSound(const Ref<AudioSource>& Sound, bool FadeOut) {
  if (!Sound) return;
  const float step = kFade * engine::Time().delta;
  Sound->volume = FadeOut ? std::max(0.0f, Sound->volume - step) : 0;
  // Less than one step counts as silence: with a step of 0.03, a volume of 0.05 falls to 0.02 and
  // the source stops in the same frame.
  if (Sound->volume < step) Sound->Stop();
}
