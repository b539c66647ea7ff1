#pragma once

#include "engine/ui/controls/input_field.h"

#include <string>

// Asks the server for a name, and writes it into a field. It may arrive late, while the player types another one.
class SuggestedName {
public:
  void AskFor(const Ref<engine::InputField>& field);
  bool Fill(const std::string& name);  // false: the player has changed the field meanwhile

private:
  Ref<engine::InputField> mField;
  std::string mBefore;  // what the field contained when a name was asked for
};
