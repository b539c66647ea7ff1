#pragma once

#include "protocol/PROTO_TITLE.h"
#include "ui/ChoiceCell.h"
#include "ui/LooseCell.h"

struct StdTitle;

// One kind of what players wear.
class TitleTableControl : public ChoiceCell<PROTO_TITLE::ETitleType> {
public:
  using ChoiceCell::ChoiceCell;
  void ReloadDatas(PROTO_TITLE::ETitleType kind) override;
  void RefreshBtnState(PROTO_TITLE::ETitleType chosen);  // the chosen one can't be clicked

  static std::string_view NameOf(PROTO_TITLE::ETitleType kind);  // end of the text ids for it
};

// One title or decoration: its own look, even if the player has given it another one, whether they have or wear it, and
// the time left.
class TitleSelectItem : public LooseCell<const StdTitle*> {
public:
  explicit TitleSelectItem(Ref<engine::Node> object) : LooseCell<const StdTitle*>(std::move(object), true) {}
  void ReloadDatas(const StdTitle* title) override;
  void ShowTimeLeft();
  void RefreshSelectInfo(std::uint32_t picked);
  void OnClickItem(Ref<engine::Node>) override { OnClickCallBack(mTData); }
  Callback<void(const StdTitle* title)> OnClickCallBack;
};
