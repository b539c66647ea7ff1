#pragma once

#include "lobby/login/SelectSvrManager.h"
#include "ui/cells.h"

// One server that the player can choose, with how fast it answers. One that doesn't is grey.
class LumoServerItem : public CellBase {
public:
  LumoServerItem(Ref<engine::Node> object, TFunctionCallback<LoginData::Server> onClick)
      : CellBase(std::move(object)), mOnClickCallBack(std::move(onClick)) {}

  void LoadUI() override;
  void Init(LoginData::Server server);  // none: the cell hides
  void SetSelectState(const LoginData::Server& current);
  void Update() { mServerManager.Update(); }

  const LoginData::Server& GetServerData() const { return mServerInfo; }
  int GetServerDelayTime() const { return mServerDelayTime; }  // ms; -1: not known yet

private:
  void SetDelayTime(int delay);
  void OnSelectClick(Ref<engine::Node>);

  Ref<engine::Label> mServerLab, mDelayLab;
  Ref<engine::Node> mSelectMark;
  LoginData::Server mServerInfo;
  TFunctionCallback<LoginData::Server> mOnClickCallBack;
  SelectSvrManager mServerManager;
  int mServerDelayTime = -1;
};
