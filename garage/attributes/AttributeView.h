#pragma once

#include "garage/attributes/AttributeItem.h"
#include "ui/Screen.h"

// All that can be rolled onto something, with how much of it: now, and at its highest rank. Its layout is an
// `AttributeView`.
class AttributeView : public Screen {
public:
  void LoadResource() override {
    ClosesWith("CloseButton", "Mask");
    need("AttriGrid", mActAttrlist);
  }
  bool IsHidePreUI() const override { return false; }

protected:
  // By their numbers. Without `now` there is but one range.
  void ShowKinds(const std::vector<AttributeKind>& highest, const std::vector<AttributeKind>& now);

private:
  class AttributeViewProfile;
  CellList<AttributeViewProfile> mActAttrlist;
};
