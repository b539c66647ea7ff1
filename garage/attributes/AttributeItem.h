#pragma once

#include "garage/attributes/AttributeData.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// One attribute, in the colour that it was rolled with: an `AttributeItem` in the layout, or any object with some of
// its widgets.
class AttributeItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  TFunctionCallback<int> OnLockHandle;  // its place, from 0 on

  void LoadUI() override;
  void Init(const AttributeData& data, int place);
  void PlayChange();  // it has just become what it is

private:
  int mPlace = 0;
};

// All attributes of one item. Changes are highlighted.
class AttributeList {
public:
  void Take(Ref<engine::Node> object) { mAttrList.Take(std::move(object)); }
  void OnLock(std::function<void(int place)> call);
  void Show(const std::string& owner, std::vector<AttributeData> all);  // whose they are, by its id

private:
  CellList<AttributeItem> mAttrList;
  std::string mOwner;
  std::vector<AttributeData> mShown;
};

// What comes on top when all have their colours.
class ActivationAttributeItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void Init(const AttributeSuit& suit, int places, bool active);
};
