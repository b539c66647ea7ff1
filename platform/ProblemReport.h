#pragma once

#include <string>

// Sends what the player writes about a problem to the launcher service, with what helps to understand it: the device,
// the version, and the end of today's journal.
namespace ReportResourcesManager {

void Ask();  // asks the player for a description
void ReportResources(const std::string& description);

}  // namespace ReportResourcesManager
