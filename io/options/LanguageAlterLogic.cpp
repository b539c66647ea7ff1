/*
 * Fills a scrolling list from a fixed table of languages and applies the one that the player
 * clicks. The constructor binds the widgets, labels the button with the current pick and gives the
 * list two callbacks: one makes a LanguageItem for a row, the other fills it by its index in the
 * table. A click travels from the row through its callback to OnCallBack, which updates the
 * button, closes the list and saves the choice.
 */
#include "io/options/LanguageAlterLogic.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "engine/ui/scroll/scroll_view.h"
#include "ui/UIHelper.h"
#include "ui/cells.h"
#include "ui/toast/ToastData.h"

#include <algorithm>

namespace {

using enum SystemLanguage;

// Each under a name that those who speak it know, whatever the game's language is.
struct LanguageType {
  SystemLanguage mLanguageType;
  std::string_view mLanguageName;
};
constexpr LanguageType kLanguages[] = {
    {English, "English"}, {Russian, "Russian"},  {Spanish, "Spanish"}, {Vietnamese, "Vietnamese"},
    {Indonesian, "Indonesian"},  {Thai, "Thai"}, {ChineseSimplified, "简体中文"}, {ChineseTraditional, "繁體中文"},
};

// One row of the list. It knows nothing of the panel: a click hands the language of its current
// data to the callback, so a row that is refilled reports its new language.
class LanguageItem : public UIItemBase<LanguageType> {
public:
  LanguageItem(Ref<engine::Node> object, TFunctionCallback<SystemLanguage> chosen)
      : UIItemBase(std::move(object), true), mCallback(std::move(chosen)) {}
  void LoadUI() override { need("Label", mLabel); }
  void ReloadDatas(LanguageType language) override {
    UIItemBase::ReloadDatas(language);
    UpdateLabel(mLabel, std::string(language.mLanguageName));
  }
  void OnClickItem(Ref<engine::Node>) override { mCallback(ItemDatas().mLanguageType); }

private:
  Ref<engine::Label> mLabel;
  TFunctionCallback<SystemLanguage> mCallback;
};

}  // namespace

LanguageAlterLogic::LanguageAlterLogic(Ref<engine::Node> panel) : mGameObj(std::move(panel)) {
  need("LanguageSprite", mLanguageSvObj);
  need("LanguageBtn", mLanguageBtn);
  need("LanguageSv", mLanguageSv);
  need("LanguageGrid", mWrapContent);
  ShowName(StringMessageLoc::Ins().mCurPickOnLanguage);
  if (!mWrapContent) return;
  mWrapContent->ReloadDatas(
      GetUIGameObject(mGameObj, "LanguageItem"), std::size(kLanguages), EWrapDirection::TopToB,
      {this, &LanguageAlterLogic::OnUpdateData}, {*this, [this](Ref<engine::Node> object) {
                                                    return MakeCell<LanguageItem>(
                                                        object, TFunctionCallback<SystemLanguage>(
                                                                    this, &LanguageAlterLogic::OnCallBack));
                                                  }});
}

// A language that isn't in `kLanguages` leaves the button's label as it was.
void LanguageAlterLogic::ShowName(SystemLanguage language) {
  const auto found = std::ranges::find(kLanguages, language, &LanguageType::mLanguageType);
  if (found != std::end(kLanguages)) UpdateLabel(mLanguageBtn, std::string(found->mLanguageName));
}

// The cast holds because the constructor's factory makes nothing but LanguageItem rows.
// `realIndex` must lie within `kLanguages`, here 0 to 7, which is why the list gets its size as
// the row count.
void LanguageAlterLogic::OnUpdateData(Ref<engine::Node>, IUIWrapItem& row, int, int realIndex) {
  static_cast<LanguageItem&>(row).ReloadDatas(kLanguages[realIndex]);
}

void LanguageAlterLogic::SetLanguageDisplay(bool show) {
  // Asking to show an open list gives false, so the same call from the button both opens and
  // closes it; `show` = false closes it in either state.
  UpdateActive(mLanguageSvObj, show && mLanguageSvObj && !mLanguageSvObj->ActiveSelf());
}

void LanguageAlterLogic::OnCallBack(SystemLanguage language) {
  ShowName(language);
  SetLanguageDisplay(false);
  StringMessageLoc::Ins().mCurPickOnLanguage = language;
  // Saved as a number, so changing the values of the enum would change what stored choices mean.
  GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(language));
  UpdateScrollViewReposition(mLanguageSv);
  UIHelper::ShowToast({L("ID_LanguageSettingDesc")});
}
