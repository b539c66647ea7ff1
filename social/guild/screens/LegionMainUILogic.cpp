#include "social/guild/screens/LegionMainUILogic.h"

#include "engine/ui/layout.h"
#include "state/social/guild/GuildRequests.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"

#include <algorithm>

namespace {

struct TabLook {
  const char *name, *text;
};
constexpr TabLook kTabLooks[] = {{"TabMain", "ID_Legion_Main_Title"},       {"TabShop", "ID_Legion_Shop_Title"},
                                 {"TabWelfare", "ID_Legion_Welfare_Title"}, {"TabDonate", "ID_Legion_Donate_Title"},
                                 {"TabMember", "ID_Legion_Member_Title"},   {"TabSkill", "ID_Legion_Skill_Title"}};

}  // namespace

void LegionMainUILogic::LoadResource() {
  ClosesWith("CloseButton", &LegionMainUILogic::Close);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("HelpButton").click(this, &LegionMainUILogic::OnClickHelp);
  const auto make = [this](const GuildPages::Part& part, std::string_view box) {
    const Ref<UIBase> panel = AddSubUI(part.create());
    NamedUI::BindPanel(this, *panel, engine::Module<engine::Layouts>().Make(part.layout, Find<engine::Node>(box)));
    return panel;
  };
  for (const GuildPages::Part& part : GuildPages::Ins().Pages()) {
    const int tab = int(part.page.tab);
    const Ref<engine::Node> button = engine::Module<engine::Layouts>().Make("TabItem", Find<engine::Node>("Tabs"));
    button->name = kTabLooks[tab].name;
    auto item = MakeCell<TabItem>(tab, button, TabItem::Click(this, &LegionMainUILogic::Select));
    item->UpdateTabLabel(L(kTabLooks[tab].text));
    mTabs.push_back({&part, std::move(item), make(part, "Panels")});
  }
  for (const GuildPages::Part& part : GuildPages::Ins().Panels()) mPanels.push_back(make(part, part.box));
}

void LegionMainUILogic::ShowUI(const Param& param) {
  LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Exist()) return UISubsystem::CloseUI(this);
  const bool returns = IsCovered();  // uncovered again: keep the selected tab, and its windows
  if (!returns && !mTabs.empty()) mTabs[mCurrent].page->PopAllUI();
  DepotStageEvent::SendLegionInfoToServer();
  DepotStageEvent::SendLegionLogs(true);
  DepotStageEvent::SendLegionMemberListToServer();
  Listen(guild.changed, &LegionMainUILogic::ReloadDatas);
  Listen(guild.OnReceiveLegionLevelChange, &LegionMainUILogic::OnLevel);
  Screen::ShowUI(param);
  using namespace PROTO_ITEMPACK;
  mPlayerCurrency->ShowUsual({CurrencyType_ArmyMoney});
  for (const Ref<UIBase>& panel : mPanels) panel->ShowUI({});
  if (!mTabs.empty()) Select(returns ? mTabs[mCurrent].item->BaseID() : int(param.Int().value_or(0)));
}

void LegionMainUILogic::HideUI() {
  LegionDataMod& guild = LegionDataMod::Ins();
  guild.invites = false;
  if (guild.Exist()) DepotStageEvent::SendLegionLogs(false);
  for (const Ref<UIBase>& panel : mPanels) panel->HideUI();
  if (!mTabs.empty()) mTabs[mCurrent].page->HideUI();
  Screen::HideUI();
}

// the answer starts the celebration
// What the guild's level opens.
void LegionMainUILogic::OnLevel(std::uint32_t) {
  DepotStageEvent::SendLegionInfoToServer();
  DepotStageEvent::SendLegionWelfareInfoToServer();
  DepotStageEvent::SendLegionSkillsToServer();
}

void LegionMainUILogic::ReloadDatas() {
  if (!LegionDataMod::Ins().Exist())
    return UISubsystem::CloseUI(this);  // the player has left the guild or was expelled
  for (const Tab& tab : mTabs) tab.item->RedPrompt(tab.part->page.red && tab.part->page.red());
}

void LegionMainUILogic::Select(int wanted) {
  const auto found = std::ranges::find(mTabs, wanted, [](const Tab& tab) { return tab.item->BaseID(); });
  if (mTabs[mCurrent].page->IsVisible()) mTabs[mCurrent].page->HideUI();
  mCurrent = found == mTabs.end() ? 0 : std::size_t(found - mTabs.begin());
  const Tab& chosen = mTabs[mCurrent];
  for (const Tab& tab : mTabs) tab.item->SwitchTabState(chosen.item->BaseID());
  chosen.page->ShowUI({});
  SlideIn(Find<engine::Node>("Panels"));
  UpdateActive("HelpButton", !chosen.part->page.help.empty());
}

// The Back key closes the page's window first.
void LegionMainUILogic::Close() {
  const Ref<UIBase> page = mTabs.empty() ? nullptr : mTabs[mCurrent].page;
  if (page && page->GetSubTopUI()) return page->PopUIBase();
  UISubsystem::CloseUI(this);
}

void LegionMainUILogic::OnClickHelp() {
  const GuildPage& page = mTabs[mCurrent].part->page;
  UIHelper::ShowRuleDes({L(kTabLooks[int(page.tab)].text), L(page.help)});
}
