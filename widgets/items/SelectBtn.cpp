/*
 * Toggles a mark on each click, then reports the button's index with the new state. The mark's own
 * active flag is the only record of the selection.
 */
#include "widgets/items/SelectBtn.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "ui/language/StringMessageLoc.h"

void SelectBtn::LoadUI() {
  need("Select", select_);
  AddWidgetClickCallback(RootObj, {this, &SelectBtn::OnClickSelectButton});
  SetSelect(false);
  SetActive(false);
}

void SelectBtn::SetText(const std::string& text) {
  // Index 6 gives 5 for red stars; at 0 or below the text stays unformatted.
  const std::int32_t number = RedStar ? index_ - 1 : index_;
  UpdateLabel(Find<engine::Label>("Label"), number > 0 ? Format(text, number) : text,
              UICommonUtil::Ink(RedStar ? "bad" : "text"));
}

void SelectBtn::OnClickSelectButton(Ref<engine::Node>) {
  SetSelect(!isSelect());
  onClickSelectButton_(index_, isSelect());
}
