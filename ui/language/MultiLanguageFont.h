#pragma once

#include "core/state/RunDatas.h"
#include "engine/ui/label.h"

#include <map>
#include <string>
#include <string_view>

// Fonts that take the place of others in one language. Every label looks here when it is shown.
//
// The file of a language, "Datas/Languages/MultiLanguageFont/Thai", names the fonts of screens (Widget) and those of
// the controls over a battle (Canvas), with what replaces them from "Fonts/":
//
//   Widget&Default|Sarabun
struct MultiLanguageFont : RunDatas<MultiLanguageFont> {
  static constexpr std::string_view kDefault = "Default";  // the font of labels that name none

  std::map<std::string, std::string, std::less<>> mReplaceFontDic, mReplaceCanvasFontDic;

  static MultiLanguageFont& mMutilLanguageFont();  // of the game's language, read when it is first needed
  void Load(std::string_view content);
  void ReplaceFont(engine::Label& label) const;

private:
  bool loaded_ = false;
};
