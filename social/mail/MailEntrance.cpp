/*
 * Puts the mail button among the main screen's options. It opens EmailUILogic, which also decides
 * on the red dot.
 */
#include "lobby/main/MainEntrances.h"
#include "social/mail/EmailUILogic.h"

void MailEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveEmailButton",
            .place = MainPlace::Options,
            .order = 50,
            .text = "ID_Email",
            .function = FunctionType::Mail,
            .open = Opens<EmailUILogic>(),
            .red = &EmailUILogic::IsShowEmailRedpoint});
}
