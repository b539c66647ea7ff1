#pragma once

#include <string>
#include <string_view>

struct StdVoices;

// Pictures, effects and sounds that differ from language to language.
namespace UICommonUtil {

// With the language's own folder, if it has one: "en/Title".
std::string GetLocalizePictureName(std::string_view picture);
std::string GetUIParticleByLanguage(std::string_view effect);  // itself, if the table doesn't know it
std::string GetVoiceFileName(const StdVoices& voice);          // empty where nobody spoke it

}  // namespace UICommonUtil
