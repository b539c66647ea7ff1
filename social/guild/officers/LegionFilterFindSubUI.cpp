/*
 * Lets the player set conditions for a guild search and sends them to the server. LoadResource
 * ties each of the four ranges to two pickers, ShowUI fills them from StdlegionConditions, and
 * UpdateCountControler then keeps the two ends of a range in order. OnClickFilterFind turns
 * pickers and toggles into one request. The ranges, the table rows and the fields of the request
 * share the order of kConditions, so none can be reordered alone.
 */
#include "social/guild/officers/LegionFilterFindSubUI.h"

#include "base/Format.h"
#include "engine/ui/controls/toggle.h"
#include "social/guild/screens/LegionCreateUILogic.h"
#include "state/social/guild/GuildRequests.h"
#include "tables/store.h"

using namespace PROTO_ARMY_FRAME;

namespace {

// The names of a condition's row and pickers begin with this: LevelRow, LevelMin, LevelMax.
constexpr const char* kConditions[] = {"Level", "Num", "Sort", "Limit"};
constexpr const char* kToggles[] = {"OnLineToggle", "FullToggle", "IsPassToggle"};

}  // namespace

void LegionFilterFindSubUI::LoadResource() {
  GuildWindow::LoadResource();
  for (std::size_t i = 0; i < ranges_.size(); ++i) {
    const CountPicker::CountChanged changed{this, &LegionFilterFindSubUI::UpdateCountControler};
    need(Format("{0}Min", kConditions[i]), ranges_[i].lowest, changed);
    need(Format("{0}Max", kConditions[i]), ranges_[i].highest, changed);
  }
  need("FilterFindBtn").click(this, &LegionFilterFindSubUI::OnClickFilterFind);
}

void LegionFilterFindSubUI::ShowUI(const Param& param) {
  GuildWindow::ShowUI(param);
  // Callbacks that arrive during the filling return at once; otherwise they would derive limits
  // from pickers that still hold old counts.
  mayRefresh_ = false;
  for (std::size_t i = 0; i < ranges_.size(); ++i) {
    // Row ids begin at 1, so index 0, "Level", reads row 1.
    const StdlegionConditions* row = GetMetaData<StdlegionConditions>(i + 1);
    const int most = row ? row->Max : 0;
    UpdateActive(Format("{0}Row", kConditions[i]), row && row->Min < most);  // else there is nothing to choose
    if (!row) continue;
    // Both ends first get the whole span of the row, so that limits narrowed during an earlier
    // visit don't restrict the new counts.
    for (auto* end : {&ranges_[i].lowest, &ranges_[i].highest}) {
      end->RefrshMinCount(row->Min);
      end->RefrshMaxCount(most);
    }
    ranges_[i].lowest.Set(row->InitMin);
    ranges_[i].highest.Set(most);
  }
  for (const char* toggle : kToggles)
    if (const auto found = Find<engine::UIToggle>(toggle)) found->SetValue(false);
  mayRefresh_ = true;
}

void LegionFilterFindSubUI::UpdateCountControler(std::uint32_t) {
  if (!mayRefresh_) return;
  // With 5 and 20 picked, the lowest end may rise to 20 and the highest may fall to 5, so they can
  // meet but not cross.
  for (Range& range : ranges_) {
    range.lowest.RefrshMaxCount(range.highest.GetItemCount());
    range.highest.RefrshMinCount(range.lowest.GetItemCount());
  }
}

void LegionFilterFindSubUI::OnClickFilterFind() {
  const auto range = [this](std::size_t condition) {
    return TSearchCondition{.min_id = ranges_[condition].lowest.GetItemCount(),
                            .max_id = ranges_[condition].highest.GetItemCount()};
  };
  const auto on = [this](const char* toggle) { return Find<engine::UIToggle>(toggle)->Value(); };
  const bool sent = DepotStageEvent::SendLegionSearchCondition({.ArmyLevel = range(0),
                                                                .MemberCount = range(1),
                                                                .ArmyRank = range(2),
                                                                .VIPLevel = range(3),
                                                                .ArmyMasterOnline = on("OnLineToggle"),
                                                                .MemberNotFull = on("FullToggle"),
                                                                .AutoAgree = on("IsPassToggle")});
  // The list below waits for results only if the request went out; the window closes in both
  // cases.
  if (const auto list = RefCast<LegionCreateUILogic>(GetOwner()); list && sent) list->AwaitFound();
  Close();
}
