#pragma once

#include "base/Bytes.h"
#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

// The game's languages, with the numbers that settings and tables have for them.
enum class SystemLanguage : std::int32_t {
  English = 10,
  Indonesian = 20,
  Russian = 30,
  Spanish = 34,
  Thai = 36,
  Vietnamese = 39,
  ChineseSimplified = 40,
  ChineseTraditional = 41,
};

// Texts by their ids:
//
//   label->SetText(L("ID_Email"));
//
// The texts are in data/texts, one file per feature. The build creates a language file of them for each language, and a
// short list of those that are needed before it is loaded (data/texts/start.tsv).
struct StringMessageLoc : RunDatas<StringMessageLoc> {
  // The language of this run; a choice in the options counts from the next start on.
  static SystemLanguage GameLanguage() { return Ins().sGameLanguage_; }
  static std::string GameLanguageFile();  // "Language_English"
  static std::string LanguageName(SystemLanguage language);
  static SystemLanguage GetPrefsSystemLanguage();  // what the player chose, or else the machine's
  static SystemLanguage GetSystemLanguage();       // the same, with a line in the log

  static void InitCdnLanguage();                        // reads the small list, every time
  static void InitLoc(VoidFunctionCallback Done = {});  // reads the language file once; `Done` is called in any case
  // False if it ends too early; the texts before that are used.
  static bool ReadLanguageDatas(ByteView file);
  static void ReadCdnDatas(std::string_view file);  // "ID_OK|OK" in each line

  static std::string Loc(std::string_view id);  // of an unknown id the id itself
  static bool Exists(std::string_view id);      // in the large file, not only in the game's own; see HasText.h

  bool mIsInitFinished = false;                                 // cleared by a download with a new language file
  SystemLanguage mCurPickOnLanguage = SystemLanguage::English;  // what the options show as chosen

private:
  struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
  };
  using Messages = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;
  static void Resolve();
  static bool Read(Messages& messages, ByteView file);

  SystemLanguage sGameLanguage_ = SystemLanguage::ChineseSimplified;
  Messages messages_, messagesCDN_;
  // From the game's own file, when another one was downloaded: for ids that it lacks, and for texts without a gap for
  // each value that the game writes into them, such as "Owned" for "You have {0}".
  Messages ownMessages_;
};

namespace StringExtensions {

inline std::string L(std::string_view id) { return StringMessageLoc::Loc(id); }

// "ID_Won|3|Kestrel": the text of an id with what is to be put into it. What can't be filled comes back as it is.
std::string LParsed(std::string_view composite);

}  // namespace StringExtensions
using StringExtensions::L;
using StringExtensions::LParsed;
