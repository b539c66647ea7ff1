/*
 * Fills an upgrade panel from one Growth record, which the derived class builds anew for each
 * refresh. ShowGrowth shows the two stages, the sorted changes and the cost, or the finished label
 * if there is no next stage. A tap on the cost goes through Pay to OnPaid. What was shown last is
 * remembered between refreshes, to keep the scroll position and the player's picks, and is
 * forgotten in ShowUI.
 */
#include "widgets/growth/GrowthPanel.h"

#include "resources/looks/Quality.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/Risen.h"

#include <algorithm>
#include <utility>

void GrowthPanel::StageCell::Show(const Stage& stage) {
  UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(stage.quality));
  UpdateTexture("CurPartIcon", stage.icon);
  UpdateActive("RankSprite", !stage.sign.empty());
  UpdateSprite("RankSprite", stage.sign);
  UpdateActive("CurRankLabel", !stage.text.empty());
  UpdateLabel("CurRankLabel", stage.text);
}

void GrowthPanel::LoadResource() {
  ClosesWith("CloseButton");
  need("CurPart", mCurPart);
  need("NextPart", mNextPart);
  need("PropertyList", mPropertyItems);
  need("NeedItemUpgrade", mCost);
  mCost->OnPay = {this, &GrowthPanel::Pay};
}

void GrowthPanel::ShowUI(const Param& param) {
  mListed.clear();
  mPickedFor.clear();
  Screen::ShowUI(param);
}

void GrowthPanel::ShowGrowth(Growth growth) {
  const bool grows = growth.next.has_value();
  UpdateLabel("TitleLabel", growth.title);
  mCurPart->Show(growth.now);
  if (grows) mNextPart->Show(*growth.next);
  UpdateActive("NextPart", grows);
  UpdateActive("ArrowSprite", grows);
  // What changes comes first, for each weapon.
  for (auto from = growth.changes.begin(), to = from; from != growth.changes.end(); from = to) {
    // A group is a run of neighbours with the same weapon and the same `from`; it ends at the
    // first change that differs in either.
    to = std::find_if(from, growth.changes.end(), [from](const PropertyChange& one) {
      return one.weapon != from->weapon || one.from != from->from;
    });
    // Both halves keep their order: 5 to 5, 3 to 4, 7 to 7, 1 to 2 becomes 3 to 4, 1 to 2, 5 to 5,
    // 7 to 7.
    std::stable_partition(from, to, [](const PropertyChange& one) { return one.now != one.next; });
  }
  // Compares with the previous value while storing the new one. An empty `what` never counts as
  // the same.
  const bool same = !growth.what.empty() && std::exchange(mListed, growth.what) == growth.what;
  mPropertyItems.Show(std::move(growth.changes), same ? kKeepPlace : WrapReload());
  ShowFinished(Find<engine::Node>("PartFullLev"), !grows);
  UpdateLabel("PartFullLev", growth.finished.empty() ? L("ID_RDMAX") : growth.finished);
  UpdateActive("NeedItemUpgrade", grows);
  if (grows) mCost->Show(std::move(growth.price), std::move(growth.button), std::move(growth.blocked));
  const bool hasFace = Find<engine::Node>("FromTo")->ActiveSelf();
  ShowRisen(GetUIGameObject(Find<engine::Node>(hasFace ? "FromTo" : "LevelRow"), "RisenLight"), growth.what,
            std::move(growth.height));
}
