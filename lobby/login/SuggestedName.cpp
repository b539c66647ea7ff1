/*
 * Fills a field only if its text still equals what it held at the request; each name filled in
 * becomes the new reference, so another answer may replace it.
 */
#include "lobby/login/SuggestedName.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ROLE.h"
#include "ui/language/StringMessageLoc.h"

void SuggestedName::AskFor(const Ref<engine::InputField>& field) {
  mField = field;
  mBefore = field ? field->Value() : "";
  NetSubsystem::Send(PROTO_ROLE::TCM_GET_ROLENAME{.lang_id = std::uint32_t(StringMessageLoc::GameLanguage())});
}

bool SuggestedName::Fill(const std::string& name) {
  if (!mField || mField->Value() != mBefore) return false;
  mBefore = name;
  mField->SetValue(name);
  return true;
}
