#include "battle/hud/status/SpectatorsUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/combat/HitBadgesUI.h"
#include "battle/hud/combat/MissileWarningUI.h"
#include "battle/hud/combat/SpottedUI.h"
#include "battle/hud/combat/VehicleCollimator.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/hud/status/BattleBufferUI.h"
#include "battle/hud/status/BattlePlayerStateInfoUI.h"
#include "battle/hud/status/SkillCountersUI.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/state/GlobalDatas.h"
#include "resources/looks/Vehicles.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

void WatchPlayerItem::ReloadDatas(Ref<VehicleBase> vehicle) {
  constexpr engine::Color kDead{171 / 255.f, 165 / 255.f, 165 / 255.f, 0.6f}, kAlive{1, 1, 1, 1};
  mTData = vehicle;
  const engine::Color color = vehicle->IsDie() ? kDead : kAlive;
  const auto icon = GetUIComponet<engine::Sprite>(RootObj, "VType");
  UpdateSprite("VType", UICommonUtil::GetVehicleType(int(vehicle->GetVehicleType())));
  if (icon) icon->color = color;
  UISetters::UpdateLabel(GetUIComponet<engine::Label>(RootObj, "PlayerName"), vehicle->Name, color);
}

void WatchPlayerItem::OnClickItem(Ref<engine::Node>) {
  if (!mTData || mTData->IsDie()) return;
  ArenaWatch::Watch(mTData);
  if (const auto panel = Hud<SpectatorsUI>()) panel->HideList();  // also if they are watched already
}

void SpectatorsUI::Bind() {
  need("SpectatorsOffset", mSpectatorsOffset);
  need("WatchPlayerInfo", mWatchPlayerInfo);
  mWatchPlayer01.Take(GetUIGameObject(mRoot, "ScrollView01"));
  mWatchPlayer02.Take(GetUIGameObject(mRoot, "ScrollView02"));
  const auto click = [this](const char* button, std::function<void()> call) {
    need(button).click({*this, [call = std::move(call)](const Ref<engine::Node>&) { call(); }});
  };
  click("PreVehicleButton", [] { ArenaWatch::Step(-1); });
  click("NextVehicleButton", [] { ArenaWatch::Step(1); });
  click("Whom", [this] { ToggleList(); });
  click("TopviewButton", [this] { TopViewWatch(); });
  click("BackDepotButton", [] { ArenaBattleUI::BackToDepot(); });
  click("FallowViewBtn", [this] { SetCameraWatchView(EWatchViewMode::FallowView); });
  click("TopViewBtn", [this] { SetCameraWatchView(EWatchViewMode::TopView); });
  click("FreeViewBtn", [this] { SetCameraWatchView(EWatchViewMode::FreeView); });
  const bool choosesView = CameraFallow::FreeViewCondition();
  UpdateActive(GetUIGameObject(mRoot, "ViewMode"), choosesView);
  UpdateActive(GetUIGameObject(mRoot, "TopviewButton"), GlobalDatas::Datas().IsLookBattle && !choosesView);
  BindKeys();
  BindPad();
  PlayedByFingers::Ins().changed += {*this, [this] { mView.reset(); }};  // only fingers need the pad
}

// Touch buttons that move the free camera. Keys are handled by the camera itself.
void SpectatorsUI::BindPad() {
  using enum CameraFallow::Direction;
  constexpr std::pair<const char*, CameraFallow::Direction> kButtons[] = {
      {"upButton", Forward}, {"downButton", Back}, {"leftButton", Left}, {"rightButton", Right}};
  for (const auto& [name, direction] : kButtons) {
    const Ref<engine::Node> button = GetUIGameObject(mRoot, name), lit = GetUIGameObject(button, "Lit");
    AddCanvasPressDownCallback(button, {*this, [lit, dir = direction](Ref<engine::Node>, int, engine::Vec2) {
                                          const auto camera = CameraFallow::GetCameraFallow();
                                          if (camera && camera->IsFreeView()) camera->OnKeyDown(lit, dir);
                                        }});
    AddCanvasPressUpCallback(button, {*this, [lit, dir = direction](Ref<engine::Node>, int, engine::Vec2) {
                                        if (const auto camera = CameraFallow::GetCameraFallow())
                                          camera->OnKeyUp(lit, dir);
                                      }});
  }
}

void SpectatorsUI::BindKeys() {
  const auto on = [this](BattleAction action, std::function<void()> call) {
    BattleActions::BindKeys(*this, action, [this, call = std::move(call)] {
      if (mSpectatorsOffset && mSpectatorsOffset->Active()) call();
    });
  };
  on(BattleAction::WatchPrevious, [] { ArenaWatch::Step(-1); });
  on(BattleAction::WatchNext, [] { ArenaWatch::Step(1); });
  on(BattleAction::TopView, [this] { TopViewWatch(); });
}

// Players whose vehicle was just destroyed see its wreck first.
void SpectatorsUI::Update(float seconds) {
  constexpr float kLookFirst = 3;                   // s
  UpdateActive(mRoot, !MapView::Ins().Enlarged());  // it would cover a part of this
  const auto camera = CameraFallow::GetCameraFallow();
  const EWatchViewMode view = camera ? camera->GetWatchViewMode() : EWatchViewMode::None;
  if (std::exchange(mView, view) != view) ShowView(view);
  LeaveWreck(seconds);
  UpdateList();
  const bool watches = ArenaWatch::IsWatching();
  if (!watches && mWatchTime > 0) Return();
  mWatchTime = watches ? mWatchTime + seconds : 0;
  const bool shown = mWatchTime >= kLookFirst;
  if (shown) Place();
  if (mSpectatorsOffset && mSpectatorsOffset->ActiveSelf() != shown) {
    mSpectatorsOffset->SetActive(shown);
    if (shown)
      mCover.emplace(BattleCover::kFreesCursor);
    else
      mCover.reset();
  }
}

// At the bottom, where drivers have their weapons, so that the watched vehicle can be seen. On narrow screens the
// vehicle's panel on the left and the icons on the right leave no room there. Over the panel are the skill counters.
void SpectatorsUI::Place() {
  constexpr float kPanel = 326, kIcons = 190, kLow = 10, kHigh = 146;  // units
  const auto anchor = mSpectatorsOffset ? mSpectatorsOffset->Get<engine::UIAnchor>() : nullptr;
  const auto row = GetUIComponet<engine::Widget>(mSpectatorsOffset, "Watched"), all = mRoot->Get<engine::Widget>();
  if (!anchor || !row || !all) return;
  const float left = PlayedByFingers::Now() ? 0 : kPanel;
  mLow = left + row->size.x + kIcons <= all->size.x;
  const float spare = (all->size.x - row->size.x) / 2;  // on each side of a row in the middle
  const engine::Vec2 place{std::clamp(left - spare, 0.f, std::max(0.f, spare)), mLow ? kLow : kHigh};
  if (std::exchange(anchor->offset, place) != place) anchor->ResetTrans();
}

// The player's vehicle is back. Those who have none only reconnect, and go on watching whom they have chosen.
void SpectatorsUI::Return() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (own && !own->IsLocalVehicle()) return;
  SetCameraWatchView(EWatchViewMode::FallowView);
  ArenaWatch::Watch(own);
  HideList();  // also if the camera stayed with the wreck
}

// Leaves a wreck after some time. Spectators stay as long as the watched player may respawn, or while they fly freely:
// a change of vehicle would stop their flight.
void SpectatorsUI::LeaveWreck(float seconds) {
  constexpr float kOwn = 8, kOther = 3;  // s; longer for the own wreck, while the player reads who destroyed it
  constexpr float kWhole = 3;            // s
  const Ref<VehicleBase> watched = VehicleLocalPlayer::GetVehicle();
  const bool returns = GlobalDatas::Datas().IsLookBattle && watched && watched->ReliveTime > 0;
  const bool wreck = watched && watched->IsDie() && !watched->IsFreeView && ArenaWatch::IsWatching() && !returns;
  const bool own = watched && watched->IsLocalVehicle();
  if (own && !watched->IsDie()) mDrivenTime += seconds;
  mWreckTime = wreck ? mWreckTime + seconds : 0;
  // Who comes back to the battle after their destruction has seen the wreck already. It is whole for a moment.
  const bool back = own && mDrivenTime < kWhole;
  if (!wreck || mWreckTime < (back ? 0 : own ? kOwn : kOther)) return;
  mWreckTime = 0;
  ArenaWatch::Step(1);
}

// Players who look at their own wreck watch nobody yet.
void SpectatorsUI::Follow(const Ref<VehicleBase>& vehicle) {
  const bool own = vehicle->IsLocalVehicle() && !GlobalDatas::Datas().IsLookBattle;
  UpdateActive(GetUIGameObject(mRoot, "Whom"), !own);
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "SpectatorsPlayer"), own ? "" : vehicle->Name);
  HideList();
}

void SpectatorsUI::HideList() { UpdateActive(mWatchPlayerInfo, false); }

// ---- list of players to watch

void SpectatorsUI::ToggleList() {
  if (!mWatchPlayerInfo) return;
  const bool opens = !mWatchPlayerInfo->ActiveSelf();
  mWatchPlayerInfo->SetActive(opens);
  if (opens) FillList();
}

// Living players come first.
void SpectatorsUI::FillList() {
  std::vector<Ref<VehicleBase>> sides[2];
  for (const Ref<VehicleBase>& one : ArenaWatch::Watchable()) sides[!one->IsTeam()].push_back(one);
  for (auto& side : sides) std::ranges::stable_sort(side, {}, &VehicleBase::IsDie);
  mWatchPlayer01.Show(sides[0], &WatchPlayerItem::ReloadDatas);
  mWatchPlayer02.Show(sides[1], &WatchPlayerItem::ReloadDatas);
  UpdateActive(GetUIGameObject(mRoot, "ScrollView02"), !sides[1].empty());
}

// While it is open, players are destroyed and return, and others take over their vehicles.
void SpectatorsUI::UpdateList() {
  if (!mWatchPlayerInfo || !mWatchPlayerInfo->Active()) return;
  std::vector<std::pair<const VehicleBase*, bool>> now;
  for (const Ref<VehicleBase>& one : ArenaWatch::Watchable()) now.emplace_back(one.get(), one->IsDie());
  if (std::exchange(mListed, now) != now) FillList();
}

// ---- camera modes

void SpectatorsUI::TopViewWatch() {
  using enum EWatchViewMode;
  const bool above = !CameraView::Ins().bTopViewWatch;
  if (CameraFallow::FreeViewCondition()) return SetCameraWatchView(above ? TopView : FallowView);
  if (const auto camera = CameraFallow::GetCameraFallow()) camera->TopViewWatchCamera(above);
}

void SpectatorsUI::SetCameraWatchView(EWatchViewMode mode) {
  const auto camera = CameraFallow::GetCameraFallow();
  if (!camera || camera->GetWatchViewMode() == mode) return;
  if (const GameArenaManager* arena = GameArenaManager::Manager()) arena->SetWatchView(mode);
}

void SpectatorsUI::ShowView(EWatchViewMode mode) {
  using enum EWatchViewMode;
  const bool flies = mode == FreeView || mode == MoveCam;
  const auto mark = [this](const char* button, bool chosen) {
    UpdateEnabled(GetUIComponet<engine::Button>(mRoot, button), !chosen);
  };
  mark("FallowViewBtn", mode == FallowView || mode == None);
  mark("TopViewBtn", mode == TopView);
  mark("FreeViewBtn", flies);
  UpdateActive(GetUIGameObject(mRoot, "PadController"), flies && PlayedByFingers::Now());
  const auto hide = [flies]<class... Panels>(const Ref<Panels>&... panels) {
    (UISetters::UpdateActive(panels ? panels->Root() : nullptr, !flies), ...);
  };
  // About the vehicle that was watched before.
  hide(Hud<BattlePlayerStateInfoUI>(), Hud<VehicleCollimator>(), Hud<BattleBufferUI>(), Hud<MissileWarningUI>(),
       Hud<SpottedUI>(), Hud<SkillCountersUI>(), Hud<HitBadgesUI>());
}
