#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_EMAIL.h"

#include <cstdint>
#include <vector>

// The player's mails, the newest first. Only the server's messages change them; screens listen to `changed`.
struct MailDatas : LoginDatas<MailDatas> {
  using Mail = PROTO_EMAIL::TEmail;

  const std::vector<Mail>& GetEmailList() const { return mEmailList; }
  const Mail* GetEmailDataById(std::uint32_t id) const;  // null when there is none
  static bool IsUnread(const Mail& mail) { return mail.status == PROTO_EMAIL::ESTATUS_NONE; }
  static bool IsRead(const Mail& mail);  // and nothing is left in it
  int GetUnreadEmailCount() const;
  int GetReadEmainCount() const;
  bool HasAwardEmail() const;
  void DeleteAllReadEmail() const;  // asks the server

  void SetEmailList(std::vector<Mail> all);
  void AddEmailData(const Mail& mail);  // or what has become of it
  void UpdateEmailData(const PROTO_EMAIL::TSM_UPDATE& update);

  VoidFunctionCallback changed;

private:
  void Sort();
  std::vector<Mail> mEmailList;
};
