/*
 * Shows and hides a page by its tab type, reloading data only when it appears.
 */
#include "ui/pages/TemplateUIBase.h"

#include "ui/motion/TweenPlayback.h"

void TemplateUIBase::Begin() {
  CellBase::Begin();
  if (isDefaultHide_) HideUI();
}

void TemplateUIBase::ShowUI(bool playTween) {
  // UpdateActive is true only on a change, so a page already active in its layout skips
  // ReloadDatas and just refreshes.
  if (UpdateActive(RootObj, true)) ReloadDatas();
  RefreshUI();
  if (playTween) UIHelper::PlayAniWithObj(RootObj);
}

void TemplateUIBase::SwitchUI(int clickType, bool playTween) {
  if (clickType == TemplateUIType())
    ShowUI(playTween);
  else
    HideUI();
}

void TemplateUIBase::PlayTween(int group, const VoidFunctionCallback& callBack, bool isForward, bool isBegin) {
  UIHelper::PlayTweenWithGroup(RootObj, group, callBack, isForward, isBegin);
}
