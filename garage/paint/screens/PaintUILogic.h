/*
 * Lists each row of the StdPaint table as a cell drawn for the vehicle in the hall and puts the
 * picked paint on that vehicle for a look. A click stores the paint in mWorn, so a reload can mark
 * it again, and hiding the screen undoes both the mark and the try-on.
 */
#pragma once

#include "garage/paint/screens/PaintItemUI.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "rules/garage/PaintRules.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "ui/lists/CellList.h"

// For designers: all existing paints, on any vehicle in the hall. The console command "Wear" opens it.
class PaintUILogic : public Screen {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("Grid", mPaintItems);
    mPaintItems.OnNew([this](PaintItemUI& cell) { cell.OnSelect = {this, &PaintUILogic::OnSelectVehiclePaint}; });
  }
  void ReloadDatas() override {
    // Without a vehicle in the hall there is nothing to draw the paints on, so the list stays as
    // it was.
    const auto shown = DepotVehicleDatas::Ins().GetCurDepotVehicle();
    if (!shown) return;
    std::vector<const StdPaint*> all;
    for (const StdPaint& paint : GetMetaDataMap<StdPaint>()) all.push_back(&paint);
    mPaintItems.Show(std::move(all), [this, vehicle = shown->Vehicle](PaintItemUI& cell, const StdPaint* paint) {
      cell.Show(*paint, *vehicle);
      cell.OnSelected(paint == mWorn);
    });
  }
  void HideUI() override {
    // Cleared here so that the next opening starts without a marked cell, in line with the
    // vehicle, which gets its own look back.
    mWorn = nullptr;
    DepotVehicleDatas::Ins().WearOwn();
    Screen::HideUI();
  }

private:
  void OnSelectVehiclePaint(const StdPaint* paint) {
    mWorn = paint;
    // Moves the mark on the cells at hand by comparing their paint, without filling the list
    // again.
    mPaintItems.Each([paint](PaintItemUI& cell, int) { cell.OnSelected(cell.ItemDatas() == paint); });
    DepotVehicleDatas::Ins().TryOn(SuitOf(*paint));  // of a suit all of it
  }
  CellList<PaintItemUI> mPaintItems;
  const StdPaint* mWorn = nullptr;
};
