// Turns the stories of an old Word file into blocks: paragraphs, and tables around those that lie in their cells.
import { MAX_DEPTH as MAX_TABLE_DEPTH } from '#legacy/shared/limits.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { pPr } from '#legacy/word/write/markup/paragraph-properties.ts';
import { type TableRow, tablesXml } from '#legacy/word/write/markup/table-markup.ts';
import type { OldLists, Paragraph } from '#legacy/word/write/parts/old-numbering.ts';
import type { Part } from '#legacy/word/write/parts/part.ts';
import type { NoteSign, RunWriter } from './run-writer.ts';
import type { RevisionAttrs } from './runs.ts';
import type { StoryMarks } from './story-marks.ts';

const PARAGRAPH_END = '\r';
const CELL_END = '\x07';
const SECTION_END = '\f';

/** The place in a story's paragraphs up to which they are written. */
interface Index {
  at: number;
}

export interface WriterParts {
  readonly runWriter: RunWriter;
  readonly marks: StoryMarks;
  readonly attrs: RevisionAttrs;
  /** The properties of the section that ends at a position; an empty text where none does. */
  readonly sectionEnding: (cp: number) => string;
  readonly oldLists: OldLists;
}

export class DocxWriter {
  readonly #doc: WordDocument;
  readonly #parts: WriterParts;
  readonly #sectionStarts: ReadonlySet<number>;

  constructor(doc: WordDocument, parts: WriterParts) {
    this.#doc = doc;
    this.#parts = parts;
    this.#sectionStarts = new Set(doc.sections.map(({ start }) => start));
  }

  /** The blocks of the story from `start` up to `end`; `main` for the main text, which alone has sections. */
  storyXml(start: number, end: number, part: Part, inNote?: NoteSign, main = false): string {
    const last = Math.min(end, this.#doc.text.length);
    const { result, close } = this.#parts.runWriter.inOwnFields(() => {
      const paragraphs = this.#parts.oldLists.word6Numbering(this.paragraphs(start, last, main));
      const index = { at: 0 };
      const blocks: string[] = [];
      while (index.at < paragraphs.length) blocks.push(this.blocks(paragraphs, index, 0, part, inNote));
      return blocks.join('');
    });
    // A story never ends with a table.
    const blocks = result.endsWith('</w:tbl>') ? `${result}<w:p/>` : result;
    return withinLast(blocks, close + this.#parts.marks.takeMarksIn(start, last));
  }

  paragraphs(start: number, end: number, main = false): readonly Paragraph[] {
    const { text } = this.#doc;
    const paragraphs: Paragraph[] = [];
    for (let from = start, cp = start; cp < end; cp++) {
      const letter = text[cp];
      const isMark =
        letter === PARAGRAPH_END ||
        letter === CELL_END ||
        (main && letter === SECTION_END && this.#sectionStarts.has(cp + 1));
      if (!isMark && cp < end - 1) continue;
      const pap = this.#doc.papAt(cp);
      // Damaged tables leave the ends of cells behind.
      const isLeftOver = letter === CELL_END && !pap.inTable && from === cp && text[cp - 1] === CELL_END;
      if (!isLeftOver || cp === start) {
        const depth = pap.inTable ? Math.min(Math.max(1, pap.itap ?? 1), MAX_TABLE_DEPTH) : 0;
        const rowEnd = depth === 1 ? pap.ttp === true : depth > 1 && pap.innerTtp === true;
        const cellEnd = !rowEnd && (depth === 1 ? letter === CELL_END : depth > 1 && pap.innerCell === true);
        paragraphs.push({
          start: from,
          end: cp + 1,
          mark: isMark ? cp : cp + 1,
          pap,
          depth,
          cellEnd,
          rowEnd,
        });
      }
      from = cp + 1;
    }
    return withoutOpenCells(paragraphs);
  }

  /** Paragraphs and tables at one depth, until it falls or a paragraph was written behind which they `stop`. */
  blocks(
    paragraphs: readonly Paragraph[],
    index: Index,
    depth: number,
    part: Part,
    inNote?: NoteSign,
    stop: (paragraph: Paragraph) => boolean = () => false,
  ): string {
    const blocks: string[] = [];
    for (let next = paragraphs[index.at]; next && next.depth >= depth; next = paragraphs[index.at]) {
      if (next.depth > depth) {
        blocks.push(this.table(paragraphs, index, depth + 1, part, inNote));
        continue;
      }
      blocks.push(this.paragraphXml(next, part, inNote));
      index.at++;
      if (stop(next)) break;
    }
    return blocks.join('');
  }

  table(
    paragraphs: readonly Paragraph[],
    index: Index,
    depth: number,
    part: Part,
    inNote?: NoteSign,
  ): string {
    const rows: TableRow[] = [];
    const isWithin = () => (paragraphs[index.at]?.depth ?? -1) >= depth;
    while (isWithin()) {
      const cells: string[] = [];
      let row: Paragraph | undefined;
      while (!row && isWithin()) {
        const next = paragraphs[index.at]!;
        if (next.depth === depth && next.rowEnd) {
          row = next;
          index.at++;
        } else cells.push(this.#cell(paragraphs, index, depth, part, inNote));
      }
      if (cells.length > 0) rows.push({ cells, tap: row?.pap.tap });
    }
    return tablesXml(rows, this.#doc.styles);
  }

  #cell(
    paragraphs: readonly Paragraph[],
    index: Index,
    depth: number,
    part: Part,
    inNote: NoteSign | undefined,
  ): string {
    const before = index.at;
    const { result, close } = this.#parts.runWriter.inOwnFields(() =>
      this.blocks(paragraphs, index, depth, part, inNote, ({ cellEnd }) => cellEnd),
    );
    if (index.at === before) index.at++;
    return close ? withinLast(result, close) : result;
  }

  paragraphXml({ start, end, mark, pap }: Paragraph, part: Part, inNote?: NoteSign): string {
    const { runWriter, marks, attrs, sectionEnding } = this.#parts;
    const runs = runWriter.runs(start, mark, pap.istd, part, inNote);
    const change = pap.propRMark
      ? `<w:pPrChange${attrs(pap.propRMark)}>${this.#before(end - 1) || '<w:pPr/>'}</w:pPrChange>`
      : '';
    const look = pPr(
      pap,
      this.#doc.styles,
      mark < end ? this.#markLook(mark, pap.istd) : '',
      sectionEnding(end),
      change,
    );
    const inside = look + runs + marks.takeMarksIn(mark, end - 1);
    return inside ? `<w:p>${inside}</w:p>` : '<w:p/>';
  }

  #before(cp: number): string {
    const pap = this.#doc.papBeforeChange(cp);
    return pap ? pPr(pap, this.#doc.styles) : '';
  }

  /** How the mark itself looks, which new text and the numbers of lists take on. */
  #markLook(mark: number, pStyle: number): string {
    const { runWriter, attrs } = this.#parts;
    const { rStyle: _, ...chp } = this.#doc.chpAt(mark, pStyle);
    const { rPr, inserted, deleted } = runWriter.lookAt(mark, chp, pStyle);
    return [
      inserted ? `<w:ins${attrs(inserted)}/>` : '',
      deleted ? `<w:del${attrs(deleted)}/>` : '',
      rPr,
      runWriter.rPrChange(chp, mark, pStyle),
    ].join('');
  }
}

/** Blocks with something more at the end of their last paragraph. */
function withinLast(blocks: string, more: string): string {
  if (!more) return blocks || '<w:p/>';
  if (blocks.endsWith('<w:p/>')) return `${blocks.slice(0, -'<w:p/>'.length)}<w:p>${more}</w:p>`;
  const at = blocks.lastIndexOf('</w:p>');
  return at < 0 ? `${blocks}<w:p>${more}</w:p>` : blocks.slice(0, at) + more + blocks.slice(at);
}

/** Usual text now and then says that it lies in a table, though no cell ends in it nor behind it. */
function withoutOpenCells(paragraphs: readonly Paragraph[]): readonly Paragraph[] {
  let isWithinCell = false;
  return paragraphs
    .toReversed()
    .map(paragraph => {
      isWithinCell = paragraph.depth > 0 && (isWithinCell || paragraph.cellEnd || paragraph.rowEnd);
      return paragraph.depth > 0 && !isWithinCell ? { ...paragraph, depth: 0 } : paragraph;
    })
    .reverse();
}
