#!/usr/bin/env python3
"""Whether ../../demo/product is what the manuscript says: who changes one publishes the other."""
import contextlib
import io
import pathlib
import sys
import unittest

ROOT = pathlib.Path(__file__).parents[2]
sys.path.insert(0, str(ROOT / "demo" / "manuscript"))
sys.dont_write_bytecode = True

import check  # noqa: E402
import documents  # noqa: E402
import publish  # noqa: E402
import voices  # noqa: E402


class Published(unittest.TestCase):
    def test_the_product_is_what_the_manuscript_says(self):
        different = []

        def compare():
            different.extend(path.name for path, data in documents.made.items() if not path.exists() or path.read_bytes() != data)
            different.extend(path.name for path in documents.listed() - set(documents.made))
            return ()

        publish.publish, publish.voices = compare, type("Voices", (), dict.fromkeys(("sort", "unheard"), lambda sections: ()))
        sys.argv[1:] = []
        with contextlib.redirect_stdout(io.StringIO()) as said:
            publish.main()
        self.assertNotIn("tutorial.py", said.getvalue(), "its pictures have other words")
        self.assertEqual(different, [], "call demo/manuscript/publish.py")

    def test_answers_have_to_be_read(self):
        sections, _ = check.check()
        check.lengths(sections)
        check.opinions(sections)
        self.assertEqual(check.problems, [])

    def test_all_is_written_in_each_language(self):
        sections, _ = check.check()
        check.hints(sections)
        self.assertEqual(check.problems, [])

    def test_people_say_what_can_be_read(self):
        sections, _ = check.check()
        known = voices.spoken()
        for language, said in voices.lines(sections).items():
            for name, line in said.items():
                if (documents.CONTENT / "Sounds" / language / f"{name}.ogg").exists():
                    recorded = known[f"{language}/{name}"]
                    self.assertEqual((recorded["speaker"], recorded["words"]), line, f"{name}: call demo/manuscript/voices.py")


if __name__ == "__main__":
    unittest.main()
