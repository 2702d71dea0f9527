#!/usr/bin/env python3
"""Plays one side of Vantrel over the commander link: from one robot to a factory that builds more.

Start the game with QORV_CONNECT=5600, then run:  commander.py 5600
The link is described in docs/commander-link.md.
"""

import json
import math
import socket
import sys

METRES_PER_DEGREE = math.radians(3_389_500)
BUILD_ORDER = ["MainBase", "Reactor", "Extractor", "Fabricator", "RoboFactory"]
TURNS_TO_SHOW = 3  # an order shows only two observations later


def offset(origin, target):
    """Metres east and north from one (lon, lat) to another nearby."""
    east = (target[0] - origin[0]) * math.cos(math.radians(origin[1]))
    return east * METRES_PER_DEGREE, (target[1] - origin[1]) * METRES_PER_DEGREE


def beside(origin, metres, angle):
    degrees = metres / METRES_PER_DEGREE
    return {
        "lon": origin[0] + degrees * math.cos(angle) / math.cos(math.radians(origin[1])),
        "lat": origin[1] + degrees * math.sin(angle),
    }


class Commander:
    def __init__(self):
        self.wait = 0
        self.attempt = 0
        self.next_mining_tick = 0
        self.report = None

    def turn(self, seen):
        """The commands in answer to one observation."""
        if self.wait > 0:
            self.wait -= 1
            return []
        self.wait = TURNS_TO_SHOW
        if seen["tick"] == 0:
            return [{"op": "press", "id": "MenuPlay"}]

        side = seen["my_faction"]
        robots = [unit for unit in seen["units"] if unit[3] == side]
        buildings = {row[0]: row for row in seen["buildings"] if row[4] == side}
        finished = [kind for kind, row in buildings.items() if row[3]]
        report = f"robots: {len(robots)}, finished: {' '.join(finished) or '-'}"
        if report != self.report:
            self.report = report
            print(f"tick {seen['tick']}: {report}", flush=True)

        # One building at a time, and only a kind that is still lacking: the metal is just enough.
        mining = self.mine(seen, robots) if "Fabricator" in finished else []
        for kind in BUILD_ORDER:
            if kind not in buildings:
                return mining or self.build(kind, seen, robots, buildings)
            if kind not in finished:
                return []
        return mining or ([{"op": "produce", "count": 2}] if seen["spawn_queue"] < 2 else [])

    def mine(self, seen, robots):
        """In a match no robot looks for work by itself. One that is building ignores this order."""
        deposit = next((row[0] for row in seen["deposits"] if row[3] == "Regolith"), None)
        if deposit is None or seen["tick"] < self.next_mining_tick:
            return []
        self.next_mining_tick = seen["tick"] + 900
        return [{"op": "select", "ids": [robot[0] for robot in robots]}, {"op": "gather", "deposit": deposit}]

    def build(self, kind, seen, robots, buildings):
        regolith = [row[1:3] for row in seen["deposits"] if row[3] == "Regolith"]
        if kind == "MainBase":  # not on the opponent's territory
            foreign = [row[1:3] for row in seen["buildings"] if row[4] != seen["my_faction"]]
            regolith = [place for place in regolith if all(math.hypot(*offset(place, f)) > 700 for f in foreign)]
        deposit = next(iter(regolith), None)
        if not deposit:
            return []  # none of our robots is under the camera
        east, north = offset(deposit, robots[0][1:3])
        towards_robot = math.atan2(north, east)
        if kind == "MainBase" and math.hypot(east, north) > 400:
            self.wait = 60
            return [
                {"op": "select", "ids": [robot[0] for robot in robots]},
                {"op": "move", **beside(deposit, 150, towards_robot)},
                {"op": "camera", "focus": deposit, "altitude_m": 400},
            ]

        # A site may be refused (see "deny"), so every attempt tries another one.
        angle = towards_robot + 2.4 * self.attempt
        self.attempt += 1
        if kind == "MainBase":
            site = beside(deposit, 130, angle)
        elif kind == "Extractor":
            site = beside(deposit, 0, 0)
        else:
            site = beside(buildings["MainBase"][1:3], 45 + self.attempt % 24, angle)
        return [{"op": "build", "kind": kind, **site}]


def main():
    commander = Commander()
    with socket.create_connection(("127.0.0.1", int(sys.argv[1]))) as link:
        for line in link.makefile(encoding="utf-8"):
            commands = commander.turn(json.loads(line))
            link.sendall(json.dumps({"commands": commands}).encode() + b"\n")


if __name__ == "__main__":
    try:
        main()
    except (ConnectionResetError, BrokenPipeError):
        pass  # the game has ended
