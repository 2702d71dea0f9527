#pragma once

namespace vantrel {
struct App;
}

// Both print their steps and a verdict, and give false when that is a failure.
namespace vantrel::shot {

// QORV_VIEWERQ: the shapes query knows the solids of the subject.
bool check_stand_query(App& app);

// QORV_VIEWERUI: every button of the panel does its work. It leaves the stand on the next subject.
bool check_stand_panel(App& app);

// Opens the stand of a capture, and runs the checks that are switched on. A failure sets the exit status.
void open_and_check_stand(App& app);

} // namespace vantrel::shot
