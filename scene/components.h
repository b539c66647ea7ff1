#pragma once

// Makes the components of scene/ known to scene files.
void RegisterSceneComponents();
