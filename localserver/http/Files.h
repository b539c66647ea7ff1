#pragma once

#include "localserver/http/Http.h"

#include <filesystem>
#include <string_view>

namespace localserver {

// The file of this name below the folder, with the type that its ending means; 404 if there is none.
HttpAnswer FileBelow(const std::filesystem::path& folder, std::string_view name);

}  // namespace localserver
