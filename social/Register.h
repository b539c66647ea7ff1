#pragma once

void RegisterSocial();  // the components that the lobby's scene files name
