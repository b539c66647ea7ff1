/*
 * Drives the download screen through one pass: a check of the file server, a question to the
 * player, the download and a closing message. Each step ends in a callback that starts the next
 * one. With an error or nothing to fetch, the screen leaves right after the check. mDownloading
 * alone decides whether the frame update shows progress.
 */
#include "lobby/login/LoginUI_DownloadCND.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "engine/log.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <cmath>

namespace {

std::string Megabytes(std::int64_t bytes) {
  // Rounds up to a tenth of a megabyte, so a small remainder never shows as 0.0: 1,234,567 bytes
  // give 12.35, then 13, then 1.3.
  return GameUtil::Localized(Format("{0:0.0}", std::ceil(double(bytes) / 100'000) / 10));
}

}  // namespace

bool LoginUI_DownloadCND::IsWanted() { return !UpdateResources::Server().empty(); }

void LoginUI_DownloadCND::LoadResource() { mCDNDownloader = mRoot->GetOrAdd<UpdateResources>(); }

void LoginUI_DownloadCND::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  // The screen may be shown again after an earlier download, so the progress stays off until the
  // player agrees.
  mDownloading = false;
  UpdateLabel("ProceedingDesc", L("ID_CDN_Connect"));
  UpdateActive("ProgressBar", false);
  mCDNDownloader->CheckCDN({this, &LoginUI_DownloadCND::CheckCDNFinish});
}

void LoginUI_DownloadCND::CheckCDNFinish(const std::string& error) {
  if (!error.empty()) engine::LogWarning("The file server's list can't be used: {0}", error);
  if (!error.empty() || mCDNDownloader->GetTotalSize() == 0) return Leave();
  UIHelper::ShowDialog({.Desc = Format(L("ID_CDN_New_Data"), Megabytes(mCDNDownloader->GetTotalSize())),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {this, &LoginUI_DownloadCND::OnClickCheckCDNOK},
                        .CancelStr = L("ID_Cancel"),
                        .CancelCallback = {this, &LoginUI_DownloadCND::Leave}});
}

void LoginUI_DownloadCND::OnClickCheckCDNOK() {
  mDownloading = true;
  UpdateActive("ProgressBar", true);
  mCDNDownloader->DownLoad({this, &LoginUI_DownloadCND::OnDownloadFinish});
}

void LoginUI_DownloadCND::OnUpdate(float) {
  if (!mDownloading) return;
  const std::int64_t finished = mCDNDownloader->GetFinishedSize(), total = mCDNDownloader->GetTotalSize();
  UpdateLabel("ProceedingDesc", Format(L("ID_CDN_Progress"), Megabytes(finished), Megabytes(total)));
  // A total of zero fills the bar instead of dividing by zero; 25 of 100 million bytes fill a
  // quarter.
  UpdateFillAmount(Find<engine::Sprite>("ProgressBar"), total ? float(finished) / float(total) : 1);
}

void LoginUI_DownloadCND::OnDownloadFinish(const std::string& error) {
  mDownloading = false;
  if (!error.empty()) engine::LogWarning("The download has ended: {0}", error);
  UIHelper::ShowDialog({.Desc = L(error.empty() ? "ID_CDN_Finish" : "ID_CDN_Broken"), .OKStr = L("ID_OK")});
  Leave();
}

void LoginUI_DownloadCND::Leave() {
  if (mOwner) mOwner->PopUIBase();
}
