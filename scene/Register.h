#pragma once

// Makes the components of scene/ known to scene files, and answers what core/ asks of the scene.
void RegisterScene();
