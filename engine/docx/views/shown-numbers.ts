// Numbers of list items count those that the view shows. Whoever prints a contract without its markup sees the clauses
// numbered as they will be.
import { remembered } from '#core/lists/remembered.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import type { WordTable, WordTableRow } from '#docx/model/table.ts';
import { NumberingResolver } from '#docx/read/numbering/lists/resolver.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { withShownReferences } from './shown-references.ts';

/** Whether the view leaves out a paragraph's end, a row or a cell with such a change. */
export type IsGone = (revision: RevisionMark | undefined) => boolean;

/** The same document where the view leaves out no item of a list. */
export function withShownNumbers(doc: WordDocumentModel, isGone: IsGone): WordDocumentModel {
  const isLeftOut = (revision: RevisionMark) => isGone(revision);
  // Without a left-out item the numbers that were read still hold, so the document itself goes
  // back and nothing is counted.
  if (!doc.blocks.some(block => changesOfItems(block).some(isLeftOut))) return doc;
  const counter = new ItemCounter(doc, isGone);
  const blocks = counter.blocks(doc.blocks);
  return blocks === doc.blocks ? doc : withShownReferences({ ...doc, blocks }, counter.renumbered);
}

const none: readonly RevisionMark[] = [];
/**
 * Gathers changes whatever the view, which is asked about them only afterwards, so one list per
 * table serves every view.
 */
const changesOfRows = remembered((block: WordTable): readonly RevisionMark[] =>
  block.rows.flatMap(row => [
    ...(row.revision ? [row.revision] : none),
    ...row.cells.flatMap(({ blocks, paragraphs }) => (blocks ?? paragraphs).flatMap(changesOfItems)),
  ]),
);

/** The changes by which numbered items of a block came or went. */
function changesOfItems(block: WordBlock): readonly RevisionMark[] {
  if (block.kind === 'paragraph') return block.markRevision && block.listItem ? [block.markRevision] : none;
  return changesOfRows(block);
}

/** Copies by what they were made from, so that layout finds its work again. */
const copies = new WeakMap<object, object>();

/** The earlier copy where it holds the same. */
function copyOf<T extends object>(of: T, changes: Partial<T>): T {
  // Only the latest copy of each record is kept: a view with other numbers replaces it.
  const before = copies.get(of) as T | undefined;
  const keys = Object.keys(changes) as (keyof T)[];
  if (before && keys.every(key => isSame(before[key], changes[key]))) return before;
  const copy = { ...of, ...changes };
  copies.set(of, copy);
  return copy;
}

/**
 * Arrays are compared one level deep, their entries by identity. Mapping a list without changing
 * an entry therefore counts as no change.
 */
const isSame = (one: unknown, other: unknown): boolean =>
  one === other ||
  (Array.isArray(one) &&
    Array.isArray(other) &&
    one.length === other.length &&
    one.every((each, at) => each === other[at]));

/**
 * Walks the blocks once, in document order, since each number follows from the items resolved
 * before it. Every run of the count needs a new instance.
 */
class ItemCounter {
  readonly #isGone: IsGone;
  readonly #numbering: NumberingResolver;
  /**
   * Set right before each `resolve`, because the resolver asks for the marker's font through a
   * callback that takes no paragraph.
   */
  #font: WordParagraph['paragraphMarkFont'] | undefined;
  readonly renumbered = new Map<string, readonly [WordParagraph, WordParagraph]>();

  constructor({ package: pkg, part }: WordDocumentModel, isGone: IsGone) {
    this.#isGone = isGone;
    this.#numbering = new NumberingResolver(
      relatedRoot(pkg, part, 'numbering'),
      relatedRoot(pkg, part, 'styles'),
      { markerFont: () => this.#font!, pictureBullet: () => undefined },
    );
  }

  blocks(blocks: readonly WordBlock[]): readonly WordBlock[] {
    const counted = blocks.map(block =>
      block.kind === 'paragraph' ? this.#paragraph(block) : this.#table(block),
    );
    return isSame(counted, blocks) ? blocks : counted;
  }

  #table(table: WordTable): WordTable {
    // A row that is gone is handed back without a look inside, so its items don't advance the
    // count.
    const rows = table.rows.map(row => (this.#isGone(row.revision) ? row : this.#row(row)));
    return isSame(rows, table.rows) ? table : copyOf(table, { rows });
  }

  #row(row: WordTableRow): WordTableRow {
    const cells = row.cells.map(cell => {
      if (this.#isGone(cell.revision)) return cell;
      const before = cell.blocks ?? cell.paragraphs;
      const blocks = this.blocks(before);
      if (blocks === before) return cell;
      // `paragraphs` has to follow `blocks`, as both hold the same records; a cell that was read
      // without `blocks` gets none here either.
      const paragraphs = blocks.filter(block => block.kind === 'paragraph');
      return copyOf(cell, { paragraphs, ...(cell.blocks && { blocks }) });
    });
    return isSame(cells, row.cells) ? row : copyOf(row, { cells });
  }

  #paragraph(paragraph: WordParagraph): WordParagraph {
    const counted = this.#counted(paragraph);
    // Only items whose number changed are noted, each as a pair of the read and the shown
    // paragraph, for references to translate one into the other.
    if (counted !== paragraph)
      for (const name of paragraph.bookmarks ?? []) this.renumbered.set(name, [paragraph, counted]);
    return counted;
  }

  #counted(paragraph: WordParagraph): WordParagraph {
    const { listItem, listMarker: before, runs, paragraphMarkFont, listValue } = paragraph;
    // Returning before `resolve` is what keeps a left-out item from being counted.
    if (!listItem || this.#isGone(paragraph.markRevision)) return paragraph;
    const [label, ...text] = runs;
    this.#font = label?.font ?? paragraphMarkFont;
    // Has to come before the checks below: an item that ends up unchanged still counts for those
    // after it.
    const number = this.#numbering.resolve(listItem.list, listItem.level, {} as never);
    if (!number || !label?.numberingMarker || !before || listValue === undefined) return paragraph;
    const { marker, numbers, value } = number;
    if (marker === before || !label.text.startsWith(before)) return paragraph;
    const last = copies.get(paragraph) as WordParagraph | undefined;
    // The label made below is a new record each time, so `copyOf` would never find its runs the
    // same; the marker decides here instead.
    if (last?.listMarker === marker) return last;
    // What follows the marker stays: with `before` as `3` and `marker` as `2`, a label `3` plus
    // tab becomes `2` plus tab.
    const shown = { ...label, text: marker + label.text.slice(before.length) };
    return copyOf(paragraph, {
      runs: [shown, ...text],
      listMarker: marker,
      listValue: value,
      listNumbers: numbers,
    });
  }
}
