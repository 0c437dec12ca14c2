// Web pages and plain texts as paragraphs and tables of a Word document.
import { decodeHtmlEntities } from '#core/xml/html-entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { ChunkPictures, type ImportedBlocks } from './chunk-pictures.ts';
import { htmlPicture, type StoredPictures } from './html-picture.ts';
import { paragraphBuilder, type RunStyle, wordElement } from './paragraph-builder.ts';

/** Each line of a text is a paragraph; empty lines stay. */
export function textBlocks(text: string): XmlNode[] {
  // One builder serves the whole text, and its `blocks` grow by one paragraph a line.
  const builder = paragraphBuilder();
  // One line end at the very end closes the last line rather than opening another: "a\nb\n" gives
  // two paragraphs, "a\n\n" gives "a" and an empty one.
  for (const line of text.replace(/\r?\n$/, '').split(/\r\n|\r|\n/)) {
    // An empty line adds no run, but it marks the paragraph as begun, and without that `end(true)`
    // would drop it.
    builder.add(line);
    builder.end(true);
  }
  return builder.blocks;
}

/**
 * Tags that end the paragraph before them, whether they open or close. Table tags are missing here
 * because `tag` handles them by themselves.
 */
const BLOCKS = new Set(
  `p div h1 h2 h3 h4 h5 h6 li ul ol dl dt dd blockquote pre section article header footer main nav aside address
  figure figcaption form fieldset hr center body html`.split(/\s+/),
);
/**
 * Elements that are cut out together with their content before the page is split into tags and
 * text.
 */
const SKIPPED = 'script|style|head|title|template|noscript|svg|math';
const INLINE: Readonly<Record<string, keyof RunStyle>> = {
  b: 'bold',
  strong: 'bold',
  th: 'bold',
  i: 'italic',
  em: 'italic',
  cite: 'italic',
  u: 'underline',
  ins: 'underline',
};

interface Cell {
  readonly blocks: readonly XmlNode[];
  readonly span: number;
}

/**
 * The table being read. `span` belongs to the cell now open and is kept here until `endCell`
 * stores it with the content.
 */
interface OpenTable {
  readonly rows: Cell[][];
  span: number;
  inCell: boolean;
}

/**
 * The text of a page with its headings, emphasis, lists, tables and pictures; its tables don't nest. `stored` answers what a
 * picture's address means, where it doesn't hold the picture itself.
 */
export function htmlBlocks(html: string, stored: StoredPictures = () => undefined): ImportedBlocks {
  // Comments go first, an unclosed one up to the end of the page. The back reference then makes
  // each skipped element end at a closing tag of its own name.
  const source = html
    .replace(/<!--[\s\S]*?(?:-->|$)/g, '')
    .replace(new RegExp(`<(${SKIPPED})\\b[^>]*>[\\s\\S]*?</\\1\\s*>`, 'gi'), '');
  const blocks: XmlNode[] = [];
  const pictures = new ChunkPictures();
  const dropped = new Set<string>();
  // Depths rather than switches: in `<b>a<strong>b</strong>c</b>` the "c" is still bold, since one
  // of the two remains open.
  const open: Record<keyof RunStyle, number> = { bold: 0, italic: 0, underline: 0 };
  const style = (): RunStyle => ({
    bold: open.bold > 0,
    italic: open.italic > 0,
    underline: open.underline > 0,
  });
  let builder = paragraphBuilder();
  let table: OpenTable | undefined;
  /** Those around the text, the outermost first. */
  const lists: { readonly isOrdered: boolean; count: number }[] = [];
  let preformatted = 0;
  // Whether a space at the start of the next text would be superfluous, as at the start of a
  // paragraph or behind another space.
  let spaced = true;
  // Moves the finished paragraphs to `target`. The new builder is needed because the old one keeps
  // its `blocks`, which would be written a second time.
  const flush = (target: XmlNode[]) => {
    builder.end();
    target.push(...builder.blocks);
    builder = paragraphBuilder();
    spaced = true;
  };
  // Closes the open cell, if there is one, also where the page leaves out its closing tag. A cell
  // before any `tr` gets a row made for it.
  const endCell = () => {
    if (!table?.inCell) return;
    const content: XmlNode[] = [];
    flush(content);
    if (table.rows.length === 0) table.rows.push([]);
    table.rows.at(-1)!.push({ blocks: content, span: table.span });
    table.inCell = false;
  };
  const tag = (name: string, closes: boolean, attributes: string) => {
    if (name === 'table') {
      if (closes && table) {
        endCell();
        blocks.push(...tableBlocks(table.rows));
        table = undefined;
      } else if (!closes && !table) {
        // Text before the table must reach `blocks` first, or it would end up in the first cell.
        flush(blocks);
        table = { rows: [], span: 1, inCell: false };
      }
      return;
    }
    if (table && (name === 'tr' || name === 'td' || name === 'th')) {
      endCell();
      if (closes) return;
      if (name === 'tr') table.rows.push([]);
      else {
        table.inCell = true;
        // Kept from 1 to 63: a colspan of 0 counts as 1, one of 200 as 63.
        table.span = Math.min(
          63,
          Math.max(1, Number(/colspan\s*=\s*["']?(\d+)/i.exec(attributes)?.[1] ?? 1)),
        );
      }
    }
    const flag = INLINE[name];
    // The floor of 0 keeps a stray closing tag from cancelling the next opening one.
    if (flag) open[flag] = Math.max(0, open[flag] + (closes ? -1 : 1));
    if (name === 'pre') preformatted += closes ? -1 : 1;
    if (name === 'img' && !(table && !table.inCell)) {
      const picture = htmlPicture(attributes, stored);
      if (picture) builder.put(pictures.run(picture));
      else dropped.add('pictures');
      // A space right behind a picture is kept.
      spaced = false;
    }
    if (name === 'br') builder.add('\n', style());
    if ((name === 'ol' || name === 'ul') && closes) lists.pop();
    else if (name === 'ol' || name === 'ul') {
      // One less than the first number, as `li` counts up before it writes: start="5" stores 4 and
      // the first item shows "5.".
      const start = /\bstart\s*=\s*["']?(\d+)/i.exec(attributes)?.[1] ?? 1;
      lists.push({ isOrdered: name === 'ol', count: Number(start) - 1 });
    }
    if (!BLOCKS.has(name)) return;
    // The paragraph must end before a style or depth is set below, because `end` clears both.
    builder.end(name === 'p' && closes);
    spaced = true;
    if (closes) return;
    if (/^h[1-6]$/.test(name)) builder.style(`Heading${name[1]}`);
    if (name === 'li') {
      const list = lists.at(-1);
      // An item outside any list stands at depth 0 and gets a bullet.
      builder.item(Math.max(0, lists.length - 1));
      builder.add(list?.isOrdered ? `${++list.count}.\t` : '•\t');
    }
  };
  // Matches a tag, whose quoted attributes may contain ">", then a declaration, then text. A "<"
  // that begins none of them is text itself.
  for (const [piece, slash, name, attributes] of source.matchAll(
    /<(\/?)([a-z][\w:-]*)((?:"[^"]*"|'[^']*'|[^>"'])*)>|<[!?][^>]*>|[^<]+|</gi,
  )) {
    if (name !== undefined) {
      tag(name.toLowerCase(), slash === '/', attributes ?? '');
      continue;
    }
    // What stands between cells, such as the line ends between `tr` and `td`, has no place in the
    // table.
    if (/^<[!?]/.test(piece) || (table && !table.inCell)) continue;
    // White space shrinks before entities are decoded, so characters written as entities aren't
    // merged with their neighbours.
    let text = decodeHtmlEntities(preformatted > 0 ? piece : piece.replace(/[ \t\r\n\f]+/g, ' '));
    // Keeps one space across tags: in `a <b> b</b>` the first piece ends with a space, so the
    // second loses its own.
    if (preformatted <= 0 && spaced) text = text.replace(/^ /, '');
    if (text === '') continue;
    builder.add(text, style());
    spaced = text.endsWith(' ');
  }
  // A table that the page never closes is still written, with its last cell.
  if (table) {
    endCell();
    blocks.push(...tableBlocks(table.rows));
  }
  flush(blocks);
  return { blocks, dropped: [...dropped], document: pictures.document };
}

const BORDERS = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(edge =>
  wordElement(edge, [], { val: 'single', sz: '4', color: 'auto' }),
);

function tableBlocks(rows: readonly (readonly Cell[])[]): XmlNode[] {
  const filled = rows.filter(row => row.length > 0);
  // The widest row decides: cells spanning 2 and 1 make three columns, each 9000 / 3 = 3000 wide.
  // Rows without cells don't count and aren't written.
  const columns = Math.max(0, ...filled.map(row => row.reduce((count, cell) => count + cell.span, 0)));
  if (columns === 0) return [];
  const width = String(Math.floor(9000 / columns));
  const grid = Array.from({ length: columns }, () => wordElement('gridCol', [], { w: width }));
  // A `tc` has to hold a paragraph, so an empty cell gets an empty one.
  const cellOf = ({ blocks, span }: Cell) =>
    wordElement('tc', [
      wordElement('tcPr', span > 1 ? [wordElement('gridSpan', [], { val: String(span) })] : []),
      ...(blocks.length > 0 ? blocks : [wordElement('p')]),
    ]);
  return [
    wordElement('tbl', [
      wordElement('tblPr', [wordElement('tblBorders', BORDERS)]),
      wordElement('tblGrid', grid),
      ...filled.map(row => wordElement('tr', row.map(cellOf))),
    ]),
  ];
}
