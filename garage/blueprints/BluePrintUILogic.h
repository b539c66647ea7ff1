#pragma once

#include "garage/blueprints/BluePrintDataManager.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/growth/CostView.h"
#include "widgets/skills/SkillText.h"

// A blueprint in its place.
class BluePrintPropertyItem : public LooseCell<> {
public:
  explicit BluePrintPropertyItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<std::int64_t> OnPick;
  void Show(const StdBluePrint& print, bool chosen);
  void OnClickItem(Ref<engine::Node>) override { OnPick(mBluePrintID); }

private:
  std::int64_t mBluePrintID = 0;
};

// What the blueprints below are about, a row of StdBluePrintSiftType; 0: all of them.
class BluePrintClassifyTab : public Cell<std::int32_t> {
public:
  using Cell<std::int32_t>::Cell;
  TFunctionCallback<std::int32_t> OnPick;
  void LoadUI() override {
    need("SiftTab").click({*this, [this](const Ref<engine::Node>&) { OnPick(mTData); }});
  }
  void Show(std::int32_t sift, bool chosen);
};

// The blueprints of one kind of vehicles, and the skill that they open. A tap picks one; the panel at the right
// improves it.
class BluePrintUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

private:
  void OnClickVehicleButton(int type);
  void OnClickClassifyTypeButton(std::int32_t sift);
  void OnPick(std::int64_t print);  // 0: the skill of them all
  void OnSkill() { OnPick(0); }
  void OnUpgrade();
  void ShowPicked();

  int SelectVehicleType = 1, SelectBluePrintSiftID = 0;
  std::int64_t OperableBluePrintID = 0;
  CellList<BluePrintClassifyTab> ClassifyList;
  CellList<BluePrintPropertyItem> PropertyItemList;
  std::shared_ptr<SkillText> mText;
  std::shared_ptr<CostView> mCost;
  std::unique_ptr<PlayerCurrencyUI> PlayerCurrency;
};
