"""What all documents of the product are written with."""
import xml.etree.ElementTree as xml

import check

CONTENT = check.HERE.parent / "product" / "content"
LANGUAGES = {"en": "english", "nb": "norwegian"}


def add(parent, element_name, text=None, **attributes):
    element = xml.SubElement(parent, element_name, {k: str(v) for k, v in attributes.items()})
    if text is not None:
        element.text = str(text)
    return element


def write(name, root):
    xml.indent(root, " ")
    (CONTENT / name).write_text(xml.tostring(root, encoding="unicode") + "\n", encoding="utf-8")
