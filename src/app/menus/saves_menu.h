#pragma once

#include "app/window_event.h"
#include "bus/ui_button.h"

namespace vantrel {
struct App;
struct MenuState;
} // namespace vantrel

// Saving, loading, export and import. Writing a slot and fetching a link go on behind the frames.
namespace vantrel::menus {

void open_slots(App& app, UiButton button);
void close_slots(App& app, UiButton);
void use_slot(App& app, UiButton slot);
void export_slots(App& app, UiButton);

void open_browser(App& app, UiButton);
void choose_entry(App& app, UiButton item);
void browse_up(App& app, UiButton);
void cancel_import(App& app, UiButton);

void open_url_entry(App& app, UiButton);
void paste_url(App& app, UiButton);
void confirm_url(App& app, UiButton);

// Tells the player of the writes and downloads that have ended.
void take_outcomes(App& app);

// At the end of the program, when no screen is left for it.
void tell_of_lost_saves(App& app);

void tell_of_bad_slot(App& app, u64 slot);

// The keyboard in the two fields.
void edit_save_name(std::string& name, const event::Text& text);
void edit_save_name(std::string& name, const event::Key& key);
void edit_address(std::string& address, const event::Text& text);
void edit_address(std::string& address, const event::Key& key);

} // namespace vantrel::menus
