#pragma once

#include "social/guild/screens/GuildScreen.h"

// An officer's text for all members, or for players who look for a guild. The window's parameter is one of these.
enum class ELegionModifierType : std::int32_t { Notice, Manifesto };

class LegionNoticeModifierSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& type) override;

private:
  void OnClickOk();
  ELegionModifierType mModifierType = ELegionModifierType::Notice;
};
