#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/minimap/MapTalk.h"
#include "battle/hud/minimap/MipMapItem.h"
#include "engine/ui/controls/toggle.h"
#include "io/input/BattleCover.h"

#include <map>
#include <optional>

// The minimap, with the vehicles that the player knows of, the camera's view and the gun's range. While enlarged, the
// player has the mouse cursor.
class MipmapUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override { ShowBirths(*vehicle); }
  void OnShow(bool shown) override;
  void OnClickScaleOption();  // large or small
  void ShowSpeaker(const Ref<VehicleBase>& speaker, const StdQuickTalk& phrase) { mTalk->ShowSpeaker(speaker, phrase); }
  Ref<engine::Node> BattleInfoButton() const;  // opens the list of players
  void OnUpCloseBattleInfo();                  // closes that list if it is open

private:
  void BindActions();
  void ShowMarks();
  void ShowBirths(const VehicleBase& followed);
  void OnDownShowBattleInfo();
  void OnCheckVehiclePosValid();
  void OnPositionChecked(int state);
  void OnClickMap(engine::Vec2 pixel);
  bool LeadCamera(engine::Vec2 pixel);  // false: there is no free camera
  void UpdateFlight();
  void UpdateVehicles();
  void ShowNames();
  void StackVehicles();
  void UpdateOwn();
  void UpdateArtillery(const Ref<VehicleBase>& own);

  Ref<engine::Node> mMapOutline, mMapItemTemplate, mCamViewObj, mMarkSmall, mMarkTouch, mCloseMap, mExtras,
      mBattleInfoButton, mCameraButton, mFreeButton, mArtilleryFirePos, mBirth;
  std::vector<Ref<engine::Node>> mBirths;
  Ref<engine::Widget> mVehileRadius;
  Ref<engine::UIToggle> mDisplayOur, mDisplayEnemy;  // names on the large map
  std::map<int, MipMapItem> mMapItems;               // by vehicle
  std::vector<MipMapItem::Layer> mLayers;            // of these, as they are stacked; empty: not yet
  std::unique_ptr<MapTalk> mTalk;
  std::optional<BattleCover> mCover;
  double mFlightEnds = 0;            // s; until then the free camera flies to the place that the player touched
  double mCickResetPosTime = -1000;  // s; the last time that the player reported being stuck
};
