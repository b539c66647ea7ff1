/*
 * Loads and shows a vehicle outside battle. The constructor picks the model that suits the paints
 * and requests it; when it arrives, it is placed, painted and given its weapons, and the end of
 * that is reported to the caller once. From then on a component on the model drives the frame
 * update. Paints, weapons or a highlighted place that are set while the model is loading are only
 * stored, and are applied when it is there. Slots are remembered by id, so that outlines and the
 * camera's aim survive a change of weapons.
 */
#include "lobby/showroom/DepotVehicle.h"

#include "battle/vehicle/NewVehicle.h"
#include "battle/vehicle/VehicleArmor.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/state/RunDatas.h"
#include "core/util/SceneUtil.h"
#include "net/wait/WaitingManager.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "rules/garage/EquipRules.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/garage/paint/PaintDataManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <deque>
#include <utility>

using engine::Node;

namespace {

// The models of the last few vehicles stay loaded, so that the player can go back and forth between them.
struct RecentModels : RunDatas<RecentModels> {
  static constexpr std::size_t kKept = 4;
  std::deque<std::string> paths;
  // The oldest path is at the front. With A, B, C, D kept, using B gives A, C, D, B without a
  // second entry; using E after that releases A.
  void Use(const std::string& path) {
    std::erase(paths, path);
    paths.push_back(path);
    if (paths.size() <= kKept) return;
    ResourceSubsystem::ClearResourceFromCache(paths.front());
    paths.pop_front();
  }
};

// Updates the vehicle while its model is active.
struct DepotVehileMidify : engine::Component {
  Ref<DepotVehicle> Vehicle;
  void OnUpdate() override {
    if (Vehicle) Vehicle->Update(engine::Time().smoothDelta);
  }
};

// Runs before the members are set, so it reads the plan. A plan with a root is a preview and gets
// an id other than that of the hall's vehicle.
NewVehicle MakeParams(const DepotVehicle::Plan& plan) {
  constexpr int kHall = 1000, kPreview = 1024;
  return {.VehicleID = plan.Root ? kPreview : kHall, .LocalPlayer = true, .Row = plan.Vehicle->VehicleData()};
}

}  // namespace

DepotVehicle::DepotVehicle(const Plan& plan)
    : VehicleBase(MakeParams(plan)),
      Vehicle(plan.Vehicle),
      preview_(plan.Root),
      vehicleVisual_(std::make_unique<DepotVehicleVisual>(*this)),
      loaded_(plan.OnVehicleLoadedCallback) {
  // Taken without a check: the plan's vehicle must have a row.
  const ::StdVehicle& row = *Data().StdVehicle();
  VehicleHeightOffset = row.depot_height_offset;
  VehicleZOffset = row.depot_z_offset;
  // The waiting overlay blocks all touches, so it must not appear while the player flicks through their vehicles.
  constexpr double kOverlayDelay = 0.6;  // s of loading before the overlay appears
  // The timer isn't stopped when loading ends. It looks at the flag when it fires, so a vehicle
  // that was ready after 0.3 s shows no overlay at 0.6 s.
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>(); timers && !preview_)
    timers->RegisteTime(kOverlayDelay, {*this, [this] {
                                          if (!finished_)
                                            WaitingManager::ShowLoadingUI(WaitingManager::LOAD_VEHICLE_CMD_TYPE,
                                                                          WaitingManager::START);
                                        }});
  // A preview of paints shows them all, whatever the player has switched off for this vehicle.
  const bool all = preview_ && plan.Paints;
  VehiclePaint& paint = vehicleVisual_->Painted();
  paint.UsePaintStyle = all || Vehicle->UsePaintStyle;
  paint.UsePaintTheme = all || Vehicle->UsePaintTheme;
  paints_ = plan.Paints.value_or(PaintDataManager::Ins().ShownOn(*Vehicle));
  // Kept for comparison: later paints that need another model can't be put on this one.
  model_ = paint.ChooseModel(paints_);
  const std::string path = GamePathHelper::GetVehiclePath(model_);
  RecentModels::Ins().Use(path);
  // The plan is copied into the callback, since the caller's own may be gone when the model
  // arrives.
  ResourceSubsystem::LoadResourceInstanceAsyn(0, path,
                                              {*this, [this, plan](Ref<Node> model) { OnModel(model, plan); }});
}

DepotVehicle::~DepotVehicle() {
  ClearEquipments();  // nothing else of a battle's clean-up: the lock-step engine doesn't know this vehicle
  vehicleVisual_->DestoryVheicle();
  // Emptied before the finish, so that a vehicle destroyed while loading still takes down the
  // overlay, but doesn't report itself to the caller.
  loaded_ = {};
  Finish();
}

// Everything is loaded, or the model is missing.
void DepotVehicle::Finish() {
  // Each change of weapons ends here too; only the first call gets any further.
  if (std::exchange(finished_, true)) return;
  if (!preview_) WaitingManager::HideLoadingUI(WaitingManager::LOAD_VEHICLE_CMD_TYPE, WaitingManager::STOP);
  loaded_(this);
}

void DepotVehicle::OnModel(Ref<Node> model, const Plan& plan) {
  // The load flag stays false in this case, so later changes of paints or weapons are stored but
  // never applied.
  if (!model) return Finish();
  model->name = std::to_string(Vehicle->Id());
  Ref<Node> root = plan.Root;
  // The hall's vehicle takes its place from the camera. A circled preview gets a camera as well,
  // but stays below the root of its plan.
  if (!preview_ || plan.Circled) {
    camera_ = std::make_unique<DepotCameraFollow>(*this);
    SetCameraFallow(camera_.get());
    if (!root) root = camera_->GetTargetHelperPos();
  }
  vehicleVisual_->LoadModel(model, root);
  // Must be set before the paints and the first update, as both check it and would otherwise do
  // nothing.
  VehicleResLoadFinished = true;
  constexpr float kByHull = -100;  // rows with this offset, or less, leave it to the hull
  const VehicleShape& hull = vehicleVisual_->Shape();
  // For example, with an offset of -100 and a hull 3 m high, a helicopter is raised by 3 m, while
  // other vehicles stay at 0. A row with -99 keeps its own value.
  if (VehicleHeightOffset <= kByHull) VehicleHeightOffset = IsHelicopter() ? hull.size.y : 0;
  if (VehicleZOffset <= kByHull) VehicleZOffset = hull.center.z;
  if (IsHelicopter()) TurretAngle = BodyAngle;
  WearPaints();
  model->Add<DepotVehileMidify>()->Vehicle = this;
  Update(0);
  // Weapons that were chosen while the model was loading win over those of the plan.
  MountWeapons(chosen_ ? chosen_ : plan.EquipInfos);
}

void DepotVehicle::WearPaints() {
  // Painting comes first, because whether the skirts are hidden depends on the theme that is now
  // worn.
  vehicleVisual_->Painted().PaintingVehicle(paints_);
  OnHideArmorChanged();
}

void DepotVehicle::OnHideArmorChanged() {
  if (!VehicleResLoadFinished || IsGone()) return;
  SetVehicleArmorIsShow(GameSetting::HideArmor() || vehicleVisual_->Painted().IsUsingTheme());
}

void DepotVehicle::MountWeapons(const VehicleParts::Weapons& infos) {
  // The new parts need everything that was done to the old ones: visibility by rank, pose, and the
  // outline of the highlighted place. The finish is last, so that the caller receives a vehicle
  // that is complete.
  CreateVehicleEquipments(infos, {}, {*this, [this] {
                                        SetVehicleEquipStateWhenRecyle(-1);
                                        Update(0);
                                        if (placeKind_ != EPaintType::Paint) ShowPlaceOf(placePaint_, placeKind_);
                                        Finish();
                                      }});
}

void DepotVehicle::ChangeVehicleEquippents(const VehicleParts::Weapons& EquipInfos, std::vector<std::int64_t> changed) {
  // Set before the mounting, which looks up each new part in this list to give it its outline.
  new_ = std::move(changed);
  chosen_ = EquipInfos;
  if (!VehicleResLoadFinished) return;  // they are mounted when the model has loaded
  ClearEquipments();
  MountWeapons(EquipInfos);
}

void DepotVehicle::OnMounted(VehicleEquipment& part) {
  if (!part.EquipmentVisual()) return;  // mines may have no model
  // Plates may come after the preview was given a layer of its own, and would be missing in its picture.
  if (preview_ && dynamic_cast<const VehicleArmor*>(&part))
    for (const Ref<Node>& plate : part.EquipmentVisual()->GetGameObjects())
      GameUtil::SetLayer(plate, vehicleVisual_->GetGameObject()->Layer());
  if (std::ranges::count(new_, part.EquipSlotData().id) > 0) part.EquipmentVisual()->Materials().KeepOutline(true);
  // The camera stays at a weapon that the player improves or swaps.
  if (part.EquipSlotData().id == aimed_) CameraAimEquipment(GetVehicleEquipmentBySlotID(int(aimed_)));
}

void DepotVehicle::KeepOutlines(bool on) {
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual() && std::ranges::count(new_, part->EquipSlotData().id) > 0)
      part->EquipmentVisual()->Materials().KeepOutline(on);
  // Cleared only after the loop, which needs the list to find the outlines it has to switch off.
  if (!on) new_.clear();
}

// The steps of a battle's frame that change the look of a parked vehicle.
void DepotVehicle::Update(float DeltaTime) {
  if (!VehicleResLoadFinished) return;
  vehicleVisual_->UpdateVisualMovement(DeltaTime, false);
  vehicleVisual_->Decorated().Update(DeltaTime);
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->UpdateVisual(DeltaTime, true);
  UpdateViewLOD(DeltaTime);
  // The camera comes last, so that it follows the pose of this frame and not of the one before.
  if (camera_) camera_->UpdateCamera(DeltaTime);
}

// ---- paints and decals

// The weapon models that the vehicle's paints replace.
static std::vector<std::string> WeaponModels(const VehiclePaint& paint) {
  std::vector<std::string> models;
  // Both ends are included. The loop relies on the weapon types between them having consecutive
  // values.
  for (int kind = Num(EVehicleEquipmentType::Equipment_MainCannon);
       kind <= Num(EVehicleEquipmentType::Equipment_Artillery); ++kind)
    models.push_back(paint.GetWeaponThemeResId(EVehicleEquipmentType(kind)));
  return models;
}

// The new paints and switches are stored before the checks. After false the vehicle is therefore
// in between, with paints noted that its models don't match, and the caller has to build a new
// one.
bool DepotVehicle::PutOn(std::span<const std::uint32_t> paints) {
  VehiclePaint& paint = vehicleVisual_->Painted();
  // Read before the paints change. If the list differs afterwards, the mounted weapons have the
  // wrong models, even though the hull could stay.
  const std::vector<std::string> weapons = WeaponModels(paint);
  paint.UsePaintStyle = Vehicle->UsePaintStyle;
  paint.UsePaintTheme = Vehicle->UsePaintTheme;
  paints_.assign(paints.begin(), paints.end());
  if (paint.ChooseModel(paints_) != model_) return false;
  if (!VehicleResLoadFinished) return true;  // the paints are applied when the model has loaded
  WearPaints();
  if (WeaponModels(paint) != weapons) return false;
  SetVehicleEquipStateWhenRecyle(-1);  // themes hide the armour plates
  return true;
}

void DepotVehicle::ShowPlaceOf(const StdPaint* paint, EPaintType kind) {
  using enum EVehicleEquipmentType;
  // Remembered because newly mounted weapons have no outline yet; the mounting calls this method
  // again with these values.
  placePaint_ = paint;
  placeKind_ = kind;
  VehiclePaint& worn = vehicleVisual_->Painted();
  // Relies on the order of the enum: the kinds from the main cannon on are paints for weapons. All
  // others, or a null paint, remove the outlines.
  if (paint && kind >= EPaintType::MainCannon)
    worn.OutlinePaintWeapons(*paint, true);
  else
    worn.ResetOutlinePaintWeapons();
  // There is no camera while the model loads, nor in a preview that isn't circled.
  if (!camera_) return;
  const auto& pictures = vehicleVisual_->Parts().decals;
  if (kind == EPaintType::Applique && !pictures.empty())
    camera_->AimTargetObject(pictures.front(), Equipment_None, 0);
  else if (kind == EPaintType::Mascot)
    camera_->AimTargetObject(vehicleVisual_->GetChildTranform("lucky"), Equipment_None, 0);
  else
    camera_->CancelAimTarget();
}

// ---- visible parts

void DepotVehicle::Show(bool shown) {
  // The ammunition is a separate node that is reached through the camera, so it is switched here
  // as well as the model.
  if (const auto& model = vehicleVisual_->GetGameObject()) model->SetActive(shown);
  if (shown)
    SetVehicleEquipStateWhenRecyle(-1);
  else
    ShowAmmunition(false);
}

void DepotVehicle::SetVehicleEquipStateWhenRecyle(int vehiclerank) {
  ShowAmmunition(true);
  // For a vehicle that the player doesn't own, ranks don't matter: its parts stay as they are and
  // the ammunition is shown.
  if (!Vehicle->IsOwn()) return;
  // The previous rank is needed to recognise what has just been unlocked. It is 0 on the first
  // call, when nothing counts as new.
  const int rank = vehiclerank == -1 ? Vehicle->CurRank : vehiclerank, before = std::exchange(rank_, rank);
  bool unlocksParts = false;
  for (const auto& part : GetVehicleEquipments()) {
    if (!part->EquipmentVisual()) continue;
    const int opens = part->EquipSlotData().unlock_rank;
    const bool covered = vehicleVisual_->Painted().IsUsingTheme() && std::dynamic_pointer_cast<VehicleArmor>(part);
    // Going from rank 3 to 5, a part that opens at 5 is new: it is noted and stays hidden for now.
    // One that opens at 3 is visible at once, and one that opens at 7 stays hidden.
    const bool isNew = before > 0 && before < opens && rank >= opens;
    if (isNew) new_.push_back(part->EquipSlotData().id);
    unlocksParts |= isNew;
    for (const auto& object : part->EquipmentVisual()->GetGameObjects())
      if (object) object->SetActive(rank >= opens && !covered && !isNew);
  }
  constexpr double kWait = 2;  // s, in which the ring rises around the vehicle
  if (unlocksParts)
    TimerSubsystem::After(kWait, {*this, [this] {
                                    // Passes the rank stored at that time, which may have risen
                                    // again during the wait. It equals the previous rank now, so
                                    // nothing counts as new and the parts appear; then they get
                                    // their outlines.
                                    SetVehicleEquipStateWhenRecyle(rank_);
                                    KeepOutlines(true);
                                  }});
  const int shells = Vehicle->GetVehicleBulletUnlockRank();
  // Overrides the call at the top. An unlock rank of 0 means that no ammunition is shown.
  ShowAmmunition(shells > 0 && rank >= shells);
}

void DepotVehicle::ShowAmmunition(bool shown) {
  // The wish is stored apart from the veto of the lamps, and even if there is no camera, so that
  // lifting the veto brings back the state that was last asked for.
  ammunition_ = shown;
  if (!camera_ || preview_) return;
  if (const auto& place = camera_->GetBulletTargetPos()) place->SetActive(shown && !hidesAmmunition_);
}

void DepotVehicle::HideAmmunition(bool hidden) {
  hidesAmmunition_ = hidden;
  ShowAmmunition(ammunition_);
}

void DepotVehicle::SetVehicleArmorIsShow(bool hidden) {
  if (const auto skirts = vehicleVisual_->GetChildTranform("zhuangjia")) skirts->SetActive(!hidden);
}

void DepotVehicle::CameraAimEquipment(const std::shared_ptr<VehicleEquipment>& Equip) {
  using enum EVehicleEquipmentType;
  const auto outline = [this](const std::shared_ptr<VehicleEquipment>& part, bool on) {
    constexpr engine::Color kWhite{1, 1, 1, 1};
    // A new part is skipped, since the white outline would replace its golden one, and switching
    // it off would remove that.
    if (part && part->EquipmentVisual() && !std::ranges::count(new_, part->EquipSlotData().id))  // those have theirs
      part->EquipmentVisual()->Materials().Outline(on, kWhite);
  };
  // The old outline goes before the new one comes. In the other order, aiming at the same slot
  // twice would leave it without one.
  outline(GetVehicleEquipmentBySlotID(int(aimed_)), false);
  outline(Equip, true);
  // Stored even if the part has no model or there is no camera, so that a weapon mounted later in
  // this slot is aimed at.
  aimed_ = Equip ? Equip->EquipSlotData().id : 0;
  if (!camera_) return;
  if (!Equip || !Equip->EquipmentVisual() || Equip->EquipmentVisual()->GetGameObjects().empty())
    return camera_->CancelAimTarget();
  const EVehicleEquipmentType type = Equip->EquipmentType();
  const bool plate = IsPlate(int(type));
  camera_->AimTargetObject(Equip->EquipmentVisual()->GetGameObjects().front(), type,
                           plate                      ? 0
                           : type == Equipment_Bullet ? -40
                                                      : -20);
}
