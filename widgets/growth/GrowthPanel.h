#pragma once

#include "state/garage/properties/PropertyChanges.h"
#include "widgets/growth/CostView.h"
#include "widgets/growth/ValueRow.h"

#include <utility>

// An upgrade: what something would become, what that changes, and what it costs. It slides in from the right. A feature
// derives its panel, whose layout begins with `GrowthPanel`, and says what to show:
//
//   class EquipUpgradeUILogic : public GrowthPanel {
//     void ReloadDatas() override {
//       ShowGrowth({.title = L(gun.name),
//                   .now = {icon, rank, "tp_denji_2"},
//                   .next = Stage{icon, rank + 1, "tp_denji_3"},
//                   .changes = PropertyChanges(now, next, PropertyShowInUI::SHOW_EQUIP),
//                   .price = PriceOf(EquipRankUpCost(gun, rank)),
//                   .button = L("ID_RankUp"),
//                   .what = gun.id,
//                   .height = {rank}});
//     }
//     void OnPaid() override { mCost->Send(TCM_EQUIP_RANKUP{…}); }
//   };
class GrowthPanel : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  bool IsHidePreUI() const override { return false; }

protected:
  // A picture on the background of a quality; a sprite in its corner and a text below it, such as "Rank 3".
  struct Stage {
    std::string icon;
    int quality = 0;
    std::string sign{}, text{};
  };
  struct Growth {
    std::string title;
    Stage now;
    std::optional<Stage> next{};  // none: it is finished, and has no price
    std::vector<PropertyChange> changes{};
    std::optional<Items> price{};
    std::string button{}, blocked{};  // as CostView has them
    std::string finished{};           // shown when everything is complete; default: "Highest rank"
    std::string what{};         // identifies what rises, and how far it has come: an effect plays when it has risen
    std::vector<int> height{};  // (widgets/growth/Risen.h)
  };
  void ShowGrowth(Growth growth);
  virtual void OnPaid() = 0;  // they have tapped the button, and can pay
  // Whether it has shown this in this state since it was opened. What the player has picked stays then, for example
  // while they fetch the rest of what it costs.
  bool StillShows(const std::string& what) { return std::exchange(mPickedFor, what) == what; }

  std::shared_ptr<CostView> mCost;

private:
  class StageCell : public Cell<> {
  public:
    using Cell<>::Cell;
    void Show(const Stage& stage);
  };
  void Pay() {
    mPickedFor.clear();  // a refresh before the answer mustn't let a second tap hand in as much again
    OnPaid();
  }

  std::shared_ptr<StageCell> mCurPart, mNextPart;
  ValueList mPropertyItems;
  std::string mListed;  // whose values are listed: they stay where the player has scrolled to while it rises
  std::string mPickedFor;
};
