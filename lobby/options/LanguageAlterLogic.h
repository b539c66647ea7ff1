#pragma once

#include "ui/Screen.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/CellList.h"

// The choice of language: a button with the chosen one, and the list that it opens. What is chosen counts from the next
// start on.
class LanguageAlterLogic : public Tracked, public Named<UIBinding> {
public:
  explicit LanguageAlterLogic(Ref<engine::Node> panel);
  void ShowLanguages();
  void SetLanguageDisplay(bool show);  // a list that is shown already closes

private:
  class LanguageItem;
  Ref<engine::Node> BindingRoot() const override { return mGameObj; }
  void Choose(SystemLanguage language);

  Ref<engine::Node> mGameObj, mLanguageSvObj;
  CellList<LanguageItem> mLanguages;
};
