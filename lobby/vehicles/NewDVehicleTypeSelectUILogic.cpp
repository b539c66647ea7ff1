/*
 * Lets the player pick a vehicle type from a list that folds out under a button. The choice lives
 * in VehicleKind, not in this screen, and its OnChange tells the vehicle lists to filter again.
 * ReloadDatas runs on each vehicle event and after a choice: it hides the button when it isn't
 * needed, drops a filter that no longer matches, and then redraws the button.
 */
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"

#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"

namespace {

struct Look {
  DepotVehicleSelectType kind;
  std::string_view text, sprite;
};
using enum DepotVehicleSelectType;
constexpr Look kLooks[] = {
    {ID_ALL, "ID_ALL", "tp_zaiju_quanbu"},
    {ID_Razi, "ID_Razi", "tp_zaiju_tanke"},
    {ID_Helicopter, "ID_Helicopter", "tp_zaiju_feixing"},
    {ID_Vavova, "ID_Vavova", "tp_zaiju_zhaungjia"},
    {ID_VehicleArtillery, "ID_VehicleArtillery", "tp_zaiju_daodanche"},
    {ID_TimeLimit, "ID_TimeLimit", "tp_pi_shijian"},
};
// A kind needs an entry in kLooks before it is used here, because the search result is
// dereferenced directly.
const Look& LookOf(DepotVehicleSelectType kind) { return *std::ranges::find(kLooks, kind, &Look::kind); }

}  // namespace

void NewDVehicleTypeSelectUILogic::DVTypeItem::ReloadDatas(DepotVehicleSelectType kind) {
  mTData = kind;
  UpdateSprite("IconSprite", std::string(LookOf(kind).sprite));
  UpdateLabel("Label", L(LookOf(kind).text));
}

void NewDVehicleTypeSelectUILogic::LoadResource() {
  need("TSScrollView", mTSScrollView);
  need("TSScrollView", mDownItems);
  need("CurSelectType").click(this, &NewDVehicleTypeSelectUILogic::OnStarSelect);
  mDownItems.OnNew([this](DVTypeItem& cell) { cell.OnSelect = {this, &NewDVehicleTypeSelectUILogic::SelectType}; });
}

void NewDVehicleTypeSelectUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  UpdateActive(mTSScrollView, false);
  VehicleEvents& events = VehicleEvents::Ins();
  for (auto* event : {&events.OnReceiveAddVhicle, &events.OnReceiveDelVhicle, &events.OnReceiveUpdateVehicle})
    Listen(*event, &NewDVehicleTypeSelectUILogic::OnVehicle);
  Listen(events.OnReceiveVehicleList, &NewDVehicleTypeSelectUILogic::ReloadDatas);
}

void NewDVehicleTypeSelectUILogic::ReloadDatas() {
  constexpr std::size_t kSeen = 4;
  // With four vehicles the filter is hidden, with five it appears.
  const bool needed = VehicleDatas::Ins().CurVehicleBattleList().size() > kSeen;
  UpdateActive(mRoot->Parent(), needed);
  // Nobody could bring back vehicles that a hidden filter leaves out, or find out why the list is empty.
  DepotVehicleSelectType& chosen = VehicleKind::Ins().chosen;
  if (chosen != ID_ALL && (!needed || AVehicleHelper::FilterVehicleBySelectType(chosen).empty())) {
    chosen = ID_ALL;
    VehicleKind::Ins().OnChange();
  }
  const Look& look = LookOf(VehicleKind::Ins().chosen);
  UpdateSprite("TypeSprite", std::string(look.sprite));
  UpdateLabel("TypeLabel", L(look.text));
}

void NewDVehicleTypeSelectUILogic::OnStarSelect() {
  std::vector<DepotVehicleSelectType> kinds;
  // ID_ALL is offered even if no vehicle matches; the other types need at least one vehicle.
  for (const Look& look : kLooks)
    if (look.kind == ID_ALL || !AVehicleHelper::FilterVehicleBySelectType(look.kind).empty())
      kinds.push_back(look.kind);
  mDownItems.Show(std::move(kinds), &DVTypeItem::ReloadDatas);
  const bool opens = !mTSScrollView->ActiveSelf();
  SoundReplace::PlayUISound(opens ? "打开筛选按钮" : "关闭筛选");
  UpdateActive(mTSScrollView, opens);
}

void NewDVehicleTypeSelectUILogic::SelectType(DepotVehicleSelectType kind) {
  UpdateActive(mTSScrollView, false);
  // The choice is stored first because ReloadDatas reads it, and may set it back to ID_ALL if its
  // vehicles are gone. Listeners called after that see the final value.
  VehicleKind::Ins().chosen = kind;
  ReloadDatas();
  VehicleKind::Ins().OnChange();
}
