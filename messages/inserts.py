"""Tells the compiler which inserts the text of each message takes.

usage: inserts.py kdr.msg kdr-inserts.h

Refuses what gencat lets pass, but what would not reach the reader as it is written.
"""
import re
import sys

MESSAGE = re.compile(r'(\d+) "(?:PXL|TLV)(\d{4,})[IWET] \\001(.*)"')
CONVERSION = re.compile(r"%(?:\.\d+(?=s))?(s|d|ld|%)?")
FAULTS = {
    r"[^ -~]": "only printable ASCII characters",
    r"[&<>]": "no & < > (they would break the XML check log)",
    r"@@": "no @@ (the report would take it for a tag)",
}


def inserts(text):
    kinds = CONVERSION.findall(text)
    if "" in kinds:
        raise ValueError("inserts are %s, %.99s, %d or %ld")
    return "".join(kind[0] for kind in kinds if kind != "%")


def read_message(line):
    message = MESSAGE.fullmatch(line)
    if not message or int(message[1]) != int(message[2]):
        raise ValueError(r'a message is written 64 "PXL0064E \001Text\n"')
    number, text = message[1], message[3]
    if text[0] in "01234567":
        raise ValueError("gencat takes a digit after \\001 for a part of it")
    for fault, rule in FAULTS.items():
        if re.search(fault, text):
            raise ValueError(rule)
    return number, inserts(text)


def main(source, header):
    cases, failed = [], False
    with open(source, encoding="latin-1") as lines:
        for position, line in enumerate(lines, 1):
            if not line.strip() or line.startswith("$"):
                continue
            try:
                cases.append('    case %s: return "%s";\n' % read_message(line.rstrip("\n")))
            except ValueError as fault:
                print(f"{source}:{position}: error: {fault}", file=sys.stderr)
                failed = True
    if failed:
        sys.exit(1)

    code = (
        "// Made from kdr.msg: s a text, d an int, l a long; null for an unknown number.\n"
        "#pragma once\n\n"
        "constexpr const char* messageInserts(int number) {\n    switch (number) {\n"
        + "".join(cases)
        + "    default: return nullptr;\n    }\n}\n"
    )
    try:
        unchanged = open(header).read() == code
    except FileNotFoundError:
        unchanged = False
    if not unchanged:  # else a corrected text would compile the whole program anew
        with open(header, "w") as out:
            out.write(code)


main(*sys.argv[1:])
