#pragma once

// Patches of the program among the downloaded resources. This program never runs downloaded code: it only tells in the
// log what it finds.
namespace HotPatchManager {

void CheckLoadPatchs();

}  // namespace HotPatchManager
