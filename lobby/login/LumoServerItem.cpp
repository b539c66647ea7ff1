/*
 * Shows one server and its delay in a reusable cell. Init starts the cell's own measurement, whose
 * results arrive through SetDelayTime as Update is called. The last delay decides whether a click
 * counts.
 */
#include "lobby/login/LumoServerItem.h"

#include "base/Format.h"

#include <utility>

void LumoServerItem::LoadUI() {
  need("ServerLabel", mServerLab);
  need("DelayTimeLab", mDelayLab);
  need("SelectMark", mSelectMark);
  AddWidgetClickCallback(RootObj, {this, &LumoServerItem::OnSelectClick});
}

void LumoServerItem::Init(LoginData::Server server) {
  const LoginData::Server before = std::exchange(mServerInfo, std::move(server));
  UpdateActive(RootObj, bool(mServerInfo));
  if (!mServerInfo) return mServerManager.EndCheckSvrDelay();
  UpdateLabel(mServerLab, mServerInfo->Label());
  // Compared by ID because a reloaded list may bring new objects for the same server. Its measured
  // delay is then kept instead of starting over.
  const bool another = !before || before->ID != mServerInfo->ID;
  if (another) {
    mServerDelayTime = -1;
    UpdateLabel(mDelayLab, "");
  }
  if (another || before->Entrance != mServerInfo->Entrance)  // it has moved, or opened
    mServerManager.StartCheckSvrDelay(mServerInfo, {*this, [this](int delay) { SetDelayTime(delay); }});
  // Known at once, so choosing the fastest server needn't wait for the first measurement.
  if (mServerInfo->Entrance.empty()) SetDelayTime(SelectSvrManager::kNoAnswer);
}

void LumoServerItem::SetDelayTime(int delay) {
  mServerDelayTime = delay;
  const bool answers = delay < SelectSvrManager::kNoAnswer;
  UpdateLabel(mDelayLab, answers ? Format("{0} ms", delay) : "");
  UpdateAlpha(mServerLab, answers ? 1 : 0.35f);
}

void LumoServerItem::SetSelectState(const LoginData::Server& current) {
  UpdateActive(mSelectMark, current && mServerInfo && current->ID == mServerInfo->ID);
}

void LumoServerItem::OnSelectClick(Ref<engine::Node>) {
  // Neither -1 nor 9999 passes; only a server with a measured delay can be chosen.
  if (mServerDelayTime >= 0 && mServerDelayTime < SelectSvrManager::kNoAnswer) mOnClickCallBack(mServerInfo);
}
