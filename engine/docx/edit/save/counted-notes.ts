// Notes are stored and counted in the order of their marks, as other programs write them: some show the first note at the
// first mark, whatever the ids say. The open document keeps the ids that its notes have had all along.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';

const idOf = (node: LosslessNode) => attribute(node, 'id') ?? '';
const isLine = (note: LosslessNode) => attribute(note, 'type') !== undefined;

/** Where no edit put, moved or removed a mark, the notes stay as they were stored. */
export function withCountedNotes(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  if (opened.has(main) && opened.partVersion(main) === pkg.partVersion(main)) return pkg;
  const staged = new StagedParts(pkg);
  for (const kind of ['footnote', 'endnote'] as const) {
    const part = pkg.related(main, `${kind}s`);
    if (part === undefined || !pkg.has(part)) continue;
    const marks = (from: OfficePackage) => walkShared(storedTree(from, main), `${kind}Reference`).map(idOf);
    const named = marks(pkg);
    if (opened.has(main) && marks(opened).join() === named.join()) continue;
    const stored = elements(first(storedTree(pkg, part))!, kind);
    const ids = stored.filter(note => !isLine(note)).map(idOf);
    const ordered = [...new Set([...named, ...ids])];
    // A mark without a note may not come to mean another one, and of two notes with one id nobody can tell which is meant.
    if (ordered.length !== ids.length) continue;
    const lines = Math.max(0, ...stored.filter(isLine).map(note => Number(idOf(note))));
    const numbers = new Map(ordered.map((id, at) => [id, lines + at + 1]));
    if (ids.every((id, at) => id === ordered[at] && id === String(numbers.get(id)))) continue;
    const numberOf = (node: LosslessNode) => numbers.get(idOf(node))!;
    const count = (node: LosslessNode) =>
      setAttribute(node, attributeName(node, 'id')!, String(numberOf(node)));
    const root = first(staged.write(part))!;
    const notes = elements(root, kind).filter(note => !isLine(note));
    const places = new Set<LosslessNode | string>(notes);
    notes.sort((one, other) => numberOf(one) - numberOf(other));
    let next = 0;
    root.children = root.children.map(each => (places.has(each) ? notes[next++]! : each));
    notes.forEach(count);
    for (const mark of walk(staged.write(main), `${kind}Reference`)) count(mark);
  }
  return writtenPackage(pkg, staged);
}
