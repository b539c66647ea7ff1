#pragma once

// Shows the toasts that came while a loading screen covered them. Called when it closes.
void ShowToastsAfterLoading();
