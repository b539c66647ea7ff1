#include "widgets/items/SelectBtn.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "ui/language/StringMessageLoc.h"

void SelectBtn::LoadUI() {
  need("Select", mSelect);
  AddWidgetClickCallback(RootObj, {this, &SelectBtn::OnClickSelectButton});
  SetSelect(false);
  SetActive(false);
}

void SelectBtn::SetText(const std::string& text) {
  const std::int32_t number = RedStar ? mIndex - 1 : mIndex;
  const std::string caption = number > 0 ? Format(text, number) : text;
  UpdateLabel(Find<engine::Label>("Label"), RedStar ? Format("{0} {1}", L("ID_Attribute_Red"), caption) : caption,
              UICommonUtil::Ink(RedStar ? "bad" : "text"));
}

void SelectBtn::OnClickSelectButton(Ref<engine::Node>) {
  SetSelect(!isSelect());
  onClickSelectButton(mIndex, isSelect());
}
