/*
 * Runs the main screen of the medal event: three tabs with a panel each, and within a tab the
 * events to choose from. mTab is the visible tab, and each entry of mTabs remembers its own event,
 * so SwitchSubUI can hide the old panel, list the events of the new tab and show its panel for the
 * remembered one. OnEvents handles events that begin or end, while Follow only renews the medals
 * and the red marks.
 */
#include "activities/medals/MedalExchangeUILogic.h"

#include "activities/centre/ActivityPages.h"
#include "activities/medals/MedalExchangeGiveSubUI.h"
#include "activities/medals/MedalStrip.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/Refreshing.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/rewards/RewardData.h"

#include <algorithm>

namespace {

void ShowHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_MedalExchangeHelpTitle"), .Rule = L("ID_MedalExchangeHelpRuleDes")});
}
void ShowPreview() {
  RewardDropParam preview{.RewardTitle = L("ID_MedalExchangePreviewTitle")};
  for (const StdMedalExchangepreview& row : GetMetaDataMap<StdMedalExchangepreview>())
    preview.AwardDataList.push_back(&row);
  std::ranges::sort(preview.AwardDataList, {}, &MetaDataBase::GetProtoID);
  UIHelper::ShowDropRewardPreview(std::move(preview));
}

}  // namespace

void MedalExchangeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("HelpBut").click({*this, [](const Ref<engine::Node>&) { ShowHelp(); }});
  need("DropButton").click({*this, [](const Ref<engine::Node>&) { ShowPreview(); }});
  mEvents.Init(Find<engine::Node>("Events"));
  mEvents.OnClickTabCallBack = {this, &MedalExchangeUILogic::OnEvent};
  // The enum value is both the index in mTabs and the number given to the tab item, so the two
  // can't drift apart.
  const auto add = [this](Tab tab, const char* button, const char* text, const Ref<UIBase>& panel,
                          MedalExchangeDataManager::Events (*events)()) {
    TabAndPanel& one = mTabs[tab];
    need(button, one.item, TabItem::Click(this, &MedalExchangeUILogic::SwitchSubUI));
    one.item->RefreshDateItemInfo(tab, L(text), false);
    one.panel = panel;
    one.events = events;
  };
  add(E_Exchange, "ExchangeTab", "ID_MedalExchangeExchange", AddSubUI<ActivityExchangeLogic>("ExchangePart"),
      &MedalExchangeDataManager::ExchangeEvents);
  add(E_RewardTask, "RewardTab", "ID_MedalExchangeReward", AddSubUI<ActivityTaskLogic>("TaskPart"),
      &MedalExchangeDataManager::TaskEvents);
  add(E_Give, "GiveTab", "ID_Give", AddSubUI<MedalExchangeGiveSubUI>("GivePart"), nullptr);
}

void MedalExchangeUILogic::ShowUI(const Param& param) {
  Listen(MedalExchangeDataManager::Ins().OnReceiveGiveCallBack, &MedalExchangeUILogic::Follow);
  Listen(ActivityDatas::Ins().changed, &MedalExchangeUILogic::OnEvents);
  Listen(ActivityLines::Ins().changed, &MedalExchangeUILogic::Follow);
  Listen(ItemPackEvents::Ins().changed, &MedalExchangeUILogic::Follow);
  Screen::ShowUI(param);
}

void MedalExchangeUILogic::HideUI() {
  if (mTab != kTabs) mTabs[std::size_t(mTab)].panel->HideUI();
  // While another screen covers this one, the tab is kept for the return. Otherwise kTabs makes
  // the next ReloadDatas start with the exchange tab.
  if (!IsCovered()) mTab = kTabs;
  Screen::HideUI();
}

void MedalExchangeUILogic::ReloadDatas() {
  mPlayerCurrency->ShowUsual();
  // After an exchange for silver the panel shows its data again by itself, and its list stays where it is.
  if (!Refreshing::Ins().now) SwitchSubUI(mTab == kTabs ? int(E_Exchange) : mTab);
  Follow();
}

void MedalExchangeUILogic::SwitchSubUI(int tab) {
  // This also happens when the tab stays the same, as after OnEvent, so a panel is hidden before
  // it is shown for another event.
  if (mTab != kTabs) mTabs[std::size_t(mTab)].panel->HideUI();
  mTab = tab;
  for (const TabAndPanel& one : mTabs) one.item->SwitchTabState(tab);
  // Must come before the panel is shown, since it can replace the event that the panel gets.
  ListEvents();
  const TabAndPanel& chosen = mTabs[std::size_t(tab)];
  chosen.panel->ShowUI(int(chosen.event));
  SlideIn(Find<engine::Node>("Panels"));
}

// Those of the visible tab.
void MedalExchangeUILogic::ListEvents() {
  // Needs a visible tab: kTabs would be an index past the end of the array.
  TabAndPanel& chosen = mTabs[std::size_t(mTab)];
  std::vector<CommonTabUILogic::Name> events;
  if (chosen.events)
    for (const auto* event : chosen.events()) events.push_back({event->activity_name, event->activity_id});
  // The remembered event stays while it is listed. If 12 is chosen from 11 and 12 and then ends,
  // 11 takes its place; if both end, it is 0.
  if (std::ranges::find(events, chosen.event, &CommonTabUILogic::Name::custom) == events.end())
    chosen.event = events.empty() ? 0 : events[0].custom;
  mEvents.LoadSeveral(events, chosen.event);
}

// Some begin and end while the others run, such as one with tasks for each day.
void MedalExchangeUILogic::OnEvents() {
  const TabAndPanel& shown = mTabs[std::size_t(mTab)];
  // shown is a reference, so its event can change in ListEvents, and the old one must be kept for
  // comparison. The panel is left alone if its own event still runs.
  const std::uint32_t before = shown.event;
  ListEvents();
  if (shown.event != before) shown.panel->ShowUI(int(shown.event));
}

void MedalExchangeUILogic::OnEvent(std::shared_ptr<CommonTabData> entry) {
  // Stored first, because SwitchSubUI takes the event from the entry; ListEvents keeps it if it is
  // still listed.
  mTabs[std::size_t(mTab)].event = entry->CustomID;
  SwitchSubUI(mTab);
}

void MedalExchangeUILogic::Follow() {
  const auto& medals = MedalExchangeDataManager::Ins();
  ShowMedals(Find<engine::Node>("HaveMedalParent"), MedalExchangeDataManager::Own());
  mTabs[E_Exchange].item->RedPrompt(MedalExchangeDataManager::ShowExchangeRed());
  mTabs[E_RewardTask].item->RedPrompt(MedalExchangeDataManager::ShowTaskRed());
  mTabs[E_Give].item->RedPrompt(medals.ShowGiveRed());
}
