/*
 * Holds the mails in one sorted list and answers questions about them from it. A full list or a
 * single mail goes through Sort, which also calls `changed`; status updates keep the order and
 * call it directly. Deleting only sends requests, and the mails leave the list when the server's
 * update says so.
 */
#include "state/social/mail/MailDatas.h"

#include "core/Services.h"
#include "net/session/NetSubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

using namespace PROTO_EMAIL;

const TEmail* MailDatas::GetEmailDataById(std::uint32_t id) const {
  const auto found = std::ranges::find(mEmailList, id, &TEmail::emailId);
  return found == mEmailList.end() ? nullptr : &*found;
}

bool MailDatas::IsRead(const Mail& mail) {
  // A marked mail that still has items is neither read nor unread, so the two counts needn't add
  // up to the whole list.
  return mail.status == ESTATUS_ITEMGETTED || (mail.status == ESTATUS_MARKED && mail.items.empty());
}
int MailDatas::GetUnreadEmailCount() const { return int(std::ranges::count_if(mEmailList, IsUnread)); }
int MailDatas::GetReadEmainCount() const { return int(std::ranges::count_if(mEmailList, IsRead)); }
bool MailDatas::HasAwardEmail() const {
  return std::ranges::any_of(mEmailList, [](const Mail& mail) { return !mail.items.empty(); });
}

void MailDatas::DeleteAllReadEmail() const {
  if (!GetReadEmainCount()) return;
  for (const Mail& mail : mEmailList)
    if (IsRead(mail)) NetSubsystem::Send(TCM_REMOVE{.EmailId = mail.emailId});
  Services::Ins().Toast(L("ID_DeleteEmailSuccessTip"));
}

void MailDatas::SetEmailList(std::vector<Mail> all) {
  mEmailList = std::move(all);
  Sort();
}

void MailDatas::AddEmailData(const Mail& mail) {
  const auto known = std::ranges::find(mEmailList, mail.emailId, &TEmail::emailId);
  if (known == mEmailList.end())
    mEmailList.push_back(mail);
  else
    *known = mail;
  Sort();
}

void MailDatas::Sort() {
  // Mails of equal time go by the higher id: (100, 7), then (100, 5), then (99, 9).
  std::ranges::stable_sort(mEmailList, std::ranges::greater(),
                           [](const Mail& mail) { return std::pair(mail.create_time, mail.emailId); });
  changed();
}

void MailDatas::UpdateEmailData(const TSM_UPDATE& update) {
  for (const TUpdateInfo& one : update.email_list) {
    const auto mail = std::ranges::find(mEmailList, one.id, &TEmail::emailId);
    if (mail == mEmailList.end()) continue;
    mail->status = one.status;
    if (one.status == ESTATUS_ITEMGETTED) mail->items.clear();
    // This has to stay last, because erasing invalidates `mail`.
    if (one.status == ESTATUS_DELETED) mEmailList.erase(mail);
  }
  changed();
}
