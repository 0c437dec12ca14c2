// What an edit changed, as far as pages mind: the first and last block that is new, or nothing but a new beginning.
import { changedSince } from '#core/lists/changed-items.ts';
import { remembered } from '#core/lists/remembered.ts';
import { sameBesides, sameContent, sameValues } from '#docx/equality/content-equality.ts';
import { flowOf } from '#docx/layout/headers/framed-text.ts';
import { noteKey } from '#docx/layout/notes/note-stories.ts';
import { documentNoteSettings } from '#docx/layout/notes/page-labels.ts';
import type { LayoutJob } from '#docx/layout/pages/layout-job.ts';
import { turnedPage } from '#docx/layout/pages/page-box.ts';
import { type ChangedPieces, changedPieces } from '#docx/layout/tables/table-reach.ts';
import { noteReferenceOf } from '#docx/model/addresses.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import { type StoryKind, storyContent, type WordSection, type WordStory } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';

export interface ChangedText {
  /** How many blocks at the beginning and at the end are as they were. */
  readonly head: number;
  readonly tail: number;
  readonly rows?: ChangedRows;
  /** Footnotes that say something else now. */
  readonly notes?: ReadonlySet<string>;
}

/** The same of the rows of a table, when nothing but some of its rows has changed. */
export interface ChangedRows {
  readonly head: number;
  readonly tail: number;
  /** What is new in the text of a single row: it may be as long as many pages. */
  readonly pieces?: ChangedPieces;
}

/** Nothing when the edit concerns every page, such as a change of margins. */
export function changedText(old: LayoutJob, now: LayoutJob): ChangedText | undefined {
  if (!sameSurroundings(old.doc, now.doc) || !sameSections(old, now)) return undefined;
  const notes = changedNotes(old, now);
  const { from, to } = changedSince(old.blocks, now.blocks);
  const sameText = { head: from, tail: now.blocks.length - to };
  const sameParts = withinSections(sameText, old, now);
  let { head, tail } = sameParts;
  if (notes.size > 0) {
    // Blocks that refer to changed notes count as changed themselves.
    const marks = now.blocks.flatMap((block, at) => (refersTo(block, notes) ? [at] : []));
    head = Math.min(head, marks[0] ?? head);
    tail = Math.min(tail, now.blocks.length - 1 - (marks.at(-1) ?? -1));
  }
  const rows =
    sameParts === sameText &&
    notes.size === 0 &&
    head + tail === old.blocks.length - 1 &&
    changedRows(old, now, head);
  return { head, tail, ...(rows && { rows }), ...(notes.size > 0 && { notes }) };
}

/**
 * As far as the same blocks are in the same sections, too: where a view leaves out the end of one, its last text belongs to
 * the next.
 */
function withinSections(text: ChangedText, old: LayoutJob, now: LayoutJob): ChangedText {
  let { head, tail } = text;
  for (const [index, section] of old.sections.entries()) {
    const starts = [section.startBlock, now.sections[index]!.startBlock] as const;
    const ends = [old.blocks.length - starts[0], now.blocks.length - starts[1]] as const;
    // The page before the section ended with the block that ends it.
    if (starts[0] !== starts[1]) head = Math.min(head, Math.max(0, Math.min(...starts) - 1));
    if (ends[0] !== ends[1]) tail = Math.min(tail, ...ends);
  }
  return head === text.head && tail === text.tail ? text : { head, tail };
}

/** Nothing when the edit reaches rows that stand on every page of the table, or the widths of its columns. */
function changedRows(old: LayoutJob, now: LayoutJob, block: number): ChangedRows | undefined {
  const [before, after] = [old.blocks[block], now.blocks[block]];
  if (old.blocks.length !== now.blocks.length || before?.kind !== 'table' || after?.kind !== 'table')
    return undefined;
  if (after.positioning || !sameBesides(before, after, ['rows'])) return undefined;
  const [oldBox, box] = now.stories.versions(before, after) ?? [];
  if (!oldBox || !box || !sameValues(oldBox.edges, box.edges)) return undefined;
  const most = Math.min(before.rows.length, after.rows.length);
  let head = 0;
  while (head < most && before.rows[head] === after.rows[head]) head++;
  const isHeading = ({ rows }: WordTable) => rows.slice(0, head + 1).every(row => row.header);
  if (isHeading(before) || isHeading(after)) return undefined;
  let tail = 0;
  while (tail < most - head && before.rows.at(-1 - tail) === after.rows.at(-1 - tail)) tail++;
  const isOneRow = before.rows.length === after.rows.length && head + tail === after.rows.length - 1;
  const pieces = isOneRow && changedPieces(oldBox.rows[head]!, box.rows[head]!);
  return { head, tail, ...(pieces && { pieces }) };
}

/** All but the text itself. Drawings and comments come with their paragraphs, notes with the marks that refer to them. */
const sameSurroundings = (one: WordDocumentModel, other: WordDocumentModel): boolean =>
  sameContent(documentNoteSettings(one), documentNoteSettings(other)) &&
  sameBesides(one, other, [
    'blocks',
    'sections',
    'headers',
    'footers',
    'notes',
    'package',
    'blockKeys',
    'textBoxes',
    'images',
    'comments',
    'diagnostics',
    'hyphenateWord',
    'emptyParagraphFonts',
  ]);

/** Headers and footers may say something else as long as they leave the text its room. */
function sameSections(old: LayoutJob, now: LayoutJob): boolean {
  return (
    old.sections.length === now.sections.length &&
    old.sections.every((section, index) => {
      const other = now.sections[index]!;
      return (
        sameBesides(section, other, ['startBlock', 'endBlock', 'headers', 'footers']) &&
        sameRoom(section, other, old, now)
      );
    })
  );
}

function sameRoom(one: WordSection, other: WordSection, old: LayoutJob, now: LayoutJob): boolean {
  const { stories } = now;
  const { width, left, right } = turnedPage(now.doc, { section: one, isFirstOfSection: false, number: 1 });
  const height = (section: WordSection, set: 'headers' | 'footers', kind: StoryKind) => {
    const story = section[set][kind];
    return story && stories.stack(flowOf(storyContent(story)), width - left - right).height;
  };
  return (['headers', 'footers'] as const).every(set =>
    (['default', 'first', 'even'] as const).every(
      kind =>
        one[set][kind] === other[set][kind] ||
        (height(one, set, kind) === height(other, set, kind) &&
          !hasWrapped(old, one[set][kind]) &&
          !hasWrapped(now, other[set][kind])),
    ),
  );
}

const hasWrapped = ({ objects }: LayoutJob, story: WordStory | undefined): boolean =>
  story !== undefined && objects.hasWrapped(story.part);

/** Each reading makes new records of notes, also of those that stayed as they were. */
function changedNotes(old: LayoutJob, now: LayoutJob): ReadonlySet<string> {
  const changed = new Set<string>();
  if (old.footnotes === now.footnotes) return changed;
  for (const [key, note] of now.footnotes) if (!sameContent(old.footnotes.get(key), note)) changed.add(key);
  for (const key of old.footnotes.keys()) if (!now.footnotes.has(key)) changed.add(key);
  return changed;
}

function refersTo(block: WordBlock, notes: ReadonlySet<string>): boolean {
  return notesIn(block).some(key => notes.has(key));
}

const notesIn = remembered((block: WordBlock): readonly string[] =>
  block.kind === 'table'
    ? block.rows.flatMap(row =>
        row.cells.flatMap(cell => (cell.blocks ?? cell.paragraphs).flatMap(each => notesIn(each))),
      )
    : block.runs.flatMap(run => {
        const note = run.noteReference ? noteReferenceOf(run.source.address) : undefined;
        return note ? [noteKey(note.kind, note.id)] : [];
      }),
);
