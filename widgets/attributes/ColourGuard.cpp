/*
 * Puts questions between a tap and an action that costs something valuable. Each function either
 * runs `proceed` at once or hands it to a dialog, whose OK button runs it later; on Cancel the
 * action doesn't happen. The lowest guarded colour is shared by all callers.
 */
#include "widgets/attributes/ColourGuard.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Quality.h"
#include "rules/growth/RolledAttributes.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

struct GuardedColour : RunDatas<GuardedColour> {
  int from = kPurple;
};
std::string GuardedName() { return UICommonUtil::GetChineseColorByInt(GuardedColour::Ins().from); }

}  // namespace

std::string ColourGuard::Caption() { return Format(L("ID_SELECT_Quatily_Setting"), GuardedName()); }
void ColourGuard::Next() {
  int& from = GuardedColour::Ins().from;
  // Steps through neighbouring colour numbers and wraps after red, so the selection stays between
  // purple and red.
  from = from == kRed ? kPurple : from + 1;
}
// The selection is a lower bound: with orange selected, orange and red are guarded and purple
// isn't.
bool ColourGuard::Guards(int colour) { return colour >= GuardedColour::Ins().from; }

void ColourGuard::Ask(bool inDanger, std::string_view text, const VoidFunctionCallback& proceed) {
  if (!inDanger) return proceed();
  UIHelper::PushDialog({.Desc = Format(L(text), GuardedName()),
                        .OKStr = L("ID_OK"),
                        .OKCallback = proceed,
                        .CancelStr = L("ID_Cancel")});
}

void AskForGold(const std::optional<Items>& price, const std::string& work, const VoidFunctionCallback& proceed) {
  std::int64_t gold = 0;
  // No price counts as no gold. Several entries of gold are added up, so 30 and 20 warn about 50.
  for (const ItemCount& one : price.value_or(Items()))
    if (one.id == MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold)) gold += one.count;
  const std::string key = TodayKey("AdpartTips");
  if (gold <= 0 || GamePrefs::GetIntValue(key, 0)) return proceed();
  UIHelper::PushCheckDialog({.DialogDes = Format(L("ID_AdPartTipsWenNeedGold"), gold, work),
                             .DialogToggleLabel = L("ID_TodayDontShow"),
                             .ClickCallBack = [key, proceed](DialogClikeType button, int check) {
                               // The tick counts only together with OK: cancelling must not
                               // silence later warnings.
                               if (button != DialogClikeType::E_ClickOK) return;
                               if (check) GamePrefs::SetIntValue(key, 1);
                               proceed();
                             }});
}

void AskAboutResults(const std::string& item, const VoidFunctionCallback& proceed) {
  if (item.empty()) return proceed();
  UIHelper::PushDialog({.Desc = Format(L("ID_AttributeResultsWait"), item),
                        .OKStr = L("ID_OK"),
                        .OKCallback = proceed,
                        .CancelStr = L("ID_Cancel")});
}
