#pragma once

#include "social/guild/screens/GuildNameWindow.h"
#include "social/guild/screens/JoinConditions.h"

#include <memory>

// The player founds a guild: its name, from which rank on others may join it, and what it costs.
class LegionCreatePanelUI final : public GuildNameWindow {
public:
  LegionCreatePanelUI() : GuildNameWindow("CNameInput") {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void Pay(const std::string& name) override;

  std::shared_ptr<JoinConditions> mConditions;
};
