#pragma once

#include "ui/ChoiceCell.h"
#include "ui/motion/Effects.h"

class AVehicle;
struct StdPaint;

// One paint in a list (data/ui/garage/PaintItem.ui).
class PaintItemUI : public ChoiceCell<const StdPaint*> {
public:
  using ChoiceCell::ChoiceCell;

  void Show(const StdPaint& paint, const AVehicle& vehicle);
  void ShowPrize(const StdPaint& paint, std::uint32_t item);  // a paint that this item gives, for any vehicle
  void ShowLook(const StdPaint& paint, bool used);
  void OnSelected(bool active) { UpdateActive("HighligtSprite", active); }
  void PlayBought() { UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_goumaichenggong"), true); }

private:
  void ShowPaint(const StdPaint& paint);
  void ShowPrice(const StdPaint& paint);
  void ShowNote(const StdPaint& paint, const AVehicle& vehicle);
};
