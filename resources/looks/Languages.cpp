/*
 * Picks the picture, effect or sound that fits the language of the game. The language is asked for
 * during the call and no result is kept, so a change of language shows at the next call.
 */
#include "resources/looks/Languages.h"

#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace UICommonUtil {

using enum SystemLanguage;

std::string GetLocalizePictureName(std::string_view picture) {
  static constexpr std::pair<SystemLanguage, std::string_view> kFolders[] = {
      {Russian, "ru/"}, {English, "en/"}, {Spanish, "sp/"}, {Vietnamese, "vi/"}, {Indonesian, "in/"}, {Thai, "th/"},
  };
  // In Thai "Title" becomes "th/Title"; a language without a row here gets plain "Title".
  const auto* folder =
      std::ranges::find(kFolders, StringMessageLoc::GameLanguage(), [](const auto& one) { return one.first; });
  return std::string(folder == std::end(kFolders) ? "" : folder->second).append(picture);
}

std::string GetUIParticleByLanguage(std::string_view effect) {
  // Decided before the table is searched, so rows for these two names would not be used.
  if (effect == "logo" || effect == "logo_s") return "logo_ironmereduel";
  const auto rows = GetMetaDataMap<StdParticle>();
  const auto row = std::ranges::find(rows, effect, &StdParticle::id);
  if (row == rows.end()) return std::string(effect);
  switch (StringMessageLoc::GameLanguage()) {
    case English: return (*row).English;
    case ChineseTraditional: return (*row).Ft;
    case ChineseSimplified: return (*row).Chinese;
    default: return (*row).Other;
  }
}

std::string GetVoiceFileName(const StdVoices& voice) {
  // Just these three languages have a column for recordings.
  switch (StringMessageLoc::GameLanguage()) {
    case ChineseSimplified: return voice.soundfile;
    case ChineseTraditional: return voice.tr_soundfile;
    case English: return voice.en_soundfile;
    default: return {};
  }
}

}  // namespace UICommonUtil
