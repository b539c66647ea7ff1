#pragma once

// The publisher's platform, as far as this build has one.
namespace SDKChannelManager {

void Quit();  // asks the player first

}  // namespace SDKChannelManager
