/*
 * Adds the button for the notice board to the main screen, and lets the board and the adverts also
 * open as greetings when they are due.
 */
#include "lobby/main/MainEntrances.h"
#include "lobby/notice/LoginAdUILogic.h"
#include "state/lobby/notice/NoticeModuleManager.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class NewNoticeUILogic;

namespace {

// Without notices the button gives a toast instead of an empty board. The greeting doesn't come
// through here, as it is due only when there is news.
void OpenBoard() {
  if (NoticeModuleManager::Ins().GetNoticeList().empty()) return UIHelper::ShowToast({L("ID_NoNoticeTip")});
  UISubsystem::PushUIPlugin<NewNoticeUILogic>();
}

}  // namespace

void NoticeEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveNoticeButton",
            .place = MainPlace::Options,
            .order = 60,
            .text = "ID_Notice",
            .function = FunctionType::Notice,
            .open = OpensBy<NewNoticeUILogic>(OpenBoard),
            .page = 25});
  main.Greet({.order = 20,
              .due = [] { return NoticeModuleManager::Ins().News().has_value(); },
              .open = Opens<NewNoticeUILogic>()});
  main.Greet({.order = 30, .due = LoginAdUILogic::IsDue, .open = Opens<LoginAdUILogic>()});
}
