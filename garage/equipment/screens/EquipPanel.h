#pragma once

#include "garage/equipment/screens/EquipStages.h"
#include "garage/equipment/skills/EquipSkillItem.h"
#include "net/wait/AnswerWait.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "widgets/attributes/EquipEffects.h"

struct StdEquip;

// A weapon and its upgrades: the player raises its level, rank and version here, and opens the screens for its skills
// and forging. The garage's panel and the storage's window derive from it; their layouts have an `EquipPanel`.
class EquipPanel : public EquipStages {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // VehicleEquipParam
  void ReloadDatas() override;

protected:
  virtual bool HasOthers() const { return false; }  // whether another weapon could be mounted
  virtual bool HasBetter() const { return false; }  // whether one of them is better
  virtual bool HasRecommended() const { return false; }
  virtual void OnChangeEquip() {}

  VehicleEquipParam mShown;
  PROTO_VEHICLE::stEquip mCurEquipData;  // the displayed weapon

private:
  void OnPaid() override;
  void OnBag();
  void OnOneKeyUpgrade();
  void OnSelectSkill(const EquipSkills::Place& place);
  void OnForge();
  void OnViewNextVersion();
  void ShowExtras(const PROTO_VEHICLE::stEquip& equip);
  void ShowOneKey(const PROTO_VEHICLE::stEquip& equip, bool raisesRank);
  std::string Blocked(const StdEquip* nextVersion) const;

  Items mOneKeyPrice;  // of several steps at once
  std::string mOneKeyAim;
  AnswerWait mOneKey;  // afterwards there is nothing left to buy, and a second request would be refused
  CellList<EquipSkillItem> mSkills;
  std::shared_ptr<EquipEffects> mEffects;
};
