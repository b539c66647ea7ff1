/*
 * Hands the text lookup to core and layouts, and the language's particle names to effects, through
 * function hooks.
 */
#include "ui/language/RegisterTexts.h"

#include "core/Services.h"
#include "engine/ui/fx.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "resources/looks/Languages.h"
#include "ui/language/MultiLanguageFont.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/language/UILabelLayout.h"

void RegisterTexts() {
  Services::Ins().L = L;
  engine::Module<engine::Layouts>().localise = L;
  engine::Module<engine::EffectNames>().localise = UICommonUtil::GetUIParticleByLanguage;
  // The layout goes first, so that ReplaceFont sees the font the label has after it.
  engine::Module<engine::LabelHooks>().onEnable = [](engine::Label& label) {
    if (!label.layoutId.empty()) UILabelLayoutDataSet::LayoutDataSet().FillTo(label.layoutId, label);
    MultiLanguageFont::mMutilLanguageFont().ReplaceFont(label);
  };
}
