#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "social/people/WinLog.h"

#include <array>
#include <memory>

class LegionDonateItem;

// What members may give to their guild, so often a day, and who has given something.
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
