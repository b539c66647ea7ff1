#pragma once

#include <nlohmann/json.hpp>

// The accounts of this device's players, by server. A guest's secret exists nowhere else, so the file "accounts.json"
// has a copy, which replaces it when it is damaged.
namespace StoredAccounts {

nlohmann::ordered_json Read();
bool Write(const nlohmann::ordered_json& all);  // false: the disk is full, for example

}  // namespace StoredAccounts
