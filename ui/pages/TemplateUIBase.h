#pragma once

#include "ui/cells.h"

// A page of a screen with tabs. The screen has an object for each page, and passes the selected tab to all of them;
// those with its type become visible:
//
//   mPages.push_back(MakeCell<SignPage>(object, true));
//   …
//   for (const auto& page : mPages) page->SwitchUI(type);
// Nothing in the game uses this.
class TemplateUIBase : public CellBase {
public:
  explicit TemplateUIBase(Ref<engine::Node> object, bool isDefaultHide = false)
      : CellBase(std::move(object)), isDefaultHide_(isDefaultHide) {}
  void Begin() override;

  virtual int TemplateUIType() const { return 0; }  // the tab that it belongs to
  virtual void ReloadDatas() {}                     // each time it comes
  virtual void RefreshUI() {}                       // on each request, also while it is visible

  bool ActiveSelf() const { return RootObj && RootObj->ActiveSelf(); }
  void ShowUI(bool playTween = false);
  void HideUI() { UpdateActive(RootObj, false); }
  void SwitchUI(int clickType = 0, bool playTween = true);

protected:
  void PlayTween(int group, const VoidFunctionCallback& callBack = {}, bool isForward = true, bool isBegin = true);

private:
  const bool isDefaultHide_;
};
