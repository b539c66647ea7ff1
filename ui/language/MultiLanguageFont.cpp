/*
 * Replaces label fonts by the tables of the game's language. The first access reads the language's
 * file, loads the replacements and adds them to the engine's fonts; ReplaceFont then only looks
 * names up.
 */
#include "ui/language/MultiLanguageFont.h"

#include "base/Split.h"
#include "core/util/Text.h"
#include "engine/engine.h"
#include "engine/ui/fonts.h"
#include "resources/ResourceSubsystem.h"
#include "ui/language/StringMessageLoc.h"

using namespace engine;

MultiLanguageFont& MultiLanguageFont::mMutilLanguageFont() {
  MultiLanguageFont& all = Ins();
  if (all.loaded_) return all;
  // Set before loading, so a language without a file isn't tried again for each label.
  all.loaded_ = true;
  const std::string path =
      "Datas/Languages/MultiLanguageFont/" + StringMessageLoc::LanguageName(StringMessageLoc::GetPrefsSystemLanguage());
  if (const auto file = ResourceSubsystem::LoadResourceSync<TextAsset>(path)) all.Load(file->text);
  return all;
}

void MultiLanguageFont::Load(std::string_view content) {
  ForEachPart(content, "\r\n", [this](std::string_view line) {
    const auto parts = StringHelper::StringSplitLitter(line, '&');
    if (parts.size() < 2 || (parts[0] != "Widget" && parts[0] != "Canvas")) return;
    const auto names = StringHelper::StringSplitLitter(parts[1], '|');
    if (names.size() < 2 || names[0].empty() || names[1].empty()) return;
    const std::string replacement(names[1]);
    const auto font = ResourceSubsystem::LoadResourceSync<FontFile>("Fonts/" + replacement);
    // An entry is made only for a font that was loaded and added; otherwise labels keep the one
    // they name.
    if (!font || !Module<Fonts>().Add(replacement, font)) return;
    (parts[0] == "Widget" ? mReplaceFontDic : mReplaceCanvasFontDic)[std::string(names[0])] = replacement;
  });
}

void MultiLanguageFont::ReplaceFont(Label& label) const {
  // Spares the search for the canvas when nothing is replaced.
  if (mReplaceFontDic.empty() && mReplaceCanvasFontDic.empty()) return;
  const Ref<Canvas> canvas = Canvas::Of(label.Node());
  const auto& fonts = canvas && canvas->band == Band::Hud ? mReplaceCanvasFontDic : mReplaceFontDic;
  const auto found = fonts.find(label.font.empty() ? kDefault : std::string_view(label.font));
  if (found != fonts.end()) label.font = found->second;
}
