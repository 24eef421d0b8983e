#!/usr/bin/env python3
"""Lays out templates with typing errors."""
import pathlib
import subprocess
import tempfile
import unittest

SCENES = pathlib.Path(__file__).parents[2] / ".ci" / "scenes"
MISTAKES = [
    ('{\n"rect": {"scale": 2}},\n"children": []}\n', 2),
    ('{\n"name": "Title,\n"active": false\n}\n', 2),
    ('{"name": "Title",\n"active": false} // hidden\n', 2),
]


class Scenes(unittest.TestCase):
    def test_a_typing_error_is_named_and_costs_nothing(self):
        with tempfile.TemporaryDirectory() as folder:
            template = pathlib.Path(folder) / "Title.json"
            for text, line in MISTAKES:
                template.write_text(text)
                run = subprocess.run([SCENES, "-i", template], capture_output=True, text=True)
                self.assertIn(f"Title.json:{line}: ", run.stderr)
                self.assertEqual(template.read_text(), text)


if __name__ == "__main__":
    unittest.main()
