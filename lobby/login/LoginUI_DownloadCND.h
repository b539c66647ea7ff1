#pragma once

#include "resources/UpdateResources.h"
#include "ui/Screen.h"

// For players with their own file server (the setting `UpdateResources::Server`): looks there for new files, asks
// and downloads them.
class LoginUI_DownloadCND : public Screen {
public:
  static bool IsWanted();

  void LoadResource() override;
  void ShowUI(const Param& param) override;

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void CheckCDNFinish(const std::string& error);
  void OnClickCheckCDNOK();
  void OnDownloadFinish(const std::string& error);
  void Leave();

  Ref<UpdateResources> mCDNDownloader;
  bool mDownloading = false;
};
