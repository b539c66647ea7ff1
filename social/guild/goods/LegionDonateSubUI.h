#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "widgets/people/WinLog.h"

#include <array>
#include <memory>

class LegionDonateItem;

// Donations of members to their guild, with a daily limit, and the log of donations.
class LegionDonateSubUI final : public GuildScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnItems() { ReloadDatas(); }
  void OnReceiveLegionDonateCount(const PROTO_ARMY_FRAME::TDonateCount& count);

  std::array<std::shared_ptr<LegionDonateItem>, 2> mDonateItems;
  WinLog mLog;
};
