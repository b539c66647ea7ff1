#pragma once

#include "ui/Screen.h"
#include "widgets/attributes/AttributeItem.h"

#include <optional>

// All attributes that an item can get, with their ranges: at its current and its highest rank. Its layout is an
// `AttributeView`.
class AttributeView : public Screen {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("AttriGrid", mActAttrlist);
  }
  bool IsHidePreUI() const override { return false; }

protected:
  // Sorted by the attributes' numbers. Without `now` only the range at the highest rank is shown.
  void ShowKinds(const std::vector<AttributeKind>& highest, const std::vector<AttributeKind>& now);
  virtual std::optional<int> ColourOf(const AttributeKind&) const { return {}; }  // of the best roll, if they differ

private:
  class AttributeViewProfile;
  CellList<AttributeViewProfile> mActAttrlist;
};
