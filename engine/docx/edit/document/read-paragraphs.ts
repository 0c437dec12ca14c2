// The read paragraphs of a story by their addresses. What an edit left alone isn't gone through again.
import { changedSince } from '#core/lists/changed-items.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTable, WordTableCell } from '#docx/model/table.ts';

interface Changes {
  readonly gone: WordParagraph[];
  readonly come: WordParagraph[];
}

/** Follows the versions of a story: whichever was asked for last is the one that it knows. */
export class ReadParagraphs {
  /** Content that came from other parts has addresses of its own. */
  readonly #part: string;
  readonly #found = new Map<string, WordParagraph>();
  #blocks: readonly WordBlock[] = [];

  constructor(part: string) {
    this.#part = part;
  }

  in(blocks: readonly WordBlock[]): ReadonlyMap<string, WordParagraph> {
    if (blocks === this.#blocks) return this.#found;
    const changes: Changes = { gone: [], come: [] };
    compare(this.#blocks, blocks, changes);
    for (const { source } of changes.gone) if (source.part === this.#part) this.#found.delete(source.address);
    for (const paragraph of changes.come)
      if (paragraph.source.part === this.#part) this.#found.set(paragraph.source.address, paragraph);
    this.#blocks = blocks;
    return this.#found;
  }
}

function compare(old: readonly WordBlock[], now: readonly WordBlock[], changes: Changes): void {
  const { from, oldTo, to } = changedSince(old, now);
  const [before, after] = [old[from], now[from]];
  if (oldTo - from === 1 && to - from === 1 && before?.kind === 'table' && after?.kind === 'table') {
    compareTables(before, after, changes);
    return;
  }
  for (const block of old.slice(from, oldTo)) collect(block, changes.gone);
  for (const block of now.slice(from, to)) collect(block, changes.come);
}

const contentOf = (cell: WordTableCell | undefined): readonly WordBlock[] =>
  cell ? (cell.blocks ?? cell.paragraphs) : [];

/** Of a long table, mostly one cell of one row is new. */
function compareTables(old: WordTable, now: WordTable, changes: Changes): void {
  const rows = changedSince(old.rows, now.rows);
  const count = Math.max(rows.oldTo, rows.to);
  for (let row = rows.from; row < count; row++) {
    const [before = [], after = []] = [
      row < rows.oldTo ? old.rows[row]?.cells : [],
      row < rows.to ? now.rows[row]?.cells : [],
    ];
    for (let cell = 0; cell < Math.max(before.length, after.length); cell++)
      if (before[cell] !== after[cell]) compare(contentOf(before[cell]), contentOf(after[cell]), changes);
  }
}

function collect(block: WordBlock, into: WordParagraph[]): void {
  if (block.kind === 'paragraph') into.push(block);
  else
    for (const cell of block.rows.flatMap(row => row.cells))
      for (const each of contentOf(cell)) collect(each, into);
}
