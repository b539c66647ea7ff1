#pragma once

#include "rules/garage/EquipSkills.h"
#include "state/garage/equipment/EquipPlaceParam.h"
#include "widgets/growth/CostView.h"
#include "widgets/skills/SkillText.h"

class EquipCard;
struct EquipChoice;

// One skill slot of a weapon: a skill is drawn, raised, drawn again, or transferred from another weapon.
class EquipSkillHandleUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipPlaceParam
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  using Work = EquipSkills::Work;
  void Select(Work work);
  void ShowWays(bool learnt);
  std::string Blocked() const;
  void OnPaid();
  void Send();
  void OnUpdated();
  void OnClickAddEquip();
  void SelectEquip(const EquipChoice& choice);
  void OnProtect();
  void OnClickHelp();

  EquipPlaceParam mStEss;
  Work mCurEstate = Work::Raise;
  bool mKeepsLevel = false;      // a newly drawn skill keeps the level
  EquipSkills::Skill mSkillNow;  // the skill in this slot; none: its ID is 0
  std::string mSource;           // ID of the weapon that transfers its skill
  EquipSkills::Skill mSourceSkill;
  std::shared_ptr<EquipCard> mSourceCard;
  std::shared_ptr<SkillText> mSkill;
  std::shared_ptr<CostView> mCost;
};
