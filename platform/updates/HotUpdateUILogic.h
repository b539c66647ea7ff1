#pragma once

#include "ui/uibase.h"

#include <cstdint>
#include <utility>

// Shown while the game starts: the current step, and the progress of an update. It is on the canvas of the loading
// scene, outside the stack.
class HotUpdateUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> canvas, OnDelegateCloseUI CloseUI) override;
  void LoadResource() override;

  void UpdateTitle(const std::string& text);
  void UpdateErrorLabel(const std::string& text);

private:
  void UpdateProcess(float progress);
  void UpdateTotalZipSize(std::int64_t total);
  void StartDown(std::int64_t size) { mCurDownloadZipSize = size; }
  void EndDown() { mDownloadTotalSize += std::exchange(mCurDownloadZipSize, 0); }

  Ref<engine::Label> mTitleLabel, mTipMsg;
  Ref<engine::Slider> mProgressBar;  // seen while something is downloaded
  std::int64_t mTotalZipSize = 0, mCurDownloadZipSize = 0, mDownloadTotalSize = 0;  // bytes
};
