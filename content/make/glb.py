"""Makes finished glb files cheaper to draw: parts of one plain colour share a few materials, their colour goes into the
corners. A car of 60 parts or a street of 50 materials is then drawn in a fraction of the calls."""
import json
import struct

import numpy as np

TYPES = {"SCALAR": 1, "VEC2": 2, "VEC3": 3, "VEC4": 4, "MAT4": 16}
NUMBERS = {5120: np.int8, 5121: np.uint8, 5122: np.int16, 5123: np.uint16, 5125: np.uint32, 5126: np.float32}

# Roughness and metal of the shared materials; a part takes the nearest.
FINISHES = {
    "matt": (0.85, 0.0),
    "satin": (0.5, 0.0),
    "polished": (0.15, 0.0),
    "metal": (0.4, 0.9),
    "chrome": (0.1, 1.0),
}


class File:
    """A glb file whose numbers can be read, added and written again."""

    def __init__(self, path):
        data = path.read_bytes()
        length = struct.unpack_from("<I", data, 12)[0]
        self.tree = json.loads(data[20 : 20 + length])
        self.bytes = data[28 + length :]
        self.accessors = self.tree.pop("accessors")
        self.arrays = [self.read(accessor) for accessor in self.accessors]

    def read(self, accessor):
        view = self.tree["bufferViews"][accessor["bufferView"]]
        start = view.get("byteOffset", 0) + accessor.get("byteOffset", 0)
        width, kind = TYPES[accessor["type"]], NUMBERS[accessor["componentType"]]
        assert "byteStride" not in view, "interleaved numbers"
        flat = np.frombuffer(self.bytes, kind, accessor["count"] * width, start)
        return flat.reshape(-1, width)

    def add(self, array, like):
        """Another list of numbers, described like an old one."""
        self.accessors.append({**self.accessors[like], "count": len(array)})
        self.arrays.append(array)
        return len(self.arrays) - 1

    def used(self):
        """Where accessors are named: (place, key) of each."""
        for mesh in self.tree.get("meshes", []):
            for part in mesh["primitives"]:
                yield part, "indices"
                for name in part["attributes"]:
                    yield part["attributes"], name
        for skin in self.tree.get("skins", []):
            yield skin, "inverseBindMatrices"
        for clip in self.tree.get("animations", []):
            for sampler in clip["samplers"]:
                yield sampler, "input"
                yield sampler, "output"

    def write(self, path):
        views, data, accessors, moved = [], bytearray(), [], {}

        def store(part, target=None):
            data.extend(b"\0" * (-len(data) % 4))
            views.append({"buffer": 0, "byteOffset": len(data), "byteLength": len(part)})
            if target:
                views[-1]["target"] = target
            data.extend(part)
            return len(views) - 1

        for place, key in self.used():
            old = place[key]
            if old not in moved:
                accessor, array = self.accessors[old], self.arrays[old]
                accessor = {**accessor, "bufferView": store(array.tobytes()), "componentType": code_of(array.dtype)}
                accessor.pop("byteOffset", None)
                if "min" in accessor:
                    accessor["min"], accessor["max"] = array.min(0).tolist(), array.max(0).tolist()
                moved[old] = len(accessors)
                accessors.append(accessor)
            place[key] = moved[old]
        for image in self.tree.get("images", []):
            view = self.tree["bufferViews"][image["bufferView"]]
            start = view.get("byteOffset", 0)
            image["bufferView"] = store(self.bytes[start : start + view["byteLength"]])
        data.extend(b"\0" * (-len(data) % 4))
        tree = {**self.tree, "accessors": accessors, "bufferViews": views, "buffers": [{"byteLength": len(data)}]}
        text = json.dumps(tree, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        head = struct.pack("<4sIIII", b"glTF", 2, 28 + len(text) + len(data), len(text), 0x4E4F534A)
        path.write_bytes(head + text + struct.pack("<II", len(data), 0x004E4942) + data)


def code_of(kind):
    return next(code for code, known in NUMBERS.items() if known == kind)


def is_plain(material, keep):
    surface = material.get("pbrMetallicRoughness", {})
    return not (
        material["name"] in keep
        or material.get("alphaMode", "OPAQUE") != "OPAQUE"
        or any(key in material for key in ("extensions", "emissiveFactor", "normalTexture", "occlusionTexture"))
        or any(key in surface for key in ("baseColorTexture", "metallicRoughnessTexture"))
    )


def finish_of(material):
    surface = material["pbrMetallicRoughness"]
    rough, metal = surface.get("roughnessFactor", 1), surface.get("metallicFactor", 1)
    name = min(FINISHES, key=lambda f: abs(FINISHES[f][0] - rough) + 2 * abs(FINISHES[f][1] - metal))
    return name, material.get("doubleSided", False)


class Sharer:
    """Gives plain parts the shared materials and joins those of one mesh that then look alike."""

    def __init__(self, file, keep):
        self.file, self.keep = file, keep
        self.materials = file.tree["materials"]
        self.shared = {}

    def material(self, finish):
        if finish not in self.shared:
            name, two_sided = finish
            rough, metal = FINISHES[name]
            self.shared[finish] = len(self.materials)
            self.materials.append(
                {
                    "name": name + ("TwoSided" if two_sided else ""),
                    "doubleSided": two_sided,
                    "pbrMetallicRoughness": {"roughnessFactor": rough, "metallicFactor": metal},
                }
            )
        return self.shared[finish]

    def colours(self, part, count):
        """The corners' colours with the material's own folded in, as 16 bits of light."""
        tint = self.materials[part["material"]]["pbrMetallicRoughness"].get("baseColorFactor", [1, 1, 1, 1])
        own = part["attributes"].get("COLOR_0")
        colours = np.ones((count, 4))
        if own is not None:
            array = self.file.arrays[own]
            colours = array / (1 if array.dtype == np.float32 else np.iinfo(array.dtype).max)
        return (np.clip(colours * tint, 0, 1) * 65535 + 0.5).astype(np.uint16)

    def join(self, parts, finish):
        arrays, first = self.file.arrays, parts[0]
        positions = [arrays[part["attributes"]["POSITION"]] for part in parts]
        starts = np.cumsum([0] + [len(p) for p in positions[:-1]])
        corners = np.concatenate([arrays[part["indices"]].astype(np.uint32) + s for part, s in zip(parts, starts)])
        if sum(map(len, positions)) < 65536:
            corners = corners.astype(np.uint16)
        colours = np.concatenate([self.colours(part, len(p)) for part, p in zip(parts, positions)])
        attributes = {"POSITION": self.file.add(np.concatenate(positions), first["attributes"]["POSITION"])}
        normals = [arrays[part["attributes"]["NORMAL"]] for part in parts]
        attributes["NORMAL"] = self.file.add(np.concatenate(normals), first["attributes"]["NORMAL"])
        attributes["COLOR_0"] = self.file.add(colours, attributes["POSITION"])
        self.file.accessors[-1] = {"type": "VEC4", "normalized": True, "count": len(colours)}
        return {
            "attributes": attributes,
            "indices": self.file.add(corners, first["indices"]),
            "material": self.material(finish),
        }

    def run(self):
        skinned = {node["mesh"] for node in self.file.tree["nodes"] if "skin" in node}
        solid = {
            node["mesh"] for node in self.file.tree["nodes"] if "mesh" in node and "collision" in node.get("extras", {})
        }
        for number, mesh in enumerate(self.file.tree["meshes"]):
            if number in skinned or number in solid:
                continue
            groups, rest = {}, []
            for part in mesh["primitives"]:
                material = self.materials[part["material"]] if "material" in part else None
                if material and is_plain(material, self.keep):
                    groups.setdefault(finish_of(material), []).append(part)
                else:
                    rest.append(part)
            mesh["primitives"] = rest + [self.join(parts, finish) for finish, parts in groups.items()]
        self.drop_unused()

    def drop_unused(self):
        parts = [part for mesh in self.file.tree["meshes"] for part in mesh["primitives"] if "material" in part]
        used = sorted({part["material"] for part in parts})
        for part in parts:
            part["material"] = used.index(part["material"])
        self.file.tree["materials"] = [self.materials[number] for number in used]


def share_materials(path, keep=()):
    """keep: names of materials that the game looks for."""
    file = File(path)
    Sharer(file, keep).run()
    file.write(path)
