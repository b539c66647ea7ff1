#pragma once

#include <string>
#include <string_view>

struct StdVoices;

// Pictures, effects and sounds that differ from language to language.
namespace UICommonUtil {

// With the language's own folder, if it has one: "en/Title".
std::string GetLocalizePictureName(std::string_view picture);
std::string GetUIParticleByLanguage(std::string_view effect);  // unchanged if the table doesn't have it

// ---- Nothing in the game calls what follows.
std::string GetVoiceFileName(const StdVoices& voice);  // empty if there is no recording

}  // namespace UICommonUtil
