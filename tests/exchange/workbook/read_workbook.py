"""Shows what an independent reader finds in a workbook: read_workbook.py stream|cells|values|heights|index FILE"""

import struct
import sys

import xlrd
from xlrd.compdoc import CompDoc
from xlrd.formula import cellname


def stream(path):
    with open(path, "rb") as file:
        return bytes(CompDoc(file.read(), logfile=sys.stderr).get_named_stream("Workbook"))


def show_cells(path):
    book = xlrd.open_workbook(path, formatting_info=True)
    for sheet in book.sheets():
        widths = {column: info.width for column, info in sheet.colinfo_map.items()}
        print(f"{sheet.name}: {sheet.nrows} x {sheet.ncols}, widths {widths}, merged {sheet.merged_cells}")
        for row in range(sheet.nrows):
            for column in range(sheet.ncols):
                cell = sheet.cell(row, column)
                look = book.xf_list[cell.xf_index]
                font = book.font_list[look.font_index]
                if cell.value != "" or cell.xf_index != 0:
                    print(cellname(row, column), repr(cell.value), book.format_map[look.format_key].format_str,
                          font.name, font.weight, look.alignment.hor_align, look.background.pattern_colour_index)


def show_values(path):
    for row in xlrd.open_workbook(path).sheet_by_index(0).get_rows():
        print(*(cell.value for cell in row))


def show_heights(path):
    rows = xlrd.open_workbook(path, formatting_info=True).sheet_by_index(0).rowinfo_map
    print(*(rows[row].height for row in sorted(rows)))


RECORDS = {0x201: "blank", 0x27E: "short", 0xBD: "shorts", 0x203: "number", 0xFD: "text"}


def show_index(path):
    """The cell records of every row, found as a program does that jumps to a row."""
    data = stream(path)

    def record(position):
        kind, size = struct.unpack_from("<HH", data, position)
        return kind, data[position + 4:position + 4 + size], position + 4 + size

    position = 0
    while position < len(data):
        kind, content, position = record(position)
        if kind != 0x20B:
            continue
        for (block_end,) in struct.iter_unpack("<I", content[16:]):
            kind, distances, _ = record(block_end)
            assert kind == 0xD7, hex(kind)
            row = block_end - struct.unpack_from("<I", distances)[0]
            cells = row + 20
            for (distance,) in struct.iter_unpack("<H", distances[4:]):
                kind, content, row = record(row)
                assert kind == 0x208, hex(kind)
                number = struct.unpack_from("<H", content)[0]
                cells += distance
                found = []
                kind, content, following = record(cells)
                while kind in RECORDS and struct.unpack_from("<H", content)[0] == number:
                    found.append(RECORDS[kind])
                    kind, content, following = record(following)
                print(number, *found)


if sys.argv[1] == "stream":
    sys.stdout.buffer.write(stream(sys.argv[2]))
else:
    {"cells": show_cells, "values": show_values, "heights": show_heights,
     "index": show_index}[sys.argv[1]](sys.argv[2])
