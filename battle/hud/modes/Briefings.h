#pragma once

// The briefings of special battles, before they begin.
void RegisterBriefings();
