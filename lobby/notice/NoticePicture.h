#pragma once

#include "engine/ui/widget.h"

#include <string>

// Shows the picture of a notice or advert, which is downloaded once. Until it arrives the widget is empty, since it may
// have shown another notice's; with `keeps` it stays as it was.
void ShowNoticePicture(const Ref<engine::Picture>& picture, const std::string& address, bool keeps = false);
