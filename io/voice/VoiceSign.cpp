/*
 * Attaches a component to a cell's icon, which asks the voice service at each update whether its
 * player's microphone is open.
 */
#include "io/voice/VoiceSign.h"

#include "core/app/GameManager.h"
#include "engine/ui/widget.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "ui/binding.h"

void VoiceSign::Follow(const Ref<engine::Node>& cell, std::uint64_t role) {
  const Ref<engine::Node> icon = UIBinding::GetUIGameObject(cell, "VoiceIcon");
  if (!icon) return;
  const Ref<VoiceSign> sign = icon->GetOrAdd<VoiceSign>();
  sign->user_ = std::uint32_t(role);
  icon->SetActive(sign->user_ != 0);
  // Updates at once, so that a cell given another player doesn't show the former one's state
  // meanwhile.
  sign->OnUpdate();
}

void VoiceSign::OnUpdate() {
  const auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  if (const auto icon = Node().Get<engine::Sprite>()) icon->SetEnabled(voice && voice->CheckPlayerIsMicOpen(user_));
}
