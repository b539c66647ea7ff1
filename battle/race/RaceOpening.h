#pragma once

// A race begins with a look around the course, as its row of StdLogicMapMatchRace says. Only then the server hears that
// this client is ready. False: there is nothing to show.
bool PlayRaceOpening();
