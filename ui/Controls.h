#pragma once

// Makes the controls of ui/ known to layout files, and lets the resources switch all listeners. RegisterWidgets calls
// it.
void RegisterControls();
