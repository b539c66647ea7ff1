/*
 * Lets the player pick the game's language from a list and stores the choice. ShowLanguages fills
 * the button and the list from StringMessageLoc's mCurPickOnLanguage, and a tap on a cell leads to
 * Choose. Choose changes that value, saves it, and calls ShowLanguages again so that the button
 * and the mark in the list follow.
 */
#include "lobby/options/LanguageAlterLogic.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "ui/language/HasText.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/ToastData.h"

#include <algorithm>

namespace {

using enum SystemLanguage;

// Each language under its own name, whatever the game's language is.
struct LanguageType {
  SystemLanguage mLanguageType;
  std::string_view mLanguageName;
};
constexpr LanguageType kLanguages[] = {
    {English, "English"},
    {Russian, "Russian"},
    {Spanish, "Spanish"},
    {Vietnamese, "Vietnamese"},
    {Indonesian, "Indonesian"},
    {Thai, "Thai"},
    {ChineseSimplified, "简体中文"},
    {ChineseTraditional, "繁體中文"},
};

// The languages that the game has texts in; all, if its language files don't say.
std::vector<LanguageType> Offered() {
  constexpr std::string_view kOffered = "ID_Languages";
  const bool known = HasText(kOffered);
  const std::string offered = L(kOffered);
  std::vector<LanguageType> languages;
  // Keeps the order of kLanguages. The text is searched for each language's name, so it doesn't
  // matter how the names in it are separated.
  std::ranges::copy_if(kLanguages, std::back_inserter(languages), [&](const LanguageType& one) {
    return !known || offered.find(StringMessageLoc::LanguageName(one.mLanguageType)) != std::string::npos;
  });
  return languages;
}

}  // namespace

class LanguageAlterLogic::LanguageItem : public Cell<LanguageType> {
public:
  explicit LanguageItem(Ref<engine::Node> object) : Cell<LanguageType>(std::move(object), true) {}
  void ReloadDatas(LanguageType language) override {
    // Stored for OnClickItem, which reads it back through ItemDatas.
    mTData = language;
    UpdateLabel("Label", std::string(language.mLanguageName));
    UpdateActive("Chosen", language.mLanguageType == StringMessageLoc::Ins().mCurPickOnLanguage);
  }
  void OnClickItem(Ref<engine::Node>) override { chosen(ItemDatas().mLanguageType); }
  TFunctionCallback<SystemLanguage> chosen;
};

LanguageAlterLogic::LanguageAlterLogic(Ref<engine::Node> panel) : mGameObj(std::move(panel)) {
  need("LanguageSprite", mLanguageSvObj);
  need("LanguageGrid", mLanguages);
  mLanguages.OnNew([this](LanguageItem& cell) { cell.chosen = {this, &LanguageAlterLogic::Choose}; });
}

void LanguageAlterLogic::ShowLanguages() {
  // Searches the whole table rather than Offered, so the button can name a language that the list
  // leaves out. For one outside the table the button keeps its label.
  const auto chosen =
      std::ranges::find(kLanguages, StringMessageLoc::Ins().mCurPickOnLanguage, &LanguageType::mLanguageType);
  if (chosen != std::end(kLanguages)) UpdateLabel("LanguageBtn", std::string(chosen->mLanguageName));
  mLanguages.Show(Offered(), &LanguageItem::ReloadDatas);
}

void LanguageAlterLogic::SetLanguageDisplay(bool show) {
  // Asking to show an open list gives false and closes it, so one button can call this with true
  // for both. A missing list also gives false.
  UpdateActive(mLanguageSvObj, show && mLanguageSvObj && !mLanguageSvObj->ActiveSelf());
}

void LanguageAlterLogic::Choose(SystemLanguage language) {
  // Must come before ShowLanguages, which marks the chosen cell by this value.
  StringMessageLoc::Ins().mCurPickOnLanguage = language;
  GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(language));
  GamePrefs::SaveGamePrefs();  // it needs a restart, which may be a crash
  ShowLanguages();
  SetLanguageDisplay(false);
  UIHelper::ShowToast({L("ID_LanguageSettingDesc")});
}
