#pragma once

#include "protocol/PROTO_ACTIVITY.h"

// Where the button of a notice or advert leads.
namespace NoticeLink {

bool IsThere(const PROTO_ACTIVITY::TNOTICE& notice);
bool Follow(const PROTO_ACTIVITY::TNOTICE& notice);  // true when another screen has opened

}  // namespace NoticeLink
