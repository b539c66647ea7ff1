#pragma once

#include "engine/component.h"

namespace engine {

// On tabs, filters and inputs, or on what holds them: what the player chooses there stays until the scene changes, also
// when the screen is opened again. Everything else begins as at first, which tests/app/reopened_test.cpp checks.
// Layout files say `kept`.
class KeptChoice : public Component {
public:
  static constexpr std::string_view kName = "KeptChoice";
};

}  // namespace engine
