/*
 * Keeps the skills of one vehicle in a map by button index and in a list by order of arrival.
 * CreateSkill makes a skill from its row's kind, initialises it and passes it to AddSkill, or to
 * its group skill if it has one; a sub-skill gets no index and is reached through its group.
 * Adding and removing change both containers together. Frames are gathered into steps, and each
 * step hands the skills the whole time since the last one.
 */
#include "battle/weapons/skills/ActorSkillManager.h"

#include "base/Enum.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/WeaponKinds.h"
#include "core/app/GameManager.h"
#include "scene/GameActor.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"

#include <algorithm>

namespace {

// Whether the skill has one of the weapons' places. Abilities have others.
bool IsWeaponKind(int type) {
  using enum EBattleSkillType;
  static constexpr EBattleSkillType kKinds[] = {
      ST_NoneSkill,         ST_CannonSkill, ST_CannonCassetteSkill, ST_TargetRocketCassetteSkill,
      ST_TargetRocketSkill, ST_MineSkill,   ST_MineCassetteSkill,   ST_ArtilleryCassetteSkill,
      ST_ArtillerySkill,    ST_GroupSkill};
  return std::ranges::find(kKinds, EBattleSkillType(type)) != std::end(kKinds);
}

}  // namespace

ActorSkillManager::ActorSkillManager(VehicleBase& owner) : mVehicle(&owner) {}

std::shared_ptr<BattleSkillBase> ActorSkillManager::CreateSkill(const NewSkill& made, bool Remote) {
  if (!made.Info) return nullptr;
  auto skill = WeaponKinds::Ins().skills.Make(EBattleSkillType(made.Info->type));
  if (!skill) return nullptr;
  // Set before Init, because a skill without a manager reads the global clock instead of the
  // step's.
  skill->SkillManager = this;
  skill->Init(made);
  if (made.GroupSkill)
    made.GroupSkill->AddSubSkill(skill);
  else
    AddSkill(skill);
  skill->SetRemote(Remote);
  return skill;
}

void ActorSkillManager::AddSkill(std::shared_ptr<BattleSkillBase> Skill) {
  const int type = Skill->SkillInfo() ? int(Skill->SkillInfo()->type) : 0;
  // Takes the first free index from `first` up to but not including `end`. try_emplace leaves a
  // taken index alone, and the list grows only on success, so both containers hold the same
  // skills.
  const auto add = [&](int first, int end) {
    for (int index = first; index < end; ++index)
      if (mSkills.try_emplace(index, Skill).second) {
        mListSkills.push_back(Skill);
        return true;
      }
    return false;
  };
  // A fourth weapon finds 0 to 2 taken and is dropped. The first commander skill gets 7; a second
  // one falls back to the first free index from 3 to 6.
  if (IsWeaponKind(type)) {
    add(0, kWeapons);
  } else if (type != Num(EBattleSkillType::ST_CommanderSkill) || !add(kCommander, kSkills)) {
    add(kWeapons, kCommander);
  }
}

void ActorSkillManager::RemoveSkill(int ID) {
  // Walks a copy, so that cancelling or erasing can't upset the loop, and the copy keeps the skill
  // alive until the return. After removing a sub-skill the search goes on through the other
  // groups.
  for (const auto& [index, skill] : std::map(mSkills)) {
    if (skill->SkillID() == ID) {
      skill->CancelSkill();  // the guns are silent while it aims
      mSkills.erase(index);
      std::erase(mListSkills, skill);
      return;
    }
    if (std::ranges::any_of(skill->SubSkills(), [ID](const auto& sub) { return sub->SkillID() == ID; }))
      skill->RemoveSubSkill(ID);
  }
}

std::shared_ptr<BattleSkillBase> ActorSkillManager::GetSkillByID(int ID) const {
  for (const auto& skill : mListSkills) {
    if (skill->SkillID() == ID) return skill;
    for (const auto& sub : skill->SubSkills())
      if (sub->SkillID() == ID) return sub;
  }
  return nullptr;
}

std::shared_ptr<BattleSkillBase> ActorSkillManager::GetSkillByIndex(int Index) const {
  const auto found = mSkills.find(Index);
  return found == mSkills.end() ? nullptr : found->second;
}

int ActorSkillManager::GetMainSkillCount() const {
  // Counts the used indices below 3, not the highest one: weapons at 0 and 2 give 2.
  return int(std::distance(mSkills.begin(), mSkills.lower_bound(kWeapons)));
}

void ActorSkillManager::UpdateSkillManager() {
  const float time = GameManager::RealDeltaTime(), period = 0.033f / GameActor::ScaleFactor(1);
  mSkillUpdateTime += time;
  mSkillDeltaTime += time;
  if (mSkillUpdateTime < period) return;
  RealtimeSinceStartup = GameManager::RealtimeSinceStartup();
  // A copy again, since a skill's update may add or remove skills. With a period of 0.033 s and
  // frames of 0.02 s, the second frame runs a step of 0.04 s and carries 0.007 s over towards the
  // next.
  for (const auto& skill : std::vector(mListSkills)) skill->UpdateSkill(mSkillDeltaTime);
  mSkillUpdateTime = std::max(0.f, mSkillUpdateTime - period);
  mSkillDeltaTime = 0;
}

// A CountVehicleType of 0 fits every vehicle. The row is ignored if no weapon group has the
// counted type, so a call before the weapons are loaded would add nothing.
void ActorSkillManager::AddCounter(const StdScience& skill) {
  const bool ofOthers = skill.CountVehicleType != 0 && skill.CountVehicleType != Num(mVehicle->GetVehicleType());
  const auto counts = [&](const auto& group) { return Num(group->WeaponType) == skill.CountWeaponType; };
  if (skill.CountValue > 0 && !ofOthers && std::ranges::any_of(mVehicle->GetVehicleWeapons(), counts))
    SkillCountersDatas.emplace_back(skill);
}

void ActorSkillManager::DestoryClearUp() {
  mVehicle = nullptr;
  for (const auto& skill : mListSkills) skill->DestoryClearUp();
  mSkills.clear();
  mListSkills.clear();
}
