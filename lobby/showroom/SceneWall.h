#pragma once

// The wall behind the lobby's vehicle, with what it tells about the player.
namespace UICommonUtil {

void SetWallGameobjectActive(bool shown);  // nothing in a scene without one

}  // namespace UICommonUtil
