/*
 * Runs the garage page of one vehicle: it fills the columns from curAvehicle_, opens feature
 * panels over them, and leads through preview and celebration of a new rank. Requests go to the
 * server, and its answers come back as events that mostly end in ReloadDatas, which redraws the
 * page. Previews and celebrations share a dark hall that EnterDarkHall and LeaveDarkHall switch on
 * and off. When another screen covers this one, HideUI records the open panels in leftOpen_ and
 * reopen_, and ShowUI restores them. AimAt clears reopen_, so whoever opens a panel must set it
 * afterwards.
 */
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/scroll/scroll_view.h"
#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"
#include "garage/vehicles/screens/VehicleSubPartUpgradeUILogic.h"
#include "garage/vehicles/screens/VehicleToGet.h"
#include "garage/vehicles/screens/VehicleUpgradeEffectLogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneDarker.h"
#include "lobby/showroom/SceneWall.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_MEMBER.h"
#include "resources/looks/Ink.h"
#include "rules/garage/VehicleWays.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "state/garage/advance/AdvancePartParam.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/lobby/GuideDatas.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TitleUILogic.h"
#include "widgets/growth/VehiclePanels.h"
#include "widgets/obtain/NewVehicles.h"
#include "widgets/tips/TipData.h"

#include <algorithm>
#include <utility>

using namespace PROTO_VEHICLE;

namespace {

constexpr const char* kAround[] = {"TweenUp", "TweenRight", "TweenBottom",
                                   "Rewards"};  // hidden while the next rank is previewed

// Callers test the result before they use it.
Ref<DepotCameraFollow> HallCamera() {
  return DepotCameraFollow::Of(DepotVehicleDatas::Ins().GetCurDepotVehicle().get());
}

}  // namespace

// A small button in the right column.
class VehicleUpgradeUILogic::SignCell : public ChoiceCell<const VehicleButton*> {
public:
  using ChoiceCell::ChoiceCell;

  // ShowRed and ShowWait read mTData, so it has to be set before they are called. The callbacks
  // on, red, caption and waits are optional, and each is tested before its call.
  void Show(const VehicleButton& button, const AVehicle& vehicle) {
    mTData = &button;
    RootObj->name = button.name;
    UpdateSprite("Icon", Format("garage.{0}", button.name));
    UpdateActive("SelectSprite", button.on && button.on(vehicle));
    ShowRed(vehicle);
    NameSign(RootObj, Format("garage.{0}", button.name), button.caption ? button.caption(vehicle) : L(button.text));
    ShowWait();
  }
  void ShowRed(const AVehicle& vehicle) { UpdateActive("RedState", mTData->red && mTData->red(vehicle)); }
  // A button without a wait gets an empty fill.
  void ShowWait() { UpdateFillAmount(Find<engine::Sprite>("WaitSprite"), mTData->waits ? float(mTData->waits()) : 0); }
};

void VehicleUpgradeUILogic::LoadResource() {
  // Closing goes through Close(), which may only take back one step instead of leaving the screen.
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { Close(); }};
  ShowsNewVehicles(*this, [this] { return ShowsNewVehicle(); });
  titleUIL_ = AddSubUI<TitleUILogic>("TweenUp");
  upgradeEffect_ = AddSubUI<VehicleUpgradeEffectLogic>("UnlockInfo");
  need("TweenLeft", upgradeProperty_);
  need("AdvanceParts", advanceParts_);
  advanceParts_->OnClickAdvencePart = {this, &VehicleUpgradeUILogic::OnClickAdvencePart};
  need("VehicleRwardListObj", vehicleRewardUI_);
  need("ShareRankDataShow", viewAllPCMUI_);
  UpdateActive("ShareRankDataShow", false);  // only for other players' vehicles
  need("PartsGrid", rdPartList_);
  need("WeaponGroup", rdEquipList_);
  need("ButsTable", butsTable_);
  need("VskillGrid", vehicleSkills_);
  vehicleSkills_.OnNew([this](VSkillLevUpItem& cell) {
    // The vehicle is read at the tap, not when the cell is made, because the cells outlive a
    // change of curAvehicle_.
    cell.OnSelect = {*this, [this](std::int32_t skill) {
                       UISubsystem::PushUIPlugin<VehicleSkillLevelUpUILogic>(nullptr,
                                                                             VehicleSkillParam{curAvehicle_, skill});
                     }};
  });
  need("BecomesButton").click({*this, [this](const Ref<engine::Node>&) {
                                 if (becomes_) becomes_->open(*this);
                               }});
  need("Bottom", nextRank_);
  nextRank_->OnPreview = {this, &VehicleUpgradeUILogic::ShowPreview};
  nextRank_->OnPart = {this, &VehicleUpgradeUILogic::OnSelectPart};
  rdPartList_.OnNew([this](RDPartItem& cell) { cell.OnSelect = {this, &VehicleUpgradeUILogic::OnSelectPart}; });
  rdEquipList_.OnNew([this](RDEquipItem& cell) { cell.OnSelect = {this, &VehicleUpgradeUILogic::OnSelectEquip}; });
  butsTable_.OnNew([this](SignCell& cell) {
    cell.OnSelect = {*this, [this](const VehicleButton* button) {
                       // A button either acts on the vehicle at once or opens something on this
                       // screen. One without act must therefore have open.
                       button->act ? button->act(*mCurVehicleData()) : button->open(*this);
                     }};
  });
  need("CancleLevelUpButton").text("ID_Cancel").click(this, &VehicleUpgradeUILogic::OnCancleUpgrade);
  need("CanleViewButton").click({*this, [this](const Ref<engine::Node>&) { View(false); }});
  need("PutOnAllEquipButton").click(this, &VehicleUpgradeUILogic::OnPutOnAllEquip);
  need("PutDownAllEquipButton").click(this, &VehicleUpgradeUILogic::OnPutDownAllEquip);
  for (const char* button : {"PutOnAllEquipButton", "PutDownAllEquipButton"})
    swapping_.Holds(Find<engine::Node>(button));
  need("VehicleRankEffect", celebration_);
  for (const VehiclePanels::Row& row : VehiclePanels::Ins().Panels()) {
    const Ref<UIBase> panel = AddSubUI(row.create());
    // The close handler of a panel also removes whatever lies above it. With panels A, B and C
    // open, closing A pops C and B first, and ClosePanel then pops A itself.
    panel->Init(this, row.Make(Find<engine::Node>(row.place)), {*this, [this, panel](const Ref<engine::Node>&) {
                                                                  while (GetSubTopUI() && GetSubTopUI() != panel)
                                                                    PopUIBase();  // those that were opened from it
                                                                  ClosePanel();
                                                                }});
    panel->ActiveRoot(false);
    panels_.push_back({row.name, panel});
  }
  // Has to follow the loop above, which adds the panels as parts of this screen. The panel can
  // move on to another part by itself, and the highlight in the list follows it.
  if (const auto parts = GetSubUI<VehicleSubPartUpgradeUILogic>())
    parts->OnPart = {
        *this, [this](std::size_t part) {
          rdPartList_.Each([part](RDPartItem& cell, int index) { cell.SetHighlight(std::size_t(index) == part); });
        }};
}

// ---- opening and closing

void VehicleUpgradeUILogic::ShowUI(const Param& param) {
  // The parameter may be a VehicleToGet, a vehicle or its table row. Without one, a screen that
  // was only covered keeps its vehicle, and a newly opened one starts from the selected vehicle.
  const auto wanted = param.As<VehicleToGet>();
  if (wanted)
    curAvehicle_ = wanted->vehicle;
  else if (const auto vehicle = param.As<AVehicle>())
    curAvehicle_ = vehicle;
  else if (const auto* row = param.Row<StdVehicle>())
    curAvehicle_ = VehicleDatas::Ins().Of(std::uint32_t(row->id));
  else if (!IsCovered())
    curAvehicle_ = nullptr;  // a task may have led here again from another vehicle's page
  // Also catches a table row for which no vehicle was found.
  if (!curAvehicle_) curAvehicle_ = SelectedVehicle::Ins().Get();
  // A return from a covering screen keeps the view of the highest rank, if the player had chosen
  // it.
  if (!IsCovered()) upgradeProperty_->BeginAnew();
  if (curAvehicle_) {
    DepotVehicleDatas::Ins().CreateDepotVehicle(curAvehicle_);
    // The answer arrives as OnReceiveVehicleDiscount, which reloads the page.
    if (VehicleNextRank::IsForSale(*curAvehicle_))
      NetSubsystem::Send(TCM_VEHICLE_DISCOUNT{.VehicleStdID = std::uint32_t(curAvehicle_->Id())});
  }
  Screen::ShowUI(param);
  SoundReplace::PlayUISound("打开载具升级");
  titleUIL_->ShowUI("ID_Garage");
  IsCovered() ? ShowSides() : View(false);  // another screen came over it
  VehicleEvents& events = VehicleEvents::Ins();
  Listen(events.OnReceiveAddVhicle, &VehicleUpgradeUILogic::OnVehicle);
  Listen(events.OnReceiveDelVhicle, &VehicleUpgradeUILogic::OnVehicleGone);
  Listen(events.OnUpdated, &VehicleUpgradeUILogic::OnVehicleUpdated);
  // A refused request ends the preview, just as the Cancel button does.
  Listen(events.OnRefused, &VehicleUpgradeUILogic::OnCancleUpgrade);
  for (auto* event : {&events.OnReceiveVehicleDiscount, &events.OnReceiveVehicleRemouldUpdate})
    Listen(*event, &VehicleUpgradeUILogic::ReloadDatas);
  for (VoidFunctionCallback* event : ImprovementEvents()) Listen(*event, &VehicleUpgradeUILogic::ReloadDatas);
  Listen(LegionSkillDatas::Ins().changed, &VehicleUpgradeUILogic::ReloadDatas);  // other members raise them
  // The answer may come after the player has left the study.
  Listen(VehicleStudyEvents::Ins().OnStudyChanged, &VehicleUpgradeUILogic::ReloadDatas);
  // Claimed rewards arrive before the tasks' new states, which the button of the promotion shows.
  Listen(VehicleRDPromotionDataManager::Ins().tasks.changed, &VehicleUpgradeUILogic::ReloadDatas);
  // Both are taken out of their members first. The function may call AimAt, which clears reopen_
  // and would destroy the function while it is still running. If the screen was not covered, the
  // old panels are simply dropped here.
  const auto reopen = std::exchange(reopen_, {});
  std::vector<Ref<UIBase>> panels = std::exchange(leftOpen_, {});
  if (IsCovered() && !panels.empty()) {
    if (reopen) {
      reopen();
      reopen_ = reopen;  // the player may leave once more
      // The first entry is the lowest panel, which reopen() has just opened with fresh parameters.
      // Only those above it are left to be pushed.
      panels.erase(panels.begin());
    }
    // From the lowest to the highest, so that they lie above each other as before. Panels that
    // have become outdated meanwhile stay closed.
    for (const Ref<UIBase>& panel : panels)
      if (!panel->IsOutdated()) PushUIBase(panel);
  }
  if (wanted) nextRank_->ToNextRank();
}

void VehicleUpgradeUILogic::HideUI() {
  celebration_->End();
  OnCancleUpgrade();
  // Kept aside because AimAt(nullptr) below clears reopen_. Without an open panel there is nothing
  // to come back to.
  const auto reopen = GetSubTopUI() ? reopen_ : nullptr;
  leftOpen_.clear();
  while (const Ref<UIBase> panel = GetSubTopUI()) {
    // Panels are popped from the top, so each one goes to the front. If B lies above A, B is
    // stored first and A then put before it, which gives A, B.
    leftOpen_.insert(leftOpen_.begin(), panel);
    PopUIBase();
  }
  AimAt(nullptr);
  reopen_ = reopen;
  vehicleRewardUI_->Clear();
  if (const auto camera = HallCamera()) camera->EndFlights();
  // Only a real exit forgets the vehicle and gives the hall back to the player's own. When another
  // screen merely covers this one, curAvehicle_ must survive for the return.
  if (CurHideUIType == HideUIType::Back) {
    View(false);
    SoundReplace::PlayUISound("关闭（退出）载具升级");
    curAvehicle_ = nullptr;
    DepotVehicleDatas::Ins().ShowOwn();
  }
  Screen::HideUI();
}

// Events can arrive while no vehicle is set or before the interface is loaded, and both cases are
// ignored.
void VehicleUpgradeUILogic::ReloadDatas() {
  if (!curAvehicle_ || !IsInitUI()) return;
  const AVehicle& vehicle = *curAvehicle_;
  // While a panel shows another vehicle, the values stay with that one. The rest of the page goes
  // on describing curAvehicle_.
  upgradeProperty_->Reload(lookedAt_ ? lookedAt_ : curAvehicle_, nextRank_->Shown());
  ShowSigns();
  vehicleSkills_.Show(VehicleRemouldData::GetProtoVehicleSkillList(vehicle.Id()),
                      [&vehicle](VSkillLevUpItem& cell, const ProtoVehicleSkill& skill) { cell.Init(vehicle, skill); });
  rdPartList_.Show(std::vector<std::size_t>{0, 1, 2, 3},
                   [&vehicle](RDPartItem& cell, std::size_t part) { cell.Init(vehicle, part); });
  advanceParts_->Init(vehicle);
  vehicleRewardUI_->Show(vehicle);
  // A shared setup that includes members or commanders shows the crew in place of the parts. One
  // without them still shows the parts.
  const bool withCrew = vehicle.SharedSetup && (!vehicle.SharedSetup->All<PROTO_MEMBER::TMember>().empty() ||
                                                !vehicle.SharedSetup->All<PROTO_COMMANDER::TCommander>().empty());
  UpdateActive("VehicleParts", !withCrew);
  UpdateActive("ShareRankDataShow", withCrew);
  if (withCrew) viewAllPCMUI_->Init(vehicle);
  ShowEquipList();
  nextRank_->Show(curAvehicle_);
}

void VehicleUpgradeUILogic::OnUpdate(float) {
  // The waits are redrawn with each update so that they move smoothly. The red marks are only
  // renewed once a second.
  butsTable_.Each([](SignCell& cell, int) { cell.ShowWait(); });
  nextRank_->ShowGlow(!GetSubTopUI());         // it is larger than its button, and would frame a panel
  UpdateActive("BonusPlace", !GetSubTopUI());  // a panel would cover its end on narrow screens
  UpdateActive("PanelRoom", bool(GetSubTopUI()));
}

// At midnight the rewards of study tasks are mailed.
void VehicleUpgradeUILogic::EverySecond() {
  if (curAvehicle_) butsTable_.Each([this](SignCell& cell, int) { cell.ShowRed(*curAvehicle_); });
}

// Distributes the buttons that apply to the vehicle. Once it no longer rises, the first one with a
// caption moves to the large BecomesButton. If A, B and C are shown and B and C have captions, B
// becomes the large one, and A and C stay in the column.
void VehicleUpgradeUILogic::ShowSigns() {
  const AVehicle& vehicle = *curAvehicle_;
  becomes_ = nullptr;
  std::vector<const VehicleButton*> buttons;
  // The cells and becomes_ keep pointers to these entries, so the entries must stay in place while
  // the screen uses them.
  for (const VehicleButton& button : VehiclePanels::Ins().Buttons()) {
    if (button.shown && !button.shown(vehicle)) continue;
    if (button.caption && !becomes_ && !VehicleNextRank::Rises(vehicle))
      becomes_ = &button;
    else
      buttons.push_back(&button);
  }
  butsTable_.Show(std::move(buttons),
                  [&vehicle](SignCell& cell, const VehicleButton* button) { cell.Show(*button, vehicle); });
  UpdateActive("BecomesButton", becomes_ != nullptr);
  if (!becomes_) return;
  // The large button stands out only while its red mark is due, and is quiet otherwise.
  const bool due = becomes_->red && becomes_->red(vehicle);
  const Ref<engine::Node> object = Find<engine::Node>("BecomesButton");
  UpdateNormalSprite(Find<engine::Button>("BecomesButton"), due ? "button.main" : "button.quiet");
  UpdateLabel(GetUIComponet<engine::Label>(object, "Label"), becomes_->caption(vehicle),
              UICommonUtil::Ink(due ? "onmain" : "text"));
  UpdateActive(GetUIGameObject(object, "RedState"), due);
}

void VehicleUpgradeUILogic::ShowEquipList() {
  const AVehicle& vehicle = *curAvehicle_;
  rdEquipList_.Show(
      RDEquipItem::AllOf(vehicle),
      [this](RDEquipItem& cell, const stEquip& equip) {
        cell.Init(*curAvehicle_, equip);
        // curSelectSlot_ is tested first, so that a cell without a slot isn't highlighted when
        // nothing is selected.
        cell.SetHighlight(curSelectSlot_ && cell.Slot() == curSelectSlot_);
      },
      kKeepPlace);
  // Each button is only offered if it would change something. With no swap in either direction
  // their common frame disappears too.
  const bool better = !SwapsOf(vehicle, SwapAll::ForTheBest).empty(),
             weaker = !SwapsOf(vehicle, SwapAll::ForTheWeakest).empty();
  UpdateActive("PutOnAllEquipButton", better);
  UpdateActive("PutDownAllEquipButton", weaker);
  UpdateActive("SwapAll", better || weaker);
}

// The swaps are worked out anew at the tap, since the equipment may have changed after the buttons
// were drawn. While an earlier batch waits for its answer, a tap does nothing.
void VehicleUpgradeUILogic::Swap(SwapAll way) {
  const auto swaps = SwapsOf(*curAvehicle_, way);
  if (swapping_.Waits() || swaps.empty()) return;
  swapping_.Around([&] {
    for (const TCM_REPLACE_EQUIP& swap : swaps) NetSubsystem::Send(swap);
  });
}

// ---- panels

void VehicleUpgradeUILogic::OpenAlone(std::string_view name, Param param) {
  const auto panel = std::ranges::find(panels_, name, &Panel::name);
  if (panel == panels_.end()) return;
  // A panel that is already on top stays open and only receives the new parameter. In any other
  // case all the open ones are closed first. An unknown name opens nothing.
  if (GetSubTopUI() != panel->ui) PopAllUI();
  PushUIBase(panel->ui, param);
}

void VehicleUpgradeUILogic::ClosePanel() {
  PopUIBase();
  // The camera and the highlight are released with the last panel, not with one that was opened
  // above another.
  if (!GetSubTopUI()) AimAt(nullptr);
}

// Takes back one thing per call, in this order: celebration, preview, viewing mode, topmost panel,
// and at last the screen itself. The order matters because the earlier states hide the later ones.
void VehicleUpgradeUILogic::Close() {
  if (celebration_->Runs()) return celebration_->End();
  if (nextRank_->Previews()) return OnCancleUpgrade();
  if (IsViewing()) return View(false);
  if (GetSubTopUI()) return ClosePanel();
  UISubsystem::CloseUI(this);
}

void VehicleUpgradeUILogic::OnSelectPart(std::size_t part) {
  // Vehicles of other players can't be changed, so the tap has no effect. Lent ones at least
  // explain why.
  if (curAvehicle_->SharedSetup) return;
  if (IsLent(*curAvehicle_)) return UIHelper::ShowToast({.mDesc = L("ID_LentStaysAsItIs")});
  SoundReplace::PlayUISound("点击配件");
  // Must come before reopen_ is set below, because AimAt clears it.
  AimAt(nullptr);
  OpenAlone("PartRD", VehiclePartParam{curAvehicle_, part});
  reopen_ = [this] { OpenAlone("PartRD", {}); };  // it may show the next part by then
}

void VehicleUpgradeUILogic::OnClickAdvencePart(const StdEquipSlot* slot) {
  // Closes this panel too if it is already open, so it is opened afresh for the tapped slot.
  PopAllUI();
  AimAt(nullptr);
  OpenAlone("AdvancePart", AdvancePartParam{curAvehicle_, slot});
  reopen_ = [this] { OpenAlone("AdvancePart", {}); };
}

void VehicleUpgradeUILogic::OnSelectEquip(RDEquipItem& cell) {
  // A second tap on the selected weapon deselects it: the panels close and the camera turns back.
  const StdEquipSlot* const slot = cell.Slot() == curSelectSlot_ ? nullptr : cell.Slot();
  PopAllUI();
  AimAt(slot);
  if (!slot) return;
  SoundReplace::PlayUISound("点击下方装备");
  WelfarePops::SaveState(WelfarePops::kSawWeaponDetails);
  OpenEquip(slot);
  constexpr double kArranged = 0.1;  // s until the list has made room for the panel
  // Keeps the node instead of the cell, because the callback runs after this method has returned
  // and its reference may no longer fit. The weapon is then scrolled into what remains of the
  // view.
  After(kArranged, [this, weapon = cell.GetItemObj()] {
    const auto view = Find<engine::ScrollView>("WeaponView");
    if (view && weapon) view->SpringTo(view->OffsetToShow(*weapon));
  });
}

void VehicleUpgradeUILogic::OpenEquip(const StdEquipSlot* slot) {
  OpenAlone("EquipUpgrade", VehicleEquipParam{curAvehicle_, slot});
  // HideUI has released the camera, so coming back has to aim at the slot again. AimAt clears
  // reopen_, and the nested OpenEquip sets it anew.
  reopen_ = [this, slot] {
    AimAt(slot);
    OpenEquip(slot);
  };
}

void VehicleUpgradeUILogic::ReplacePromotionVehicle(const VehicleDatas::Vehicle& vehicle) {
  // The page's own vehicle counts as no replacement, so passing it or null both switch back. If
  // nothing changes, the hall isn't rebuilt.
  const VehicleDatas::Vehicle looked = vehicle == curAvehicle_ ? nullptr : vehicle;
  if (std::exchange(lookedAt_, looked) == looked || !curAvehicle_) return;
  const VehicleDatas::Vehicle& shown = lookedAt_ ? lookedAt_ : curAvehicle_;
  DepotVehicleDatas::Ins().CreateDepotVehicle(shown);
  UICommonUtil::SetRadarData(*shown);
  upgradeProperty_->Init(shown, VehicleUpgradeProperty::At::Now);
}

void VehicleUpgradeUILogic::AimAt(const StdEquipSlot* slot) {
  // Whichever panel was to be reopened belonged to the former selection.
  reopen_ = nullptr;
  curSelectSlot_ = slot;
  // The lists are updated even if the hall has no vehicle. Only the camera and the outlines need
  // one.
  rdEquipList_.Each([slot](RDEquipItem& cell, int) { cell.SetHighlight(slot && cell.Slot() == slot); });
  rdPartList_.Each([](RDPartItem& cell, int) { cell.SetHighlight(false); });
  const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle();
  if (!hall) return;
  hall->CameraAimEquipment(slot ? hall->GetVehicleEquipmentBySlotID(int(slot->id)) : nullptr);
  if (!slot) hall->KeepOutlines(false);  // the player goes on to something else, such as a picture of the vehicle
}

// ---- the next rank

void VehicleUpgradeUILogic::ShowPreview() {
  upgradeEffect_->ShowUI(curAvehicle_);
  EnterDarkHall();
}

// Panels and the camera's aim are cleared before the far view is set, so that the aim doesn't
// compete with it. The reload comes last and draws the values in the mode that nextRank_ reports.
void VehicleUpgradeUILogic::EnterDarkHall() {
  PopAllUI();
  AimAt(nullptr);
  for (const char* object : kAround) UpdateActive(object, false);
  SceneDarker::StartDarkerScene();
  if (const auto camera = HallCamera()) camera->SetFarDepotCamera();
  ReloadDatas();
}

void VehicleUpgradeUILogic::OnCancleUpgrade() {
  // This is called on many occasions, also without a preview. The hall is only lit again if
  // EndPreview reports that it has ended one.
  if (nextRank_->EndPreview()) LeaveDarkHall();
}

// Undoes EnterDarkHall, except that closed panels stay closed.
void VehicleUpgradeUILogic::LeaveDarkHall() {
  upgradeEffect_->HideUI();
  for (const char* object : kAround) UpdateActive(object, true);
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("TweenRight"), 0);  // it slides in again
  SceneDarker::StartBrighterScene();
  if (const auto camera = HallCamera()) camera->EndFlights();
  ReloadDatas();
}

void VehicleUpgradeUILogic::OnVehicle(std::uint32_t id) {
  // Receiving the shown vehicle is celebrated if it is sold for gold or if its preview is still
  // open. In other cases the page is only brought up to date.
  const bool bought = curAvehicle_ && !curAvehicle_->SharedSetup && std::uint32_t(curAvehicle_->Id()) == id &&
                      (WayOf(*curAvehicle_->VehicleData()) == VehicleWay::ForGold || nextRank_->Previews());
  bought ? CelebrateNew(curAvehicle_) : ReloadDatas();
}

// Reacts only to the player's own vehicle on this page. A change of the battle list is announced
// by a toast, while a rise in rank is celebrated if it was previewed here. Whatever the reason,
// the hall and the values are then updated.
void VehicleUpgradeUILogic::OnVehicleUpdated(const VehicleUpdate& update) {
  if (!curAvehicle_ || curAvehicle_->SharedSetup || update.id != std::uint32_t(curAvehicle_->Id())) return;
  const std::string name = L(curAvehicle_->VehicleData()->name);
  if (update.reason == UPDATE_BATTLELIST)
    UIHelper::ShowToast(
        {.mDesc = Format(L(curAvehicle_->IsBattleList() ? "ID_GoesIntoBattle" : "ID_StaysAtHome"), name)});
  else if (nextRank_->Previews())
    Celebrate({.praise = Format(L(update.rank > 1 ? "ID_HasRank" : "ID_IsYoursNow"), name, update.rank),
               .besides = OpenedBy(update)},
              update.rankBefore);
  if (const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle())
    hall->SetVehicleEquipStateWhenRecyle(update.rank);
  UICommonUtil::SetRadarData(*curAvehicle_);
  // After Celebrate this finds no preview, because Celebrate has already ended it. The hall
  // therefore stays dark until the celebration is over.
  OnCancleUpgrade();
  ReloadDatas();
}

// "Unlocked: Repair, Gearbox": abilities, and places for advance parts. UnlockInfo shows those for weapons.
std::string VehicleUpgradeUILogic::OpenedBy(const VehicleUpdate& update) const {
  // From rank 3 to 5, this accepts unlock ranks 4 and 5, but not 3. A former rank of 0 means a new
  // vehicle, for which nothing is listed.
  const auto opens = [&update](int rank) {
    return update.rankBefore > 0 && rank > update.rankBefore && rank <= update.rank;
  };
  std::string opened;
  for (const ProtoVehicleSkill& ability : VehicleRemouldData::GetProtoVehicleSkillList(curAvehicle_->Id()))
    if (const auto* science = GetMetaData<StdScience>(ability.SkillID); science && opens(ability.UnlockRank))
      AppendAnd(opened, L(science->name));
  for (const StdEquipSlot* slot : curAvehicle_->AdPartList())
    if (opens(slot->unlock_rank)) AppendAnd(opened, L(slot->Slotname));
  return opened.empty() ? opened : Format(L("ID_RankUnlocksSlots"), opened);
}

void VehicleUpgradeUILogic::CelebrateNew(const VehicleDatas::Vehicle& vehicle, VehicleCelebration::Occasion occasion) {
  // An earlier celebration must end before the vehicle changes, since its end works on this page
  // too.
  celebration_->End();
  View(false);  // the answer has come late
  // OnVehicle passes curAvehicle_ itself, so the parameter may refer to this very member. Clearing
  // the member earlier would lose the vehicle.
  curAvehicle_ = vehicle;
  DepotVehicleDatas::Ins().CreateDepotVehicle(vehicle);
  nextRank_->EndPreview();
  // The hall may still be lit, as a vehicle can arrive without a preview. The preview has been
  // ended above, so the reload in here shows real values.
  EnterDarkHall();
  if (occasion.praise.empty()) occasion.praise = Format(L("ID_IsYoursNow"), L(vehicle->VehicleData()->name));
  Celebrate(occasion);
}

bool VehicleUpgradeUILogic::ShowsNewVehicle() const {
  // Without a promotion panel, only a running celebration counts.
  const auto promotion = std::ranges::find(panels_, "PromotionObj", &Panel::name);
  return celebration_->Runs() || (promotion != panels_.end() && GetSubTopUI() == promotion->ui);
}

// In the dark hall. What the rank has unlocked lights up afterwards.
void VehicleUpgradeUILogic::Celebrate(const VehicleCelebration::Occasion& occasion, int rankBefore) {
  nextRank_->EndPreview();  // from now on the server's values are shown
  UpdateActive("Bottom", false);
  // LeaveDarkHall brings back the lists and reloads them, so it must run before ShowUnlocked
  // lights up their cells. A rankBefore of 0, as for a new vehicle, skips that step.
  celebration_->Start(occasion, [this, rankBefore] {
    UpdateActive("Bottom", true);
    LeaveDarkHall();
    if (rankBefore) ShowUnlocked(rankBefore);
    // New players fight in what they have just researched or improved, if it is their best.
    constexpr std::uint32_t kNewPlayer = 3;  // their highest rank
    if (GuideDatas::IsFinished() && GlobalDatas::Datas().Militaryrank() <= kNewPlayer) SelectedVehicle::Ins().Forget();
  });
}

// New slots light up. They come last in a row that is longer than its view.
void VehicleUpgradeUILogic::ShowUnlocked(int rankBefore) {
  Ref<engine::Node> first;
  rdEquipList_.Each([&first, rankBefore](RDEquipItem& cell, int) {
    // CelebrateUnlock stands first in the condition so that it runs for each cell. With the test
    // of first before it, only one new slot would light up.
    if (cell.CelebrateUnlock(rankBefore) && !first) first = cell.GetItemObj();
  });
  const auto view = Find<engine::ScrollView>("WeaponView");
  if (first && view) view->SetOffset(view->OffsetToShow(*first));
}

// ---- buttons of the right column

void VehicleUpgradeUILogic::OnAddFightList() {
  const auto id = std::uint32_t(curAvehicle_->Id());
  if (!curAvehicle_->IsBattleList())
    listing_.Send(TCM_VEHICLE_BATTLELIST{.VehicleStdID = id});
  else if (VehicleDatas::Ins().GetLastingVehicleBattleNum() == 1)
    UIHelper::ShowToast({.mDesc = L("ID_LastVehicle")});
  else
    listing_.Send(TCM_VEHICLE_UNBATTLELIST{.VehicleStdID = id});
}

// The panels at the sides slide out first, and in again afterwards.
void VehicleUpgradeUILogic::View(bool view) {
  if (view == IsViewing()) return;
  if (view) SoundReplace::PlayUISound("点击观看模式");
  // This button's visibility is the state that IsViewing reads, so it has to change before
  // ShowSides asks for it.
  UpdateActive("CanleViewButton", view);
  PopAllUI();
  AimAt(nullptr);
  for (const char* object : {"TweenBottom", "Rewards", "Bottom"}) UpdateActive(object, !view);
  // On the way in, the sides are switched off only after they have slid out. On the way back they
  // must be active before they can slide in.
  if (view) return BeginHideAnimation({this, &VehicleUpgradeUILogic::ShowSides});
  ShowSides();
  BeginShowAnimation();
}

void VehicleUpgradeUILogic::ShowSides() {
  // Asked again here, because this also runs when the animation ends. If the player has returned
  // meanwhile, the sides stay visible.
  const bool view = IsViewing();
  for (const char* object : {"TweenUp", "TweenLeft", "TweenRight"}) UpdateActive(object, !view);
  UpdateActive("Logo", view);  // for screenshots
}
