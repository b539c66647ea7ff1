#pragma once

#include "battle/hud/HudPanel.h"
#include "io/input/BattleCover.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <optional>

enum class EWatchViewMode : std::int32_t;

// One whom the player may watch.
class WatchPlayerItem final : public Cell<Ref<VehicleBase>> {
public:
  explicit WatchPlayerItem(Ref<engine::Node> object) : Named(std::move(object), true) {}
  void ReloadDatas(Ref<VehicleBase> vehicle) override;
  void OnClickItem(Ref<engine::Node>) override;
};

// For who only watches: whom he sees, buttons and keys to look through another one, a list to choose from, and the way
// home. Guests of custom rooms also choose from where they look.
class SpectatorsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  void BindKeys();
  void ToggleList();
  void FillList();
  void TopViewWatch();
  void SetCameraWatchView(EWatchViewMode mode);

  Ref<engine::Node> mSpectatorsOffset, mWatchPlayerInfo;
  CellList<WatchPlayerItem> mWatchPlayer01, mWatchPlayer02;  // his side, the others
  std::optional<BattleCover> mCover;
  float mWatchTime = 0;  // s
};
