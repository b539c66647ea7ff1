#pragma once

#include "ui/UIWrapContentEx.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"

// The choice of language: a button with the chosen one, and the list that it opens. What is chosen counts from the next
// start on.
class LanguageAlterLogic : public Tracked, public UIBinding {
public:
  explicit LanguageAlterLogic(Ref<engine::Node> panel);
  void SetLanguageDisplay(bool show);  // a list that is shown already closes

private:
  Ref<engine::Node> BindingRoot() const override { return mGameObj; }
  void ShowName(SystemLanguage language);
  void OnUpdateData(Ref<engine::Node>, IUIWrapItem& row, int wrapIndex, int realIndex);
  void OnCallBack(SystemLanguage language);

  Ref<engine::Node> mGameObj, mLanguageSvObj;
  Ref<engine::Button> mLanguageBtn;
  Ref<engine::ScrollView> mLanguageSv;
  Ref<UIWrapContentEx> mWrapContent;
};
