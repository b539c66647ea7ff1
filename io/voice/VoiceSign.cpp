#include "io/voice/VoiceSign.h"

#include "base/Number.h"
#include "core/app/GameManager.h"
#include "engine/ui/widget.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "ui/binding.h"

void VoiceSign::Follow(const Ref<engine::Node>& cell, const std::string& role) {
  const Ref<engine::Node> icon = UIBinding::GetUIGameObject(cell, "VoiceIcon");
  if (!icon) return;
  const Ref<VoiceSign> sign = icon->GetOrAdd<VoiceSign>();
  sign->user_ = ReadNumber<std::uint32_t>(role).value_or(0);
  icon->SetActive(sign->user_ != 0);
  sign->OnUpdate();
}

void VoiceSign::OnUpdate() {
  const auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  if (const auto icon = Node().Get<engine::Sprite>()) icon->SetEnabled(voice && voice->CheckPlayerIsMicOpen(user_));
}
