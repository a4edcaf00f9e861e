#pragma once

#include <functional>
#include <string>
#include <vector>

// Boxes, the clipboard and the browser. Texts are UTF-8. Main thread only.

// Returns when the player has closed the box, or when the game is asked to end. The text also goes to standard error,
// and only there without a display.
void ShowMessageBox(const std::string& text, const std::string& caption);

// Asks in a box of its own thread, so that frames go on. The answer, the option's number or -1 when none was chosen or
// there is no display, is handed out by DeliverChoices.
void AskChoice(const std::string& text, const std::string& caption, const std::vector<std::string>& options,
               std::function<void(int)> answer);
// Hands out the answers given since the last call. Once a frame.
void DeliverChoices();

void SetClipboardText(const std::string& text); // an empty text changes nothing
std::string GetClipboardText();
bool HasClipboardText(); // cheap enough for every frame

// Opens a page in the player's browser. Only http:// and https:// addresses: others come from outside and could start
// programs. False when refused or when nothing could be started.
bool OpenURL(const std::string& url);
