// Notes whose marks an edit took out of the text leave the file with them.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';

/** Notes that nothing named when the document was opened stay where they were. */
export function withoutUnusedNotes(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  // Marks are looked for in the main part alone, so while its version is the same no note can have
  // lost its mark.
  if (opened.has(main) && opened.partVersion(main) === pkg.partVersion(main)) return pkg;
  const staged = new StagedParts(pkg);
  for (const kind of ['footnote', 'endnote'] as const) {
    const part = pkg.related(main, `${kind}s`);
    if (part === undefined || !pkg.has(part)) continue;
    const marks = (from: OfficePackage) =>
      new Set(walkShared(storedTree(from, main), `${kind}Reference`).map(mark => attribute(mark, 'id')));
    const ids = (from: OfficePackage) =>
      elements(first(storedTree(from, part))!, kind).map(note => attribute(note, 'id'));
    const now = marks(pkg);
    const before = opened.has(part) ? marks(opened) : new Set<string | undefined>();
    // Notes that had no mark at opening. With notes 1 and 2 stored and only 1 marked, deleting
    // that mark removes 1 and keeps 2. If the notes part is new since opening, this is empty and
    // each unmarked note counts as unused.
    const wasLost = new Set(opened.has(part) ? ids(opened).filter(id => !before.has(id)) : []);
    const isUnused = (id: string | undefined) => !now.has(id) && !wasLost.has(id);
    // Asked before staged.write, so that a part with nothing to remove isn't opened for writing.
    if (!ids(pkg).some(isUnused)) continue;
    const root = first(staged.write(part))!;
    // Notes with a type, such as the separator lines, stay: the text has no marks for them, so a
    // missing mark says nothing.
    for (const note of elements(root, kind))
      if (attribute(note, 'type') === undefined && isUnused(attribute(note, 'id'))) remove(root, note);
  }
  return writtenPackage(pkg, staged);
}
