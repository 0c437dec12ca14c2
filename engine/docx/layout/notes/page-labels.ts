// Numbers of footnotes that begin anew on each page: only layout knows where a page begins.
import { remembered, rememberedPairs } from '#core/lists/remembered.ts';
import { child } from '#core/xml/node.ts';
import type { PlacedItem, PlacedLine } from '#docx/layout/page.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import { noteReferenceOf } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { NoteKind, WordNote } from '#docx/model/notes.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import type { NoteOptions, WordSection } from '#docx/model/section.ts';
import { noteNumber } from '#docx/read/numbering/counters/reference-numbers.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { noteOptions } from '#docx/read/stories/sections/read-sections.ts';
import { noteBlocks, noteKey } from './note-stories.ts';

/** The label of the n-th footnote of a page, counted from 0; nothing where numbers go on from page to page. */
export type PageNumbers = (index: number) => string;

export function pageNumbers(doc: WordDocumentModel, section: WordSection): PageNumbers | undefined {
  if (!doc.notes.some(note => note.kind === 'footnote' && note.restart === 'eachPage')) return undefined;
  const { start = 1, format = 'decimal', restart } = noteSettings(doc, 'footnote', section);
  return restart === 'eachPage' ? index => noteNumber(start + index, format) : undefined;
}

type NoteSettings = Readonly<Record<NoteKind, NoteOptions | undefined>>;

/** What the document says of its notes; sections may say otherwise. */
export const documentNoteSettings = remembered((doc: WordDocumentModel): NoteSettings => {
  const root = relatedRoot(doc.package, doc.part, 'settings');
  const of = (kind: NoteKind) => noteOptions(child(root, `${kind}Pr`));
  return { footnote: of('footnote'), endnote: of('endnote') };
});

/** How notes of a kind are placed and numbered in a section. */
export const noteSettings = (doc: WordDocumentModel, kind: NoteKind, section: WordSection): NoteOptions => ({
  ...documentNoteSettings(doc)[kind],
  ...section[`${kind}s`],
});

type NoteBlocks = ReturnType<typeof noteBlocks>;

/** A note's content with another number in front of it; the same blocks for the same number. */
export function labelledBlocks(note: WordNote, label: string | undefined): NoteBlocks {
  return label === undefined || label === note.label ? noteBlocks(note) : relabelled(note, label);
}

const relabelled = rememberedPairs(
  (note: WordNote, label: string): NoteBlocks =>
    noteBlocks(note).map(block =>
      block.kind === 'paragraph'
        ? {
            ...block,
            runs: block.runs.map(run =>
              run.text === OBJECT_CHARACTER && run.display === note.label ? { ...run, display: label } : run,
            ),
          }
        : block,
    ),
);

/** The text of a page with the numbers that its notes have there. */
export function withPageLabels(
  items: readonly PlacedItem[],
  labels: ReadonlyMap<string, string>,
  measure: WordMeasurer,
): readonly PlacedItem[] {
  if (labels.size === 0) return items;
  return items.map(item => {
    if (item.kind === 'line') return relabelledLine(item, labels, measure);
    return item.kind === 'frame' ? { ...item, items: withPageLabels(item.items, labels, measure) } : item;
  });
}

function relabelledLine(
  placed: PlacedLine,
  labels: ReadonlyMap<string, string>,
  measure: WordMeasurer,
): PlacedLine {
  const { line } = placed;
  if (!line.runs.some(({ run }) => run.of.noteReference)) return placed;
  const runs = line.runs.map(piece => {
    const note = piece.run.of.noteReference ? noteReferenceOf(piece.run.of.source.address) : undefined;
    const text = note && labels.get(noteKey(note.kind, note.id));
    if (text === undefined || text === piece.text) return piece;
    return { ...piece, run: { ...piece.run, text }, text, width: measure.measure(text, piece.run.font) };
  });
  return { ...placed, line: { ...line, runs } };
}
