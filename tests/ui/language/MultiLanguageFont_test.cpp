/*
 * Checks the table of replacement fonts and its use on a label. A temporary folder with one real
 * font and one broken file joins the asset store. Load then reads lines of the form
 * kind&font|replacement, and ReplaceFont changes a label's font if an entry fits.
 */
#include "ui/language/MultiLanguageFont.h"

#include "base/Files.h"
#include "engine/assets/store.h"
#include "engine/platform.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(MultiLanguageFonts, ReplaceFontsThatTheLanguageHasOthersFor) {
  UiRig rig;
  const auto folder = Module<Folders>().Temporary() / "fonts";
  const auto font = GameUtil::GetByteFromFile("/usr/share/fonts/truetype/noto/NotoSansThaiUI-Bold.ttf");
  ASSERT_TRUE(font);
  GameUtil::CreateFolder(folder / "Fonts");
  GameUtil::SaveByteToFile(folder / "Fonts/Thai.ttf", *font);
  GameUtil::SaveStringToFile(folder / "Fonts/Broken.ttf", "no font");
  assets::Store().AddPlace(AssetFiles::InFolder(folder));

  MultiLanguageFont fonts;
  fonts.Load(
      "Widget&Default|Thai&more\r\nCanvas&Number|Thai\r\n\r\nwidget&A|Thai\r\nWidget&|Thai\r\nWidget&B|\r\nWidget&C|"
      "Missing\r\nWidget&D|Broken\r\nWidget");
  // Only the first two lines give entries. The rest have a lower-case kind, no font name, or a
  // replacement that is empty, missing or broken.
  EXPECT_EQ(fonts.mReplaceFontDic, (std::map<std::string, std::string, std::less<>>{{"Default", "Thai"}}));
  EXPECT_EQ(fonts.mReplaceCanvasFontDic.size(), 1u);

  const Ref<Label> label = Node::New("Label", rig.canvas)->Add<Label>();
  label->SetText("รถถัง");
  const Vec2 thin = label->PrintedSize();
  fonts.ReplaceFont(*label);
  EXPECT_EQ(label->font, "Thai");
  EXPECT_GT(label->PrintedSize().x, thin.x);
  label->font = "Number";
  fonts.ReplaceFont(*label);
  EXPECT_EQ(label->font, "Number");
  // The Canvas entry for Number applies once the label's canvas is in the Hud band.
  Canvas::Of(label->Node())->band = Band::Hud;
  fonts.ReplaceFont(*label);
  EXPECT_EQ(label->font, "Thai");
}
