#pragma once

#include "widgets/attributes/AttributeView.h"

// All attributes that the steps of a piece can unlock.
class CommandRoomPropViewUILogic : public AttributeView {
public:
  void ShowUI(const Param& param) override;  // CommandRoomRules::Piece

private:
  std::optional<int> ColourOf(const AttributeKind& kind) const override;
};
