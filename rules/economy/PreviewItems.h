#pragma once

#include <vector>

struct StdPreviewItem;

// The things of one group of a preview (StdPreviewItem::previewID), in the order in which they are shown.
std::vector<const StdPreviewItem*> PreviewItems(int group);
