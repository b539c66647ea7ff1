#pragma once

#include "state/social/mail/MailDatas.h"
#include "ui/Screen.h"

// A mail in the list.
class EmailItem : public Cell<MailDatas::Mail> {
public:
  explicit EmailItem(Ref<engine::Node> object) : Cell<MailDatas::Mail>(std::move(object), true) {}
  void Show(const MailDatas::Mail& mail, bool opened);
  void SetLastTime();  // time until it expires
  TFunctionCallback<std::uint32_t> onClickThis;

private:
  void OnClickItem(Ref<engine::Node>) override { onClickThis(mTData.emailId); }
};
