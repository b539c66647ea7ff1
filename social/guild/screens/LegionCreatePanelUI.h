#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "social/guild/screens/JoinConditions.h"
#include "widgets/growth/CostView.h"

#include <memory>

// The player founds a guild: its name, from which rank on others may join it, and what it costs.
class LegionCreatePanelUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickCreate();
  void OnError(std::uint32_t) { ReloadDatas(); }  // the window stays, with the name

  std::shared_ptr<JoinConditions> mConditions;
  std::shared_ptr<CostView> mCost;
};
