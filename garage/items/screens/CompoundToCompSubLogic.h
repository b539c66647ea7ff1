#pragma once

#include "garage/items/screens/ChoiceBoxItem.h"
#include "state/garage/items/ItemData.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"
#include "widgets/growth/CostView.h"

struct StdSynthesis;

// Converts a material to something else, by the recipes of StdSynthesis. If there are several, the player selects one
// and sees its price.
class CompoundToCompSubLogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // ItemData; without it: as it was
  void HideUI() override;
  void ReloadDatas() override;

private:
  void Take(std::shared_ptr<ItemData> material);
  void OnBag();
  std::uint32_t Most() const;  // how often the chosen recipe can be used at once
  void OnChoiceRecipe(int index);
  void OnUpdateBuyCountCallback(std::uint32_t) { ReloadDatas(); }
  void OnClickCompButton();
  void SendSynthesisMsg();

  std::shared_ptr<ItemData> mItemData;
  std::vector<const StdSynthesis*> mRecipes;
  int mChosen = -1;  // index in mRecipes
  CellList<ChoiceBoxItem> mItemList;
  CountControler mCountControler;
  std::shared_ptr<CostView> mCost;
  Ref<engine::Node> mParticle;
};
