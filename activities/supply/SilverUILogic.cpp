/*
 * Shows one card for each row of kSupplies, with its remaining uses, red dot and a button that
 * jumps to the supply. ReloadDatas orders pointers into that table and gives them to the cells,
 * which never copy a row. The numbers come from the managers through the row's functions each time
 * a card is drawn, so a refresh is enough to bring them up to date.
 */
#include "activities/supply/SilverUILogic.h"

#include "base/Format.h"
#include "resources/looks/Players.h"
#include "state/activities/supply/RaiseDataManager.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <limits>

namespace {

// What a card needs to know about its supply. `count` and `red` are plain function pointers, so
// their lambdas can't capture anything and have to fetch the managers themselves.
struct Supply {
  FunctionType function;                                  // its quick jump opens the supply
  const char *sign, *title, *text, *left, *enter, *help;  // help: null if the text explains everything
  int (*count)();                                         // remaining uses
  bool (*red)();
};
bool IsSupplyOpen(const Supply* supply) {
  return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(supply->function));
}
// The rank that opens it. Battles are always open, and come last.
int RankOfSupply(const Supply* supply) {
  // The highest possible value puts battles behind any rank in the table.
  if (supply->function == FunctionType::NormalBattle) return std::numeric_limits<int>::max();
  const auto* row = GetMetaData<StdFunctionOpen>(std::int64_t(supply->function));
  // A supply without a row gets rank 0 and so comes before those with a higher rank.
  return row ? int(row->level) : 0;
}

// The order here decides between supplies of equal rank, since the sorting is stable. The cells
// keep pointers to these rows, which is possible because they live as long as the program.
constexpr Supply kSupplies[] = {
    {FunctionType::Raisefunding, "supply.raise", "ID_RaiseFunding", "ID_ZhanBeiTipMuji", "ID_RaiseFundingLastTime",
     "ID_GotoRaiseFunding", "ID_RaiseHelp", [] { return RaiseDataManager::Ins().SurplusRaiseCount(); },
     [] { return RaiseDataManager::Ins().Waits(); }},
    {FunctionType::Turntable, "supply.targets", "ID_Nice_ceremony", "ID_TargetsText", "ID_Number_of_hits",
     "ID_GotoTargets", "ID_Target_help_content", [] { return int(TurntableDatas::Ins().ShootCount); },
     [] { return TurntableDatas::Ins().CanShoot(); }},
    {FunctionType::MedalLottery, "supply.medals", "ID_DayGiftMedal_Title", "ID_MedalsText", "ID_MedalsLeft",
     "ID_GotoMedals", nullptr, [] { return MedalLotteryManager::Ins().ClosedBoxes(); }, [] { return false; }},
    {FunctionType::VehicheFactory, "garage.FactoryButton", "ID_RaziFactory", "ID_ZhanBeiTipGongchang",
     "ID_Remaining_order_quantity", "ID_GotoRaziFactory", "ID_Carrier_factory_help",
     [] { return VehicleFactoryManager::Ins().GetOrderCount(); },
     [] { return VehicleFactoryManager::Ins().CountWaiting() > 0; }},
    {FunctionType::NormalBattle, "source.battle", "ID_SourceName_1", "ID_SupplyBattles", "ID_SupplyFirstVictory",
     "ID_SupplyFight", nullptr, [] { return 0; }, [] { return false; }}};

}  // namespace

class SilverUILogic::SupplyItem : public Cell<const Supply*> {
public:
  using Cell<const Supply*>::Cell;
  void LoadUI() override {
    // The handlers read mTData at the time of the click, so they follow the supply that
    // ReloadDatas gave the cell last.
    need("EnterButton").click({*this, [this](const Ref<engine::Node>&) {
                                 if (mTData->function == FunctionType::VehicheFactory)
                                   SoundReplace::PlayUISound("打开载具工厂");
                                 if (mTData->function == FunctionType::Turntable) SoundReplace::PlayUISound("使用打靶");
                                 UICommon::ShowQuickUI({QuickUIType(mTData->function)});
                               }});
    // ReloadDatas hides this button if `help` is null, so the text is there when it is clicked.
    need("HelpButton").click({*this, [this](const Ref<engine::Node>&) {
                                UIHelper::ShowRuleDes({.Title = L(mTData->title), .Rule = L(mTData->help)});
                              }});
  }
  void ReloadDatas(const Supply* supply) override {
    mTData = supply;
    const bool open = IsSupplyOpen(supply);
    const auto* opens = GetMetaData<StdFunctionOpen>(std::int64_t(supply->function));
    UpdateSprite("Sign", supply->sign);
    UpdateAlpha(Find<engine::Sprite>("Sign"), open ? 1 : 0.4f);
    UpdateLabel("Title", L(supply->title));
    UpdateLabel("Text", L(supply->text));
    // The rank is shown only for a locked supply that has a row to name it. Without a row, a
    // locked one shows its remaining uses too.
    UpdateLabel("Left",
                open || !opens ? Format(L(supply->left), supply->count()) : UICommonUtil::UnlocksAtRank(opens->level));
    UpdateLabel(Find<engine::Button>("EnterButton"), L(supply->enter));
    UpdateActive("EnterButton", open);
    UpdateActive("HelpButton", supply->help != nullptr);
    // A locked supply gets no red dot, even if its manager has something waiting.
    UpdateActive("RedPoint", open && supply->red());
  }
};

void SilverUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mItems);
}

void SilverUILogic::ReloadDatas() {
  std::vector<const Supply*> all;
  for (const Supply& one : kSupplies) all.push_back(&one);
  std::ranges::stable_sort(all, {}, RankOfSupply);
  // Comes after the sorting, which would mix open and locked ones again. Being stable, it keeps
  // the ranks in order within both groups: if ranks 3, 8 and 12 are sorted and 3 is locked, the
  // result is 8, 12, 3. Battles therefore end the open group, not the whole list.
  std::ranges::stable_partition(all, IsSupplyOpen);
  mItems.Show(std::move(all), &SupplyItem::ReloadDatas);
}
