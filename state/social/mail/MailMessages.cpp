/*
 * Connects the server's mail messages to MailDatas: a list replaces the old one, a single mail is
 * added or overwritten, and an update changes what is known. Errors leave the mails alone and only
 * tell the player.
 */
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "state/social/mail/MailDatas.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_EMAIL;

std::span<const StageMessage> MailMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_EMAIL;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_EMAIL, SM_LIST, [](const TSM_LIST& all) { MailDatas::Ins().SetEmailList(all.Emails); }},
      {CMD_TYPE_EMAIL, SM_APPEND, [](const TSM_APPEND& news) { MailDatas::Ins().AddEmailData(*news.Email); }},
      {CMD_TYPE_EMAIL, SM_UPDATE, [](const TSM_UPDATE& update) { MailDatas::Ins().UpdateEmailData(update); }},
      {CMD_TYPE_EMAIL, SM_ERROR,
       [](const TSM_ERROR& refused) {
         // Both cases are shown as the lobby's error for full storage instead of under the mail
         // error's own number.
         const bool full = refused.error == EEmailError_ItemPackFull || refused.error == EEmailError_GoldFull;
         if (refused.error == EEmailError_NotVersion)
           Services::Ins().Toast(Format(L("ID_Email_VersionUpdateTip"), refused.version));
         else
           Services::Ins().ShowRefusal(full ? std::uint32_t(eRoom_StorageFull) : std::uint32_t(refused.error));
       }},
  };
  return kMessages;
}
