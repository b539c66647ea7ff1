/*
 * Shows the guild's members as a sorted list and lets the player act on them or give them a post.
 * ReloadDatas builds the list from LegionDataMod and OtherRoles whenever the guild changes, and
 * each LegionMemberItem draws one row. A tap leads through OnTap to the operate box, whose entries
 * send a request, ask first, or open LegionJobSelectUI with the member's role. Nothing here edits
 * the member data after a request; the windows show a new post once LegionDataMod reports a
 * change.
 */
#include "social/guild/officers/LegionMemberSubUI.h"

#include "base/Format.h"
#include "core/util/AskAgain.h"
#include "resources/looks/Ink.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/PostName.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/people/PersonCell.h"

#include <algorithm>
#include <tuple>

using namespace PROTO_ARMY_FRAME;

namespace {

// The posts below the leader's, and the column that limits their number; 0: the server decides.
constexpr std::pair<EArmyJob, std::int32_t StdLegion::*> kPostCounts[] = {
    {eArmyJob_ViceMaster, &StdLegion::ViceCaption_Count},
    {eArmyJob_CommanderRazi, &StdLegion::instructor1},
    {eArmyJob_CommanderArmored, &StdLegion::instructor2},
    {eArmyJob_CommanderHelicopter, &StdLegion::instructor3},
    {eArmyJob_CommanderRPG, &StdLegion::instructor4}};

// Only OK has a callback, so a cancelled question has no effect. The callback runs after the
// caller has returned and must own what it uses.
void AskThen(std::string question, std::function<void()> yes) {
  UIHelper::PushDialog(
      {.Desc = std::move(question), .OKStr = L("ID_OK"), .OKCallback = std::move(yes), .CancelStr = L("ID_Cancel")});
}

}  // namespace

// ---- LegionMemberItem: one member

class LegionMemberItem : public PersonCell {
public:
  using PersonCell::PersonCell;
  void Show(const TMember& member, bool isNew) {
    // Set before the base class loads the person, because ShowPerson reads the role and the post
    // from it.
    mMember = member;
    PersonCell::ReloadDatas(member.RoleID);
    // The list, which is sorted by it, may know earlier than the summary that somebody has come or gone.
    const auto who = OtherRoles::Ins().Known(member.RoleID);
    // A request sent at 100 with a timestamp of 90 counts as still open, so redrawing the row
    // doesn't send another. Once the timestamp has reached 100, a differing online state may ask
    // again.
    const bool asked = who && who->sendTime > who->timestamp;
    if (who && who->IsGetRoleInfo && who->about.online != member.online && !asked)
      OtherRoles::Ins().GetOtherRoleInfo(member.RoleID, {}, true, false);
    UpdateLabel("Contribution", std::to_string(member.Contribution));
    UpdateLabel("KejiLabel", Format(L("ID_Legion_Keji_Contribution"), member.skill_contribution));
    UpdateActive("KejiLabel", member.skill_contribution > 0);
    UpdateActive("NewSprite", isNew);
  }
  void ShowPerson(const OtherRoleInfo& who) override {
    PersonCell::ShowPerson(who);
    // The player's own name keeps its accent even when the summary says offline, since that case
    // is tested first.
    const char* const name = GlobalDatas::Datas().IsSelf(mMember.RoleID) ? "accent"
                             : who.State() == PersonState::Offline       ? "dim"
                                                                         : "text";
    UpdateLabel("TotalScore", std::to_string(who.about.season_total));
    UpdateLabel("ScoreLabel", Format(L("ID_Legion_Week_Score"), who.about.season_score));
    UpdateActive("ScoreLabel", who.about.season_score > 0);
    UpdateLabel("LegionName", PostName(mMember.Job),
                UICommonUtil::Ink(mMember.Job == eArmyJob_Normal ? "dim" : "accent"));
    UpdateActive("LegionName", true);  // PersonCell hides it without a guild
    UpdateColor(Part<engine::Label>("Name"), UICommonUtil::Ink(name));
    const char* const numbers = who.State() == PersonState::Offline ? "dim" : "text";
    for (const char* label : {"Contribution", "TotalScore"})
      UpdateColor(Part<engine::Label>(label), UICommonUtil::Ink(numbers));
  }
  const TMember& Member() const { return mMember; }

private:
  TMember mMember;
};

// ---- LegionMemberSubUI: the list

void LegionMemberSubUI::LoadResource() {
  rows_.OnNew([this](LegionMemberItem& row) { row.OnTap = {this, &LegionMemberSubUI::OnTap}; });
  need("MemberScrollView", rows_);
  // Covers the whole screen like a window, so that a tap outside closes it.
  operateBox_ = MakeCell<PlayerOperateBox>(MakeOver("LegionOperateBox"));
}

void LegionMemberSubUI::ShowUI(const Param& param) {
  // Taken once for each showing and kept, because the rows are drawn again many times and must all
  // judge by the same answer.
  firstOpen_ = LegionDataMod::Ins().TakeFirstVisit();
  Listen(LegionDataMod::Ins().changed, &LegionMemberSubUI::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &LegionMemberSubUI::OnPerson);
  DepotStageEvent::SendLegionMemberListToServer();
  if (!GetOwner()->IsCovered()) rows_.Clear();  // begins with the first member, unless they return from a profile
  Screen::ShowUI(param);
}

// Other members donate, come and go meanwhile.
void LegionMemberSubUI::EverySecond() {
  if (IsTimeToAsk()) DepotStageEvent::SendLegionMemberListToServer();
}

void LegionMemberSubUI::HideUI() {
  LegionDataMod& guild = LegionDataMod::Ins();
  // Members count as met only when the page is hidden, so the mark for new ones lasts through the
  // whole visit and is gone at the next.
  for (const TMember& one : guild.LegionMeberList)
    if (guild.IsNewMember(one.RoleID)) guild.Meet(one.RoleID);
  operateBox_->Close();
  PopAllUI();
  Screen::HideUI();
}

// Other servers may still list players who have deleted their account.
static bool IsGone(const std::string& role) {
  // A role without a summary isn't gone: it stays in the list until an answer says that it is
  // unknown.
  const auto who = OtherRoles::Ins().Known(role);
  return who && who->IsUnknown();
}
void LegionMemberSubUI::OnPerson(const std::string& role) {
  // Other answers don't rebuild the list, so fresh season points change the order only at the next
  // ReloadDatas.
  if (IsGone(role)) ReloadDatas();
}

void LegionMemberSubUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  std::vector<TMember> all = guild.LegionMeberList;
  // The player's own entry is held apart from LegionMeberList and has to be added, or they would
  // be missing from the list and from the number. The vector is a copy, so erasing and sorting
  // leave the shared data alone.
  if (guild.SelfLegionMember) all.push_back(*guild.SelfLegionMember);
  std::erase_if(all, [](const TMember& one) { return IsGone(one.RoleID); });
  // The id comes last, so that all members see the same order.
  std::ranges::sort(all, std::ranges::greater(), [](const TMember& one) {
    const auto who = OtherRoles::Ins().Known(one.RoleID);  // its points are those that the rows show
    const bool known = who && who->IsGetRoleInfo;
    // Compared from left to right, larger first: an online member with a contribution of 10 stands
    // above an offline one with 900, and season points matter only between members equal in state,
    // post and contribution.
    return std::tuple(one.online == 1, one.Job, one.Contribution,
                      std::uint32_t(known ? who->about.season_total : one.totalSocre),
                      std::uint32_t(known ? who->about.season_score : one.socre), std::string(one.RoleID));
  });
  // Counted after the deleted accounts have been taken out. The limit reads 0 until the guild's
  // info has arrived.
  UpdateLabel("NumLabel",
              Format(L("ID_Legion_Member_Num"), Format("{0}/{1}", all.size(), guild.Info ? guild.Info->MemberMax : 0)));
  rows_.Show(
      std::move(all),
      [&guild, this](LegionMemberItem& row, const TMember& member) {
        row.Show(member, !firstOpen_ && guild.IsNewMember(member.RoleID));
      },
      kKeepPlace);
}

void LegionMemberSubUI::OnTap(PersonCell& tapped) {
  // The cast holds because LoadResource sets this callback on LegionMemberItem rows only.
  const auto& row = static_cast<LegionMemberItem&>(tapped);
  const LegionDataMod& guild = LegionDataMod::Ins();
  const TMember& member = row.Member();
  if (!guild.Info || GlobalDatas::Datas().IsSelf(member.RoleID)) return;
  const std::string name = NameOf(member.RoleID);
  // A larger Job is a higher post. An officer needs both a member below them and the right itself,
  // so two with the same post can't dismiss each other; the leader needs neither.
  const bool below = member.Job < guild.Info->Job, leads = guild.Info->Job == eArmyJob_Master;
  std::vector<PlayerOperateBox::Further> further;
  if (leads || (below && guild.May(&StdLegionMemLimit::appointandremove))) {
    if (member.Job == eArmyJob_Normal)
      further.push_back(
          {"ID_Legion_Job_Give", {*this, [this](const std::string& role) { Open<LegionJobSelectUI>(role); }}});
    else
      further.push_back({"ID_Legion_Job_Change_Normal", [](const std::string& role) {
                           DepotStageEvent::SendLegionChangeJobToServer(role, eArmyJob_Normal);
                         }});
    // Only the leader can pass on the leadership, whatever rights other posts have.
    if (leads)
      further.push_back({"ID_Legion_Job_Change_Master", [name](const std::string& role) {
                           AskThen(Format(L("ID_Legion_Dialog_Job_Change_Master"), name),
                                   [role] { DepotStageEvent::SendLegionChangeJobToServer(role, eArmyJob_Master); });
                         }});
  }
  if (leads || (below && guild.May(&StdLegionMemLimit::kick_out)))
    further.push_back({"ID_Legion_Job_Kick", [name](const std::string& role) {
                         // The role is copied into the answer's callback, since the string passed
                         // to this function is only a reference and the dialog outlives the call.
                         AskThen(Format(L("ID_Legion_Dialog_Kick_Role_Des"), name),
                                 [role] { DepotStageEvent::SendLegionKickToServer(role); });
                       }});
  // The list of further entries may be empty, for example for a member of equal post; the box
  // opens all the same.
  operateBox_->Open(member.RoleID, name, row.GetItemObj(), std::move(further));
}

// ---- LegionJobSelectUI: choosing a post

class LegionJobItem : public Cell<EArmyJob> {
public:
  using Cell<EArmyJob>::Cell;
  void LoadUI() override {
    need("JobButton").click({*this, [this](const Ref<engine::Node>&) { onChoose(mTData); }});
  }
  // A limit of 0 means that none is known here: 2 held and 0 allowed shows "2" and can be chosen,
  // while 2 of 2 shows "2/2" and can't.
  void Show(EArmyJob job, std::int64_t held, std::int32_t most) {
    mTData = job;
    UpdateLabel("JobLabel", PostName(job));
    UpdateLabel("JobCount", most ? Format("{0}/{1}", held, most) : std::to_string(held));
    UIHelper::SetButtonEnabled(Find<engine::Button>("JobButton"), !most || held < most);
  }
  TFunctionCallback<EArmyJob> onChoose;
};

void LegionJobSelectUI::LoadResource() {
  GuildWindow::LoadResource();
  posts_.OnNew([this](LegionJobItem& row) { row.onChoose = {this, &LegionJobSelectUI::Choose}; });
  need("Posts", posts_);
}

void LegionJobSelectUI::ShowUI(const Param& role) {
  // Stored first, because ReloadDatas and Choose both take the member from here.
  role_ = role.Text();
  Listen(LegionDataMod::Ins().changed, &LegionJobSelectUI::ReloadDatas);
  GuildWindow::ShowUI(role);
}

void LegionJobSelectUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  // Without a row for the guild's level every limit becomes 0, so no post is blocked here and the
  // server decides.
  const StdLegion* level = GetMetaData<StdLegion>(guild.Level());
  UpdateLabel("WhoLabel", GuildScreen::NameOf(role_));
  posts_.Show(std::vector(std::begin(kPostCounts), std::end(kPostCounts)), [&](LegionJobItem& row, const auto& post) {
    // Holders are counted by the entries of JobInfos with this post; the member pointer picks the
    // matching limit from the level's row.
    row.Show(post.first, std::ranges::count(guild.JobInfos, post.first, &TJobInfo::Job),
             level ? level->*post.second : 0);
  });
}

void LegionJobSelectUI::Choose(EArmyJob job) {
  // The window closes while the question is still open, so the callback carries its own copy of
  // the role instead of reading role_.
  AskThen(Format(L("ID_Legion_Dialog_Number_Level_Des"), GuildScreen::NameOf(role_), PostName(job)),
          [role = role_, job] { DepotStageEvent::SendLegionChangeJobToServer(role, job); });
  Close();
}
