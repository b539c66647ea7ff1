#pragma once

// Gives up if a loading screen takes too long. Closing the screen stops the watch.
namespace LoadingWatch {

void Start();

}  // namespace LoadingWatch
