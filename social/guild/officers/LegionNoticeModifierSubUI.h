#pragma once

#include "social/guild/screens/GuildScreen.h"

// What an officer tells all members, or all who look for a guild. The window is shown with one of these.
enum class ELegionModifierType : std::int32_t { Notice, Manifesto };

class LegionNoticeModifierSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& type) override;

private:
  void OnClickOk();
  ELegionModifierType mModifierType = ELegionModifierType::Notice;
};
