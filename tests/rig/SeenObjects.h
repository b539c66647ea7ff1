#pragma once

#include "engine/node.h"

// Notes for tools/seen_objects.py: which objects of the layouts the tests have shown. Only ./test asks for them.
namespace seen_objects {

void Start();                               // before the first layout is made
void NoteShown();                           // what can be seen; call it in each frame
void NoteScreen(const engine::Node& root);  // what a screen's layout has, which some test must show

}  // namespace seen_objects
