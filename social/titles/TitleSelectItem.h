#pragma once

#include "protocol/PROTO_TITLE.h"
#include "ui/LooseCell.h"

struct StdTitle;

// One kind of what players wear.
class TitleTableControl : public Cell<PROTO_TITLE::ETitleType> {
public:
  explicit TitleTableControl(Ref<engine::Node> object) : Cell<PROTO_TITLE::ETitleType>(std::move(object), true) {}
  void ReloadDatas(PROTO_TITLE::ETitleType kind) override;
  void RefreshBtnState(PROTO_TITLE::ETitleType chosen);  // the chosen one can't be clicked
  void OnClickItem(Ref<engine::Node>) override { OnClickCallback(mTData); }
  Callback<void(PROTO_TITLE::ETitleType kind)> OnClickCallback;

  static std::string_view NameOf(PROTO_TITLE::ETitleType kind);  // ends the ids of its texts
};

// One thing to wear: what it looks like, whether they have it, wear it, and how long still.
class TitleSelectItem : public LooseCell<const StdTitle*> {
public:
  explicit TitleSelectItem(Ref<engine::Node> object) : LooseCell<const StdTitle*>(std::move(object), true) {}
  void ReloadDatas(const StdTitle* title) override;
  void RefreshSelectInfo(std::uint32_t picked);
  void OnClickItem(Ref<engine::Node>) override { OnClickCallBack(mTData); }
  Callback<void(const StdTitle* title)> OnClickCallBack;
};
