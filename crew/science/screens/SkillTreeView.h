#pragma once

#include "rules/crew/SkillTree.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

#include <functional>
#include <string>

// One skill of a tree, in a `SkillItem` of a layout.
class SkillItem : public LooseCell<> {
public:
  explicit SkillItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<const StdScience*> OnPick;
  Callback<void(const StdScience*, Ref<engine::Node>)> OnHold;  // while a finger holds it; null: released

  void LoadUI() override;
  // full: its tier takes no more
  void Show(const StdScience& skill, int tier, int level, bool may, bool full, bool lively);
  void Invite(bool invites);  // its lock sways
  void SetPicked(const StdScience* skill) { UpdateActive("PickedSprite", skill == mSkill); }
  void OnClickItem(Ref<engine::Node>) override { OnPick(mSkill); }
  int Level() const { return mLevel; }

private:
  void OnPress(Ref<engine::Node> object, bool press) { OnHold(press ? mSkill : nullptr, object); }

  const StdScience* mSkill = nullptr;
  int mLevel = -1;
};

// One tier: what its levels cost, how full it is, its skills, and what opens it.
class SkillItemLayer : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  struct Data {
    SkillTier tier;
    TierState state;
    int free = 0;                // points that a reset has given back
    const char* hint = nullptr;  // text id, for the first one that is closed
    bool lively = true;          // what has changed is seen to change
  };
  void Show(const Data& data, const LevelOf& levels);

  CellList<SkillItem> mSkillItems;

private:
  bool mWasOpen = true;
  int mCount = 0;  // notes or free points
};

// A tree of skills: a column in the layout whose first child is a `SkillTier`. The caller provides its data:
//
//   need("SkillGridLayer", mTree);
//   mTree.OnPick = {this, &Mine::ShowSkill};                            // a tap on a skill
//   mTree.Show(ScienceTiers(type), SkillDatas::Ins().LevelsOn(page));
class SkillTreeView : public Tracked {
public:
  TFunctionCallback<const StdScience*> OnPick;
  Callback<void(const StdScience*, Ref<engine::Node>)> OnHold;
  std::function<int(const SkillTier&)> FreePoints;  // none: a reset gives back none for a tier
  const char* Hint = "ID_SKill_UnlockDes";          // what the tier above a closed one still needs

  void Take(Ref<engine::Node> column);
  // Another tree doesn't grow before their eyes: then it isn't `same`.
  void Show(std::vector<SkillTier> tiers, const LevelOf& levels, bool same);
  void SetPicked(const StdScience* skill);

private:
  void Pick(const StdScience* skill) { OnPick(skill); }
  void Hold(const StdScience* skill, Ref<engine::Node> object) { OnHold(skill, object); }

  CellList<SkillItemLayer> mSkillItemLayers;
};
