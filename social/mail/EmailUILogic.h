#pragma once

#include "social/mail/EmailContent.h"
#include "social/mail/EmailItem.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>

// The player's mails, which they can read, empty and delete. The screen changes when the server has answered.
class EmailUILogic : public Screen {
public:
  static bool IsShowEmailRedpoint();

  bool EnableGameCamera() const override { return false; }
  void ShowUI(const Param& param) override;
  void LoadResource() override;
  void ReloadDatas() override;
  void OnUpdate(float) override;

private:
  void OnMailsChanged();
  void KeepRowsInPlace();
  void OnClickOpenEmail(std::uint32_t id);
  void OnClickGetRewardBut();
  void OnClickDeleteBut();
  void OnClickOneKeyGetBut();
  void OnClickOneKeyDeieteBut();

  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  CellList<EmailItem> mEmailList;
  std::shared_ptr<EmailContent> mEmailContent;
  Ref<engine::ScrollView> mView;
  std::uint32_t mCurrentEmailId = 0;  // 0: none
  std::uint32_t mFirstEmailId = 0;    // at the top of the list
  std::int64_t mShownTime = 0;        // of the server
};
