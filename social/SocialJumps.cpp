/*
 * Lists the quick jumps that lead to social screens. Some rows carry a function that opens the
 * guild at a given tab, others a condition that tells whether the jump is available.
 */
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "widgets/jumps/QuickJump.h"

class LegionCreateUILogic;
class LegionMainUILogic;

namespace {

// The tab is a template argument so that each row can hold a plain function pointer. Without a
// guild the tab is dropped and the screen for creating one opens.
template <LegionTabType tab> void OpenLegion(const Param&) {
  if (LegionDataMod::Ins().Exist())
    UISubsystem::PushUIPlugin<LegionMainUILogic>(nullptr, tab);
  else
    UISubsystem::PushUIPlugin<LegionCreateUILogic>();
}

// It can be joined, or the player fights in it.
bool HasCampWar() {
  using Phase = CampDatas::Phase;
  const Phase phase = CampDatas::PhaseNow();
  // While running it is open to everybody; in other phases except None the player needs a camp.
  return phase == Phase::Running || (phase != Phase::None && CampDatas::Ins().mSelfCampID);
}

}  // namespace

std::span<const QuickJump> SocialJumps() {
  static constexpr QuickJump kJumps[] = {
      {QUI_JunTuan, &OpenLegion<LegionTabType::TabMain>},
      {QUI_Legion_Welfare, &OpenLegion<LegionTabType::TabWelfare>},
      {QUI_Legion_Shop, &OpenLegion<LegionTabType::TabShop>},
      {.id = int(FunctionType::Camp1), .isOpen = HasCampWar},
      {.id = QUI_SolderFriend, .isOpen = [] { return SolderFriendDataManager::Ins().IsHaveSolderInfo(); }},
  };
  // The table is static, so the returned span stays valid.
  return kJumps;
}
