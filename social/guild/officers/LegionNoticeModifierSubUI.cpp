/*
 * Edits one of two guild texts and sends it to the server. ShowUI picks the entry of kModified by
 * the window's parameter, and this entry supplies captions, length limit and sending function.
 * OnClickOk sends through mSaving; after that, OnRefused clears mSent or OnAnswer closes the
 * window once the waiting is over. A refusal must therefore arrive before the waiting ends.
 */
#include "social/guild/officers/LegionNoticeModifierSubUI.h"

#include "base/Format.h"
#include "core/util/BadWords.h"
#include "engine/ui/controls/input_field.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

struct Modified {
  int limit;  // characters
  const char *title, *about, *refused;
  void (*send)(const std::string& text);
};
// Indexed by ELegionModifierType, so the notice must stay first and the manifesto second.
constexpr Modified kModified[] = {{60, "ID_Legion_Change_Notice_Title", "ID_Legion_Change_Notice_Des",
                                   "ID_Legion_Notice_Char_Error", &DepotStageEvent::SendLegionSetNoticeToServer},
                                  {20, "ID_Legion_Change_Manifesto_Title", "ID_Legion_Change_Manifesto_Des",
                                   "ID_Legion_Modifier_Char_Error", &DepotStageEvent::SendLegionSetManifestoToServer}};

}  // namespace

void LegionNoticeModifierSubUI::LoadResource() {
  GuildWindow::LoadResource();
  need("OkButton").click(this, &LegionNoticeModifierSubUI::OnClickOk);
  mSaving.Holds(Find<engine::Node>("OkButton"));
  mSaving.changed = {this, &LegionNoticeModifierSubUI::OnAnswer};
}

void LegionNoticeModifierSubUI::ShowUI(const Param& type) {
  Listen(LegionDataMod::Ins().OnReceiveLegionError, &LegionNoticeModifierSubUI::OnRefused);
  GuildWindow::ShowUI(type);
  // Without a parameter the window keeps the kind of text it showed last.
  mModifierType = ELegionModifierType(type.Int().value_or(std::int64_t(mModifierType)));
  const Modified& shown = kModified[std::size_t(mModifierType)];
  UpdateLabel("TitleLabel", L(shown.title));
  UpdateLabel("DescLabel", Format(L(shown.about), shown.limit));
  const auto input = Find<engine::InputField>("NoticeInput");
  if (input) input->characterLimit = shown.limit;
  const auto& guild = LegionDataMod::Ins().Info;
  const bool notice = mModifierType == ELegionModifierType::Notice;
  UIBase::UpdateLabel(input, !guild ? "" : std::string(notice ? guild->Notice : guild->Manifesto));
}

void LegionNoticeModifierSubUI::HideUI() {
  // An answer that comes after hiding must not close the window when it has been opened again.
  mSent = false;
  GuildWindow::HideUI();
}

// A refused text stays in the field, so that the player can correct it.
void LegionNoticeModifierSubUI::OnClickOk() {
  const Modified& shown = kModified[std::size_t(mModifierType)];
  const std::string text =
      BadWordsCheck::Ins().CheckAndReplaceBadWords(Find<engine::InputField>("NoticeInput")->Value());
  // A star typed by the player is refused just like one that the check has put in place of a bad
  // word.
  if (text.find('*') != text.npos) return UIHelper::ShowToast({L(shown.refused)});
  // Set before sending, so that OnRefused has the last word even if the answer comes at once.
  mSent = true;
  mSaving.Around([&] { shown.send(text); });
}
void LegionNoticeModifierSubUI::OnAnswer() {
  if (!mSaving.Waits() && mSent) Close();
}
