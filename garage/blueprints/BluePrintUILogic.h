#pragma once

#include "state/garage/blueprints/BluePrintDataManager.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/growth/CostView.h"
#include "widgets/skills/SkillText.h"

// One blueprint in the list.
class BluePrintPropertyItem : public LooseCell<> {
public:
  explicit BluePrintPropertyItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<std::int64_t> OnPick;
  void Show(const StdBluePrint& print, bool chosen);
  void OnClickItem(Ref<engine::Node>) override { OnPick(bluePrintID_); }

private:
  std::int64_t bluePrintID_ = 0;
};

// A filter for the blueprints: a row of StdBluePrintSiftType, or 0 for all.
class BluePrintClassifyTab : public Cell<std::int32_t> {
public:
  using Cell<std::int32_t>::Cell;
  TFunctionCallback<std::int32_t> OnPick;
  void LoadUI() override {
    need("SiftTab").click({*this, [this](const Ref<engine::Node>&) { OnPick(mTData); }});
  }
  void Show(std::int32_t sift, bool chosen);
};

// One level of a blueprint and its effect.
class BluePrintLevelRow : public ValueRow {
public:
  using ValueRow::ValueRow;
  void Show(const StdScience& science, int level, bool reached);
};

// The blueprints of one kind of vehicles, and the skill that they unlock. A tap selects one; the panel on the right
// shows the effect of each of its levels, and upgrades it. It also shows the total effect.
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
  static constexpr std::int64_t kSkill = 0, kTotals = -1;  // picked instead of a blueprint
  void OnPick(std::int64_t print);
  void OnSkill() { OnPick(kSkill); }
  void OnTotals() { OnPick(kTotals); }
  void OnUpgrade();
  void SortPrints();
  void ShowPicked();
  void ShowTotals();

  int selectVehicleType_ = 1, selectBluePrintSiftID_ = 0;
  std::int64_t operableBluePrintID_ = 0;
  // the blueprints of this vehicle type and filter; upgradable ones come first
  std::vector<const StdBluePrint*> prints_;
  CellList<BluePrintLevelRow> levels_;
  CellList<ValueRow> totals_;
  CellList<BluePrintClassifyTab> classifyList_;
  CellList<BluePrintPropertyItem> propertyItemList_;
  std::shared_ptr<SkillText> text_;
  std::shared_ptr<CostView> cost_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrency_;
};
