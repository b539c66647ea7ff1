#pragma once

#include "engine/ui/widget.h"

#include <string>

// Shows the picture of a notice or advert, which is downloaded once. Without one the widget stays as it was.
void ShowNoticePicture(const Ref<engine::Picture>& picture, const std::string& address);
