#pragma once

#include "ui/language/StringMessageLoc.h"

// Whether there is a text with this id, in either of the language's files.
inline bool HasText(std::string_view id) { return L(id) != id; }
