/*
 * Picks the game's language and finds texts by id. Resolve settles the language first, since file
 * names depend on it; InitCdnLanguage then reads a short list synchronously and InitLoc the large
 * file asynchronously. Loc searches the large file's texts, then the short list, and lets the
 * game's own file stand in where those have no text or fewer gaps. What it finds goes through
 * ServerHours::Fill, so hours are converted at each lookup.
 */
#include "ui/language/StringMessageLoc.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "base/Lines.h"
#include "base/PackedText.h"
#include "base/Split.h"
#include "core/log/LogSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "core/util/Text.h"
#include "engine/assets/store.h"
#include "engine/platform.h"
#include "engine/ui/font_faces.h"
#include "resources/ResourceSubsystem.h"
#include "ui/UISubsystem.h"
#include "ui/language/HasText.h"
#include "ui/language/ServerHours.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

using enum SystemLanguage;

// A language can have several rows, one for each locale; a search by language takes the first.
struct Named {
  SystemLanguage language;
  std::string_view name, locale;  // the start of the system's locale: "ru" for "ru_RU.UTF-8"
};
constexpr Named kLanguages[] = {
    {English, "English", "en"},
    {Indonesian, "Indonesian", "id"},
    {Russian, "Russian", "ru"},
    {Spanish, "Spanish", "es"},
    {Thai, "Thai", "th"},
    {Vietnamese, "Vietnamese", "vi"},
    {ChineseSimplified, "ChineseSimplified", "zh_CN"},
    {ChineseSimplified, "ChineseSimplified", "zh_SG"},
    {ChineseTraditional, "ChineseTraditional", "zh_TW"},
    {ChineseTraditional, "ChineseTraditional", "zh_HK"},
};

auto GapsIn(std::string_view text) { return std::ranges::count(text, '{'); }

// Loads a file again, even if it is in the cache.
void LoadText(const std::string& path, Callback<void(const engine::TextAsset*)> done) {
  ResourceSubsystem::ClearResourceFromCache(path);
  ResourceSubsystem::LoadResourceAsyn<engine::TextAsset>(
      path, [path, done](const std::shared_ptr<engine::TextAsset>& file) {
        ResourceSubsystem::ClearResourceFromCache(path);  // the texts are kept, not the file
        done(file.get());
      });
}

}  // namespace

// ---- the language

std::string StringMessageLoc::LanguageName(SystemLanguage language) {
  const auto found = std::ranges::find(kLanguages, language, &Named::language);
  // A language without a row is named by its number.
  return found == std::end(kLanguages) ? std::to_string(Num(language)) : std::string(found->name);
}
std::string StringMessageLoc::GameLanguageFile() { return "Language_" + LanguageName(GameLanguage()); }

SystemLanguage StringMessageLoc::GetPrefsSystemLanguage() {
  constexpr int kNone = -1;
  const auto chosen = SystemLanguage(GamePrefs::GetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, kNone));
  // Without a stored choice this is -1, which no row has, so the system's locale decides, and
  // English if that matches none either.
  if (std::ranges::count(kLanguages, chosen, &Named::language)) return chosen;
  const std::string& locale = engine::Module<engine::Desktop>().locale;
  const auto found = std::ranges::find_if(kLanguages, [&](const Named& one) { return locale.starts_with(one.locale); });
  return found == std::end(kLanguages) ? English : found->language;
}

SystemLanguage StringMessageLoc::GetSystemLanguage() {
  const SystemLanguage language = GetPrefsSystemLanguage();
  LogSubsystem::Log("当前语言类型 {0}", LanguageName(language));
  return language;
}

void StringMessageLoc::Resolve() {
  const SystemLanguage language = GetSystemLanguage();
  StringMessageLoc& all = Ins();
  // The initial ChineseSimplified counts as not yet resolved; once another language is set,
  // further calls leave it for the run.
  if (all.sGameLanguage_ == ChineseSimplified) all.sGameLanguage_ = all.mCurPickOnLanguage = language;
  constexpr SystemLanguage kWithComma[] = {Indonesian, Russian, Spanish, Vietnamese};
  GameUtil::SetDecimalSign(std::ranges::count(kWithComma, all.sGameLanguage_) ? ',' : '.');
  engine::Module<engine::FontFaces>().traditional = all.sGameLanguage_ == ChineseTraditional;
}

// ---- files

// Loads the texts synchronously, since errors in the first frame are shown with them.
void StringMessageLoc::InitCdnLanguage() {
  Resolve();
  const std::string path = "Datas/Languages/CDNLanguage/" + GameLanguageFile();
  ResourceSubsystem::ClearResourceFromCache(path);
  if (const auto file = ResourceSubsystem::LoadResourceSync<engine::TextAsset>(path)) ReadCdnDatas(file->text);
}

void StringMessageLoc::ReadCdnDatas(std::string_view file) {
  std::string text(file);
  // Lines may end in CRLF; a leftover '\r' would end up in the texts.
  std::erase(text, '\r');
  ForEachPart(Trimmed(text), "\n", [](std::string_view line) {
    const std::size_t end = line.find('|');
    if (end == line.npos) return;
    const std::string_view rest = line.substr(end + 1);
    // The first line with an id wins. A third field is dropped: "ID_OK|OK|x" gives "OK".
    Ins().messagesCDN_.try_emplace(std::string(line.substr(0, end)),
                                   WithLines(std::string(rest.substr(0, rest.find('|')))));
  });
}

void StringMessageLoc::InitLoc(VoidFunctionCallback Done) {
  StringMessageLoc& all = Ins();
  if (all.mIsInitFinished) return Done();
  Resolve();
  // try_emplace never overwrites, so old texts would survive a reload without this.
  all.messages_.clear();
  all.ownMessages_.clear();
  const std::string path = "Datas/Languages/" + GameLanguageFile();
  LoadText(path, {all, [&all, path, Done](const engine::TextAsset* file) {
                    if (file) {
                      const auto own = engine::assets::Load<engine::TextAsset>(path);
                      // The game's own texts are kept only if they differ from the loaded file.
                      // They must be in place before ReadLanguageDatas, which refreshes the
                      // screens.
                      if (own && own->text != file->text) Read(all.ownMessages_, AsBytes(own->text));
                      engine::assets::Unload(path);
                      // A damaged file leaves this false, so the next InitLoc loads again.
                      all.mIsInitFinished = ReadLanguageDatas(AsBytes(file->text));
                    }
                    Done();
                  }});
}

bool StringMessageLoc::ReadLanguageDatas(ByteView file) {
  const bool whole = Read(Ins().messages_, file);
  // Also after a damaged file, as the texts before the damage are used.
  UISubsystem::Reflesh();
  return whole;
}

// The format: the number of texts, then each id with its text.
bool StringMessageLoc::Read(Messages& messages, ByteView file) {
  return Guard("The language file is damaged", [&] {
    constexpr std::size_t kLeast = 2;  // bytes of an id and its text
    std::size_t offset = 0;
    const std::int32_t count = ByteUtil::BytesToInt(file, offset);
    // Limits what a damaged count can reserve: a file of 100 bytes gets room for at most 50 texts,
    // a negative count for none.
    messages.reserve(std::min(std::size_t(std::max(count, 0)), file.size() / kLeast));
    for (std::int32_t i = 0; i < count; ++i) {
      // The id is read in its own statement, because both reads advance offset and the order of
      // arguments is unspecified.
      std::string id = ByteUtil::ReadPackedText(file, offset);
      messages.try_emplace(std::move(id), WithLines(ByteUtil::ReadPackedText(file, offset)));
    }
  });
}

// ---- texts

std::string StringMessageLoc::Loc(std::string_view id) {
  if (id.empty()) return {};
  const StringMessageLoc& all = Ins();
  const auto in = [id](const Messages& texts) {
    const auto found = texts.find(id);
    return found == texts.end() ? nullptr : &found->second;
  };
  const std::string* text = in(all.messages_);
  if (!text) text = in(all.messagesCDN_);
  // With one gap in the game's own text and none in the other, 0 < 1 picks the own one; equal
  // counts keep the other.
  if (const std::string* own = in(all.ownMessages_); own && (!text || GapsIn(*text) < GapsIn(*own))) text = own;
  if (text) return ServerHours::Fill(*text);
  // Some tables name things "ID_Series|2", for LParsed.
  const std::string_view start = id.substr(0, id.find('|'));
  // This can't recurse endlessly: `start` has no '|', so its own lookup finds start equal to id
  // and returns it.
  return start != id && HasText(start) ? LParsed(id) : std::string(id);
}

bool StringMessageLoc::Exists(std::string_view id) {
  // The load may finish after this call, so the first answers can be false.
  if (Ins().messages_.empty()) InitLoc();
  return Ins().messages_.contains(id);
}

std::string StringExtensions::LParsed(std::string_view composite) {
  composite = Trimmed(composite);
  std::string text;
  std::vector<FormatArg> arguments;
  bool first = true;
  ForEachPart(composite, "|", [&](std::string_view part) {
    if (std::exchange(first, false))
      text = L(part);
    else
      arguments.emplace_back(part);
  });
  if (arguments.empty()) return text;
  std::string filled = FormatArgs(text, arguments);
  // An unchanged result with a '{' in it counts as failed and brings back the whole composite.
  const bool failed = filled == text && text.find('{') != text.npos;
  return failed ? std::string(composite) : filled;
}
