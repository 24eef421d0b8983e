"""What all documents of the product are written with. They are kept until all of them are made."""
import os
import xml.etree.ElementTree as xml

from reader import HERE

PRODUCT = HERE.parent / "product"
CONTENT = PRODUCT / "content"
LANGUAGES = {"en": "english", "nb": "norwegian"}

made = {}  # the bytes of each file


def add(parent, element_name, text=None, **attributes):
    element = xml.SubElement(parent, element_name, {k: str(v) for k, v in attributes.items()})
    if text is not None:
        element.text = str(text)
    return element


def keep(path, text):
    made[path] = text.encode("utf-8")


def copy(source, name):
    made[CONTENT / "Pictures" / name] = source.read_bytes()


def write(name, root):
    xml.indent(root, " ")
    keep(CONTENT / name, xml.tostring(root, encoding="unicode") + "\n")


def publish():
    """Puts all files in their places, and takes away those that nothing makes any more. Gives the names of what is new."""
    changed = {path: data for path, data in made.items() if not path.exists() or path.read_bytes() != data}
    written = {path: path.with_name(f".{path.name}.new") for path in changed}
    try:
        for path, data in changed.items():
            path.parent.mkdir(parents=True, exist_ok=True)
            written[path].write_bytes(data)
        for path, new in written.items():
            os.replace(new, path)
    finally:
        for new in written.values():
            new.unlink(missing_ok=True)
    for folder in ("Flows", "Quizzes", "Actors"):
        for old in set((CONTENT / folder).glob("[!.]*")) - set(made):
            old.unlink()
            changed[old] = None
    made.clear()
    return sorted(path.name for path in changed)
