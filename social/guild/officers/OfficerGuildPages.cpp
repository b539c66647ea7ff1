/*
 * Registers the member page and the officers' buttons with the guild's screen. Each entry brings
 * its own functions: one tells whether the button is shown, one may light its red mark, and one
 * opens the window. They read LegionDataMod when they are called, not when they are registered, so
 * a later change of post can take effect without registering again.
 */
#include "core/state/GlobalConfig.h"
#include "social/guild/GuildPages.h"
#include "social/guild/officers/LegionApplyPostilSubUI.h"
#include "social/guild/officers/LegionDynamicSubUI.h"
#include "social/guild/officers/LegionFilterFindSubUI.h"
#include "social/guild/officers/LegionMemberSubUI.h"
#include "social/guild/officers/LegionNoticeModifierSubUI.h"
#include "social/guild/officers/LegionSettingUI.h"

// The page of members, and the buttons for officers, which depend on the rights of their posts.
void OfficerGuildPages(GuildPages& guild) {
  using Right = std::int32_t StdLegionMemLimit::*;
  const auto mayWrite = [](Right right) {  // what everybody reads is closed together with names
    // The right is captured by value because the function is called after mayWrite has returned.
    // Both conditions must hold: with EnableChangeName off, even the leader gets no button for the
    // notice or the manifesto.
    return [right] { return GlobalConfig::Ins().EnableChangeName && LegionDataMod::Ins().May(right); };
  };
  guild.Page<LegionMemberSubUI>({.tab = LegionTabType::TabMember});
  guild.Button({.name = "ApplyButton",
                .order = 40,
                .text = "ID_Legion_Approve_Title",
                .shown = &LegionApplyPostilSubUI::MayOpen,
                .red = [] { return LegionDataMod::Ins().HaveNewApprove; },
                .open = [](GuildScreen& screen) { screen.Open<LegionApplyPostilSubUI>(); }});
  // Without a condition of its own, since the log isn't tied to a right.
  guild.Button(
      {.name = "DynamicButton", .order = 50, .text = "ID_Legion_Dynamic_Title", .open = [](GuildScreen& screen) {
         screen.Open<LegionDynamicSubUI>();
       }});
  // MaySet accepts any one of three rights, so the button may lead to a window with a single part
  // visible.
  guild.Button({.name = "SettingButton",
                .order = 60,
                .text = "ID_Legion_Setting_Title",
                .shown = &LegionSettingUI::MaySet,
                .open = [](GuildScreen& screen) { screen.Open<LegionSettingUI>(); }});
  // This button and the one for the manifesto open the same window; the enum value passed to Open
  // decides which text it loads and sends.
  guild.Button(
      {.name = "NoticeButton",
       .order = 10,
       .text = "ID_Legion_Change",
       .place = "NoticeHead",
       .shown = mayWrite(&StdLegionMemLimit::Notice),
       .open = [](GuildScreen& screen) { screen.Open<LegionNoticeModifierSubUI>(ELegionModifierType::Notice); }});
  guild.Button(
      {.name = "ManifestoButton",
       .order = 10,
       .text = "ID_Legion_Change",
       .place = "ManifestoHead",
       .shown = mayWrite(&StdLegionMemLimit::Manifesto),
       .open = [](GuildScreen& screen) { screen.Open<LegionNoticeModifierSubUI>(ELegionModifierType::Manifesto); }});
  guild.Button(
      {.name = "FilterButton", .order = 10, .text = "ID_FilterFind", .place = "Tools", .open = [](GuildScreen& screen) {
         screen.Open<LegionFilterFindSubUI>();
       }});
}
