/*
 * Turns each mention of the list in the inherited notice into a link, and tells a click on it by
 * the link's url.
 */
#include "lobby/options/OptionPrivateProtoUILogic.h"

#include "engine/ui/touch.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/ToastData.h"

namespace {

constexpr std::string_view REPLACE_TEXT = "《Morvathsoft第三方SDK清单》";
constexpr std::string_view REPLACE_TEXT_1 = "[F57800][url=1|SFQD][u]《Morvathsoft第三方SDK清单》[/u][/url][-]";
// Must equal the url inside REPLACE_TEXT_1.
constexpr std::string_view kThirdList = "1|SFQD";

}  // namespace

void OptionPrivateProtoUILogic::LoadResourceEx() {
  if (mNoticeDes) AddCanvasClickCallback(&mNoticeDes->Node(), {this, &OptionPrivateProtoUILogic::OnRichTextClick});
}

std::string OptionPrivateProtoUILogic::NoticeDes() const {
  std::string text = LoginNoticeUILogic::NoticeDes();
  // The replacement contains the searched name itself, so the search goes on behind it; otherwise
  // it would find the same name forever.
  for (std::size_t at = 0; (at = text.find(REPLACE_TEXT, at)) != text.npos; at += REPLACE_TEXT_1.size())
    text.replace(at, REPLACE_TEXT.size(), REPLACE_TEXT_1);
  return text;
}

void OptionPrivateProtoUILogic::OnRichTextClick(Ref<engine::Node> label, int, engine::Vec2 pixel) {
  if (mNoticeDes->UrlAt(FromScreen(*label, pixel)) == kThirdList) UIHelper::ShowToast({"打开第三方弹窗"});
}
