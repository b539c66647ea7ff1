/*
 * Lists who won or gave which item, one line per entry. ShowWins hands the entries to the cells,
 * each of which builds its text from the item table and the player's data. That data may come
 * later: the cell asks for it with Follow, and the change reported by OtherRoles makes the list
 * refresh, so the line is filled in then.
 */
#include "widgets/people/WinLog.h"

#include "base/Format.h"
#include "core/util/ItemType.h"
#include "core/util/TimeText.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "rules/garage/VehicleItem.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PersonName.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/RecordLogItem.h"

#include <algorithm>

// How long a won vehicle is lent; empty for all other items.
static std::string LoanOf(const StdItem* item) {
  // Has to precede TrialOf, which gets the row by dereferencing it. Seconds take precedence over
  // battles, and a vehicle with neither is no loan, which Show uses to mark its line.
  if (!GameUtil::IsVehicleType(item)) return {};
  const auto [seconds, battles] = TrialOf(*item);
  if (seconds) return GameUtil::FormatTimerToStringEx1(seconds, false);
  return battles ? Format(L("ID_UseVehicleTimecount"), battles) : "";
}

class WinLogItem : public RecordLogItem {
public:
  using RecordLogItem::RecordLogItem;
  void Show(const WinLog::Win& win, std::string_view verb, int index) {
    const auto who = OtherRoles::Ins().Follow(win.role);
    UpdateTexture("FlagSprite", UICommonUtil::CountryFlagPicture(int(who->about.country), 1));
    UpdateActive("FlagSprite", who->IsGetRoleInfo);
    const auto* row = GetMetaData<StdItem>(win.item);
    const std::string name = PersonName(*who), loan = LoanOf(row), suffix = loan.empty() ? "" : " · " + loan;
    const std::string item = UICommonUtil::GetItemName(win.item);
    const std::string_view color = UICommonUtil::Quality16ColorByLegionLog(row ? row->item_quality : 0);
    std::string line;
    // A box number decides the wording before the verb does, so a win from a box ignores the verb.
    if (win.box)
      line = Format(L("ID_ListMode"), "ffffff", name, "65b1de", win.box, color, item, win.count, suffix);
    else if (verb.empty())
      line = Format(L("ID_Winning_information"), name, color, item, win.count) + suffix;
    else
      line = Format(L("ID_Legion_Log_Donate_Welfare_Template"), name, L(verb),
                    UICommonUtil::GetItemNameIncludeColorByLegionLog(win.item, win.count) + suffix);
    // Without a name the text stays empty, which hides the label until the player's data is there.
    ReloadData("", name.empty() ? "" : std::move(line), index);
    UpdateActive("GreatSprite", win.great || (GameUtil::IsVehicleType(row) && loan.empty()));
  }
};

void WinLog::Take(const Ref<engine::Node>& list) {
  CellList<WinLogItem>::Take(list);
  mNobody = list ? engine::FindBelow(*list, "Nobody") : nullptr;
  OtherRoles::Ins().changed += {this, &WinLog::OnPerson};
}

void WinLog::ShowWins(std::vector<Win> wins, std::string_view verb) {
  if (mNobody) mNobody->SetActive(wins.empty());
  // Index of the newest line: 4 for five entries, and 0 for one or none.
  const int last = std::max(0, int(wins.size()) - 1);
  const Win latest = wins.empty() ? Win() : wins.back();
  // Compares with the list as it was, so it must run before mLatest and the rows are replaced. If
  // 20 lines become 21, the list jumps to index 20; if the number and the last entry are
  // unchanged, it keeps its place.
  const bool same = Count() == int(wins.size()) && latest == mLatest;  // whoever reads older lines stays there
  mLatest = latest;
  Show(
      std::move(wins),
      [verb = std::string(verb)](WinLogItem& cell, const Win& win, int index) { cell.Show(win, verb, index); },
      same ? kKeepPlace : WrapReload{.startIndex = last});
}
