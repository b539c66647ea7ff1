#pragma once

#include "ui/uibase.h"

#include <memory>
#include <string>

// What the notice shows instead of the launcher's own.
struct LoginNoticeParam {
  std::string Title, NoticeDes;
};

// A long text with a title. Without a LoginNoticeParam it is the launcher's notice, which then counts as read.
class LoginNoticeUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  virtual void LoadResourceEx() {}
  virtual std::string NoticeDes() const;

  Ref<engine::Label> mNoticeDes;

private:
  bool HasParam() const { return noticeParam_ && !noticeParam_->Title.empty(); }
  void OnClickCloseButton(Ref<engine::Node>);

  Ref<engine::Label> noticeTitle_;
  Ref<engine::ScrollView> noticeScrollView_;
  std::shared_ptr<LoginNoticeParam> noticeParam_;
};
