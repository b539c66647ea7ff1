#pragma once

#include "battle/weapons/skills/BattleSkillBase.h"
#include "battle/weapons/skills/SkillCountersData.h"

#include <map>
#include <memory>
#include <vector>

// The weapon skills of one vehicle. The buttons use their index: 0 to 2 are its weapons, 3 to 6 its special skills, and
// 7 its commander's first. Those within a group skill are found by id only.
class ActorSkillManager : public Tracked {
public:
  explicit ActorSkillManager(VehicleBase& owner);
  ~ActorSkillManager() override { DestoryClearUp(); }

  // Creates and adds a skill of a row's kind; null for an unknown kind. `Remote`: the vehicle isn't this player's.
  std::shared_ptr<BattleSkillBase> CreateSkill(const NewSkill& made, bool Remote);
  void AddSkill(std::shared_ptr<BattleSkillBase> Skill);  // without an index left it is dropped
  void RemoveSkill(int ID);
  std::shared_ptr<BattleSkillBase> GetSkillByID(int ID) const;
  std::shared_ptr<BattleSkillBase> GetSkillByIndex(int Index) const;
  const std::vector<std::shared_ptr<BattleSkillBase>>& Skills() const { return mListSkills; }
  int GetSkillCount() const { return int(mListSkills.size()); }
  int GetMainSkillCount() const;

  void UpdateSkillManager();  // each frame
  void DestoryClearUp();
  // Hits that earn a skill, which the server gives. Call it once all weapons are loaded.
  void AddCounter(const StdScience& skill);
  std::vector<SkillCountersData> SkillCountersDatas;

  double RealtimeSinceStartup = 0;  // s; of the running step, so that all skills see the same

private:
  static constexpr int kWeapons = 3, kCommander = 7, kSkills = 8;  // indices end there
  Ref<VehicleBase> mVehicle;
  std::vector<std::shared_ptr<BattleSkillBase>> mListSkills;
  std::map<int, std::shared_ptr<BattleSkillBase>> mSkills;
  float mSkillUpdateTime = 0, mSkillDeltaTime = 0;
};
