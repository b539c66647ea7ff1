#pragma once

#include "core/setting/PrefsType.h"
#include "engine/engine.h"
#include "engine/prefs.h"

// Values that the game keeps between runs, by key. A missing value, or one of another type, reads as the default. Keys
// that must differ between players contain their role id.
namespace GamePrefs {

inline engine::Prefs& Store() { return engine::Module<engine::Prefs>(); }

inline std::string GetStringValue(std::string_view PrefsKey, std::string Default = {}) {
  return Store().Get(PrefsKey, std::move(Default));
}
inline int GetIntValue(std::string_view PrefsKey, int Default = 0) { return Store().Get(PrefsKey, Default); }
inline float GetFloatValue(std::string_view PrefsKey, float Default = 0) { return Store().Get(PrefsKey, Default); }
inline bool GetBoolValue(std::string_view PrefsKey, bool Default = false) {
  return GetIntValue(PrefsKey, Default) == 1;
}

inline void SetStringValue(std::string_view PrefsKey, std::string Value) { Store().Set(PrefsKey, std::move(Value)); }
inline void SetIntValue(std::string_view PrefsKey, int Value) { Store().Set(PrefsKey, Value); }
inline void SetFloatValue(std::string_view PrefsKey, float Value) { Store().Set(PrefsKey, Value); }
inline void SetBoolValue(std::string_view PrefsKey, bool Value) { Store().Set(PrefsKey, int(Value)); }

inline bool HasPrefsType(std::string_view PrefsKey) { return Store().Has(PrefsKey); }
inline void ClearKey(std::string_view PrefsKey) { Store().Remove(PrefsKey); }
inline void ClearPrefs() { Store().Clear(); }
inline void SaveGamePrefs() { Store().Save(); }  // also done at exit

}  // namespace GamePrefs
