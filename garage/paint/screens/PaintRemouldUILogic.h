#pragma once

#include "garage/paint/screens/PaintItemUI.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

class TitleUILogic;

// Gives one of the player's paints the look of another one, with a preview on the vehicle in the hall. The parameter is
// the paint's ID.
class PaintRemouldUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  std::vector<const StdPaint*> Looks(const AVehicle& vehicle) const;  // the possible looks
  void Choose(const StdPaint* look);
  void OnClickInstallButton();

  std::uint32_t mVehicle = 0;  // ID of the one that shows the looks; 0: none
  const StdPaint* mPaint = nullptr;
  const StdPaint* mLook = nullptr;
  bool mOpened = false;  // the list has been scrolled to the current look
  CellList<PaintItemUI> mPaintItems;
  Ref<TitleUILogic> mTitle;
};
