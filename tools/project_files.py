"""The project's files, without what the build makes. Works in an unpacked archive, too, which has no repository."""
import os

GENERATED = {"build", "__pycache__"}


def project_files(*endings):
    """Paths relative to the project's folder, where all tools run."""
    found = []
    for folder, folders, names in os.walk("."):
        folders[:] = sorted(name for name in folders if name not in GENERATED and name != ".git")
        found += (os.path.join(folder, name)[2:] for name in sorted(names) if name.endswith(endings or ""))
    return found
