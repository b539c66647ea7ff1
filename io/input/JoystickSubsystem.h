#pragma once

#include "core/app/ISubsystem.h"

// Leads screens with a game pad. This edition has no use for pads: they stay disconnected, and nobody may bind their
// keys.
class JoystickSubsystem final : public ISubsystem {
public:
  bool IsConnected() const { return connected; }
  bool IsCanUseJoystick() const { return false; }

private:
  bool connected = false;
};
