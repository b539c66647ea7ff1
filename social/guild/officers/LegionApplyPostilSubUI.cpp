/*
 * Lists the applications to the guild, lets an officer select and answer them, and posts
 * invitations to the world chat. The selection holds application ids, not rows, so it survives
 * sorting and reloading. Taps, guild changes and newly arrived player details all lead to
 * ReloadDatas, which rebuilds the order, the selection, the buttons and the rows together. Answers
 * are only sent from here; the list itself changes when LegionDataMod does.
 */
#include "social/guild/officers/LegionApplyPostilSubUI.h"

#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/state/GlobalConfig.h"
#include "state/social/chat/ChatLink.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/people/OtherRoles.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/people/PersonCell.h"

#include <algorithm>
#include <utility>

using namespace PROTO_ARMY_FRAME;

// A person's row that also remembers which application it shows, since OnTap receives nothing but
// the row.
class ApplyPostilItem : public PersonCell {
public:
  using PersonCell::PersonCell;
  void Show(const TApprove& asks, bool selected) {
    application = asks.ID;
    PersonCell::ReloadDatas(asks.RoleID);
    UpdateActive("SelectSprite", selected);
  }
  std::uint32_t application = 0;
};

// Either right is enough. The parts of the window check their own right again: ShowUI before it
// requests the list, ReloadDatas before it shows the invitation button.
bool LegionApplyPostilSubUI::MayOpen() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  return guild.May(&StdLegionMemLimit::Approval) || guild.May(&StdLegionMemLimit::GlobalInvite);
}

void LegionApplyPostilSubUI::LoadResource() {
  GuildWindow::LoadResource();
  mRows.OnNew([this](ApplyPostilItem& row) { row.OnTap = {this, &LegionApplyPostilSubUI::OnTap}; });
  need("ApplyScrollView", mRows);
  need("InviteButton").click(this, &LegionApplyPostilSubUI::OnClickInvite);
  need("OnePassButton").click(this, &LegionApplyPostilSubUI::OnClickOnePass);
  need("CancelButton").click(this, &LegionApplyPostilSubUI::OnClickCancel);
  need("OkButton").click(this, &LegionApplyPostilSubUI::OnClickOk);
}

void LegionApplyPostilSubUI::ShowUI(const Param& param) {
  // A selection lasts for one visit only.
  mSelected.clear();
  mRows.Clear();  // begins with the first one again
  LegionDataMod::Ins().HaveNewApprove = false;
  Listen(LegionDataMod::Ins().changed, &LegionApplyPostilSubUI::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &LegionApplyPostilSubUI::OnPerson);
  if (LegionDataMod::Ins().May(&StdLegionMemLimit::Approval)) DepotStageEvent::SendLegionApproveListToServer();
  GuildWindow::ShowUI(param);
}

void LegionApplyPostilSubUI::HideUI() {
  GuildWindow::HideUI();
  LegionDataMod& guild = LegionDataMod::Ins();
  if (std::exchange(guild.HaveNewApprove, false)) guild.changed();  // they came while the list was open
}

void LegionApplyPostilSubUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info) return;
  // A copy, because it is sorted here and finally moved into the rows, while the guild's own list
  // keeps its order.
  std::vector<TApprove> all = guild.Applications;
  // By rank, which not every server sends with the application.
  std::ranges::stable_sort(all, std::ranges::greater(), [](const TApprove& asks) {
    // A Level of 0 counts as not sent, and then the player is followed; OnPerson sorts again when
    // the details arrive. Known details take precedence over the level in the application. Levels
    // 12, 0 and 30 without details are shown as 30, 12, 0, and equal ones keep their order.
    const auto who = asks.Level ? OtherRoles::Ins().Known(asks.RoleID) : OtherRoles::Ins().Follow(asks.RoleID);
    return who && who->IsGetRoleInfo ? std::uint32_t(who->about.Level) : std::uint32_t(asks.Level);
  });
  // Drops selected applications that are no longer in the list, so that they aren't answered
  // again. It must precede the buttons below, which are enabled by what remains selected.
  std::erase_if(mSelected, [&](std::uint32_t one) { return !std::ranges::count(all, one, &TApprove::ID); });
  // Capped so that the unsigned difference can't wrap: 3 used of 20 shows 17/20, and 23 used shows
  // 0/20.
  const std::uint32_t most = guild.Info->InviteCountMax, used = std::min(guild.Info->InviteCount, most);
  UpdateLabel("ShengYuNumLabel", Format(L("ID_Legion_Invite_Num"), Format("{0}/{1}", most - used, most)));
  const bool invites = GlobalConfig::Ins().EnableChat && guild.May(&StdLegionMemLimit::GlobalInvite);
  UpdateActive("ShengYuNumLabel", invites);
  UpdateActive("InviteButton", invites);
  UpdateActive("NoApply", all.empty());
  // An empty list has a different text for an officer who could change how players join, as long
  // as the guild doesn't already admit them immediately.
  const bool mayOpenGuild =
      guild.Info->JoinSet != eJoinSet_Immediate && guild.May(&StdLegionMemLimit::SetAuto_ApplyHandle);
  UpdateLabel("NoApply", L(mayOpenGuild ? "ID_Legion_Approve_None" : "ID_Legion_Approve_NoneYet"));
  UIHelper::SetButtonEnabled(Find<engine::Button>("OnePassButton"), !all.empty());
  for (const char* button : {"CancelButton", "OkButton"})
    UIHelper::SetButtonEnabled(Find<engine::Button>(button), !mSelected.empty());
  mRows.Show(
      std::move(all),
      [this](ApplyPostilItem& row, const TApprove& asks) { row.Show(asks, mSelected.contains(asks.ID)); }, kKeepPlace);
}

// Details arrive for players from all over the game, so only those of an applicant cause a reload.
void LegionApplyPostilSubUI::OnPerson(const std::string& role) {
  const auto& all = LegionDataMod::Ins().Applications;
  if (std::ranges::count(all, role, &TApprove::RoleID)) ReloadDatas();
}

void LegionApplyPostilSubUI::OnTap(PersonCell& row) {
  // The cast is valid because LoadResource sets this handler on rows of ApplyPostilItem only.
  const std::uint32_t tapped = static_cast<ApplyPostilItem&>(row).application;
  // Toggles: erase returns 0 if the application wasn't selected, and then it is added.
  if (!mSelected.erase(tapped)) mSelected.insert(tapped);
  ReloadDatas();
}

// An empty list sends no request.
void LegionApplyPostilSubUI::Answer(std::vector<std::uint32_t> applications, bool pass) {
  if (!applications.empty()) DepotStageEvent::SendLegionApproveToServer(std::move(applications), pass);
}
// Accepts every application the guild data holds at this moment, whatever is selected.
void LegionApplyPostilSubUI::OnClickOnePass() {
  std::vector<std::uint32_t> all;
  for (const TApprove& one : LegionDataMod::Ins().Applications) all.push_back(one.ID);
  Answer(std::move(all), true);
}

// Any reader can join with a tap.
void LegionApplyPostilSubUI::OnClickInvite() {
  constexpr double kPause = 5;  // s; the server refuses lines that follow faster
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.CanInvite()) return UIHelper::ShowToast({L("ID_Legion_Invite_Num_0")});
  const double now = GameManager::RealtimeSinceStartup();
  // A time of 0 means that nothing has been posted yet. After an invitation at 100 s, a tap at 103
  // s is refused and one at 105 s goes through. Refused taps don't prolong the pause, as the time
  // is stored only afterwards.
  if (mLastInviteTime > 0 && now - mLastInviteTime < kPause) return UIHelper::ShowToast({L("ID_InvitSendCD")});
  mLastInviteTime = now;
  const std::string join = ChatLink::Write("", "ID_Legion_AddLegion", {"LegionInvite", guild.Id});
  DepotStageEvent::SendLegionInviteCountToServer();
  DepotStageEvent::SendWorldChatMsgToServer(
      Format(L("ID_Legion_Invite_Chat"), guild.Info->Name, guild.Manifesto(), join), WorldChatMsgType::LegionInvite);
  UIHelper::ShowToast({L("ID_InvitSendedChat")});
}
