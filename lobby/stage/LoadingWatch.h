#pragma once

// Gives up when a loading screen doesn't end in time. Closing it ends the watch.
namespace LoadingWatch {

void Start();

}  // namespace LoadingWatch
