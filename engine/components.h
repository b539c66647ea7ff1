#pragma once

namespace engine {

// Makes every component of the engine known to scene files.
void RegisterEngineComponents();

}  // namespace engine
