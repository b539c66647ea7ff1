#pragma once

#include "net/wait/AnswerWait.h"
#include "social/guild/screens/GuildScreen.h"

// An officer's text for all members, or for players who look for a guild. The window's parameter is one of these. It
// stays open until the server has accepted the text.
enum class ELegionModifierType : std::int32_t { Notice, Manifesto };

class LegionNoticeModifierSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& type) override;
  void HideUI() override;

private:
  void OnClickOk();
  void OnRefused(std::uint32_t) { mSent = false; }
  void OnAnswer();
  AnswerWait mSaving;
  bool mSent = false;  // and not refused
  ELegionModifierType mModifierType = ELegionModifierType::Notice;
};
