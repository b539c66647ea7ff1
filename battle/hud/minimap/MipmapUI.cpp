/*
 * Runs the minimap: it places vehicles, spawn points, the camera's view and the gun's range, and
 * turns keys and touches into actions such as enlarging the map, opening the list of players or
 * reporting a stuck vehicle. The size in MapView is the state that these parts share; Bind sets
 * it, OnClickScaleOption switches it, and places and controls follow from it. Each frame, Update
 * brings the items in line with the arena's vehicles before it works out names and stacking, which
 * need a living entry for each item.
 */
#include "battle/hud/minimap/MipmapUI.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "engine/input.h"
#include "engine/render/camera.h"
#include "engine/ui/arrange.h"
#include "engine/ui/touch.h"
#include "io/input/InputSubsystem.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/controls/CustomPosition.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <cmath>
#include <numeric>

class ArenaBattleUI;

namespace {

// Merges neighbouring spawn points, since the vehicles of a side start beside each other.
std::vector<engine::Vec3> Grouped(const std::vector<engine::Vec3>& places) {
  constexpr float kTogether = 120;  // m
  std::vector<std::vector<engine::Vec3>> groups;
  for (const engine::Vec3 place : places) {
    // Only the first place of a group is compared, so the order of the places matters. On a line
    // at 0, 100 and 200 m, the second joins the first, but the third is 200 m from it and starts
    // its own group; the middles are 50 and 200.
    const auto near =
        std::ranges::find_if(groups, [&](const auto& group) { return Distance(group.front(), place) < kTogether; });
    if (near == groups.end())
      groups.push_back({place});
    else
      near->push_back(place);
  }
  std::vector<engine::Vec3> middles;
  // Each group was created with a place in it, so the division never meets a size of 0.
  for (const auto& group : groups)
    middles.push_back(std::accumulate(group.begin(), group.end(), engine::Vec3()) * (1 / float(group.size())));
  return middles;
}

// Spectators can't enlarge the map, whatever the mode allows.
bool MayEnlarge() { return HudMode::Current().largeMap && !GlobalDatas::Datas().IsLookBattle; }

// Free drives and the tutorial have none. It frees stuck vehicles, and says where the sides spawn.
bool HasServer() { return !GameArenaManager::IsRunMapMode() && !StageSubsystem::IsGuideStage(); }

// From above and in free flight, a spectator's camera has its own distance.
bool HasCameraDistance() { return !CameraView::Ins().bTopViewWatch && !CameraFallow::IsCameraFreeView(); }
}  // namespace

void MipmapUI::Bind() {
  Ref<engine::Picture> texture;
  need("MapOutline", mMapOutline);
  need("MapTexture", texture);
  need("Item", mMapItemTemplate);
  need("CamView", mCamViewObj);
  need("Radius", mVehileRadius);
  need("ArtilleryFirePos", mArtilleryFirePos);
  need("DisplayOurToggle", mDisplayOur);
  need("DisplayEnemyToggle", mDisplayEnemy);
  need("MarkSmall", mMarkSmall);
  need("MarkTouch", mMarkTouch);
  need("Extras", mExtras);
  need("Birth", mBirth);
  need("CloseMap", mCloseMap).click({*this, [this](Ref<engine::Node>) { OnClickScaleOption(); }});
  if (texture) texture->SetTexture(EnvorimentSetter::GetMapTexture());
  // MapView outlives this panel, so the size is set back before ShowMarks and the first update
  // read it.
  MapView::Ins().size = MapView::kSmall;
  mTalk = std::make_unique<MapTalk>(mRoot);
  AddCanvasClickCallback(mMapOutline,
                         {*this, [this](Ref<engine::Node>, int, engine::Vec2 pixel) { OnClickMap(pixel); }});
  // Dragging leads the camera for spectators only. A tap reaches LeadCamera for everyone, by way
  // of OnClickMap.
  if (GlobalDatas::Datas().IsLookBattle)
    AddCanvasDragCallback(mMapOutline,
                          {*this, [this](Ref<engine::Node>, int, engine::Vec2 pixel) { LeadCamera(pixel); }});
  need("Op5", mBattleInfoButton);
  AddCanvasPressDownCallback(mBattleInfoButton,
                             {*this, [this](Ref<engine::Node>, int, engine::Vec2) { OnDownShowBattleInfo(); }});
  BattleActions::ShowCap(mMarkSmall, BattleAction::LargeMap);
  BattleActions::ShowCap(mBattleInfoButton, BattleAction::Players);
  PlayedByFingers::Ins().changed += {this, &MipmapUI::ShowMarks};
  BattleEvents::Ins().positionChecked += {this, &MipmapUI::OnPositionChecked};
  // It would cover the result.
  BattleEvents::Ins().reported += {*this, [this](const MessageObject&) { OnUpCloseBattleInfo(); }};
  BattleEvents::Ins().reportArrived += {*this, [this] { OnUpCloseBattleInfo(); }};  // also of missions
  ShowMarks();
  BindActions();
}

// Marks where both sides spawn: with a star, or with numbers if a side has several places.
void MipmapUI::ShowBirths(const VehicleBase& followed) {
  // The marks are made anew for each followed vehicle, because its camp decides which of them
  // count as its own side.
  for (const Ref<engine::Node>& mark : std::exchange(mBirths, {})) engine::DestroyNow(mark);
  if (!mBirth || !HasServer()) return;
  const ArenaMatch& match = ArenaMatch::Ins();  // still knows the last battle
  for (const int camp : {0, 1}) {
    const std::vector<engine::Vec3> places = Grouped(camp == 0 ? match.BirthMapPosA : match.BirthMapPosB);
    for (std::size_t i = 0; i < places.size(); ++i) {
      const Ref<engine::Node>& mark = mBirths.emplace_back(NewUIObjectInstance(mBirth));
      mark->SetActive(true);
      // At the bottom of the stack, so that vehicles are drawn over the mark.
      mark->SetSiblingIndex(0);
      mark->Add<MapMarker>()->point = places[i];
      const bool one = places.size() == 1, team = followed.ArenaCamp == camp;
      // Names ending in 4 and 3 are for a single place, 2 and 1 for several; the higher number of
      // each pair is for the side of the followed vehicle. Two places are labelled 1 and 2.
      UpdateSprite(GetUIComponet<engine::Sprite>(mark, "Place"), one    ? (team ? "tp_zc_chusheng4" : "tp_zc_chusheng3")
                                                                 : team ? "tp_zc_chusheng2"
                                                                        : "tp_zc_chusheng1");
      UpdateLabel(GetUIComponet<engine::Label>(mark, "Number"), one ? "" : std::to_string(i + 1));
    }
  }
}

// Shows the controls that open the large map and the list of players, for keys or touch.
void MipmapUI::ShowMarks() {
  const bool small = !MapView::Ins().Enlarged(), fingers = PlayedByFingers::Now();
  const bool opens = MayEnlarge();
  UpdateActive(mMarkSmall, opens && !fingers);  // its key also closes the large map
  UpdateActive(mMarkTouch, small && opens && fingers);
  UpdateActive(mCloseMap, !small);
  const bool extras = small && fingers && !StageSubsystem::IsGuideStage();
  UpdateActive(mExtras, extras);
  const BattleActionRow& night = BattleActions::Of(BattleAction::NightVision);
  const Ref<engine::Node> goggles = GetUIGameObject(mRoot, night.button);
  UpdateActive(goggles, extras && NightfVisionSetter::IsNightfVisionScene());
  if (fingers) UICommonUtil::PlaceCustom(goggles, night.place);
  // While the map is large, the action behind this button closes the map instead of opening the
  // list, see OnDownShowBattleInfo.
  UpdateActive(mBattleInfoButton, small && HudMode::Current().info && !fingers);
}

Ref<engine::Node> MipmapUI::BattleInfoButton() const {
  return PlayedByFingers::Now() ? GetUIGameObject(mRoot, "PlayersButton") : mBattleInfoButton;
}

// Moves a spectator's free camera to the touched place, and after a dragging finger. False if there is no such camera.
bool MipmapUI::LeadCamera(engine::Vec2 pixel) {
  constexpr double kFlight = 1;  // s
  const auto camera = CameraFallow::GetCameraFallow();
  // MoveCam has to count as well: the first event of a drag sets that mode, and without it the
  // following ones would no longer lead the camera.
  if (!camera ||
      (camera->GetWatchViewMode() != EWatchViewMode::FreeView && camera->GetWatchViewMode() != EWatchViewMode::MoveCam))
    return false;
  const engine::Vec2 place = engine::FromScreen(*mMapOutline, pixel);
  const float rim = MapView::Ins().size / 2;  // a dragging finger may leave the map
  // The origin is the middle of the map. With a size of 300, a finger at x = 170 is held at 150.
  CameraView::Ins().CamTargetLocPos = {std::clamp(place.x, -rim, rim), std::clamp(place.y, -rim, rim), 0};
  camera->SetWatchViewMode(EWatchViewMode::MoveCam);
  // Each event of a drag puts the end off by another second, so UpdateFlight doesn't take the
  // camera back to free view while the finger keeps moving.
  mFlightEnds = GameManager::RealtimeSinceStartup() + kFlight;
  return true;
}

void MipmapUI::UpdateFlight() {
  // 0 stands for no flight, which keeps this from touching the camera's mode in ordinary frames.
  if (mFlightEnds <= 0 || GameManager::RealtimeSinceStartup() < mFlightEnds) return;
  mFlightEnds = 0;
  const auto camera = CameraFallow::GetCameraFallow();
  // The spectator may have chosen another view during the flight; that choice must not be
  // overwritten.
  if (camera && camera->GetWatchViewMode() == EWatchViewMode::MoveCam)
    camera->SetWatchViewMode(EWatchViewMode::FreeView);
}

// A tap on the small map enlarges it; a tap on the large map marks a place for the team.
void MipmapUI::OnClickMap(engine::Vec2 pixel) {
  // The order decides what a tap means. A free camera takes it first; only without one does it
  // enlarge the map, and only on the large map does it mark a place.
  if (LeadCamera(pixel)) return;
  if (!MapView::Ins().Enlarged()) return OnClickScaleOption();
  const engine::Vec2 place = engine::FromScreen(*mMapOutline, pixel);
  // Divided by the size, the place no longer depends on how large this player's map is drawn: 150
  // units on a map of 600 are sent as 0.25.
  mTalk->SendBroadcast(place * (1 / MapView::Ins().size));
}

void MipmapUI::BindActions() {
  using enum BattleAction;
  BattleActions::BindKeys(*this, LargeMap, [this] { OnClickScaleOption(); });
  // A key shows the list while it is held; a tap opens it, and another one closes it.
  BattleActions::BindKeys(*this, Players, [this] { OnDownShowBattleInfo(); }, [this] { OnUpCloseBattleInfo(); });
  const auto info = BattleActions::BindButton(*this, Players, [this] { OnDownShowBattleInfo(); });
  UpdateActive(info, HudMode::Current().info != nullptr);
  BattleActions::Bind(*this, NightVision, [] {
    if (const auto night = NightfVisionSetter::Instance()) night->EnableNightfVision = !night->EnableNightfVision;
  });
  // Both buttons are kept, since Update shows and hides them according to the state of the vehicle
  // and the camera.
  mFreeButton = BattleActions::Bind(*this, FreeVehicle, [this] { OnCheckVehiclePosValid(); });
  mCameraButton = BattleActions::Bind(*this, CameraDistance, [] {
    // From above and in free flight the press leaves the setting as it is, because the distance
    // has no effect there.
    if (!StageSubsystem::IsGuideStage() && HasCameraDistance())
      GameSetting::IsBattleCameraNear.Set(!GameSetting::IsBattleCameraNear());
  });
}

// ---- list of players (Tab)

void MipmapUI::OnDownShowBattleInfo() {
  // The first case that fits wins: while the player types, the action switches the chat channel;
  // with a large map it closes the map; otherwise it opens the list.
  if (const auto chat = Hud<ArenaChatUI>(); chat && chat->IsChatInputing()) return chat->ChatChannelChange();
  if (MapView::Ins().Enlarged()) return OnClickScaleOption();
  const ScreenType* info = HudMode::Current().info;
  if (!info || !UISubsystem::IsTop<ArenaBattleUI>() || !ScreenTable::Ins().Find(*info)) return;
  const auto& input = engine::Module<engine::Input>();
  const int key = BattleActions::Key(BattleAction::Players);
  // When it arrives, the key may be up again, even in the same frame.
  const auto arrived = [&input, key, byKey = input.Pressed(key)](const Ref<UIBase>& list) {
    if (byKey && !input.Held(key)) UISubsystem::CloseUI(list);
  };
  UISubsystem::PushUIPlugin(*info, {*this, arrived}, {});
}
void MipmapUI::OnUpCloseBattleInfo() {
  if (const ScreenType* info = HudMode::Current().info) UISubsystem::CloseUI(UISubsystem::GetUI(*info));
}

// ---- freeing a stuck vehicle

void MipmapUI::OnCheckVehiclePosValid() {
  constexpr double kCooldown = 30, kRaceCooldown = 3;  // s
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  if (!own || !own->IsLocalVehicle() || !HasServer()) return;
  // The last report starts at -1000 s, far more than either cooldown, so the first one never has
  // to wait.
  const double left = GameUtil::RealtimeDelayTimer(own->RacingVehicle ? kRaceCooldown : kCooldown, mCickResetPosTime);
  // Rounded up to whole seconds, so that the message doesn't say 0: with 0.4 s left it says 1,
  // with 4.2 s it says 5.
  if (left > 0) return UIHelper::ShowToast({Format(L("ID_Vehicel_Pos_Check_Tips_CDing"), int(left + 1))});
  constexpr float kStands = 0.5f;  // m/s
  if (own->GetShownSpeed() > kStands) return UIHelper::ShowToast({L("ID_Vehicel_Pos_Check_Tips_Moveing")});
  const auto ask = [this] {
    // The cooldown begins when the player confirms. Cancelling the dialog costs nothing.
    mCickResetPosTime = GameManager::RealtimeSinceStartup();
    NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_CHECK_VEHICLE_POS_VALID);
  };
  constexpr bool kWithHeading = true;
  UIHelper::ShowDialog({.Desc = L("ID_Vehicel_Pos_Check_Tips_Des"),
                        .OKStr = L("ID_Vehicel_Pos_Check_Tips_Button_Des"),
                        .OKCallback = {*this, ask},
                        .CancelStr = L("ID_Cancel"),
                        .Desc2 = L("ID_Vehicel_Pos_Check_Tips_Des_Sub"),
                        .TitleEx = L("ID_Vehicel_Pos_Check_Tips_Title")},
                       false, kWithHeading);
}

// The answer appears above the vehicle, once that stands at its new place.
void MipmapUI::OnPositionChecked(int state) {
  constexpr double kSettled = 1;  // s
  // Only the state is captured. The vehicle is looked up when the second has passed, as the arena
  // or the vehicle may be gone by then. State 2 gives the key ID_Vehicel_Pos_Check_Tips_State_2.
  TimerSubsystem::After(kSettled, {*this, [state] {
                                     const GameArenaManager* arena = GameArenaManager::Manager();
                                     if (const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr)
                                       BattleEvents::Ins().tip(own,
                                                               Format("ID_Vehicel_Pos_Check_Tips_State_{0}", state));
                                   }});
}

void MipmapUI::OnClickScaleOption() {
  MapView& view = MapView::Ins();
  // The conditions hold for enlarging only. Shrinking has to work at any time, even if the panel
  // is no longer active, or the map and its cover would stay.
  if (!(MayEnlarge() && mRoot->Active()) && !view.Enlarged()) return;
  view.size = view.Enlarged() ? MapView::kSmall : MapView::kLarge;
  if (view.Enlarged())
    mCover.emplace(BattleCover::kStopsCamera);
  else
    mCover.reset();
  // Comes after the change of size, from which it tells which controls belong on the screen.
  ShowMarks();
  mTalk->ShowPhrases(view.Enlarged());
  if (const auto outline = mMapOutline ? mMapOutline->Get<engine::Widget>() : nullptr) {
    outline->size = {view.size, view.size};
    mMapOutline->Get<engine::UIAnchor>()->ResetTrans();
  }
}

void MipmapUI::OnShow(bool shown) {
  // Shrinking also gives up mCover. Without this, the battle would remain covered while no map is
  // to be seen.
  if (!shown && MapView::Ins().Enlarged()) OnClickScaleOption();
  if (shown) ShowMarks();  // the player may have moved the button for night vision
}

void MipmapUI::Update(float) {
  mTalk->Update();
  UpdateFlight();
  UpdateVehicles();
  UpdateOwn();
  // Who is destroyed reads there when they respawn.
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const bool drives = vehicle && !vehicle->IsDie();
  UpdateActive(mCameraButton, drives && HasCameraDistance());
  UpdateActive(mFreeButton, drives && !GlobalDatas::Datas().IsLookBattle && HasServer());
}

void MipmapUI::UpdateVehicles() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !mMapItemTemplate) return;
  std::erase_if(mMapItems, [&](const auto& entry) {
    // The vehicle is compared as well as its id. If an id has passed to another vehicle, the old
    // item goes here and the loop below makes a new one.
    const bool gone = !entry.second.GetVehicle() || arena->GetVehicle(entry.first) != entry.second.GetVehicle();
    if (gone) entry.second.Remove();
    return gone;
  });
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    auto found = mMapItems.find(id);
    if (found == mMapItems.end()) {
      found = mMapItems.try_emplace(id, NewUIObjectInstance(mMapItemTemplate), vehicle.get()).first;
      // Forces StackVehicles to sort again. If one teammate replaces another, the list of layers
      // can look the same although the new node has not been put in its place.
      mLayers.clear();
    }
    found->second.Update();
  }
  // Both of these use the vehicle of each item without a test, so items that have lost theirs must
  // have been erased above.
  ShowNames();
  StackVehicles();
}

// On the large map. Names that would cover another one are left out; the player's own comes first.
void MipmapUI::ShowNames() {
  // Two names collide only if they are too close in both directions: 70 units across and 10 up
  // collide, 70 across and 20 up don't.
  constexpr engine::Vec2 kApart{80, 18};  // units
  std::vector<engine::Vec3> named;
  using enum MipMapItem::Layer;
  for (const MipMapItem::Layer layer : {Followed, Teammate, Enemy, Wreck})
    for (auto& [id, item] : mMapItems) {
      if (item.DrawnIn() != layer) continue;
      const VehicleBase& vehicle = *item.GetVehicle();
      const Ref<engine::UIToggle>& names = vehicle.IsTeam() ? mDisplayOur : mDisplayEnemy;
      const engine::Vec3 at = MapMarker::ToMap(vehicle.GetPosition());
      // IsShown matters here although the item is hidden anyway: an unseen enemy would otherwise
      // take up room in the list and suppress the names around it, which would give it away.
      const bool shown = MapView::Ins().Enlarged() && names && names->Value() && MipMapItem::IsShown(vehicle) &&
                         std::ranges::none_of(named, [&](engine::Vec3 other) {
                           return std::abs(other.x - at.x) < kApart.x && std::abs(other.y - at.y) < kApart.y;
                         });
      if (shown) named.push_back(at);
      item.ShowName(shown);
    }
}

// Players are destroyed and respawn, and spectators go over to the other side.
void MipmapUI::StackVehicles() {
  std::vector<MipMapItem::Layer> layers;
  for (const auto& [id, item] : mMapItems) layers.push_back(item.DrawnIn());
  // Stores the new layers and compares them with the old ones in one step. As long as no vehicle
  // changes its layer, the nodes are left alone.
  if (std::exchange(mLayers, layers) == layers) return;
  const int lowest = mMapItemTemplate->SiblingIndex() + 1;
  using enum MipMapItem::Layer;
  // Each item goes to the same lowest index and pushes up those placed before it. The loop
  // therefore runs from the top layer down: the followed vehicle comes first and ends highest, the
  // wrecks come last and end lowest.
  for (const MipMapItem::Layer layer : {Followed, Enemy, Teammate, Wreck})
    for (const auto& [id, item] : mMapItems)
      if (item.DrawnIn() == layer) item.MoveTo(lowest);
}

void MipmapUI::UpdateOwn() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  UpdateActive(mCamViewObj, bool(vehicle));
  UpdateArtillery(vehicle);
  const auto weapon = vehicle ? vehicle->ActivedWeapon : nullptr;
  const float reach = weapon ? weapon->GetFireDistanceMax() : 0;
  // A reach above 0 implies a weapon and thus a vehicle, so the second test never meets a null
  // pointer.
  if (mVehileRadius) mVehileRadius->Node().SetActive(reach > 0 && !vehicle->RacingVehicle);
  if (!vehicle || !mVehileRadius || !mCamViewObj) return;
  const auto camera = CameraFallow::GetCameraFallow();
  const Ref<engine::Camera> eye = engine::Camera::Main();
  if (camera && eye && camera->IsFreeView()) {  // free camera: show its position instead
    // Takes back what was switched on above, since the range belongs to the vehicle and not to the
    // place of the camera.
    mVehileRadius->Node().SetActive(false);
    mCamViewObj->SetLocalPosition(MapMarker::ToMap(eye->Node().Position()));
    return mCamViewObj->SetLocalEuler({0, 0, -eye->Node().Euler().y});
  }
  const engine::Vec3 at = MapMarker::ToMap(vehicle->GetPosition());
  mCamViewObj->SetLocalPosition(at);
  mCamViewObj->SetLocalEuler({0, 0, -vehicle->GetCameraFollowAngle()});
  mVehileRadius->Node().SetLocalPosition(at);
  // The diameter, converted from the world to the map: a reach of 300 on a map 1000 wide, drawn
  // with 400 units, gives 2 * 300 * 400 / 1000 = 240.
  const float across = 2 * reach * MapView::Ins().size / EnvorimentSetter::GetMapSize();
  mVehileRadius->size = {across, across};
}

// Marks where the artillery's shells will land; at the map's edge if that is outside.
void MipmapUI::UpdateArtillery(const Ref<VehicleBase>& own) {
  constexpr float kSign = 24;  // units
  constexpr int kTop = 1000;   // above all vehicles
  const bool aims =
      own && own->IsLocalVehicle() && own->GetVehicleType() == EVehicleType::Vehicle_Artillery && !own->IsDie();
  UpdateActive(mArtilleryFirePos, aims);
  if (!aims || !mArtilleryFirePos) return;
  // Repeated each frame, because new items join the map and StackVehicles moves them about.
  mArtilleryFirePos->SetSiblingIndex(kTop);
  // Half the sign is kept back, so that it stays whole at the edge: on a map of 400 units its
  // middle goes no further than (400 - 24) / 2 = 188.
  const float most = (MapView::Ins().size - kSign) / 2;
  const engine::Vec3 at = MapMarker::ToMap(own->GetAimedFireTargetPosition(false));
  mArtilleryFirePos->SetLocalPosition({std::clamp(at.x, -most, most), std::clamp(at.y, -most, most), 0});
}
