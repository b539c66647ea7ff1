#pragma once

#include "tables/enums.h"

#include <memory>
#include <string>
#include <vector>

class AVehicle;
struct StdPaint;

// How screens name, show and order paints.
namespace PaintUIHelper {

std::string GetPaintTypeName(EPaintType kind);
std::string GetPaintTypeSpriteName(EPaintType kind);
std::string GetPaintPicture(const StdPaint& paint);    // the picture's path
std::string GetExtraName(const StdPaint& paint);       // the vehicles that can use the paint; empty: all
std::string GetShortExtraName(const StdPaint& paint);  // only the first of them

// The kinds of paint that a vehicle can wear.
struct PaintTab {
  EPaintType PaintType;
  bool EquipState = true;  // false: a higher rank of the vehicle opens the slot of this weapon
};
std::vector<PaintTab> GetVehiclePaintTabs(const AVehicle& vehicle);

// Which vehicle a preview shows in this paint: the selected one if the paint fits, else an own one, else any. Null if
// there is none.
std::shared_ptr<AVehicle> VehicleFor(const StdPaint& paint);

bool CanWear(const AVehicle& vehicle, const StdPaint& paint);

// All paints of this type that the player owns or could get: applied ones first, then those that fit the vehicle best.
std::vector<const StdPaint*> ListPaints(const AVehicle& vehicle, EPaintType kind);

}  // namespace PaintUIHelper
