"""Writes a plan with nested, turned and mirrored blocks, and prints points that lie on its lines."""
import sys

import ezdxf
from ezdxf import disassemble

plan = ezdxf.new()
door = plan.blocks.new("door", base_point=(1, 1))
door.add_line((1, 1), (11, 1))
door.add_arc((1, 1), 10, 0, 90)
door.add_lwpolyline([(1, 1, 0.5), (1, 11, 0)], format="xyb")
room = plan.blocks.new("room")
room.add_circle((6, 18), 4)
room.add_blockref("door", (0, 0), dxfattribs={"rotation": 30})
room.add_blockref("door", (0, -4), dxfattribs={"yscale": -1})
space = plan.modelspace()
space.add_blockref("room", (30, 30), dxfattribs={"rotation": 45})
space.add_blockref("room", (75, 60), dxfattribs={"xscale": -1.5, "yscale": 1.5, "rotation": -20})
plan.saveas(sys.argv[1])

for figure in disassemble.to_primitives(disassemble.recursive_decompose(space)):
    for point in figure.vertices():
        print(round(point.x), round(point.y))
