#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <functional>
#include <string>

// Runs behind the game's first scene: asks the launcher service, updates the downloaded resources, then loads tables
// and texts. A stage starts it, and is called when both its scene and the data are loaded.
class CDNManager : public RunDatas<CDNManager> {
public:
  // `onFailed` is called if the launcher service can't be reached; the player can try again.
  void Init(VoidFunctionCallback onFinished, VoidFunctionCallback onFailed, bool closeLoadingUIAtEnd);
  void SceneLoadFinished();

  // A better explanation than the network's error, if there is one.
  std::function<std::string()> whyNoServer = [] { return std::string(); };

private:
  void Connect();
  void InitConnectInfoSuccess();
  void InitConnectInfoError(const std::string& message);
  void RepairData();
  void DataReady();
  void AddFinishedNum();

  VoidFunctionCallback cdnInitFinished_, cdnFailedCallback_;
  bool cdnFinishedCloseLoadingUI_ = false, sceneReady_ = false, dataReady_ = false;
  int errorCount_ = 0;  // since the tables could last be read
};
