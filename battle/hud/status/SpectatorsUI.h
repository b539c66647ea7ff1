#pragma once

#include "battle/hud/HudPanel.h"
#include "io/input/BattleCover.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <optional>
#include <utility>
#include <vector>

enum class EWatchViewMode : std::int32_t;

// A player who can be watched.
class WatchPlayerItem final : public Cell<Ref<VehicleBase>> {
public:
  explicit WatchPlayerItem(Ref<engine::Node> object) : Named(std::move(object), true) {}
  void ReloadDatas(Ref<VehicleBase> vehicle) override;
  void OnClickItem(Ref<engine::Node>) override;
};

// For spectators: the watched player, buttons and keys to watch another one, a list to choose from, and the way
// back to the lobby. Spectators in custom rooms can also change the view. When a watched player is destroyed, the
// camera moves on to the next one after a moment.
class SpectatorsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;
  void HideList();
  bool IsLow() const { return mLow; }  // the panel has the place of the weapons

private:
  void Place();
  void BindKeys();
  void BindPad();
  void LeaveWreck(float seconds);
  void Return();
  void ToggleList();
  void FillList();
  void UpdateList();
  void TopViewWatch();
  void SetCameraWatchView(EWatchViewMode mode);
  void ShowView(EWatchViewMode mode);

  Ref<engine::Node> mSpectatorsOffset, mWatchPlayerInfo;
  CellList<WatchPlayerItem> mWatchPlayer01, mWatchPlayer02;  // their side, the others
  std::vector<std::pair<const VehicleBase*, bool>> mListed;  // the vehicles in both, and which are destroyed
  bool mLow = true;
  std::optional<BattleCover> mCover;
  std::optional<EWatchViewMode> mView;   // that is shown as chosen
  float mWatchTime = 0, mWreckTime = 0;  // s: as a spectator, and at the same wreck
  float mDrivenTime = 0;                 // s: with their own vehicle, since this display was opened
};
