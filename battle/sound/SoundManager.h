#pragma once

#include "engine/audio/source.h"

#include <string_view>

// The sounds of a battle, at their position. A name is that of a file in the folder Sounds. `Volume` is multiplied with
// the player's setting; up to `MinDistance` metres a sound has its full volume, from `MaxDistance` on it gets no
// softer.
namespace SoundManager {

inline constexpr float FIRE_MIN_DISTANCE = 50, EXPLOED_MIN_DISTANCE = 30, NORMAL_MIN_DISTANCE = 25,
                       NORMAL_MAX_DISTANCE = 200;

// Once, at that place. What lasts longer than 2.5 s (5 s for names with "ui_") is cut.
void PlayAudioSource(std::string_view AudioRes, engine::Vec3 Pos, float Volume = 1,
                     float MinDistance = NORMAL_MIN_DISTANCE, float MaxDistance = NORMAL_MAX_DISTANCE);
// The same for shots, blows and what breaks: none sounds quite like the one before.
void PlayBlow(std::string_view AudioRes, engine::Vec3 Pos, float Volume = 1, float MinDistance = NORMAL_MIN_DISTANCE,
              float MaxDistance = NORMAL_MAX_DISTANCE);
// The same without a place, for the display and the player's own vehicle: neither a turn of the camera nor its speed
// changes it.
void PlayFlat(std::string_view AudioRes, float Volume = 1);
void PreplayAudioSource(std::string_view AudioRes);  // gets it ready: the first shot shouldn't wait for its sound

// One that moves with an object and ends with it. Its owner calls these two each frame, so that they can fade.
Ref<engine::AudioSource> CreateAudioSource(std::string_view AudioRes, bool Loop, float Volume,
                                           const Ref<engine::Node>& Owner, float MinDistance = NORMAL_MIN_DISTANCE,
                                           float MaxDistance = NORMAL_MAX_DISTANCE);
void PlaySound(const Ref<engine::AudioSource>& Sound, float Volume, bool FadeIn, bool ForcePlay = false);
void StopSound(const Ref<engine::AudioSource>& Sound, bool FadeOut);

// For the battle: each frame, and at its end.
void LateUpdateSoundPlayer();
void DesotrySoundPlayer();

}  // namespace SoundManager
