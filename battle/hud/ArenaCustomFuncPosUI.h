#pragma once

#include "io/input/BattleCover.h"
#include "ui/Screen.h"

#include <optional>
#include <vector>

// Players with touch controls move and resize their battle buttons here. They drag copies of them, select one with a
// tap and set its size with the slider. ui/controls/CustomPosition.h stores the result.
class ArenaCustomFuncPosUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool IsHidePreUI() const override { return false; }

protected:
  void OnUpdate(float DeltaTime) override;

private:
  struct CustomPosInfo {
    const char* type;  // its setting
    Ref<engine::Node> control;
    engine::Vec3 original;  // its position when the player has stopped dragging it
    float scale = 1;
    bool changed = false;  // since it was saved
    engine::Vec2 grip{};   // pixels from the finger that drags it to its centre
    void Read();
    void Save();
  };
  void AddControl(const char* type, const Ref<engine::Node>& control);
  bool WindowChanged();
  void Begin();
  void Choose(std::size_t index);
  void OnDrag(std::size_t index, engine::Vec2 pixel);
  engine::Vec2 Reachable(engine::Vec2 centre) const;
  void ScrollbarValueChanged(float value);
  void SavePos();
  void ResetPos();
  void OnClickSave();
  void OnClickReset();
  void OnClickCloseButton();

  std::vector<CustomPosInfo> mControls;
  std::size_t mChosen = 0;
  bool mBegun = false;
  engine::Vec2 mWindow;  // pixels, in the last frame
  Ref<engine::Node> mPitchOnBG, mTools;
  Ref<engine::Slider> mBtnScaleScrollbar;
  std::optional<BattleCover> mCover;
};
