"""play_example.py COMMANDER GAME...: fails unless the commander gets from one robot to a factory and a second one."""

import re
import subprocess
import sys
import threading

with subprocess.Popen(sys.argv[2:], stderr=subprocess.PIPE, encoding="utf-8", errors="replace") as game:
    try:
        port = next(found[1] for line in game.stderr if (found := re.search(r"CONNECT/1: .* 127\.0\.0\.1:(\d+)$", line)))
        threading.Thread(target=lambda: sys.stderr.writelines(game.stderr), daemon=True).start()
        with subprocess.Popen([sys.executable, sys.argv[1], port], stdout=subprocess.PIPE, text=True) as commander:
            for line in commander.stdout:
                print(line, end="", flush=True)
                if re.search(r"robots: 2, .*RoboFactory", line):
                    commander.terminate()
                    sys.exit(0)
        sys.exit("the game ended before the second robot")
    finally:
        game.terminate()
