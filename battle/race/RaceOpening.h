#pragma once

// A race begins with a camera flight along the course, from its row of StdLogicMapMatchRace. The server is told that
// this client is ready only after it. False: there is none.
bool PlayRaceOpening();
