#pragma once

#include "crew/science/screens/SkillTreeView.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

class SKillResearchUILogic;
class ScienePageSelectUILogic;
class SkillPopBox;
class SkillUnlockUpLevelUI;

// The skills that the player learns: a tree for each kind of vehicle and page. A tap selects a skill, whose panel on
// the right learns and upgrades it; holding a skill explains it.
class SkillMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

private:
  void EverySecond() override;
  void OnType(int type);  // also leads out of the research
  void OnPickSkill(const StdScience* skill);
  void OnHoldSkill(const StdScience* skill, Ref<engine::Node> object);
  void ShowReset();  // what it costs now, and when it is free again
  void OnReset();
  void SendReset();
  void OnResearch();
  void ShowTree(bool shown);  // or the research, which all pages share

  int mCurSelectedVehicle = 1;  // EVehicleType
  std::uint32_t mPage = 0;      // that the tree shows
  SkillTreeView mTree;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  Ref<SkillUnlockUpLevelUI> mSkill;
  Ref<SkillPopBox> mPopBox;
  Ref<SKillResearchUILogic> mResearch;
  Ref<ScienePageSelectUILogic> mPages;
};
