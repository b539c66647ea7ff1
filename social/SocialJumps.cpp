#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "ui/UISubsystem.h"
#include "widgets/jumps/QuickJump.h"

class LegionCreateUILogic;
class LegionMainUILogic;

namespace {

template <LegionTabType tab> void OpenLegion(const Param&) {
  if (LegionDataMod::Ins().Exist())
    UISubsystem::PushUIPlugin<LegionMainUILogic>(nullptr, tab);
  else
    UISubsystem::PushUIPlugin<LegionCreateUILogic>();
}

}  // namespace

std::span<const QuickJump> SocialJumps() {
  static constexpr QuickJump kJumps[] = {
      {QUI_JunTuan, &OpenLegion<LegionTabType::TabMain>},
      {QUI_Legion_Welfare, &OpenLegion<LegionTabType::TabWelfare>},
      {QUI_Legion_Shop, &OpenLegion<LegionTabType::TabShop>},
      {.id = QUI_SolderFriend, .isOpen = [] { return SolderFriendDataManager::Ins().IsHaveSolderInfo(); }},
  };
  return kJumps;
}
