#include "battle/hud/parts/HudSound.h"

#include "battle/sound/SoundManager.h"
#include "engine/node.h"
#include "engine/render/camera.h"

void PlayHudSound(std::string_view name, float volume) {
  if (const Ref<engine::Camera> camera = engine::Camera::Main())
    SoundManager::PlayAudioSource(name, camera->Node().Position(), volume);
}
