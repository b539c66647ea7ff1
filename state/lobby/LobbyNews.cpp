#include "state/lobby/LobbyNews.h"

#include "core/Services.h"
#include "core/stage/Practice.h"
#include "core/stage/StageSubsystem.h"

#include <utility>

void LobbyNews::Tell(std::string text) {
  waiting_.push_back(std::move(text));
  ShowWaiting();
}

void LobbyNews::ShowWaiting() {
  if (StageSubsystem::CurStateType() == StageType_Arena || IsPractising()) return;
  for (const std::string& text : std::exchange(waiting_, {})) Services::Ins().Toast(text);
}
