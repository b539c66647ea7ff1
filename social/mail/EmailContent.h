#pragma once

#include "state/social/mail/MailDatas.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <cstdint>
#include <memory>

// The mail that is read.
class EmailContent : public Cell<MailDatas::Mail> {
public:
  using Cell<MailDatas::Mail>::Cell;
  void LoadUI() override;
  void ReloadDatas(MailDatas::Mail mail) override;

private:
  std::uint32_t mShown = 0;  // id of the mail
  std::unique_ptr<PublicItemScrollViewControl> mRewardList;
};
