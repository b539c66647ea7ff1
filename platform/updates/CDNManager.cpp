/*
 * Leads from the launcher service through tables and texts to the stage's callback. The steps are
 * linked by callbacks: a failed connection offers a retry, and unreadable tables are downloaded
 * and read again. Data and scene may finish in either order; each sets its flag, and
 * AddFinishedNum goes on when both are set. Init clears both flags, so it has to come before
 * SceneLoadFinished.
 */
#include "platform/updates/CDNManager.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/app/MetaDataSubsystem.h"
#include "engine/log.h"
#include "platform/journal/GamePointManager.h"
#include "platform/updates/LauncherManager.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/HotPatchManager.h"
#include "resources/cdn/InstalledResources.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <unistd.h>

#include <utility>

void CDNManager::Init(VoidFunctionCallback onFinished, VoidFunctionCallback onFailed, bool closeLoadingUIAtEnd) {
  cdnInitFinished_ = std::move(onFinished);
  cdnFailedCallback_ = std::move(onFailed);
  cdnFinishedCloseLoadingUI_ = closeLoadingUIAtEnd;
  sceneReady_ = dataReady_ = false;
  Connect();
}

void CDNManager::Connect() {
  LauncherManager::InitConnect({this, &CDNManager::InitConnectInfoSuccess}, {this, &CDNManager::InitConnectInfoError});
}

void CDNManager::InitConnectInfoError(const std::string& message) {
  // Called for each failed attempt, since OK in the dialog leads to Connect again.
  cdnFailedCallback_();
  engine::LogWarning("The launcher service can't be reached: {0}", message);
  const std::string known = whyNoServer();
  UIHelper::LoadingShowDialog(
      {.Desc = L("ID_Connect_ServerError") + "\n" + (known.empty() ? Services::Ins().LauncherHost() : known),
       .OKStr = L("ID_OK"),
       .OKCallback = {this, &CDNManager::Connect}});
}

// ---- tables and texts

void CDNManager::InitConnectInfoSuccess() {
  GameManager::InitProtoDataManager({});
  const auto& tables = MetaDataSubsystem::Ins();
  if (!tables.InitInfished()) {
    // Lack of space isn't damage: nothing is deleted or downloaded again, and the sequence stops
    // here.
    if (!tables.LacksSpace()) RepairData();
    return;
  }
  errorCount_ = 0;
  StringMessageLoc::InitLoc({this, &CDNManager::DataReady});
  HotPatchManager::CheckLoadPatchs();
}

// Downloaded files may be damaged: deletes first the data, then the whole cache, and downloads them again.
void CDNManager::RepairData() {
  // The count before the increment selects the step: 0 deletes the data, 1 the whole cache, and
  // from the third failure on a dialog ends the game without another download.
  switch (errorCount_++) {
    case 0: CDNHelper::DeleteCDNCacheData(); break;
    case 1:
      CDNHelper::DeleteCDNCache();
      CDNHelper::SkipUpdate();  // it was just downloaded again: START would lead back to it each time
      break;
    default: {
      const std::string folder = ResourcesPathHelper::PersistentDataPath().string();
      const bool writable = access(folder.c_str(), W_OK) == 0;
      return UIHelper::LoadingShowDialog(
          {.Desc = writable ? L("ID_DataInitError") : Format(L("ID_DataFolderLocked"), folder),
           .OKStr = L("ID_OK"),
           .OKCallback = [] { engine::Engine::Current().quit = true; }});
    }
  }
  CDNHelper::StartDownloadCDNData({this, &CDNManager::InitConnectInfoSuccess});
}

// ---- finishing

void CDNManager::DataReady() {
  UIHelper::LoadingClearDialog();
  GamePointManager::Ins().Forget();
  dataReady_ = true;
  AddFinishedNum();
}

void CDNManager::SceneLoadFinished() {
  sceneReady_ = true;
  AddFinishedNum();
}

void CDNManager::AddFinishedNum() {
  if (!dataReady_) return;
  if (!sceneReady_) {
    UIHelper::ShowLoadingUI();
    return;
  }
  if (cdnFinishedCloseLoadingUI_) {
    UIHelper::CloseLoadingUI();
    LauncherManager::CloseHotUI();
  } else if (!UIHelper::IsLoading()) {
    // The caller wants the loading screen to stay, so one is opened if none is shown.
    UIHelper::NewLoadingUI();
  }
  // Cleared before the callback, which may call Init for another round; clearing afterwards could
  // wipe out flags set meanwhile.
  sceneReady_ = dataReady_ = false;
  cdnInitFinished_();
}
