// Rich text as paragraphs and tables of a Word document.
import type { XmlNode } from '#core/xml/node.ts';
import type { BorderSpec } from '#docx/model/new-content.ts';
import type { TabStop } from '#docx/model/paragraph.ts';
import type {
  WebBlock,
  WebItem,
  WebLook,
  WebParagraph,
  WebRun,
  WebSetting,
  WebTable,
} from '#docx/model/web-content.ts';
import { type GridCell, tableGrid } from '#docx/model/web-grid.ts';
import { readRtf } from '#docx/read/rich-text/read-rtf.ts';
import { ChunkPictures, type ImportedBlocks } from './chunk-pictures.ts';
import { textPieces, wordElement } from './paragraph-builder.ts';

/**
 * A single reader takes all blocks in order, as its list counts and pictures carry on from one
 * block to the next.
 */
export function rtfBlocks(rtf: string): ImportedBlocks {
  const reader = new Reader();
  const blocks = readRtf(rtf).map(reader.block);
  return { blocks, dropped: [], document: reader.pictures.document };
}

/**
 * Twentieths of a point, rounded: 12 points are "240".
 */
const twips = (points: number) => String(Math.round(points * 20));
const value = (name: string, val: string | number) => wordElement(name, [], { val: String(val) });
/**
 * Points by which each list level stands further in.
 */
const indentOfLevel = 36;
/**
 * Points shared out among the columns when a table has no usable widths; 450 points are 9000
 * twips, the width that HTML tables get as well.
 */
const tableWidth = 450;

class Reader {
  readonly pictures = new ChunkPictures();
  /** How far each list has counted on each of its levels. */
  readonly #counts = new Map<number, number[]>();

  /**
   * An arrow function in a field, so that it keeps its `this` when handed to `map`.
   */
  readonly block = (block: WebBlock): XmlNode =>
    block.kind === 'table' ? this.#table(block) : this.#paragraph(block);

  #paragraph({ runs, heading, align, item, setting = {} }: WebParagraph): XmlNode {
    // A list item's place replaces the left and first-line indents of its setting, while the right
    // one stays. Level 0 gives 36 and -18 points, written as left 720 and hanging 360.
    const stands = item ? { left: indentOfLevel * (item.level + 1), firstLine: -indentOfLevel / 2 } : setting;
    // The order follows the sequence that WordprocessingML prescribes for `pPr`, so a new property
    // has to go in at its own place.
    const properties = [
      ...(heading ? [value('pStyle', `Heading${heading}`)] : []),
      ...(setting.isOnNewPage ? [wordElement('pageBreakBefore')] : []),
      ...(setting.lines ? [wordElement('pBdr', linesOf(setting.lines))] : []),
      ...(setting.background ? [shading(setting.background)] : []),
      ...(setting.tabs ? [tabsOf(setting.tabs)] : []),
      spacingOf(setting),
      indentOf({ ...setting, ...stands }),
      ...(align ? [value('jc', align)] : []),
    ];
    // The number or bullet takes the look of the item's first run, so that size and color fit the
    // text.
    const look = runs[0]?.look;
    // List marks are written as plain text with a tab, not as Word numbering.
    const mark = item ? [{ text: `${this.#markOf(item)}\t`, ...(look && { look }) }] : [];
    return wordElement('p', [
      wordElement('pPr', properties),
      ...[...mark, ...runs].flatMap(run => this.#run(run)),
    ]);
  }

  /**
   * Must be called once for each item, in the order of the text, since each call for a numbered
   * item counts on. Bullets leave the counts alone.
   */
  #markOf({ list, level, isOrdered, start = 1 }: WebItem): string {
    if (!isOrdered) return '•';
    const counts = this.#counts.get(list) ?? [];
    // With a start of 3, the first item has no count yet and gets 2 + 1 = 3.
    const count = (counts[level] ?? start - 1) + 1;
    // Deeper levels are cut off: counts of [2, 4] become [3] at the next item of level 0, so the
    // numbers below it begin again at their start.
    this.#counts.set(list, [...counts.slice(0, level), count]);
    return `${count}.`;
  }

  /**
   * One run may become several. Footnotes come back through here run by run, in brackets behind
   * the place they belong to, and keep their looks and pictures.
   */
  #run({ text, look = {}, picture, footnote }: WebRun): readonly XmlNode[] {
    // There are no notes of its own for a text that stands within another document.
    if (footnote) return [{ text: ' (' }, ...footnote, { text: ')' }].flatMap(run => this.#run(run));
    if (picture) return [this.pictures.run(picture)];
    // Only a run that is nothing but a form feed is a page break; tabs and line ends within other
    // texts become elements in `textPieces`.
    const content = text === '\f' ? [wordElement('br', [], { type: 'page' })] : textPieces(text);
    return [wordElement('r', [wordElement('rPr', lookOf(look)), ...content])];
  }

  /**
   * A table with lines of its own gets no borders as a whole; its cells bring theirs in `#cell`.
   */
  #table({ rows, widths, hasOwnLines }: WebTable): XmlNode {
    const { grid, columns } = tableGrid(rows);
    const line = { val: 'single', sz: '4', color: 'auto' };
    const sides = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'];
    const borders = sides.map(side => wordElement(side, [], line));
    const usual = Array.from({ length: columns }, () => tableWidth / columns);
    // Stored widths count only when there is one for each column. Two widths for three columns are
    // ignored, and each column gets 150 points.
    const lengths = widths?.length === columns ? widths : usual;
    return wordElement('tbl', [
      wordElement('tblPr', hasOwnLines ? [] : [wordElement('tblBorders', borders)]),
      wordElement(
        'tblGrid',
        lengths.map(width => wordElement('gridCol', [], { w: twips(width) })),
      ),
      ...grid.map(row => {
        let column = 0;
        const cells = row.map(each => {
          // The start is read before `column` moves on. With lengths 100, 50 and 80, a cell over
          // two columns takes 150 and the next one 80.
          const over = lengths.slice(column, (column += each.cell.columns));
          return this.#cell(
            each,
            over.reduce((sum, width) => sum + width, 0),
          );
        });
        return wordElement('tr', cells);
      }),
    ]);
  }

  #cell({ cell, merge }: GridCell, width: number): XmlNode {
    const { blocks, columns, align, background, lines = {} } = cell;
    const borders = linesOf(lines);
    // These too stand in the order that WordprocessingML prescribes, here for `tcPr`.
    const properties = [
      wordElement('tcW', [], { w: twips(width), type: 'dxa' }),
      ...(columns > 1 ? [value('gridSpan', columns)] : []),
      ...(merge ? [value('vMerge', merge === 'begins' ? 'restart' : 'continue')] : []),
      ...(borders.length > 0 ? [wordElement('tcBorders', borders)] : []),
      ...(background ? [shading(background)] : []),
      ...(align ? [value('vAlign', align)] : []),
    ];
    // A cell that continues a merge from above writes none of its blocks, so no list item is
    // counted for it. It still gets the empty paragraph that a `tc` needs.
    const content = merge === 'goesOn' ? [] : blocks.map(this.block);
    return wordElement('tc', [
      wordElement('tcPr', properties),
      ...(content.length > 0 ? content : [wordElement('p')]),
    ]);
  }
}

/** Rich text tells all distances itself; those of the document around would come on top. */
function spacingOf({ before = 0, after = 0, line = [1, 'lines'] }: WebSetting): XmlNode {
  const [size, unit] = line;
  // Lines are counted in 240ths: 1.5 lines give "360" with the rule `auto`, while 12 points give
  // "240" with `exact`.
  const height = unit === 'lines' ? String(Math.round(size * 240)) : twips(size);
  const lineRule = { lines: 'auto', points: 'exact', atLeast: 'atLeast' }[unit];
  return wordElement('spacing', [], { before: twips(before), after: twips(after), line: height, lineRule });
}

const tabsOf = (tabs: readonly TabStop[]): XmlNode => {
  const stops = tabs.map(({ position, alignment, leader }) =>
    wordElement('tab', [], { val: alignment, pos: twips(position), ...(leader && { leader }) }),
  );
  return wordElement('tabs', stops);
};

/**
 * A negative first line is written as a positive `hanging`: -18 points become 360. Zeros are
 * written too, so that no indent of a style shows through.
 */
const indentOf = ({ left = 0, right = 0, firstLine = 0 }: WebSetting): XmlNode =>
  wordElement('ind', [], {
    left: twips(left),
    right: twips(right),
    ...(firstLine < 0 ? { hanging: twips(-firstLine) } : { firstLine: twips(firstLine) }),
  });

/**
 * Each key serves as the name of the border's element, and `sz` goes through without conversion.
 * Paragraphs and cells share this.
 */
const linesOf = (lines: Readonly<Record<string, BorderSpec>>) =>
  Object.entries(lines).map(([side, { style, sz, color }]) =>
    wordElement(side, [], { val: style, sz: String(sz), color }),
  );

/**
 * Cuts off the sign before the digits: "#ffcc00" is stored as "ffcc00".
 */
const shading = (color: string) => wordElement('shd', [], { val: 'clear', fill: color.slice(1) });

function lookOf({
  family,
  size,
  color,
  background,
  raised,
  spacing,
  ...switches
}: WebLook): readonly XmlNode[] {
  const { bold, italic, strike, smallCaps, capitals, underline } = switches;
  // Only what is set gets an element; a switch that is off or a spacing of 0 writes nothing and
  // leaves the matter to the style. Sizes are in half points, so 10.5 becomes 21.
  return [
    ...(family ? [wordElement('rFonts', [], { ascii: family, hAnsi: family, cs: family })] : []),
    ...(bold ? [wordElement('b')] : []),
    ...(italic ? [wordElement('i')] : []),
    ...(strike ? [wordElement('strike')] : []),
    ...(capitals ? [wordElement('caps')] : []),
    ...(smallCaps ? [wordElement('smallCaps')] : []),
    ...(color ? [value('color', color.slice(1))] : []),
    ...(spacing ? [value('spacing', twips(spacing))] : []),
    ...(size ? [value('sz', Math.round(size * 2))] : []),
    ...(underline ? [value('u', 'single')] : []),
    ...(background ? [shading(background)] : []),
    ...(raised ? [value('vertAlign', raised)] : []),
  ];
}
