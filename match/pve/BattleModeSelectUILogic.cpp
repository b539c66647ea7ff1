/*
 * Lists the special modes as cards and shows the rewards of those that can't be entered.
 * ReloadDatas chooses and sorts the table rows, and PveModeItem draws them. A card that doesn't
 * lead to a battle calls OnViewReward, which ends in ShowRewardUI: a race opens the shop, another
 * mode the reward panel, which receives the row as its parameter. OnUpdate drives the countdowns
 * of the cards.
 */
#include "match/pve/BattleModeSelectUILogic.h"

#include "base/Format.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/rewards/PveDrops.h"

#include <algorithm>
#include <array>
#include <tuple>

class ShopMainUILogic;

// ---- BattleModeRewardSubUILogic: the rewards of a mode

void ViewRewardProfile::LoadUI() { need("RewardScrollView", items_); }
void ViewRewardProfile::ReloadDatas(std::pair<std::string, std::string> drop) {
  UpdateLabel("DropLabel", drop.first);
  items_->RefreshRewardItemInfo(PveDrops(drop.second));
}

void BattleModeRewardSubUILogic::LoadResource() {
  ClosesWith("SubCloseButton");
  need("TypeGrid", rows_);
}

void BattleModeRewardSubUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  const auto* mode = DataAs<const StdPveMode*>(param);
  // Without a row the list keeps its former content.
  if (!mode) return;
  std::vector<std::pair<std::string, std::string>> rows;
  const auto add = [&](const std::string& name, const std::string& drop) {
    // A mode without drops of some kind gets no row for them, not an empty one.
    if (!drop.empty()) rows.emplace_back(name, drop);
  };
  add(L("ID_BattlePass_Buylev_05"), mode->fixedDrop);
  add(L("ID_MaybeReward"), mode->probabilityDrop);
  const std::array normal{&mode->Difficulty1Drop, &mode->Difficulty2Drop, &mode->Difficulty3Drop};
  const std::array first{&mode->FDifficulty1Drop, &mode->FDifficulty2Drop, &mode->FDifficulty3Drop};
  const std::array names{"ID_Diff_Easy", "ID_Diff_Normal", "ID_Diff_Difficult"};
  // Only missions have difficulties.
  const char* const every = EMatchMode(mode->id) == EMatchMode::EMatchModeNormalScuffle ? "ID_MaybeReward"
                            : EMatchMode(mode->id) == EMatchMode::EMatchModeInfinite    ? "ID_BattlePass_Buylev_05"
                                                                                        : nullptr;
  // In the two modes singled out above, the normal drops share one heading in place of the
  // difficulty's name. The rows for a first victory keep the difficulty in theirs.
  for (std::size_t i = 0; i < names.size(); ++i) {
    add(L(every ? every : names[i]), *normal[i]);
    add(Format(L("ID_NameAndValue"), L(names[i]), L("ID_PveFirstS")), *first[i]);
  }
  rows_.Show(std::move(rows), &ViewRewardProfile::ReloadDatas);
}

// ---- BattleModeSelectUILogic: the list of modes

void BattleModeSelectUILogic::LoadResource() {
  ClosesWith("CloseButton");
  rewardSubUI_ = AddSubUI<BattleModeRewardSubUILogic>("ViewReward");
  // Connects new cards to this screen; a card calls OnViewReward without knowing what it opens.
  listModeItem_.OnNew(
      [this](PveModeItem& card) { card.OnViewReward = {this, &BattleModeSelectUILogic::ShowRewardUI}; });
  need("ModeGrid", listModeItem_);
}

void BattleModeSelectUILogic::ShowUI(const Param& param) {
  Listen(PVEDataManager::Ins().OnChange, &BattleModeSelectUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void BattleModeSelectUILogic::ReloadDatas() {
  std::vector<const StdPveMode*> rows;
  // The cards keep these pointers in mTData, so the table's rows must stay in place as long as the
  // cards use them.
  for (const StdPveMode& row : GetMetaDataMap<StdPveMode>())
    if (PveModeItem::IsListed(row)) rows.push_back(&row);
  const PVEDataManager& pve = PVEDataManager::Ins();
  // False sorts before true: an open, unlocked mode yields (false, false), an open but locked one
  // (true, false), a closed one (true, true). Within these groups sort decides, then id, which
  // keeps the order stable between refreshes.
  std::ranges::sort(rows, {}, [&](const StdPveMode* row) {  // first what the player can enter
    const bool open = pve.IsTodayOpen(std::uint32_t(row->id));
    return std::tuple(!(open && PveModeItem::IsUnlocked(*row)), !open, row->sort, row->id);
  });
  listModeItem_.Show(std::move(rows), &PveModeItem::ReloadDatas, kKeepPlace);
}

// The race's shop has no other entrance than its page, and players can buy there on days without races, too.
void BattleModeSelectUILogic::ShowRewardUI(const StdPveMode* row) {
  if (EMatchMode(row->id) == EMatchMode::EMatchModeRace)
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, EShopShowType::RaceUI);
  else
    PushUIBase(rewardSubUI_, row);
}

void BattleModeSelectUILogic::OnUpdate(float) {
  // Runs in each frame; the cards themselves skip the label while the second is unchanged.
  listModeItem_.Each([](PveModeItem& card, int) { card.UpdateNexttimeOpen(); });
}
