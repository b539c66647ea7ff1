/*
 * Asks whether the note exists before fetching it, so that a missing text hides the line instead.
 */
#include "ui/tabs/TabNote.h"

#include "ui/WidgetHelper.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

void UIHelper::ShowTabNote(const Ref<engine::Label>& note, std::string_view tab) {
  if (!note) return;
  const std::string id = std::string(tab) + "_Note";
  const bool exists = HasText(id);
  note->Node().SetActive(exists);
  if (exists) note->SetText(L(id));
}
