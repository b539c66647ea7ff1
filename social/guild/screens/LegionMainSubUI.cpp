/*
 * Draws the guild's first page from LegionDataMod whenever the guild's data changes, and its
 * officers again when a person's data arrives. A rise in level takes two steps: OnLevel holds back
 * the new number, then the reload that finds ShowSpecially set starts the effect and lets the
 * number change. mRises connects these steps, and both have a timer that ends the wait.
 */
#include "social/guild/screens/LegionMainSubUI.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <utility>

using namespace PROTO_ARMY_FRAME;

namespace {

struct Post {
  EArmyJob job;
  const char* name;
};
// Each of these posts has one label, which shows the first member found with that job.
constexpr Post kPosts[] = {{eArmyJob_CommanderRazi, "RaziName"},
                           {eArmyJob_CommanderArmored, "ArmoredName"},
                           {eArmyJob_CommanderHelicopter, "CopterName"},
                           {eArmyJob_CommanderRPG, "RocketName"}};

}  // namespace

void LegionMainSubUI::LoadResource() {
  need("ExitButton").click(this, &LegionMainSubUI::OnClickExit);
  MakeButtons();
}

void LegionMainSubUI::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().changed, &LegionMainSubUI::ReloadDatas);
  Listen(LegionDataMod::Ins().OnReceiveLegionLevelChange, &LegionMainSubUI::OnLevel);
  Listen(OtherRoles::Ins().changed, &LegionMainSubUI::OnPerson);
  Screen::ShowUI(param);
}
void LegionMainSubUI::HideUI() {
  // IsCovered is asked of the owner, because this page is part of the guild's screen and is hidden
  // together with it.
  if (!GetOwner()->IsCovered()) PopAllUI();  // otherwise they return to what they were writing
  Screen::HideUI();
}

void LegionMainSubUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info) return;  // not received yet
  const TSM_ARMY_INFO& info = *guild.Info;
  UpdateLabel("CorpsIdLable", Format(L("ID_Legion_Number"), info.NameID));
  UpdateLabel("MemberNum", Format("{0}/{1}", info.Member, info.MemberMax));
  UpdateLabel("RankLevel", std::to_string(info.Rank));
  UpdateTexture("RankBg", UICommonUtil::LegionRankFlagPicture(info.Rank, true));
  UpdateLabel("NoticeText", guild.Notice());
  UpdateLabel("ManifestoText", guild.Manifesto());
  // This comes before ShowLevel and the line after it, since it may set mRises.
  CelebrateLevel();
  ShowLevel();
  // ShowLevel has just written the new level, so the one before is put back while mRises holds.
  // Level 5 shows 4; the lower bound of 2 keeps the label from falling below 1.
  if (mRises) UpdateLabel("LevelLabel", std::to_string(std::max(guild.Level(), 2u) - 1));
  ShowOfficers();
  ShowButtons();
}

// The celebration begins with the answer to LegionMainUILogic::OnLevel. Until then the old level stays.
void LegionMainSubUI::OnLevel(std::uint32_t) {
  constexpr double kLongest = 2;  // s, in case that there is no answer
  mRises = true;
  After(kLongest, [this] {
    // If the celebration has already cleared mRises, the exchange gives false and nothing is
    // redrawn. Info is checked because the player may have left the guild within these seconds.
    if (std::exchange(mRises, false) && LegionDataMod::Ins().Info) ShowLevel();
  });
}

// A new level is celebrated once. It replaces the old one a moment later.
void LegionMainSubUI::CelebrateLevel() {
  LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info->ShowSpecially) return;
  // Cleared before the timers start, so that the next reload doesn't begin the celebration again.
  guild.Info.Make().ShowSpecially = false;
  constexpr double kRises = 0.6, kLasts = 2;  // s
  mRises = true;
  UpdateActive("LevelEffect", true);
  After(kRises, [this] {
    mRises = false;
    if (!LegionDataMod::Ins().Info) return;  // the player has left it
    ShowLevel();
    UICommonUtil::PlayTweenByTarget(Find<engine::Node>("LevelLabel"), 3);
  });
  After(kLasts, [this] { UpdateActive("LevelEffect", false); });
}

void LegionMainSubUI::ShowOfficers() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  const auto show = [this](const char* label, const std::string& role) {
    const char* const ink = role.empty() ? "dim" : GlobalDatas::Datas().IsSelf(role) ? "accent" : "text";
    UIBase::UpdateLabel(Find<engine::Label>(label), role.empty() ? L("ID_Legion_Default") : NameOf(role),
                        UICommonUtil::Ink(ink));
  };
  const auto holder = [&guild](EArmyJob job, std::size_t number = 0) -> std::string {
    // The number counts down only at members with this job, because && stops at the others. For
    // number 1, the first deputy lowers it to 0 and the second is returned. If there are too few,
    // the result is empty and the label shows the default text.
    for (const TJobInfo& one : guild.JobInfos)
      if (one.Job == job && number-- == 0) return one.MemberID;
    return {};
  };
  show("LeaderName", guild.Info->MasterID);
  show("SecLeader1Name", holder(eArmyJob_ViceMaster));
  const std::string second = holder(eArmyJob_ViceMaster, 1);
  // The second deputy's place is shown only when it is filled, while the first stays visible with
  // the default text.
  UpdateActive("SecLeader2", !second.empty());
  show("SecLeader2Name", second);
  for (const Post& post : kPosts) show(post.name, holder(post.job));
}

void LegionMainSubUI::OnClickExit() {
  const TSM_ARMY_INFO& info = *LegionDataMod::Ins().Info;
  const bool leads = info.Job == eArmyJob_Master;
  // A leader can't leave while others remain. Alone, with Member at 1, they get the dialog that
  // ends the guild instead of the one for leaving it.
  if (leads && info.Member > 1) return UIHelper::ShowToast({L("ID_Legion_Toast_Leader_Exit_Des")});
  UIHelper::PushDialog(
      {.Desc = L(leads ? "ID_Legion_Dialog_End_Des" : "ID_Legion_Dialog_Exit_Des"),
       .OKStr = L("ID_Legion_Leave"),
       .OKCallback = leads ? &DepotStageEvent::SendLegionDestroyToServer : &DepotStageEvent::SendLegionExitToServer,
       .CancelStr = L("ID_Cancel")});
}
