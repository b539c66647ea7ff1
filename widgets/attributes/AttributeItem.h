#pragma once

#include "state/garage/attributes/AttributeData.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

#include <string>
#include <string_view>
#include <vector>

// One attribute, with a mark in the colour of its roll: an `AttributeItem` in the layout, or any object with some of
// its widgets.
class AttributeItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  TFunctionCallback<int> OnLockHandle;  // with the attribute's index

  void LoadUI() override;
  void Init(const AttributeData& data, int place);
  // Highlights an attribute that has just been unlocked, exchanged or changed, each with its own effect.
  void PlayChange(const AttributeData& before, const AttributeData& now);

protected:
  void ExplainWhileHeld();  // a skill, or the range of a property if the layout has no room for it

private:
  int mPlace = 0;
  Attribute mShown;
  std::string mRange;
};

// All attributes of one item. Changes are highlighted, and what the player sees for the first time.
class AttributeList {
public:
  void Take(Ref<engine::Node> object) { mAttrList.Take(std::move(object)); }
  void OnLock(std::function<void(int place)> call);
  // `owner`: ID of the item that has the attributes. `seen`: the settings that remember which ones the player has seen;
  // empty: somebody else's item, or one in a shop.
  void Show(const std::string& owner, std::vector<AttributeData> all, std::string_view seen = {});

private:
  CellList<AttributeItem> mAttrList;
  std::string mOwner;
  std::vector<AttributeData> mShown;
};

// Explains the skill that an attribute gives, while `owner` is held. Other attributes need no explanation.
void ExplainSkillOf(const Attribute& attribute, const Ref<engine::Node>& owner, bool held);

// The bonus that is active when all attributes of an item have their colours. While it is held, it explains its skill.
class ActivationAttributeItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  // `owner`: ID of the player's item. An effect plays when its bonus becomes active, and when they see it for the first
  // time.
  void Init(const AttributeSuit& suit, int places, bool active, const std::string& owner = {});

private:
  Attribute mBonus;
};
