/*
 * Shows a player's profile: one's own while otherRoleID_ is empty, otherwise that of the role in
 * it. ShowUI settles whose it is and subscribes to changes, ReloadDatas sets the buttons and asks
 * OtherRoles for the person, and ShowPerson fills the page with the help of ShowRank, ShowLadder
 * and RefreshCountryFlag. For oneself, several values come from local state such as GlobalDatas
 * instead of the fetched abstract. Later events redraw the page or a part of it, and close the
 * name or country panel once its change has gone through.
 */
#include "social/profile/UserInfoUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "lobby/ranks/UserMilitaryAwardLogic.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "resources/looks/Vehicles.h"
#include "social/profile/ChangeCountryFlagLogic.h"
#include "social/profile/ChangeNameLogic.h"
#include "social/share/ShareManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/LobbyState.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/guild/PostName.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PersonName.h"
#include "state/social/share/ShareRequests.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_ranking.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/people/TitleHeadControl.h"
#include "widgets/rankings/SeasonLadderAwardUILogic.h"

#include <algorithm>

class TitleNameUILogic;

namespace {

using PROTO_ROLEABSTRACT::stRoleAbstract;

std::string TextOr(const std::string& text) { return text.empty() ? L("ID_None") : text; }
std::string Percent(float value) { return GameUtil::Localized(value) + "%"; }

// One entry for each class, in the order of the rows on the page. The first number is the count of
// vehicles from the abstract, which ShowPerson replaces on one's own profile.
std::vector<VehicleStatics> ClassesOf(const stRoleAbstract& about) {
  return {{EVehicleType::Vehicle_Razi, about.razi_count, about.razi_use, about.razi_win},
          {EVehicleType::Vehicle_Helicopter, about.helicopter_count, about.helicopter_use, about.helicopter_win},
          {EVehicleType::Vehicle_Vavova, about.vavova_count, about.vavova_use, about.vavova_win},
          {EVehicleType::Vehicle_Artillery, about.artillery_count, about.artillery_use, about.artillery_win}};
}

// Counts the player's own vehicles of one class. An owned vehicle without a table row has no known
// class and is not counted.
std::uint32_t InGarage(EVehicleType type) {
  return std::uint32_t(std::ranges::count_if(VehicleDatas::Ins().CurVehiclesHaveList, [type](const auto& own) {
    const StdVehicle* row = own->VehicleData();
    return row && row->type == int(type);
  }));
}

// The order here is the order on the page: ShowPerson cuts the list in the middle and gives each
// grid one half, so an entry added or moved can push another into the other grid.
std::vector<StatisticsFigure> FiguresOf(const OtherRoleInfo& who) {
  const stRoleAbstract& about = who.about;
  return {{"ID_Statistics_BattleCount", std::to_string(about.battle_count)},
          {"ID_Statistics_WinCount", std::to_string(about.win_count)},
          {"ID_Statistics_FailCount", std::to_string(about.lose_count)},
          {"ID_Statistics_TotalWinRate", Percent(OtherRoleInfo::GetRate(about.rate_total))},
          {"ID_Statistics_DestroyCount", std::to_string(about.atk_kill)},
          {"ID_Statistics_BeDestroyCount", std::to_string(about.die_count)},
          {"ID_Statistics_HitCount", Percent(who.atk_hit_rate())},
          {"ID_Statistics_MostDestroyCount", std::to_string(about.max_kill)},
          {"ID_Statistics_AverageDestroyCount", std::to_string(about.average_kill)},
          {"ID_Statistics_HighestDamage", std::to_string(about.max_atk_out)},
          {"ID_Statistics_AverageDamage", std::to_string(about.average_out)},
          {"ID_Statistics_MvpTime", std::to_string(about.mvp_count + about.mvp_rank)}};
}

}  // namespace

// Defeats are not delivered for a class but derived: 50 battles with 30 wins show 20. The counts
// are unsigned, so this relies on wins never exceeding battles.
void VehicleStaticsItem::ReloadDatas(VehicleStatics done) {
  UpdateSprite("TypeIcon", UICommonUtil::GetVehicleType(int(done.type)));
  UpdateLabel("VehicleCount", Format("× {0}", done.vehicles));
  UpdateLabel("BattleTime", Format(L("ID_JoinBattleTime"), done.battles));
  UpdateLabel("WinTime", std::to_string(done.wins));
  // Draws and melees are among them, but not in the defeats of all battles.
  UpdateLabel("FailTime", std::to_string(done.battles - done.wins));
}

void StatisticsItem::ReloadDatas(StatisticsFigure figure) {
  UpdateLabel("DataName", L(figure.name));
  UpdateLabel("DataNum", figure.value);
}

void UserInfoUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", playerCurrency_, this);
  playerCurrency_->ShowUsual();
  need("VehicleGrid", vehicleList_);
  need("StatisticsGrid", statistics_[0]);
  need("StatisticsGrid2", statistics_[1]);
  changeNameLogic_ = AddSubUI<ChangeNameLogic>("ChangeNamePart");
  changeFlagLogic_ = AddSubUI<ChangeCountryFlagLogic>("FlagPart");
  militaryAwards_ = AddSubUI<UserMilitaryAwardLogic>("MilitaryAwardPanel");
  ladderAwards_ = AddSubUI<SeasonLadderAwardUILogic>("LadderAwardPanel");
  need("Rank").click({*this, [this](const Ref<engine::Node>&) {
                        // Tested at the tap and not when wiring, because the same screen shows
                        // one's own profile at one time and somebody else's at another.
                        if (IsOwn()) PushUIBase(militaryAwards_);
                      }});
  need("LadderAwardButton").click({*this, [this](const Ref<engine::Node>&) { PushUIBase(ladderAwards_); }});
  need("HistoryButton").click({*this, [](const Ref<engine::Node>&) { UICommon::ShowQuickUI({QUI_Career}); }});
  need("ChangeNameBut").click({*this, [this](const Ref<engine::Node>&) { PushUIBase(changeNameLogic_); }});
  need("ChangePosBut").click({*this, [this](const Ref<engine::Node>&) { PushUIBase(changeFlagLogic_); }});
  need("shareButton").click({*this, [](const Ref<engine::Node>&) { DepotStageEvent::SendToServerVehicleMoment(0); }});
  for (const char* button : {"HeadParent", "ThemesButton"})
    need(button).click({*this, [this](const Ref<engine::Node>&) {
                          if (IsOwn()) UISubsystem::PushUIPlugin<TitleNameUILogic>();
                        }});
}

void UserInfoUILogic::ShowUI(const Param& param) {
  // Opened for A, covered and then shown again without a parameter, the screen keeps A. Opened
  // without one while not covered, it clears the role and so shows the player's own profile.
  if (param || !IsCovered()) otherRoleID_ = DataAs<std::string>(param);  // otherwise they return to this profile
  auto& events = DepotStageEvent::Events::Ins();
  Listen(events.OnReceiveChangeName, &UserInfoUILogic::OnReceiveChangeNameResult);
  Listen(events.OnReceiveChangeCountry, &UserInfoUILogic::OnReceiveChangeCountryResult);
  Listen(OtherRoles::Ins().changed, &UserInfoUILogic::OnPerson);
  Listen(SeasonDataManager::Ins().changed, &UserInfoUILogic::OnSyncFunctionSwitchState);
  Listen(TitleNameManager::Ins().OnReceiveTitleInfoCallBack, &UserInfoUILogic::ReloadDatas);
  Screen::ShowUI(param);
}
void UserInfoUILogic::HideUI() {
  // The panels on top are dropped only when the profile really goes away. While another screen
  // covers it they stay for the return.
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

void UserInfoUILogic::ReloadDatas() {
  OnSyncFunctionSwitchState();
  // An empty otherRoleID_ means the player themselves, but OtherRoles has to be asked with a real
  // id.
  const std::string role = IsOwn() ? GlobalDatas::Datas().Uid : otherRoleID_;
  OtherRoles& people = OtherRoles::Ins();
  // Until the answer, instead of the player whom the screen showed before.
  if (const auto known = people.GetOtherRoleInfo(role); known && IsOwn()) ShowPerson(*known);
  // The screen may show another player by the time of the answer.
  people.GetOtherRoleInfo(role,
                          {*this,
                           [this, asked = otherRoleID_](const OtherRoleInfo& who) {
                             // Asked for A and now showing B, the comparison fails and A's answer
                             // is dropped. On one's own profile both sides are empty and match.
                             if (asked == otherRoleID_ && IsVisible()) ShowPerson(who);
                           }},
                          IsOwn());
}

// They may have joined a guild meanwhile, for example.
void UserInfoUILogic::OnPerson(const std::string& role) {
  // Changes are announced for other people too. One's own come under Uid, so comparing with
  // otherRoleID_ alone would miss them, as it is empty then.
  if (role != (IsOwn() ? GlobalDatas::Datas().Uid : otherRoleID_)) return;
  if (const auto who = OtherRoles::Ins().GetOtherRoleInfo(role)) ShowPerson(*who);
}

// Runs at the start of ReloadDatas and again when the season data change, so the buttons follow
// both whose profile this is and which functions are open.
void UserInfoUILogic::OnSyncFunctionSwitchState() {
  UpdateActive("ChangeNameBut", IsOwn() && GlobalConfig::Ins().EnableChangeName);
  UpdateActive("ChangePosBut", IsOwn());
  UpdateActive("ThemesButton", IsOwn());
  UpdateActive("RankAwards", IsOwn());
  UpdateActive("LadderAwardButton", IsOwn());
  UpdateActive("HistoryButton", IsOwn() && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Career)));
  UpdateActive("LadderRed", SeasonDataManager::Ins().IsShowRed());
  // IsSelf covers the case in which the player's own role was passed in: otherRoleID_ is then not
  // empty, so IsOwn is false although the profile is theirs.
  UpdateActive("shareButton", ShareManager::GetTotalOnOff() && (IsOwn() || GlobalDatas::Datas().IsSelf(otherRoleID_)));
}

// May run several times in one visit, for known data, for the answer and for later changes. So it
// also clears or hides what this player lacks, instead of counting on a fresh page.
void UserInfoUILogic::ShowPerson(const OtherRoleInfo& who) {
  const GlobalDatas& player = GlobalDatas::Datas();
  const stRoleAbstract& about = who.about;
  UpdateLabel("RoleName", IsOwn() ? player.Name : PersonName(who));
  // Written as empty for others, since the labels may still hold the player's own date and number
  // from an earlier visit.
  UpdateLabel("CreatTime", IsOwn() ? Format(L("ID_RoleCreatTime"), GameUtil::DateText(player.CreateTime)) : "");
  UpdateLabel("UserId", IsOwn() ? Format("ID: {0}", player.RoleNumID) : "");
  UpdateActive("VIP_Level", about.vip_level > 0);
  UpdateSprite("VIP_Level", UICommonUtil::GetVipSprite(about.vip_level));
  RefreshCountryFlag(IsOwn() ? player.country : about.country);
  // A rank of 0 is raised to 1, so ShowRank does not have to look up rank 0.
  ShowRank(std::max(IsOwn() ? player.Militaryrank() : about.Level, 1u));
  UpdateActive("LegionName", !about.army_name.empty());
  UpdateActive("LegionJob", !about.army_name.empty());
  UpdateLabel("LegionName", Format(L("ID_Tip_Value"), L("ID_WorkLegion"), about.army_name));
  UpdateLabel("LegionJob", Format(L("ID_Tip_Value"), L("ID_LegionPosition"), PostName(about.army_job)));
  const TitleHeadControl head(Find<engine::Node>("BasicsInfo"));
  // Left empty for others, and possibly empty for oneself; in both cases the head and the banner
  // below fall back to what the abstract says.
  const std::vector<std::uint32_t> looks = IsOwn() ? TitleNameManager::Ins().Looks() : std::vector<std::uint32_t>();
  looks.empty() ? head.ReloadTitleHeadData(about) : head.ReloadTitleHeadData(looks);
  UpdateActive("Banner", looks.empty() ? about.title || about.background
                                       : TitleHeadControl::OfKind(looks, PROTO_TITLE::eTitleType_Title) ||
                                             TitleHeadControl::OfKind(looks, PROTO_TITLE::eTitleType_Backgroud));
  UpdateActive("TitleRedPoint", IsOwn() && TitleNameManager::Ins().HasNew());
  ShowLadder(who);
  std::vector<VehicleStatics> classes = ClassesOf(about);
  // One's own vehicles are counted in the garage, so the number agrees with what the player has
  // now. Battles and wins still come from the abstract.
  if (IsOwn())
    for (VehicleStatics& one : classes) one.vehicles = InGarage(one.type);
  vehicleList_.Show(std::move(classes), &VehicleStaticsItem::ReloadDatas);
  const std::vector<StatisticsFigure> figures = FiguresOf(who);
  // The 12 figures split into 6 and 6. With 13 the division would round down, giving 6 to the
  // first grid and 7 to the second.
  const auto half = figures.begin() + std::ssize(figures) / 2;
  statistics_[0].Show(std::vector(figures.begin(), half), &StatisticsItem::ReloadDatas);
  statistics_[1].Show(std::vector(half, figures.end()), &StatisticsItem::ReloadDatas);
}

void UserInfoUILogic::ShowRank(std::uint32_t rank) {
  const StdRoleInfo* row = UICommonUtil::GetRoleInfo(rank);
  // Progress is shown only on one's own profile, for a rank that has a row, needs experience and
  // is not the highest. The later lines rely on this: where grows is true, row is not null and its
  // exp is above 0.
  const bool highest = UICommonUtil::IsMaxMilitaryRank(rank), grows = IsOwn() && row && row->exp > 0 && !highest;
  // Capped at what the rank needs: 1200 points with 1000 needed show as 1000/1000, and the bar
  // does not go past full.
  const std::int64_t exp = grows ? std::min<std::int64_t>(GlobalDatas::Datas().Exp, row->exp) : 0;
  UpdateLabel("MilitaryRank", Format(L("ID_Lv"), rank));
  UpdateLabel("MilitaryRankName", UICommonUtil::GetMilitaryRankName(rank));
  for (const char* picture : {"Insignia", "MilitaryRankSp"})
    UpdateTexture(picture, UICommonUtil::MilitaryRankPicture(rank));
  // Three cases: numbers while the rank can grow, a text for one's own highest rank, and otherwise
  // nothing.
  UpdateLabel("Exp", grows ? Format("{0}/{1}", exp, row->exp) : IsOwn() && highest ? L("ID_HighestRank") : "");
  // With 350 of 1000 the bar is filled to 0.35. Without growth it is full, which also avoids a
  // division by a missing or zero requirement.
  UpdateFillAmount(Find<engine::Sprite>("MilitaryRankProcess"), grows ? float(exp) / float(row->exp) : 1);
  UpdateActive("MilitaryRankProcess", IsOwn());  // nobody knows how far others are
}

void UserInfoUILogic::ShowLadder(const OtherRoleInfo& who) {
  // The team part needs both a ladder for this player and a season with IsSingleOrTeam set; only
  // then does the first part get the label for playing alone.
  const bool open = who.HasLadder(), two = open && SeasonDataManager::Ins().IsSingleOrTeam;
  UpdateLabel("LadderLabel", L(two ? "ID_LadderAlone" : "ID_Ladder"));
  UpdateTexture("LadderRankSp", GamePathHelper::GetIconPath(who.rank_SportIcon()));
  // Without a ladder the name becomes the text for none, by way of TextOr, and the score stays
  // blank.
  UpdateLabel("LadderName", TextOr(open ? who.rank_SportName() : ""));
  UpdateLabel("LadderScore", open ? std::to_string(who.LadderScore()) : "");
  UpdateActive("LadderRankSp", open);
  UpdateActive("Rate", open);
  UpdateActive("Team", two);
  // The team fields are filled even when two is false; what decides whether they are seen is the
  // Team node above.
  UpdateTexture("TeamRankSp", GamePathHelper::GetIconPath(who.rank_TeamSportIcon()));
  UpdateLabel("TeamName", TextOr(who.rank_TeamSportName()));
  UpdateLabel("TeamScore", std::to_string(who.about.rank_team));
  UpdateLabel("WinRate", Percent(OtherRoleInfo::GetRate(who.about.rate_rank)));
}

void UserInfoUILogic::RefreshCountryFlag(std::uint32_t country) {
  const StdCountryFlag* row = GetMetaData<StdCountryFlag>(country);
  // A country without a table row gets a dash for its name, while the picture is still looked up
  // by the number.
  UpdateLabel("Position", Format(L("ID_Position"), row ? L(row->name) : "–"));
  UpdateTexture("Flag", UICommonUtil::CountryFlagPicture(int(country)));
}

// ---- changes that the server has accepted

void UserInfoUILogic::OnReceiveChangeNameResult() {
  // PopUIBase is not told which panel to close, so this makes sure that the name panel is open
  // before something is popped.
  if (changeNameLogic_->IsVisible()) PopUIBase();
  // Reads the name from GlobalDatas, which must therefore hold the new one before the event is
  // raised. Somebody else's profile keeps its label.
  if (IsOwn()) UpdateLabel("RoleName", GlobalDatas::Datas().Name);
}
void UserInfoUILogic::OnReceiveChangeCountryResult() {
  if (changeFlagLogic_->IsVisible()) PopUIBase();
  // Likewise needs the new country in GlobalDatas first. Only the flag and its label are redrawn,
  // without asking for the person again.
  if (IsOwn()) RefreshCountryFlag(GlobalDatas::Datas().country);
}
