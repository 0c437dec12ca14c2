// Rows and tables that a view leaves out: the text beside them knows of it, so that a bar can stand there.
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';

interface Marked<T> {
  readonly change: RevisionMark;
  readonly copy: T;
}

const rows = new WeakMap<WordTableRow, Marked<WordTableRow>>();
const paragraphs = new WeakMap<WordParagraph, Marked<WordParagraph>>();

/** The same copy each time, by which layout knows it. */
function marked<T extends object>(
  known: WeakMap<T, Marked<T>>,
  of: T,
  change: RevisionMark,
  copyOf: () => T,
): T {
  const last = known.get(of);
  if (last?.change === change) return last.copy;
  const copy = copyOf();
  known.set(of, { change, copy });
  return copy;
}

/** Its first line tells of them. */
const besideGone = (paragraph: WordParagraph, change: RevisionMark): WordParagraph =>
  marked(paragraphs, paragraph, change, () => {
    const { runs, goneText = [] } = paragraph;
    const gone = { change, text: '' };
    const at = runs.findIndex(({ text }) => text !== '');
    if (at < 0) return { ...paragraph, goneText: [gone, ...goneText] };
    const { goneBefore = [] } = runs[at]!;
    return { ...paragraph, runs: runs.with(at, { ...runs[at]!, goneBefore: [gone, ...goneBefore] }) };
  });

function cellBesideGone(cell: WordTableCell, change: RevisionMark): WordTableCell {
  const [first, ...others] = cell.paragraphs;
  if (!first) return cell;
  const told = besideGone(first, change);
  const blocks = cell.blocks?.map(block => (block === first ? told : block));
  return { ...cell, paragraphs: [told, ...others], ...(blocks && { blocks }) };
}

/** `shown` is what the view made of those rows that it shows, in their order. */
export function besideGoneRows(
  all: readonly WordTableRow[],
  isGone: (row: WordTableRow) => boolean,
  shown: readonly WordTableRow[],
): readonly WordTableRow[] {
  const told = [...shown];
  let next = 0;
  for (const row of all) {
    if (!isGone(row)) next++;
    const at = Math.min(next, shown.length - 1);
    const beside = told[at];
    if (isGone(row) && row.revision && beside) {
      const { revision } = row;
      told[at] = marked(rows, shown[at]!, revision, () => ({
        ...beside,
        cells: beside.cells.map(cell => cellBesideGone(cell, revision)),
      }));
    }
  }
  return told;
}

/** The same for tables of which no row is left; `tables` are the ones that were there. */
export function besideGoneTables(
  shown: readonly WordBlock[],
  tables: ReadonlyMap<WordBlock, WordTable>,
): readonly WordBlock[] {
  const told = [...shown];
  for (const [at, block] of shown.entries()) {
    const change = block.kind === 'table' && block.rows.length === 0 && tables.get(block)?.rows[0]?.revision;
    const place = [at + 1, at - 1].find(each => told[each]?.kind === 'paragraph');
    if (change && place !== undefined) told[place] = besideGone(told[place] as WordParagraph, change);
  }
  return told;
}
