/*
 * Plays a sound flat, and only while a main camera exists.
 */
#include "battle/hud/parts/HudSound.h"

#include "battle/sound/SoundManager.h"
#include "engine/render/camera.h"

void PlayHudSound(std::string_view name, float volume) {
  if (engine::Camera::Main()) SoundManager::PlayFlat(name, volume);
}
