#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageType.h"

// The login: from the first scene until a lobby has let the player in.
//
//   scene and launch (CDNManager) -> login screen -> platform (SDKChannelManager) -> account and servers, gateway
//   (LoginWebRequestFunc) -> the lobby's connection -> 10/1 ready, 10/1 login, 10/2 accepted -> the lobby's stage
class LoginStageEvent final : public IStageEventProcessor {
public:
  static void RegisteLoginStageEvent();
  static void Restart();  // from the first scene on, for a player who is already at the login

private:
  void OnCreateLoginStage(StageType last);
  void OnEnterLoginStage(StageType last);
  void OnLeaveLoginStage(StageType next);
  void OnLoginSceneLoadStart(const MessageObject& Msg);
  void OnLoginSceneLoadFinished(const MessageObject& Msg);
  void OnLoginSceneLoadFailed(const MessageObject& Msg);
  void OnLoadingLevelLoadFinished();
  void SceneReady();
  void CreateUI();

  bool bFadeoutCamera = false;  // the first entry has nothing to fade
};
