// What notes consist of when they are laid out by themselves, and which notes a line refers to.

import { remembered } from '#core/lists/remembered.ts';
import type { PlacedItem } from '#docx/layout/page.ts';
import type { WordLine } from '#docx/layout/text/word-line.ts';
import { noteReferenceOf } from '#docx/model/addresses.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { NoteKind, WordNote } from '#docx/model/notes.ts';

export const noteKey = (kind: NoteKind, id: string): string => `${kind}:${id}`;

/** A document's footnotes by their keys; the same map for the same notes. */
export const footnotesIn = remembered((notes: readonly WordNote[]): ReadonlyMap<string, WordNote> => {
  const footnotes = notes.filter(({ kind }) => kind === 'footnote');
  return new Map(footnotes.map(note => [noteKey('footnote', note.id), note]));
});

/** The footnotes that a line's marks refer to, in their order. */
export function footnoteKeysOf(line: WordLine): readonly string[] {
  const keys: string[] = [];
  for (const { run } of line.runs) {
    if (!run.of.noteReference) continue;
    const note = noteReferenceOf(run.of.source.address);
    if (note?.kind === 'footnote') keys.push(noteKey(note.kind, note.id));
  }
  return keys;
}

/** The same of all lines among some items, those of cells included. Heading rows that are shown again have had theirs. */
export function footnoteKeysIn(items: readonly PlacedItem[]): readonly string[] {
  return items.flatMap(item =>
    item.kind === 'line'
      ? footnoteKeysOf(item.line)
      : item.kind === 'frame' && !item.repeated
        ? footnoteKeysIn(item.items)
        : [],
  );
}

/** A note's content; where it stands is decided by its mark, so nothing in it brings others along or begins a page. */
export const noteBlocks = remembered((note: WordNote): readonly WordBlock[] =>
  (note.blocks ?? note.paragraphs).map(block =>
    block.kind === 'paragraph' && (block.style.keepNext || block.style.pageBreakBefore)
      ? { ...block, style: { ...block.style, keepNext: false, pageBreakBefore: false } }
      : block,
  ),
);

/** The endnotes that some text refers to, in the order of their marks. */
export function endnotesInReferenceOrder(
  doc: WordDocumentModel,
  text: readonly WordBlock[],
): readonly WordNote[] {
  const order = new Map<string, number>();
  const visit = (blocks: readonly WordBlock[]) => {
    for (const block of blocks) {
      if (block.kind === 'table') {
        for (const row of block.rows) for (const cell of row.cells) visit(cell.blocks ?? cell.paragraphs);
        continue;
      }
      for (const run of block.runs) {
        const note = run.noteReference ? noteReferenceOf(run.source.address) : undefined;
        if (note?.kind === 'endnote' && !order.has(note.id)) order.set(note.id, order.size);
      }
    }
  };
  visit(text);
  const placeOf = ({ id }: WordNote) => order.get(id) ?? -1;
  return doc.notes
    .filter(note => note.kind === 'endnote' && order.has(note.id))
    .toSorted((one, other) => placeOf(one) - placeOf(other));
}
