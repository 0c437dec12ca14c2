/*
 * Builds pseudo-random Word documents from seeds and checks two things about their layout: no
 * letter of the model is lost or doubled on the pages, and a layout brought up to date after edits
 * gives the same scenes as one made from nothing. RandomDocument writes the markup as strings,
 * drawing its choices from a single generator, and pagesOf turns them into pages. For the first
 * test, letters counts what the model holds and the placed lines are taken off again. For the
 * second, edited changes the block list that is handed to update.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import { cellContent } from '#docx/model/table.ts';
import { floating, margins, pagesOf, part, run } from '#test-support/documents/small-pages.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { pageLines } from './places/page-lines.ts';
import { WordPages } from './word-pages.ts';

/** A small generator, so that a failure can be repeated. */
function randoms(seed: number): (below: number) => number {
  let state = seed;
  return below => {
    // The `| 0` wraps the sum to 32 bits, so the state stays an integer that the shifts and
    // Math.imul can take whole.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The `>>> 0` makes the mixed bits unsigned, so the quotient lies from 0 up to but not
    // including 1. With `below` 5, a quotient of 0.5 gives 2, and 4 is the highest result.
    return Math.floor((((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32) * below);
  };
}

/** Text with everything that has a say in where it stands: notes, objects, tables in tables, sections, breaks. */
class RandomDocument {
  /**
   * Each draw moves the same state on, so adding, dropping or reordering a draw changes the rest
   * of the document for a given seed.
   */
  readonly #below: (most: number) => number;
  readonly #notes: string[] = [];
  /** Paragraphs in a cell. */
  readonly #most: number;

  constructor(seed: number, most = 1) {
    this.#below = randoms(seed);
    this.#most = most;
  }

  pages(): WordPages {
    // The body has to be written before the notes are joined below, because #note fills that list
    // while the blocks are made.
    const body = Array.from({ length: 3 + this.#below(15) }, () => this.#block()).join('');
    return pagesOf(body, this.#section(), { footnotes: part('footnotes', this.#notes.join('')) });
  }

  /**
   * The text is a function so that it runs only when chosen: a note that was made but not used
   * would still land in the list of notes.
   */
  #seldom(oneIn: number, text: () => string): string {
    return this.#below(oneIn) === 0 ? text() : '';
  }

  #pick<T>(...all: readonly T[]): T {
    return all[this.#below(all.length)]!;
  }

  #words(most: number): string {
    return Array.from({ length: 1 + this.#below(most) }, () => 'x'.repeat(1 + this.#below(14))).join(' ');
  }

  #block(): string {
    // A paragraph with section properties closes its section. It is drawn before the block but
    // stands after it.
    const ends = this.#seldom(8, () => `<w:p><w:pPr>${this.#section()}</w:pPr>${run('end')}</w:p>`);
    // Four blocks in five are paragraphs. The empty paragraph after a table keeps two tables from
    // touching.
    return (this.#below(5) ? this.#paragraph(0) : `${this.#table(0)}<w:p/>`) + ends;
  }

  #paragraph(depth: number): string {
    const rules = ['keepNext', 'keepLines', 'bidi', 'widowControl w:val="0"'].map(rule =>
      this.#seldom(6, () => `<w:${rule}/>`),
    );
    const pieces = Array.from({ length: 1 + this.#below(4) }, () => {
      const wrap = this.#pick('wrapSquare', 'wrapTopAndBottom');
      const object = () => floating(20 + this.#below(90), 10 + this.#below(60), wrap);
      const ends = () => `<w:r><w:br w:type="${this.#pick('page', 'column')}"/></w:r>`;
      // Depth 0 is the body, 1 a cell, 2 a cell of an inner table. Notes may occur at each depth,
      // floating objects down to 1, page and column breaks only in the body.
      const more = [
        this.#seldom(8, () => this.#note()),
        depth > 1 ? '' : this.#seldom(12, object),
        depth > 0 ? '' : this.#seldom(25, ends),
      ];
      return run(this.#words(20)) + more.join('');
    });
    return `<w:p><w:pPr>${rules.join('')}</w:pPr>${pieces.join('')}</w:p>`;
  }

  #note(): string {
    // The id is taken before the note is pushed, so the first is 1 and the reference returned
    // below names the same note.
    const id = this.#notes.length + 1;
    this.#notes.push(
      `<w:footnote w:id="${id}"><w:p>${run(this.#words(this.#pick(10, 100)))}</w:p></w:footnote>`,
    );
    return `<w:r><w:footnoteReference w:id="${id}"/></w:r>`;
  }

  #table(depth: number): string {
    const columns = 1 + this.#below(3);
    const rows = Array.from({ length: 1 + this.#below(5) }, (_, row) => {
      const rules =
        this.#seldom(6, () => '<w:cantSplit/>') + (row === 0 ? this.#seldom(2, () => '<w:tblHeader/>') : '');
      const cells = Array.from({ length: columns }, (_, column) => {
        // Only the first of several columns merges, so a row keeps at least one cell with text of
        // its own. Continuing cells hold an empty paragraph, so letters can skip them without
        // losing any.
        const isMerged = column === 0 && columns > 1 && this.#below(4) === 0;
        if (isMerged && row > 0) return '<w:tc><w:tcPr><w:vMerge/></w:tcPr><w:p/></w:tc>';
        const properties = [
          isMerged ? '<w:vMerge w:val="restart"/>' : '',
          this.#seldom(8, () => `<w:vAlign w:val="${this.#pick('center', 'bottom')}"/>`),
        ];
        // Tables nest once at most. The text after the inner table has at least one paragraph, so
        // the cell ends with a paragraph and not with a table.
        const inner = depth < 1 && this.#below(8) === 0 ? this.#table(depth + 1) : '';
        const text = Array.from({ length: this.#below(this.#most) + 1 }, () => this.#paragraph(depth + 1));
        return `<w:tc><w:tcPr>${properties.join('')}</w:tcPr>${this.#paragraph(depth + 1)}${inner}${text.join('')}</w:tc>`;
      });
      return `<w:tr><w:trPr>${rules}</w:trPr>${cells.join('')}</w:tr>`;
    });
    return `<w:tbl><w:tblGrid>${'<w:gridCol w:w="1500"/>'.repeat(columns)}</w:tblGrid>${rows.join('')}</w:tbl>`;
  }

  #section(): string {
    const size = `<w:pgSz w:w="${3000 + this.#below(5000)}" w:h="${3000 + this.#below(5000)}"/>`;
    const type = this.#pick('continuous', 'nextPage', 'nextColumn');
    const columns = `<w:cols w:num="${1 + this.#below(3)}" w:space="200"/>`;
    const align = this.#seldom(3, () => `<w:vAlign w:val="${this.#pick('both', 'center')}"/>`);
    return `<w:sectPr><w:type w:val="${type}"/>${size}${margins(200)}${columns}${align}</w:sectPr>`;
  }
}

/** The letters of every paragraph, notes included, by its address. */
function letters(doc: WordDocumentModel): Map<string, number> {
  const counted = new Map<string, number>();
  const visit = (blocks: readonly WordBlock[]) => {
    for (const block of blocks) {
      if (block.kind === 'table') {
        const cells = block.rows.flatMap(row => row.cells).filter(cell => cell.verticalMerge !== 'continue');
        for (const cell of cells) visit(cellContent(cell));
      } else counted.set(block.source.address, count(block.runs.map(each => each.text).join('')));
    }
  };
  visit(doc.blocks);
  for (const note of doc.notes) visit(note.blocks ?? note.paragraphs);
  return counted;
}

/**
 * Spaces, digits and signs don't count, so blanks at line ends or the numbers of notes can't upset
 * the sums.
 */
const count = (text: string) => text.replaceAll(/[^a-z]/g, '').length;

test('every letter of a document stands on its pages once', () => {
  for (let seed = 1; seed <= 12; seed++) {
    const pages = new RandomDocument(seed).pages();
    pages.layOut(() => pages.count > 300);
    assert.ok(pages.isComplete, `seed ${seed} comes to an end`);
    const left = letters(pages.document);
    for (let index = 0; index < pages.count; index++) {
      const page = pages.page(index);
      for (const { placed, y, repeated } of pageLines(page)) {
        // Repeated lines show text that is counted where it first stands; taking them off again
        // would leave a negative rest.
        if (repeated) continue;
        const { address } = placed.paragraph.source;
        const found = count(placed.line.runs.map(piece => piece.text).join(''));
        left.set(address, left.get(address)! - found);
        assert.ok(found === 0 || y < page.height, `seed ${seed}, page ${index}: ${address} is on the paper`);
      }
    }
    // A rest above zero means lost letters, below zero doubled ones. A line whose address the
    // model lacks gives NaN, which is reported too.
    const wrong = [...left].filter(([, count]) => count !== 0);
    assert.deepEqual(wrong, [], `seed ${seed}`);
  }
});

/** Another text in the place of some paragraph, in the body or in a cell; or the paragraph twice, or not at all. */
function edited(blocks: readonly WordBlock[], below: (most: number) => number): readonly WordBlock[] {
  // The list must not be empty. The result keeps this true, since a lone paragraph is replaced
  // where others would be removed.
  const at = below(blocks.length);
  const block = blocks[at]!;
  if (block.kind === 'paragraph') {
    const [run, ...others] = block.runs;
    const text = 'typed '.repeat(1 + below(below(2) ? 3 : 30));
    const other = run ? { ...block, runs: [{ ...run, text }, ...others] } : block;
    return blocks.toSpliced(
      at,
      1,
      ...[[other], [other], [block, other], blocks.length > 1 ? [] : [other]][below(4)]!,
    );
  }
  const row = below(block.rows.length);
  const cell = below(block.rows[row]!.cells.length);
  const old = block.rows[row]!.cells[cell]!;
  const now = edited(cellContent(old), below);
  // A cell holds its content twice, as blocks and as paragraphs alone, and both have to tell of
  // the same edit.
  const paragraphs = now.filter(each => each.kind === 'paragraph');
  const cells = block.rows[row]!.cells.with(cell, { ...old, paragraphs, blocks: now });
  // Only the records on the way to the edit are copied. The others stay the same objects, by which
  // layouts kept from before are found.
  return blocks.with(at, { ...block, rows: block.rows.with(row, { ...block.rows[row]!, cells }) });
}

test('after edits anywhere, also in cells over several pages, pages equal those of a whole layout', () => {
  for (const seed of [13, 37, 45]) {
    const below = randoms(seed);
    const pages = new RandomDocument(seed, 40).pages();
    pages.layOut();
    for (let step = 0; step < 12; step++) {
      const { document } = pages;
      // Paragraphs added or removed inside cells pass the check below, because their table remains
      // one block of the body.
      const blocks = edited(document.blocks, below);
      // The sections would count other blocks.
      if (blocks.length !== document.blocks.length) continue;
      pages.update({ ...document, blocks });
      // About half of the edits are not laid out at once, so the next update may meet pages that
      // are still behind.
      if (below(2) === 0) continue;
      pages.layOut();
      const whole = new WordPages(pages.document, simpleMeasurer);
      whole.layOut();
      const [ours, theirs] = [pages, whole].map(all =>
        Array.from({ length: all.count }, (_, page) => all.scene(page)),
      );
      assert.deepEqual(ours, theirs, `seed ${seed}, step ${step}`);
    }
  }
});
