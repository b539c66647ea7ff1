#include "platform/updates/HotUpdateUILogic.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/util/Text.h"
#include "engine/ui/layout.h"
#include "resources/cdn/CDNHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/loading/LoadingTexture.h"

#include <random>

namespace {

std::string RandomTip() {
  const int count = ReadNumber<int>(L("ID_LoadingTipCount")).value_or(0);
  std::random_device random;
  return L(Format("ID_LoadingTip{0}", count < 1 ? 1 : std::uniform_int_distribution(1, count)(random)));
}

}  // namespace

void HotUpdateUILogic::Init(Ref<UIBase> Owner, Ref<engine::Node> canvas, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), engine::Module<engine::Layouts>().Make("HotUpdateFrame", std::move(canvas)), {});
  ActiveRoot(false);
}

void HotUpdateUILogic::LoadResource() {
  Ref<engine::Picture> picture;
  need("Picture", picture);
  LoadingTextureSetter::ShowPicture(picture);
  need("TitleLabel", mTitleLabel);
  need("TipMsg", mTipMsg);
  need("ProgressBar", mProgressBar);
  UpdateErrorLabel(RandomTip());
  CDNHelper::UpdateEvents& events = CDNHelper::UpdateEvents::Ins();
  events.OnUpdateProgress = {this, &HotUpdateUILogic::UpdateProcess};
  events.OnUpdateTitleLabel = {this, &HotUpdateUILogic::UpdateTitle};
  events.OnUpdateDownTotalSize = {this, &HotUpdateUILogic::UpdateTotalZipSize};
  events.OnStartNewDown = {this, &HotUpdateUILogic::StartDown};
  events.OnEndDownload = {this, &HotUpdateUILogic::EndDown};
}

void HotUpdateUILogic::UpdateTitle(const std::string& text) { UpdateLabel(mTitleLabel, text); }
void HotUpdateUILogic::UpdateErrorLabel(const std::string& text) { UpdateLabel(mTipMsg, text); }

void HotUpdateUILogic::UpdateTotalZipSize(std::int64_t total) {
  mTotalZipSize = total;
  mCurDownloadZipSize = mDownloadTotalSize = 0;
}

void HotUpdateUILogic::UpdateProcess(float progress) {
  if (mTotalZipSize == 0) return;
  UpdateActive(mProgressBar, true);
  const auto arrived = mDownloadTotalSize + std::int64_t(double(mCurDownloadZipSize) * double(progress));
  // The text has no places for the sizes: other publishers' languages are downloaded here, too.
  UpdateTitle(Format("{0}  {1}/{2}", L("ID_CDN_ThisTimeDownLoad"),
                     GameUtil::HumanReadableFilesize(std::uint64_t(arrived)),
                     GameUtil::HumanReadableFilesize(std::uint64_t(mTotalZipSize))));
  UpdateValue(mProgressBar, float(double(arrived) / double(mTotalZipSize)));
}
