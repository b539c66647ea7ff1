#pragma once

#include "core/event/MessageObject.h"
#include "protocol/record.h"

#include <optional>
#include <string>
#include <string_view>

// A message as its package in hexadecimal digits, and back.
std::string PackageText(const MessageObject& message, proto::Sender sender);
std::optional<MessageObject> ReadPackageText(std::string_view text, proto::Sender sender);
