#pragma once

#include "crew/science/screens/SkillTreeView.h"
#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/skills/SkillText.h"

class SkillPopBox;
class WidgetDropDown;

// The page of strategy that fights: a `ScienePageSelect` in the layout, as for skills. Another page costs gold.
class CommanderStrategyPageSelectUILogic : public Screen {
public:
  void LoadResource() override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnClickSort();  // opens and closes the list
  void OnDropDownSelect(const std::string& text, int page);
  Ref<WidgetDropDown> uiDropDown_;
};

// The commanders' strategy: a tree of passive skills, learned for the points that all commanders contribute.
class CommanderStrategyUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

private:
  void OnClickSkill(const StdScience* skill);
  void OnPressSkill(const StdScience* skill, Ref<engine::Node> object);
  void OnClickUnlockButton();
  void OnResetPage();

  int page_ = 0;  // that the tree shows
  const StdScience* picked_ = nullptr;
  SkillTreeView tree_;
  std::shared_ptr<SkillText> text_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrencyUI_;
  Ref<SkillPopBox> skillPopBox_;
  Ref<CommanderStrategyPageSelectUILogic> pages_;
  AnswerWait learning_;
};
