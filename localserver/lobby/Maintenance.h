#pragma once

#include <cstdint>
#include <optional>

namespace localserver {

class Lobby;

// When the server closes or has closed for maintenance, as Unix time: data/server/maintenance.txt. Nothing: it stays
// open.
std::optional<std::int64_t> MaintenanceBegin(const Lobby& lobby);

}  // namespace localserver
