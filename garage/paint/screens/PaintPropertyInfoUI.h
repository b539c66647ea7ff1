#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"

class AVehicle;
struct StdPaint;
struct StdPaintingSuit;

// What a paint is and does, and what can be done with it (data/ui/garage/PaintPropertyInfoUI.ui).
class PaintPropertyInfoUI : public Cell<const StdPaint*> {
public:
  using Cell<const StdPaint*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdPaint* paint, const AVehicle& vehicle);  // null hides it

  TFunctionCallback<const StdPaint*> OnSelect;  // another one of its suit

private:
  class SuitItem;
  void OnClickBreakButton();
  void OnClickCloneButton();

  CellList<ValueRow> mPropertyItems;
  CellList<SuitItem> mSuitItems;
};
