/*
 * Lists the mail screen; the table is static because the span points into it.
 */
#include "social/mail/EmailUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> MailScreens() {
  static constexpr ScreenRow kScreens[] = {Add<EmailUILogic>()};
  return kScreens;
}
