#pragma once

#include "garage/paint/screens/PaintItemUI.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

class TitleUILogic;

// Gives one of the player's paints, whose id it is shown with, the look of another one; they see it on the vehicle in
// the hall.
class PaintRemouldUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  std::vector<const StdPaint*> Looks() const;  // that they may choose
  void Choose(const StdPaint* look);
  void OnClickInstallButton();

  const StdPaint* mPaint = nullptr;
  const StdPaint* mLook = nullptr;
  CellList<PaintItemUI> mPaintItems;
  Ref<TitleUILogic> mTitle;
};
