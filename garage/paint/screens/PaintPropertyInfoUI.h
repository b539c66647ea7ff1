#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"

class AVehicle;
struct StdPaint;
struct StdPaintingSuit;

// Details of a paint, and buttons for the possible actions (data/ui/garage/PaintPropertyInfoUI.ui).
class PaintPropertyInfoUI : public Named<CellBase> {
public:
  using Named<CellBase>::Named;
  void LoadUI() override;
  // Without a paint it shows the vehicle's recommended suit, or nothing.
  void ReloadDatas(const StdPaint* paint, const AVehicle& vehicle);

  TFunctionCallback<const StdPaint*> OnSelect;  // another paint of the suit

private:
  class SuitItem;
  void ShowSuits(std::vector<const StdPaintingSuit*> suits, const AVehicle& vehicle);
  void OnClickBreakButton();
  void OnClickCloneButton();
  void OnClickSourceButton();  // leads to where the paint can be won

  const StdPaint* mPaint = nullptr;
  CellList<ValueRow> mPropertyItems;
  CellList<SuitItem> mSuitItems;
};
