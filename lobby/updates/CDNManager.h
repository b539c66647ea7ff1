#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <functional>
#include <string>

// The start of the game behind its first scene: asks the launcher service, updates the downloaded resources, and then
// loads tables and texts. A stage begins it, and is called when both its scene and the data are there.
class CDNManager : public RunDatas<CDNManager> {
public:
  // `onFailed` hears that the launcher service can't be reached; the player may try again.
  void Init(VoidFunctionCallback onFinished, VoidFunctionCallback onFailed, bool closeLoadingUIAtEnd);
  void SceneLoadFinished();

  std::function<std::string()> whyNoServer = [] { return std::string(); };  // if somebody knows better than the network

private:
  void Connect();
  void InitConnectInfoSuccess();
  void InitConnectInfoError(const std::string& message);
  void RepairData();
  void DataReady();
  void AddFinishedNum();

  VoidFunctionCallback CDNInitFinished, CDNFailedCallback;
  bool bCDNFinishedCloseLoadingUI = false, sceneReady_ = false, dataReady_ = false;
  int mErrorCount = 0;  // since the tables could last be read
};
