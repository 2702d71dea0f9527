#pragma once

#include "bus/app_commands.h"

// The browser and the clipboard. What came of a command is left in the application's `link_status`.
namespace vantrel {

struct App;

// A secure web address or a mail address, without anything that the program which opens it could take for the end of
// an argument.
bool open_url_allowed(std::string_view url);

void execute(App& app, const cmd::OpenUrl& command);
void execute(App& app, const cmd::CopyText& command);

// None when the clipboard holds no text.
std::optional<std::string> read_clipboard_text();

} // namespace vantrel
