/*
 * Holds the guild's pages as tabs and shows one of them at a time. LoadResource makes a tab and a
 * panel for each row of GuildPages(), and Select moves from one to the other with mCurrent as the
 * only record of the choice. ShowUI asks the server for the guild's data, and the answers come
 * back through LegionDataMod's events, which redraw the tabs' red marks or close the screen once
 * there is no guild.
 */
#include "social/guild/screens/LegionMainUILogic.h"

#include "engine/ui/layout.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/social/guild/GuildRequests.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void LegionMainUILogic::LoadResource() {
  ClosesWith("CloseButton", &LegionMainUILogic::Close);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("HelpButton").click(this, &LegionMainUILogic::OnClickHelp);
  mWarDoor = AddSubUI<LegionWarDoorUI>("WarDoor");
  for (const GuildPage& page : GuildPages()) {
    const Ref<engine::Node> button = engine::Module<engine::Layouts>().Make("TabItem", Find<engine::Node>("Tabs"));
    // The button is named after its row, since all of them come from the same layout.
    button->name = page.button;
    auto item = MakeCell<TabItem>(int(page.tab), button, TabItem::Click(this, &LegionMainUILogic::Select));
    item->UpdateTabLabel(L(page.text));
    const Ref<UIBase> panel = AddSubUI(page.panel.create());
    const auto& layout = page.panel.type->name;
    NamedUI::BindPanel(this, *panel, engine::Module<engine::Layouts>().Make(layout, Find<engine::Node>("Panels")));
    // The tab keeps the row's address, so the rows of GuildPages() must outlive this screen.
    mTabs.push_back({&page, std::move(item), panel});
  }
}

void LegionMainUILogic::ShowUI(const Param& param) {
  LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Exist()) return UISubsystem::CloseUI(this);
  const bool returns = IsCovered();  // uncovered again: keep the selected tab, and its windows
  // Opened anew, the screen drops windows that were left open on the page selected last.
  if (!returns) mTabs[mCurrent].page->PopAllUI();
  Ask();
  Listen(guild.OnReceiveLegionId, &LegionMainUILogic::Ask);
  Listen(guild.changed, &LegionMainUILogic::ReloadDatas);
  Listen(guild.OnReceiveLegionLevelChange, &LegionMainUILogic::OnLevel);
  Screen::ShowUI(param);
  using namespace PROTO_ITEMPACK;
  mPlayerCurrency->ShowUsual({CurrencyType_ArmyMoney});
  mWarDoor->ShowUI({});
  // Without a parameter the wanted tab is 0. Select takes the first tab if none has the wanted
  // number.
  Select(returns ? mTabs[mCurrent].item->BaseID() : int(param.Int().value_or(0)));
}

// After a lost connection, the server may only say which guild it is.
void LegionMainUILogic::Ask() {
  // The event for the guild's id can also come when the player has no guild, and then there is
  // nothing to ask for.
  if (!LegionDataMod::Ins().Exist()) return;
  DepotStageEvent::SendLegionInfoToServer();
  // True starts the logs for this screen; HideUI sends the matching false.
  DepotStageEvent::SendLegionLogs(true);
  DepotStageEvent::SendLegionMemberListToServer();
}

void LegionMainUILogic::HideUI() {
  LegionDataMod& guild = LegionDataMod::Ins();
  guild.invites = false;
  // After leaving the guild there are no logs to end.
  if (guild.Exist()) DepotStageEvent::SendLegionLogs(false);
  mWarDoor->HideUI();
  mTabs[mCurrent].page->HideUI();
  Screen::HideUI();
}

// What the guild's level opens.
void LegionMainUILogic::OnLevel(std::uint32_t) {
  // The level can change the guild's data, its welfare and its skills, so all three are requested
  // again.
  DepotStageEvent::SendLegionInfoToServer();
  DepotStageEvent::SendLegionWelfareInfoToServer();
  DepotStageEvent::SendLegionSkillsToServer();
}

void LegionMainUILogic::ReloadDatas() {
  if (!LegionDataMod::Ins().Exist())
    return UISubsystem::CloseUI(this);  // the player has left the guild or was expelled
  for (const Tab& tab : mTabs) tab.item->RedPrompt(tab.row->red && tab.row->red());
}

void LegionMainUILogic::Select(int wanted) {
  const auto found = std::ranges::find(mTabs, wanted, [](const Tab& tab) { return tab.item->BaseID(); });
  // mCurrent still names the old page here, so it has to be hidden before the next line changes
  // it. On the first opening no page is visible yet.
  if (mTabs[mCurrent].page->IsVisible()) mTabs[mCurrent].page->HideUI();
  mCurrent = found == mTabs.end() ? 0 : std::size_t(found - mTabs.begin());
  const Tab& chosen = mTabs[mCurrent];
  // Every tab gets the chosen number and compares it with its own, which also switches off the old
  // one.
  for (const Tab& tab : mTabs) tab.item->SwitchTabState(chosen.item->BaseID());
  chosen.page->ShowUI({});
  SlideIn(Find<engine::Node>("Panels"));
  UpdateActive("HelpButton", !chosen.row->help.empty());
}

// The Back key closes the page's window first.
void LegionMainUILogic::Close() {
  const Ref<UIBase>& page = mTabs[mCurrent].page;
  // Only the topmost window closes; the screen itself closes once the page has none left.
  if (page->GetSubTopUI()) return page->PopUIBase();
  UISubsystem::CloseUI(this);
}

void LegionMainUILogic::OnClickHelp() {
  const GuildPage& page = *mTabs[mCurrent].row;
  UIHelper::ShowRuleDes({L(page.text), L(page.help)});
}
