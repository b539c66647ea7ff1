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
#include "social/guild/war/LegionWarDoorUI.h"

GuildPages::GuildPages() {
  Page<LegionMainSubUI>({.tab = LegionTabType::TabMain,
                         .red = [] { return LegionDataMod::Ins().HaveNewApprove; },
                         .help = "ID_Legion_MemberDesc"});
  Page<LegionMemberSubUI>({.tab = LegionTabType::TabMember});
  Page<LegionSkillSubUI>({.tab = LegionTabType::TabSkill, .help = "ID_LegionSkillHelp"});
  Page<LegionShopSubUI>({.tab = LegionTabType::TabShop});
  Page<LegionWelfareSubUI>({.tab = LegionTabType::TabWelfare,
                            .red = [] { return LegionDataMod::Ins().HaveWelfareCount; },
                            .help = "ID_Legion_Welfare_Draw_Des"});
  Page<LegionDonateSubUI>({.tab = LegionTabType::TabDonate,
                           .red = [] { return LegionDataMod::Ins().HaveDonateCount(); },
                           .help = "ID_Legion_Donate_Desc1"});
  Panel<LegionWarDoorUI>("WarPart");

  // Buttons for officers, which depend on the rights of their posts.
  using Right = std::int32_t StdLegionMemLimit::*;
  const auto mayWrite = [](Right right) {  // what everybody reads is closed together with names
    return [right] { return GlobalConfig::Ins().EnableChangeName && LegionDataMod::Ins().May(right); };
  };
  Button({.name = "ApplyButton",
          .order = 40,
          .text = "ID_Legion_Approve_Title",
          .shown = &LegionApplyPostilSubUI::MayOpen,
          .red = [] { return LegionDataMod::Ins().HaveNewApprove; },
          .open = [](GuildScreen& screen) { screen.Open<LegionApplyPostilSubUI>(); }});
  Button({.name = "DynamicButton", .order = 50, .text = "ID_Legion_Dynamic_Title", .open = [](GuildScreen& screen) {
            screen.Open<LegionDynamicSubUI>();
          }});
  Button({.name = "SettingButton",
          .order = 60,
          .text = "ID_Legion_Setting_Title",
          .shown = &LegionSettingUI::MaySet,
          .open = [](GuildScreen& screen) { screen.Open<LegionSettingUI>(); }});
  Button({.name = "NoticeButton",
          .order = 10,
          .text = "ID_Legion_Change",
          .place = "NoticeHead",
          .shown = mayWrite(&StdLegionMemLimit::Notice),
          .open = [](GuildScreen& screen) { screen.Open<LegionNoticeModifierSubUI>(ELegionModifierType::Notice); }});
  Button({.name = "ManifestoButton",
          .order = 10,
          .text = "ID_Legion_Change",
          .place = "ManifestoHead",
          .shown = mayWrite(&StdLegionMemLimit::Manifesto),
          .open = [](GuildScreen& screen) { screen.Open<LegionNoticeModifierSubUI>(ELegionModifierType::Manifesto); }});
  Button(
      {.name = "FilterButton", .order = 10, .text = "ID_FilterFind", .place = "Tools", .open = [](GuildScreen& screen) {
         screen.Open<LegionFilterFindSubUI>();
       }});

  std::ranges::stable_sort(pages_, {}, [](const Part& part) { return part.page.tab; });
  std::ranges::stable_sort(buttons_, {}, &GuildButton::order);
}
