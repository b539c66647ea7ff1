#pragma once

#include "localserver/http/Http.h"

#include <nlohmann/json.hpp>

#include <string_view>

// Helpers for the handlers of the launcher's requests.
namespace localserver {

using Json = nlohmann::ordered_json;

HttpAnswer JsonAnswer(const Json& answer);

// Returns an empty object for invalid text, and for more than 1,000 members.
Json ReadJson(std::string_view text);

// A member as text, whether it was sent as text or as number; empty if it is missing.
std::string TextOf(const Json& json, std::string_view name);

}  // namespace localserver
