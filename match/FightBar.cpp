/*
 * Lets the player choose a vehicle for a mode and start a battle or a team with it. Offer sets the
 * mode and difficulty, picks a vehicle, restricts the list and has ReloadDatas draw the result;
 * fuel, team and loan events lead to the same redraw. A selection in the list comes back through
 * OnSelectVehicle, which also keeps it outside the page. Both ways into battle ask Allows and then
 * check the fuel before a request goes to the server. LoadResource has to come first, since the
 * other steps use the parts that it finds.
 */
#include "match/FightBar.h"

#include "base/Format.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "lobby/main/Arrival.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "match/MatchFuel.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Vehicles.h"
#include "rules/battle/ModeFuel.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>
#include <map>

namespace {
// By page. A battle destroys the pages, and afterwards the player is back on theirs.
struct ChosenToFight : LoginDatas<ChosenToFight> {
  // The key is the name of the page's root object, see Chosen. A null vehicle means that nothing
  // has been chosen on that page.
  std::map<std::string, VehicleDatas::Vehicle> on;
};

// The player may have lost the vehicle since they chose it, or taken it out of the list for battles.
bool StillFights(const VehicleDatas::Vehicle& vehicle) {
  return vehicle && vehicle->IsBattleList() && !vehicle->VehicleTimeOut;
}
}  // namespace

void LimitVehicleItem::ReloadDatas(std::uint32_t type) {
  UpdateLabel("VehicleLimitLabel", L(Format("ID_VehicleType_{0}", type)));
  UpdateSprite("VehicleLimitType", UICommonUtil::GetVehicleType(int(type)));
}

void FightBar::LoadResource() {
  need("BotLeftbgSprite", mStart).click(this, &FightBar::OnStarMatch);
  need("BotRightSprite").click(this, &FightBar::OnTeamMatch);
  need("TimeIcon").click(this, &FightBar::OnClickVehicle);
  mPicker = AddSubUI<VehicleSelectionUILogic>("VehiclePicker");
  mPicker->OnSelect = {this, &FightBar::OnSelectVehicle};
  mPicker->OnlyReady();
  mKinds = AddSubUI<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  mPages = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
}

void FightBar::ShowUI(const Param& param) {
  Listen(MatchDatas::Ins().onFuelInfoUpdate, &FightBar::ReloadDatas);
  Listen(VehicleEvents::Ins().OnReceiveVehicleTimeout, &FightBar::ReloadDatas);
  for (const TeamRoomKind& room : TeamRooms()) Listen(room.team().changed, &FightBar::ReloadDatas);
  Screen::ShowUI(param);
  // Besides closing the list, this brings back the start button and decides whether the mode has a
  // team button.
  ShowPicker(false);
}
void FightBar::HideUI() {
  ShowPicker(false);
  mPages->HideUI();
  Screen::HideUI();
}

// Players can start one mission after another from here, so promotions are celebrated here too.
void FightBar::OnUpdate(float) { Arrival::Ins().CelebrateOver(GetRootOwner()); }

bool FightBar::Restrict(VehicleSelectionUILogic& list, std::uint32_t mode) {
  std::vector<EVehicleType> kinds;
  for (const std::uint32_t type : Admitted(mode)) kinds.push_back(EVehicleType(type));
  // Read before kinds is moved into the filter below, after which its content can't be relied on.
  const bool all = kinds.empty();
  list.OfAllKinds(!all);
  list.FilterVehicleByVehicleType(std::move(kinds));
  return all;
}

void FightBar::Offer(std::uint32_t mode, int difficulty) {
  // The mode and difficulty come first: FirstChoice, ShowMoney and ReloadDatas all read them.
  mMode = mode;
  mDifficulty = difficulty;
  mSelectVehicle = FirstChoice();  // the player may have selected another one in the hall since
  mAllKinds = Restrict(*mPicker, mode);
  ShowMoney();
  ReloadDatas();
}

// Before missions, gold buys cards.
void FightBar::ShowMoney() {
  using namespace PROTO_ITEMPACK;
  const StdTeamMode* team = Team();
  if (!team || ModeFuel::CostOf(*team) == 0) return;
  // Made when a mode first costs fuel and then kept; later calls only change which currencies it
  // shows.
  if (!mMoney)
    mMoney = std::make_unique<PlayerCurrencyUI>(GetUIGameObject(GetOwner()->GetGameObject(), "RoleCurrencyGrid"), this);
  std::vector<std::int32_t> types{CurrencyType_Medals};
  if (PVEDataManager::IsMission(team)) types.push_back(CurrencyType_Gold);
  mMoney->ReloadDatas(types);
}

// While rewarded times remain, nothing is spent. After that a mission still counts as unspent as
// long as IsFirstCompleteByDiff holds for this difficulty, a race is spent at once, and other
// modes never are.
bool FightBar::IsSpent() const {
  const PVEDataManager& pve = PVEDataManager::Ins();
  if (pve.GetPveSurplusTimes(mMode) > 0) return false;
  if (PVEDataManager::IsMission(Team())) return !pve.IsFirstCompleteByDiff(mMode, mDifficulty);
  return EMatchMode(mMode) == EMatchMode::EMatchModeRace;
}

void FightBar::ReloadDatas() {
  if (mSelectVehicle && !StillFights(mSelectVehicle)) mSelectVehicle = FirstChoice();  // a loan has ended
  UpdateActive("VehicleIcon", bool(mSelectVehicle));
  UpdateActive("AddIcon", !mSelectVehicle);
  UpdateLabel("SelectVehicleName", L(mSelectVehicle ? mSelectVehicle->VehicleData()->name : "ID_VehicleSelectPrompt"));
  if (mSelectVehicle)
    UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(mSelectVehicle->VehicleData()->item_icon));
  mPicker->HighlightUserVehicle(mSelectVehicle);
  mPages->ShowUI(mSelectVehicle ? int(mSelectVehicle->VehicleType()) : 0);

  UpdateLabel("UI_PveTeamLabel", L(OwnTeamRoom() ? "ID_BackTeam" : "ID_TeamFight"));
  const StdTeamMode* team = Team();
  // Without a row for the mode there is no price, so the fuel counts as enough.
  const bool enough = !team || MatchFuel::IsEnough(*team), waits = !mWait.empty();
  const std::int64_t cost = team ? ModeFuel::CostOf(*team) : 0;
  // At a cost of 10 with 5 in stock, ready is false: the button turns quiet and MissingNum shows
  // 10 in the "bad" ink. With enough fuel but spent rewards it is quiet too, yet the number keeps
  // the "text" ink. This only changes the look; OnStarMatch doesn't ask IsSpent.
  const bool ready = enough && !waits && !IsSpent(), costs = cost > 0;
  UpdateActive("Cost", costs && ready);
  UpdateActive("Missing", team && !ready && !waits);  // a red number can't be read on the golden button
  UpdateActive("MissingCost", costs);
  UpdateNormalSprite(mStart, ready ? "button.main" : "button.quiet");
  UpdateActive("UI_PveSingleLabel", ready);
  UpdateActive("WaitLabel", waits);
  UpdateLabel("WaitLabel", mWait);
  // Both groups with the price are already hidden at this point, so their numbers may stay as they
  // were.
  if (!team) return;
  UpdateLabel("UI_CostNumLabel", std::to_string(cost));
  UpdateLabel(Find<engine::Label>("MissingNum"), std::to_string(cost), UICommonUtil::Ink(enough ? "text" : "bad"));
}

void FightBar::Wait(std::string until) {
  // The same text again costs no redraw, so a countdown may call this as often as it likes.
  if (mWait == until) return;
  mWait = std::move(until);
  ReloadDatas();
}

const StdTeamMode* FightBar::Team() const {
  return PVEDataManager::GetTeamModeDataByBattleModeAndDiff(mMode, mDifficulty);
}

// ---- choosing the vehicle

std::vector<std::uint32_t> FightBar::Admitted(std::uint32_t mode) {
  const auto* row = GetMetaData<StdRoomMatchMode>(mode);  // a race may be for one kind on all days
  // The fixed kind of a race goes before the limits of the day; a vehicletype of 0 leaves the
  // choice to them.
  if (row && row->vehicletype > 0 && EMatchMode(mode) == EMatchMode::EMatchModeRace)
    return {std::uint32_t(row->vehicletype)};
  const auto* today = PVEDataManager::Ins().GetDayModeByBattleMode(mode);
  return today ? std::vector<std::uint32_t>(today->VehicleLimit.begin(), today->VehicleLimit.end())
               : std::vector<std::uint32_t>();
}

// The first access adds a null entry for the page. Callers assign through the reference, which is
// how a choice gets stored.
VehicleDatas::Vehicle& FightBar::Chosen() {
  return ChosenToFight::Ins().on[std::string(GetRootOwner()->GetGameObject()->name)];
}

// Both copies have to go, or FirstChoice would find the stored one again. Nothing is redrawn here.
void FightBar::Forget() {
  mSelectVehicle = nullptr;
  Chosen() = nullptr;
}

// The stored choice must be of an admitted kind and still fit for battle; the vehicle in the hall
// only needs an admitted kind. If today admits {1, 2} and the stored one is of kind 3, the hall's
// vehicle is taken if it is of kind 1 or 2, otherwise null, and the bar asks for a selection.
VehicleDatas::Vehicle FightBar::FirstChoice() {
  const auto admitted = [types = Admitted(mMode)](const VehicleDatas::Vehicle& vehicle) {
    return vehicle && (types.empty() || std::ranges::count(types, std::uint32_t(vehicle->VehicleType())));
  };
  const auto chosen = Chosen(), own = SelectedVehicle::Ins().Get();
  if (admitted(chosen) && StillFights(chosen)) return chosen;
  return admitted(own) ? own : nullptr;
}

void FightBar::OnSelectVehicle(VehicleDatas::Vehicle vehicle) {
  Chosen() = mSelectVehicle = std::move(vehicle);
  ShowPicker(false);
  ReloadDatas();
}

void FightBar::OnClickVehicle() { ShowPicker(!mPicker->IsVisible()); }

void FightBar::ShowPicker(bool shown) {
  shown ? mPicker->ShowUI({}) : mPicker->HideUI();
  const bool filters = shown && mAllKinds;
  filters ? mKinds->ShowUI({}) : mKinds->HideUI();
  if (UpdateActive("BottomAnchor", shown) && shown) SlideIn(Find<engine::Node>("BottomAnchor"));
  UpdateActive("BotLeftbgSprite", !shown);  // the list covers the start button
  const StdTeamMode* team = Team();
  // Modes for a single player have no team button, and the open list hides it in any mode.
  UpdateActive("BotRightSprite", !shown && team && team->team_count > 1);
}

// ---- starting the battle

void FightBar::OnStarMatch() {
  if (Allows && !Allows()) return;
  const StdTeamMode* team = Team();
  // Need shows its own dialog when fuel is lacking, so leaving silently is enough here.
  if (!team || !MatchFuel::Need(*team)) return;
  // The request carries a vehicle's id, so without a vehicle the list opens instead and nothing is
  // sent.
  if (!mSelectVehicle) {
    ShowPicker(true);
    return UIHelper::ShowToast({.mDesc = L("ID_PleaseSelectVehicle"), .mColor = {1, 0.3f, 0.25f, 1}, .mTime = 0.75f});
  }
  MatchDatas::Ins().SingleModeSelect = mMode;
  DepotStageEvent::SendToServerCreateAlone(std::uint32_t(team->mode_id), std::uint32_t(mSelectVehicle->Id()));
}

void FightBar::OnTeamMatch() {
  // Asked first, so that players can return to their team even when they may not start a new
  // battle or lack the fuel.
  if (const TeamRoomKind* own = OwnTeamRoom()) return own->open();
  if (Allows && !Allows()) return;
  const StdTeamMode* team = Team();
  if (!team || !MatchFuel::Need(*team)) return;
  // The request carries only the mode, so the vehicle is put aside here before it is sent. Unlike
  // a battle alone, a team can begin without one; the id is then 0.
  VehicleForTeam::Ins().mode = std::uint32_t(team->mode_id);
  VehicleForTeam::Ins().vehicle = mSelectVehicle ? std::uint32_t(mSelectVehicle->Id()) : 0;
  DepotStageEvent::SendToServerCreatPVEteam(std::uint32_t(team->mode_id));
}
