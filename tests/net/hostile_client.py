#!/usr/bin/env python3
"""hostile_client.py BUILD_FOLDER
Tries to hold up, rob and end matches on a real server, while two players have an honest one there (two_players).
Fails unless theirs ends well and every victim is told that his opponent has left. It goes by the clock and takes two and
a half minutes, so it is no part of ./check."""
import os
import re
import socket
import subprocess
import sys
import tempfile
import threading
import time

BUILD = os.path.realpath(sys.argv[1])
HOME, AWAY = "127.0.0.1", "127.0.0.2"  # two hosts, as the server sees them
BUCKET_S = 0.1


class Client:
    def __init__(self, name, host=AWAY):
        self.name, self.host, self.unread, self.bucket, self.open = name, host, b"", 0, True
        self.socket = socket.create_connection(server, 10, (host, 0))
        self.say(f"HELLO {name}")

    def say(self, line):
        try:
            self.socket.settimeout(10)
            self.socket.sendall(line.encode() + b"\n")
        except OSError:
            self.open = False

    def hear(self, wait_s=0.02):
        """The lines that have come, without lists and pings."""
        self.socket.settimeout(wait_s)
        try:
            piece = self.socket.recv(1 << 20)
            self.open &= piece != b""
            self.unread += piece
        except TimeoutError:
            pass
        except OSError:
            self.open = False
        *lines, self.unread = self.unread.split(b"\n")
        self.bucket = max([self.bucket] + [int(line.split()[1]) + 1 for line in lines if line.startswith(b"C ")])
        return [line.decode() for line in lines if not line.startswith((b"C ", b"ACK", b"PONG"))]

    def await_line(self, *words):
        while self.open:
            for line in self.hear():
                if line.startswith(words):
                    return line
        return "closed"

    def feed(self, seconds, orders_of=lambda bucket: "[]"):
        """Plays on in real time, as a game does. Gives what the server has said besides."""
        news, end = [], time.monotonic() + seconds
        bucket, begun, paused = self.bucket, time.monotonic(), False
        while self.open and time.monotonic() < end and "PEERLEFT" not in news:
            while not paused and time.monotonic() >= begun + BUCKET_S:
                self.say(f"B {bucket} {orders_of(bucket)}")
                bucket, begun = bucket + 1, begun + BUCKET_S
            for line in self.hear():
                news.append(line)
                bucket, begun, paused = self.bucket, time.monotonic(), line == "PEERDOWN"
            self.say("PING 0")
        return news

    def come_back(self, seed, side):
        """Gives the server's answer."""
        self.say(f"REJOIN {seed} {side}\nRESYNC {self.bucket}")
        return self.await_line("PEER", "ERR")


def pair(name):
    """A victim, who hosts, and his opponent; both play."""
    victim, eve = Client(f"victim_{name}", HOME), Client(f"eve_{name}")
    victim.say("HOST")
    eve.say("JOIN " + victim.await_line("HOSTED").split()[1])
    eve.seed, eve.side = eve.await_line("START").split()[1:]
    for client in (victim, eve):
        client.say("READY")
    for client in (victim, eve):
        client.await_line("GO")
    return victim, eve


def only_pings():
    victim, eve = pair("pings")
    threading.Thread(target=lambda: [eve.say("PING 0") or time.sleep(1) for _ in range(120)], daemon=True).start()
    news = victim.feed(150)
    return news == ["PEERDOWN", "PEERLEFT"], news


def comes_and_goes():
    victim, eve = pair("returns")
    news = []

    def return_again():
        back = eve
        while "PEERLEFT" not in news:
            back.socket.close()
            time.sleep(8)
            back = Client(eve.name)
            back.bucket = 99999
            if back.come_back(eve.seed, eve.side) != "PEERUP":
                return
            back.bucket = victim.bucket
            back.feed(1)

    threading.Thread(target=return_again, daemon=True).start()
    news += victim.feed(300)
    return news.count("PEERUP") > 3 and news[-1] == "PEERLEFT", news


def sends_in_bursts():
    victim, eve = pair("bursts")

    def hold_back():
        bucket, begun = 0, time.monotonic()
        while eve.open:
            time.sleep(4.6)
            while begun + BUCKET_S * (bucket + 1) <= time.monotonic():
                eve.say(f"B {bucket} []")
                bucket += 1
            eve.hear()

    threading.Thread(target=hold_back, daemon=True).start()
    news = victim.feed(150)
    return news == ["PEERLEFT"], news


def floods():
    victim, eve = pair("floods")
    for bucket in range(3000):
        eve.say(f"B {bucket} []")
    news = victim.feed(20)
    answer = Client(eve.name).come_back(eve.seed, eve.side)
    return news == ["PEERLEFT"] and answer == "ERR МАТЧ НЕ НАЙДЕН", (news, answer)


def robs_a_seat():
    victim, eve = pair("seat")
    victim.socket.close()
    eve.feed(6)
    thief = Client(victim.name).come_back(eve.seed, 0)
    owner = Client(victim.name, HOME).come_back(eve.seed, 0)
    return (thief, owner) == ("ERR МЕСТО ЗАНЯТО", "PEERUP"), (thief, owner)


def fills_the_memory():
    pairs = [pair(f"memory{k}") for k in range(20)]
    for bucket in range(100):
        for client in sum(pairs, ()):
            client.say(f"B {bucket} " + 60_000 * "x")
    idle = [socket.create_connection(server) for _ in range(500)]
    return Client("late").open and len(idle) == 500, "no place"


def orders_a_thousand_walks():
    """His victim is a real game, which must reach its last tick."""
    with tempfile.TemporaryDirectory() as folder:
        switches = {"QORV_DATA_DIR": folder, "QORV_UIPATH": "MenuNet,NetServer0,NetHost", "QORV_UIPATH_EVERY": "2"}
        game = subprocess.Popen([f"{BUILD}/playtest", "--speed", "1", "--ticks", "900"], cwd=folder,
                                env=os.environ | switches, stderr=subprocess.DEVNULL)
        eve = Client("eve_walks")
        while not (games := re.findall(r" (\d+):(?!victim)", eve.say("LIST") or eve.await_line("GAMES"))):
            time.sleep(0.5)
        eve.say(f"JOIN {games[0]}\nREADY")
        eve.await_line("GO")
        walks = ",".join('{"op":"move","ids":[1],"lon":%.3f,"lat":15.1}' % (20 + k / 1000) for k in range(1200))
        while game.poll() is None:
            eve.feed(5, lambda bucket: f"[{walks}]" if bucket in (50, 60, 100) else "[]")
        return game.returncode == 0, game.returncode


log = tempfile.NamedTemporaryFile("w+")
running = subprocess.Popen([f"{BUILD}/match_server", "--listen", f"{HOME}:0"], stdout=log, stderr=log)


def await_log(pattern):
    while not (found := re.search(pattern, open(log.name).read())):
        assert running.poll() is None
        time.sleep(0.1)
    return found


try:
    server = HOME, int(await_log(r"listening on .*:(\d+)")[1])
    os.environ["QORV_NET_SERVER"] = "%s:%d" % server
    honest = subprocess.Popen([os.path.dirname(os.path.abspath(__file__)) + "/two_players", BUILD, "--ticks", "3600"])
    await_log(" plays ")
    results = {}
    deeds = [only_pings, comes_and_goes, sends_in_bursts, floods, robs_a_seat, fills_the_memory, orders_a_thousand_walks]
    threads = [threading.Thread(target=lambda deed=deed: results.update({deed: deed()}), daemon=True) for deed in deeds]
    for thread in threads:
        thread.start()
    for thread in threads:
        thread.join()
    results["honest match"] = honest.wait() == 0, honest.returncode
    for deed, (good, heard) in results.items():
        print("ok  " if good else "FAIL", getattr(deed, "__name__", deed), heard if not good else "")
    sys.exit(len(results) <= len(deeds) or not all(good for good, _ in results.values()))
finally:
    running.kill()
