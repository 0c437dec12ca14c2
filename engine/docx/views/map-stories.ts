// Puts other paragraphs in the place of a document's own, in every story. Whatever a view leaves alone stays the very
// record that it was, and so does every copy from one call to the next: layout knows by that what it needn't do again.
import { RarelyChanged } from '#core/lists/rarely-changed.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { WordNote } from '#docx/model/notes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { RevisionMark, WordTextRun } from '#docx/model/run.ts';
import type { HeaderFooterSet, StoryKind, WordSection, WordStory } from '#docx/model/section.ts';
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';
import { besideGoneRows, besideGoneTables } from './gone-rows.ts';
import { withoutCells } from './hidden-cells.ts';

/** What a view makes of a document. */
export interface StoryView {
  /** The paragraphs that stand for some that follow one another; fewer when one runs on into the next. */
  readonly paragraphs: (paragraphs: readonly WordParagraph[]) => readonly WordParagraph[];
  /** Whether a paragraph runs on into the next one, where one follows. */
  readonly runsOn?: (paragraph: WordParagraph) => boolean;
  /** Paragraphs of which nothing is shown, not even their end; the last one of a text or a section stays. */
  readonly hidesParagraph?: (paragraph: WordParagraph) => boolean;
  /** The same for those that a table follows: others run on into the next paragraph. */
  readonly hidesBeforeTable?: (paragraph: WordParagraph) => boolean;
  /** Floating objects that came or went, and which it doesn't show. */
  readonly hidesObject?: (revision: RevisionMark) => boolean;
  /** How it shows the others. */
  readonly showObject?: <T extends DrawingImage | DrawingTextBox>(object: T, revision: RevisionMark) => T;
  /** Rows that it doesn't show at all. */
  readonly hidesRow?: (row: WordTableRow) => boolean;
  /** What stands beside them is to know of it. */
  readonly tellsOfRows?: boolean;
  /** The same for single cells. */
  readonly hidesCell?: (cell: WordTableCell) => boolean;
  /**
   * The color of a cell that was added or taken out by itself, or of those in a row without text; nothing where it shows
   * like any other.
   */
  readonly cellFill?: (changed: Pick<WordTableCell, 'revision'>) => string | undefined;
  /** The text of a row that was added or taken out as a whole; nothing where it shows like any other. */
  readonly rowRun?: (row: WordTableRow) => ((run: WordTextRun) => WordTextRun) | undefined;
  /** Rows that show something of the text around them: they are looked at anew each time. */
  readonly quotes?: (row: WordTableRow) => boolean;
  /** The copies that it made of cells, rows, tables and stories, by what they were made from. */
  readonly copies: WeakMap<object, object>;
}

const sameItems = (one: readonly unknown[], other: readonly unknown[]): boolean =>
  one.length === other.length && one.every((item, index) => item === other[index]);

/** The document with every story's paragraphs as the view shows them; the document itself when it changes none. */
export function mapStories(doc: WordDocumentModel, view: StoryView): WordDocumentModel {
  let starts: number[] = [];
  const closing = new Set(doc.sections?.map(({ endBlock }) => doc.blocks[endBlock - 1]));
  const show = (blocks: readonly WordBlock[]) => mapBlocks(blocks, view, (starts = []), closing);
  const blocks = textsOf(view).changed(doc.blocks, show);
  if (blocks === doc.blocks) starts = [];
  const headers = mapSet(doc.headers, view);
  const footers = mapSet(doc.footers, view);
  const notes = mapNotes(doc.notes, view);
  const textBoxes = mapItems(shownObjects(doc.textBoxes, view), box => mapContent(box, view));
  const images = shownObjects(doc.images, view);
  const sections = doc.sections && mapItems(doc.sections, section => mapSection(section, view, starts));
  const isSame =
    blocks === doc.blocks &&
    headers === doc.headers &&
    footers === doc.footers &&
    notes === doc.notes &&
    textBoxes === doc.textBoxes &&
    images === doc.images &&
    sections === doc.sections;
  const stories = { blocks, headers, footers, notes, textBoxes, images };
  return isSame ? doc : { ...doc, ...stories, ...(sections && { sections }) };
}

function shownObjects<T extends DrawingImage | DrawingTextBox>(
  objects: readonly T[],
  { hidesObject, showObject }: StoryView,
): readonly T[] {
  if (objects.every(({ revision }) => revision === undefined)) return objects;
  const isHidden = ({ revision }: T) => revision !== undefined && hidesObject?.(revision) === true;
  const shown = objects.filter(object => !isHidden(object));
  return mapItems(shown.length === objects.length ? objects : shown, object =>
    object.revision && showObject ? showObject(object, object.revision) : object,
  );
}

/** Most texts hold nothing that a view changes. */
const textsOf = remembered((_: StoryView) => new RarelyChanged<WordBlock>());

/** Notes that a view showed just as they are; nothing around them changes how they show. */
const plainNotesOf = remembered((_: StoryView) => new WeakSet<readonly WordNote[]>());

function mapNotes(notes: readonly WordNote[], view: StoryView): readonly WordNote[] {
  const plain = plainNotesOf(view);
  if (plain.has(notes)) return notes;
  const mapped = mapItems(notes, note => mapContent(note, view));
  if (mapped === notes) plain.add(notes);
  return mapped;
}

function mapItems<T>(items: readonly T[], map: (item: T) => T): readonly T[] {
  const mapped = items.map(map);
  return sameItems(mapped, items) ? items : mapped;
}

/** The same blocks list when nothing changes; `starts` gets the place in the result of each block, and its length. */
function mapBlocks(
  blocks: readonly WordBlock[],
  view: StoryView,
  starts: number[] = [],
  closing: ReadonlySet<WordBlock | undefined> = new Set(),
): readonly WordBlock[] {
  const mapped: WordBlock[] = [];
  const gone = new Map<WordBlock, WordTable>();
  for (let at = 0; at < blocks.length; ) {
    const block = blocks[at]!;
    if (block.kind === 'table') {
      starts.push(mapped.length);
      const table = mapTable(block, view);
      if (view.tellsOfRows && table.rows.length === 0) gone.set(table, block);
      mapped.push(table);
      at++;
      continue;
    }
    let end = at + 1;
    while (end < blocks.length && blocks[end]!.kind === 'paragraph') end++;
    const all = blocks.slice(at, end) as readonly WordParagraph[];
    const isGoneAbove = (block: WordParagraph) => view.hidesBeforeTable?.(block) && !closing.has(block);
    const gap = end < blocks.length ? all.slice(all.findLastIndex(block => !isGoneAbove(block)) + 1) : [];
    const goes = (block: WordParagraph) =>
      gap.includes(block) || (view.hidesParagraph?.(block) && block !== blocks.at(-1) && !closing.has(block));
    const batch = all.some(goes) ? all.filter(block => !goes(block)) : all;
    const shown = view.paragraphs(batch);
    // A paragraph that runs on into the next one begins where that one does.
    let index = 0;
    for (const block of all) {
      starts.push(mapped.length + Math.max(0, Math.min(index, shown.length - 1)));
      if (!goes(block) && !view.runsOn?.(block)) index++;
    }
    mapped.push(...shown);
    at = end;
  }
  starts.push(mapped.length);
  if (gone.size > 0) return besideGoneTables(mapped, gone);
  return sameItems(mapped, blocks) ? blocks : mapped;
}

function mapSection(section: WordSection, view: StoryView, starts: readonly number[]): WordSection {
  const startBlock = starts[section.startBlock] ?? section.startBlock;
  const endBlock = starts[section.endBlock] ?? section.endBlock;
  const headers = mapSet(section.headers, view);
  const footers = mapSet(section.footers, view);
  const isSame =
    startBlock === section.startBlock &&
    endBlock === section.endBlock &&
    headers === section.headers &&
    footers === section.footers;
  return isSame ? section : { ...section, startBlock, endBlock, headers, footers };
}

function mapSet(set: HeaderFooterSet, view: StoryView): HeaderFooterSet {
  const kinds = Object.keys(set) as StoryKind[];
  const mapped = Object.fromEntries(kinds.map(kind => [kind, mapContent<WordStory>(set[kind]!, view)]));
  return kinds.every(kind => mapped[kind] === set[kind]) ? set : (mapped as HeaderFooterSet);
}

interface Content {
  readonly paragraphs: readonly WordParagraph[];
  readonly blocks?: readonly WordBlock[];
}

function mapContent<T extends Content>(content: T, view: StoryView): T {
  const { paragraphs, blocks } = content;
  if (!blocks) {
    const show = (all: readonly WordBlock[]) => mapParagraphs(all as readonly WordParagraph[], view);
    const mapped = textsOf(view).changed(paragraphs, show);
    return mapped === paragraphs
      ? content
      : copyOf(content, { paragraphs: mapped } as unknown as Partial<T>, view);
  }
  const mapped = textsOf(view).changed(blocks, all => mapBlocks(all, view));
  if (mapped === blocks) return content;
  const own = mapped.filter(block => block.kind === 'paragraph');
  return copyOf(content, { paragraphs: own, blocks: mapped } as unknown as Partial<T>, view);
}

function mapParagraphs(paragraphs: readonly WordParagraph[], view: StoryView): readonly WordParagraph[] {
  const mapped = view.paragraphs(paragraphs);
  return sameItems(mapped, paragraphs) ? paragraphs : mapped;
}

/** The copy that an earlier call made, when it holds the same. */
function copyOf<T extends object>(of: T, changes: Partial<T>, { copies }: StoryView): T {
  const before = copies.get(of) as T | undefined;
  const keys = Object.keys(changes) as (keyof T)[];
  const same = (key: keyof T) => {
    const [one, other] = [before![key], changes[key]];
    return Array.isArray(one) && Array.isArray(other) ? sameItems(one, other) : one === other;
  };
  if (before && keys.every(same)) return before;
  const copy = { ...of, ...changes };
  copies.set(of, copy);
  return copy;
}

function mapTable(table: WordTable, view: StoryView): WordTable {
  const shown = view.hidesRow ? table.rows.filter(row => !view.hidesRow!(row)) : table.rows;
  const left = view.hidesCell && withoutCells(table, shown, view.hidesCell);
  if (left) {
    const rows = left.rows.map(({ row, cells, gridAfter }) => {
      const fitted = cells.map(({ cell, span }) =>
        span === cell.span ? cell : copyOf(cell, { span }, view),
      );
      return mapRow(copyOf(row, { cells: fitted, gridAfter }, view), view);
    });
    return copyOf(table, { rows, columns: left.columns }, view);
  }
  const own = mapItems(shown, row => mapRow(row, view));
  const isTold = view.tellsOfRows && shown.length < table.rows.length;
  const rows = isTold ? besideGoneRows(table.rows, view.hidesRow!, own) : own;
  return sameItems(rows, table.rows) ? table : copyOf(table, { rows }, view);
}

const shownRowsOf = remembered((_: StoryView) => new WeakMap<WordTableRow, WordTableRow>());

/** Most rows are looked at once: the edit of a long table finds all others here. */
function mapRow(row: WordTableRow, view: StoryView): WordTableRow {
  const rows = shownRowsOf(view);
  let shown = view.quotes?.(row) ? undefined : rows.get(row);
  if (!shown) {
    const cells = mapItems(row.cells, cell => mapCell(cell, view));
    const mark = row.revision && view.rowRun?.(row);
    const lettered = mark ? cells.map(cell => withRuns(cell, mark)) : cells;
    const fill = row.revision && isBlank(row) && view.cellFill?.(row);
    const marked = fill ? lettered.map(cell => filled(cell, fill)) : lettered;
    shown = marked === row.cells ? row : copyOf(row, { cells: marked }, view);
    rows.set(row, shown);
  }
  return shown;
}

function mapCell(cell: WordTableCell, view: StoryView): WordTableCell {
  const shown = mapContent(cell, view);
  const fill = cell.revision && view.cellFill?.(cell);
  return fill ? filled(shown, fill) : shown;
}

const filled = ({ fillPattern: _, ...cell }: WordTableCell, fill: string): WordTableCell => ({
  ...cell,
  fill,
});

/** A row without letters has none that could say that it came or went. */
const isBlank = ({ cells }: WordTableRow): boolean =>
  cells.every(
    ({ blocks, paragraphs }) =>
      (blocks ?? paragraphs).length === paragraphs.length &&
      paragraphs.every(({ runs }) => runs.every(({ text }) => text === '')),
  );

/** A cell with all its runs changed, those of tables in it too. */
function withRuns(cell: WordTableCell, change: (run: WordTextRun) => WordTextRun): WordTableCell {
  const blocks = (cell.blocks ?? cell.paragraphs).map(
    (block): WordBlock =>
      block.kind === 'paragraph'
        ? { ...block, runs: block.runs.map(change) }
        : {
            ...block,
            rows: block.rows.map(row => ({ ...row, cells: row.cells.map(each => withRuns(each, change)) })),
          },
  );
  const paragraphs = blocks.filter(block => block.kind === 'paragraph');
  return { ...cell, paragraphs, ...(cell.blocks && { blocks }) };
}
