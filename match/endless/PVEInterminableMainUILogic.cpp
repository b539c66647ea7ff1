/*
 * Runs the start screen of endless mode and shows and hides two parts along with it, the fight bar
 * and the reward panel. The best round comes from PVEInterminableManager and the remaining tries
 * from PVEDataManager. A change in either one redraws the screen through ReloadDatas.
 */
#include "match/endless/PVEInterminableMainUILogic.h"

#include "base/Format.h"
#include "match/endless/PVEInterminableManager.h"
#include "match/endless/PVEInterminableRewardUILogic.h"
#include "resources/GamePathHelper.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/rewards/PveDrops.h"

#include <utility>
#include <vector>

void PVEInterminableMainUILogic::LoadResource() {
  ClosesWith("CloseButton", &PVEInterminableMainUILogic::OnClickCloseButton);
  need("HelpBtn").click({*this, [](const Ref<engine::Node>&) {
                           UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L("ID_PVEInterminable_RuleDes")});
                         }});
  mRewardUILogic = AddSubUI<PVEInterminableRewardUILogic>("PVInterminableRewardPanel");
  mFight = AddSubUI<FightBar>("Bottom");
  need("BattleReward", mEach);
}

void PVEInterminableMainUILogic::ShowUI(const Param& param) {
  Listen(PVEDataManager::Ins().OnChange, &PVEInterminableMainUILogic::ReloadDatas);
  Listen(PVEInterminableManager::Ins().OnChange, &PVEInterminableMainUILogic::ReloadDatas);
  // The screen itself comes first, then its parts. HideUI goes through them in the opposite order.
  Screen::ShowUI(param);
  mFight->ShowUI({});
  mRewardUILogic->ShowUI({});
}
void PVEInterminableMainUILogic::HideUI() {
  mRewardUILogic->HideUI();
  mFight->HideUI();
  Screen::HideUI();
}

void PVEInterminableMainUILogic::ReloadDatas() {
  constexpr std::uint32_t kMode = PVEInterminableManager::kMode;
  UpdateLabel("MaxRoundLabel", Format(L("ID_PVEInterminable_MaxRound"), PVEInterminableManager::Ins().MaxBound));
  UpdateLabel("ChallengeTimesLabel",
              Format(L("ID_PVEInterminable_ChallengeTimes"), PVEDataManager::Ins().GetPveSurplusTimes(kMode)));
  // Without a table row for the mode, the picture and the drops keep their last state, while the
  // labels and the fight bar are still updated.
  if (const auto* mode = GetMetaData<StdPveMode>(kMode)) {
    UpdateTexture("UI_MapTexture", GamePathHelper::GetPveBgTexturePath(mode->sbg));
    std::vector<PublicItemData> drops = PveDrops(mode->Difficulty1Drop);
    for (PublicItemData& one : drops) one.MaxCount = PublicItemUI::kNoCount;  // it depends on the waves
    mEach->RefreshRewardItemInfo(std::move(drops));
  }
  mFight->Offer(kMode);
}

void PVEInterminableMainUILogic::OnClickCloseButton() {
  // Closing with the button also makes the fight bar forget. HideUI alone doesn't do that.
  mFight->Forget();
  UISubsystem::CloseUI(this);
}
