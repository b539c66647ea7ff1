/*
 * Registers a screen's answer to whether it presents a new vehicle itself.
 */
#include "widgets/obtain/NewVehicles.h"

#include "ui/UISubsystem.h"

#include <utility>

void ShowsNewVehicles(UIBase& screen, std::function<bool()> now) {
  NewVehicles::Ins().arrives += {screen, [&screen, now = std::move(now)](bool& shown) {
                                   // Or-ing keeps an earlier listener's yes.
                                   shown |= UISubsystem::GetTopUI().get() == &screen && (!now || now());
                                 }};
}
