#include "widgets/people/WinLog.h"

#include "base/Format.h"
#include "core/util/ItemType.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/RecordLogItem.h"

#include <algorithm>

class WinLogItem : public RecordLogItem {
public:
  using RecordLogItem::RecordLogItem;
  void Show(const WinLog::Win& win, std::string_view verb, int index) {
    const auto who = OtherRoles::Ins().Follow(win.role);
    Picture("FlagSprite", UICommonUtil::CountryFlagPicture(int(who->about.country), 1));
    Shown("FlagSprite", who->IsGetRoleInfo);
    const std::string item = UICommonUtil::GetItemNameIncludeColorByLegionLog(win.item, win.count);
    ReloadData("",
               win.box ? Format(L("ID_ListMode"), who->about.RoleName, win.box, item)
                       : Format(L("ID_Legion_Log_Donate_Welfare_Template"), who->about.RoleName, L(verb), item),
               index);
    Shown("GreatSprite", win.great || GameUtil::IsVehicleType(GetMetaData<StdItem>(win.item)));
  }
};

void WinLog::Take(const Ref<engine::Node>& list) {
  CellList<WinLogItem>::Take(list);
  mNobody = list ? engine::FindBelow(*list, "Nobody") : nullptr;
  OtherRoles::Ins().changed += {this, &WinLog::OnPerson};
}

void WinLog::ShowWins(std::vector<Win> wins, std::string_view verb) {
  if (mNobody) mNobody->SetActive(wins.empty());
  const int last = std::max(0, int(wins.size()) - 1);
  const Win latest = wins.empty() ? Win() : wins.back();
  const bool same = Count() == int(wins.size()) && latest == mLatest;  // whoever reads older lines stays there
  mLatest = latest;
  Show(
      std::move(wins),
      [verb = std::string(verb)](WinLogItem& cell, const Win& win, int index) { cell.Show(win, verb, index); },
      same ? kKeepPlace : WrapReload{.startIndex = last});
}
