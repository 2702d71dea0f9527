#pragma once

#include "base/vec.h"
#include "models/objects.h"
#include "simulation/snapshot/snapshot.h"

#include <array>

// The thing on the stand: what it is, how large, and how it is put into a world. It knows nothing of the view.
namespace vantrel {

// The kinds of building come first, under their own values.
enum class ViewerSubject : u8 { Robot = BUILDING_KIND_COUNT, Hopper, Rock };

// Each runs from 0 to 1.
enum Phase : u8 { DOORS, RAMP, LEGS, BUILD };
using Phases = std::array<f32, 4>;

inline std::optional<BuildingKind> kind_of(ViewerSubject subject) { return building_kind_from_byte(u8(subject)); }

std::optional<ViewerSubject> subject_named(std::string_view word);
std::string_view key_of(ViewerSubject subject);
std::string_view title_of(ViewerSubject subject);
// The key so many steps on in the order of browsing, which is a ring.
std::string_view key_beside(std::optional<ViewerSubject> subject, int steps);

struct Exhibit {
    Vec3 size() const { return high - low; }
    f32 length_m() const { return max(size().x, size().z); }
    f32 width_m() const { return min(size().x, size().z); }

    ViewerSubject subject{};
    Vec3 low, high; // the corners of its box, in metres along its own axes
    u64 vertex_count = 0;
    DVec3 position;
    f64 ground_m = 0;
};

// Its size; it has no place yet.
Exhibit measure(ViewerSubject subject, const SpecTable& specs);

// On the most level ground near the place. A building replaces all that the world has.
void put_into(Simulation& sim, Exhibit& exhibit, DVec3 place);

// The doors are not the world's to know: see pose_doors.
void set_phases(Simulation& sim, ViewerSubject subject, const Phases& phases);

// Robots and the hopper stay in the world when the next subject comes, and would stand inside it.
SnapshotPtr snapshot_of_subject(Simulation sim, const Exhibit& exhibit);

} // namespace vantrel
