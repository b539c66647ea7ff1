#pragma once

#include "state/crew/commanders/CommanderDataManager.h"
#include "widgets/growth/GrowthPanel.h"
#include "widgets/growth/LessonPicker.h"

// Upgrades of a commander, over their screen.
class CommanderGrowthPanel : public GrowthPanel {
public:
  void ShowCommander(CommanderData commander);

protected:
  // With what the vehicle that the player drives gains by it, if they lead.
  void ShowNext(const CommanderData& next, Growth growth);
  std::optional<CommanderData> mCommander;
};

// Levels, for lectures.
class CommanderLevelHandle : public CommanderGrowthPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void OnUpdate(float DeltaTime) override;
  void OnAddDelBtnhandle();
  std::shared_ptr<LessonPicker> mLessons;
};

// Ranks, for medals. It can fail; more medals make that less likely.
class CommanderRankHandle : public CommanderGrowthPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void ResetRankUpExpend(std::uint32_t boosts);
  SelectInputControler mBoosts;
};
