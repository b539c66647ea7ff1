/*
 * Lists what the guild's screens are built from: the pages with their tabs, and the buttons with
 * the windows they open. Both tables hold plain function pointers, which the screens call to
 * decide whether an entry is shown, whether it has a red dot and what a tap does. To add a page or
 * a button, add a row here; the rights are asked of LegionDataMod at each call.
 */
#include "social/guild/GuildPages.h"

#include "core/state/GlobalConfig.h"
#include "social/guild/goods/LegionDonateSubUI.h"
#include "social/guild/goods/LegionShopSubUI.h"
#include "social/guild/goods/LegionWelfareSubUI.h"
#include "social/guild/officers/LegionApplyPostilSubUI.h"
#include "social/guild/officers/LegionDynamicSubUI.h"
#include "social/guild/officers/LegionFilterFindSubUI.h"
#include "social/guild/officers/LegionMemberSubUI.h"
#include "social/guild/officers/LegionNoticeModifierSubUI.h"
#include "social/guild/officers/LegionSettingUI.h"
#include "social/guild/screens/LegionMainSubUI.h"
#include "social/guild/screens/LegionSkillSubUI.h"

namespace {

// Serves both the tab of the main page and the button for applications, so the two dots agree.
bool HasApplicants() { return LegionDataMod::Ins().HaveNewApprove; }
// Makes one plain function for each window, as GuildButton::open can't hold a lambda with
// captures.
template <class T> void OpenWindow(GuildScreen& screen) { screen.Open<T>(); }

// What everybody reads is closed together with names.
template <std::int32_t StdLegionMemLimit::* kRight> bool MayWrite() {
  // Needs both the global switch and the right of the player's job. The right is a template
  // argument because GuildButton::shown takes no parameters: MayWrite<&StdLegionMemLimit::Notice>
  // is a function of its own.
  return GlobalConfig::Ins().EnableChangeName && LegionDataMod::Ins().May(kRight);
}
// The same window edits either text; the argument tells it which.
template <ELegionModifierType kText> void Write(GuildScreen& screen) { screen.Open<LegionNoticeModifierSubUI>(kText); }

}  // namespace

std::span<const GuildPage> GuildPages() {
  using enum LegionTabType;
  // The span returned below points into this array, so it must be static. Fields left out at the
  // end keep their defaults: TabShop has neither a dot nor a help text. TabSkill has to write
  // nullptr for the dot, because its help text comes after it.
  static constexpr GuildPage kPages[] = {
      {TabMain, "TabMain", "ID_Legion_Main_Title", Add<LegionMainSubUI>(), HasApplicants, "ID_Legion_MemberDesc"},
      {TabShop, "TabShop", "ID_Legion_Shop_Title", Add<LegionShopSubUI>()},
      {TabWelfare, "TabWelfare", "ID_Legion_Welfare_Title", Add<LegionWelfareSubUI>(),
       [] { return LegionDataMod::Ins().HaveWelfareCount; }, "ID_Legion_Welfare_Draw_Des"},
      {TabDonate, "TabDonate", "ID_Legion_Donate_Title", Add<LegionDonateSubUI>(),
       [] { return LegionDataMod::Ins().HaveDonateCount(); }, "ID_Legion_Donate_Desc1"},
      {TabMember, "TabMember", "ID_Legion_Member_Title", Add<LegionMemberSubUI>()},
      {TabSkill, "TabSkill", "ID_Legion_Skill_Title", Add<LegionSkillSubUI>(), nullptr, "ID_LegionSkillHelp"}};
  return kPages;
}

std::span<const GuildButton> GuildButtons() {
  // Static for the same reason as the pages. A button without .shown is always there, like
  // DynamicButton, and one without .place goes to "FunctionGrid".
  static constexpr GuildButton kButtons[] = {
      {.name = "ApplyButton",
       .text = "ID_Legion_Approve_Title",
       .shown = LegionApplyPostilSubUI::MayOpen,
       .red = HasApplicants,
       .open = OpenWindow<LegionApplyPostilSubUI>},
      {.name = "DynamicButton", .text = "ID_Legion_Dynamic_Title", .open = OpenWindow<LegionDynamicSubUI>},
      {.name = "SettingButton",
       .text = "ID_Legion_Setting_Title",
       .shown = LegionSettingUI::MaySet,
       .open = OpenWindow<LegionSettingUI>},
      {.name = "NoticeButton",
       .text = "ID_Legion_Change",
       .place = "NoticeHead",
       .shown = MayWrite<&StdLegionMemLimit::Notice>,
       .open = Write<ELegionModifierType::Notice>},
      {.name = "ManifestoButton",
       .text = "ID_Legion_Change",
       .place = "ManifestoHead",
       .shown = MayWrite<&StdLegionMemLimit::Manifesto>,
       .open = Write<ELegionModifierType::Manifesto>},
      {.name = "FilterButton", .text = "ID_FilterFind", .place = "Tools", .open = OpenWindow<LegionFilterFindSubUI>}};
  return kButtons;
}
