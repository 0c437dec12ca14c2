// Tables in the HTML that other programs put on the clipboard, as cells with their look.
import { blockTags } from '#pages/shared/clipboard/html/block-tags.ts';
import { hexColor } from '#pages/shared/clipboard/html/css-colors.ts';
import { foreignPage } from '#pages/shared/clipboard/html/foreign-page.ts';
import { pictureInHtml } from '#pages/shared/pictures/picked-pictures.ts';
import type {
  ForeignCell,
  ForeignLetters,
  PlacedCell,
} from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import type { BorderLine, StylePatch } from '#xlsx/model/style.ts';

/**
 * join() puts commas between the names, so this is one selector list for tables and blocks.
 * readCells asks it whether an element has to be taken apart or holds a single run of text.
 */
const inBlocks = `table, ${[...blockTags].join()}`;

/**
 * All tables of the HTML, one below the other, with each line of the text around them in a row of its own; nothing where
 * there is no table.
 */
export function cellsOfHtml(html: string): readonly PlacedCell[] | undefined {
  // Only the entries of pictures go. Empty table cells stay, since they may carry a fill, borders
  // or a span, and the rows that readCells counted for a picture stay free.
  return readCells(html)?.filter(({ text, image }) => text !== '' || !image);
}

/** All lines of text, whether there is a table or not. */
export const linesOfHtml = (html: string): readonly PlacedCell[] =>
  readCells(html, 'body')!.filter(({ text }) => text !== '');

/** The same with the pictures that stand between the lines; nothing for a single picture. */
export async function cellsAndPictures(html: string): Promise<readonly PlacedCell[] | undefined> {
  // A page without a table is read, too, once it has an embedded picture.
  const found = readCells(html, 'table, img[src^="data:image/"]');
  // A lone picture gives nothing, so that #put goes on to its later ways, down to the picture that
  // the clipboard itself holds.
  if (!found || (found.length === 1 && found[0]!.image)) return undefined;
  // Pictures are read side by side, but Promise.all keeps the order of the cells. One that can't
  // be read drops out, and its rows stay free.
  const read = found.map(async ({ image, ...cell }): Promise<readonly PlacedCell[]> => {
    const picture = image && (await pictureInHtml(image));
    return image ? (picture ? [{ ...cell, picture }] : []) : [cell];
  });
  return (await Promise.all(read)).flat();
}

/** Pixels. */
const [usualRow, usualPicture] = [20, 200];

interface FoundCell extends PlacedCell {
  readonly image?: HTMLImageElement;
}

/**
 * One walk through the body in reading order. The inner functions share top, the next free row:
 * whoever adds cells must also move it on, or what follows lands on them.
 */
function readCells(html: string, needed = 'table'): readonly FoundCell[] | undefined {
  const page = foreignPage(html);
  if (!page.querySelector(needed)) return undefined;
  const rules = rulesOf(page);
  const cells: FoundCell[] = [];
  let top = 0;
  const addText = (element: Element) => {
    for (const line of brokenLines(element)) {
      // In the middle of a narrow column, a line would lose its beginning.
      const { horizontal: _, ...look } = lookOf(line, rules);
      // Empty lines are dropped before rows are counted, so an empty paragraph takes no row.
      const texts = textOf(line).split('\n').filter(Boolean);
      // lettersOf compares its parts with the whole text, so it can only serve an element that
      // gives exactly one line.
      const letters = texts.length === 1 ? lettersOf(line, texts[0]!, rules) : undefined;
      const link = linkIn(line);
      const own = {
        ...(Object.keys(look).length > 0 && { look }),
        ...(letters && { letters }),
        ...(link && { link }),
      };
      for (const text of texts) cells.push({ row: top++, column: 0, text, ...own });
    }
    // Pictures follow all lines of their element, wherever they stood between them.
    for (const image of element.querySelectorAll<HTMLImageElement>('img[src^="data:image/"]')) {
      cells.push({ row: top, column: 0, text: '', image });
      // The rows that the picture will cover, and a free one below: a height of 90 gives 5 + 1 =
      // 6. A height that is missing, zero or no plain number counts as 200, which gives 11.
      top += Math.ceil((Number(image.getAttribute('height')) || usualPicture) / usualRow) + 1;
    }
  };
  const visit = (parent: Element) => {
    // Gathers neighboring text and inline elements, so that a sentence with a bold word in it
    // stays one line instead of three.
    let loose = page.createElement('span');
    const endLoose = () => {
      addText(loose);
      loose = page.createElement('span');
    };
    for (const node of parent.childNodes) {
      // An inline element around a block or a table counts as a block, or its content would run
      // together in one line.
      const isBlock =
        node instanceof Element && (blockTags.has(node.localName) || node.querySelector(inBlocks) !== null);
      if (!isBlock && !(node instanceof HTMLTableElement)) {
        // A copy, because append would move the node out of the childNodes that the loop is
        // walking through.
        loose.append(node.cloneNode(true));
        continue;
      }
      // The text before a block needs its rows first, or it would end up below the block.
      endLoose();
      if (node instanceof HTMLTableElement) {
        for (const cell of tableCells(node, rules)) cells.push({ ...cell, row: top + cell.row });
        // Counts the rows of the table and not its cells, so that rows without cells keep their
        // height in the sheet.
        top += node.rows.length;
      } else if (node.querySelector(inBlocks)) visit(node);
      else addText(node);
    }
    endLoose();
  };
  visit(page.body);
  return cells;
}

/** What stands between the line breaks of a paragraph, each in a copy of it. */
function brokenLines(paragraph: Element): readonly Element[] {
  if (!paragraph.querySelector('br')) return [paragraph];
  const rest = paragraph.cloneNode(true) as Element;
  const lines: Element[] = [];
  const range = paragraph.ownerDocument.createRange();
  // Each round cuts off all that stands before the next break. An element that reaches across it
  // is split, not lost: of a bold "a", break, "b", the line gets a bold "a" and the rest keeps a
  // bold "b".
  for (const end of rest.querySelectorAll('br')) {
    range.setStart(rest, 0);
    range.setEndBefore(end);
    // The shallow copy has the attributes of the paragraph, so its class and style still count for
    // each line.
    const line = paragraph.cloneNode() as Element;
    line.append(range.extractContents());
    lines.push(line);
    end.remove();
  }
  return [...lines, rest];
}

const linkIn = (element: Element) => element.querySelector('a')?.getAttribute('href');

/** Covered places, by row and column, are left free by the cells that come after. */
function tableCells(table: HTMLTableElement, page: PageRules): readonly PlacedCell[] {
  // Keys are "row,column", counted from 0 within this table.
  const taken = new Set<string>();
  const cells: PlacedCell[] = [];
  for (const [row, line] of [...table.rows].entries()) {
    let column = 0;
    for (const cell of line.cells) {
      // If the first cell of row 0 spans two rows, "1,0" is taken, and the first cell of row 1
      // moves to column 1.
      while (taken.has(`${row},${column}`)) column++;
      // A span ends with the table: 10 rows from row 3 of a table of 5 become 2. A span of 0
      // counts as 1.
      const rows = Math.max(1, Math.min(cell.rowSpan || 1, table.rows.length - row));
      // A text that only flows over its neighbors.
      const isLong = /mso-ignore:\s*colspan/.test(cell.getAttribute('style') ?? '');
      const columns = Math.max(1, cell.colSpan);
      for (let down = 0; down < rows; down++) {
        for (let across = 0; across < columns; across++) taken.add(`${row + down},${column + across}`);
      }
      // Such a long text still takes up all its columns, so its neighbors stay in place, but it is
      // handed on as one column wide and isn't merged.
      cells.push({ row, column, ...foreignCell(cell, rows, isLong ? 1 : columns, page) });
      column += columns;
    }
  }
  return cells;
}

function foreignCell(
  cell: HTMLTableCellElement,
  rows: number,
  columns: number,
  page: PageRules,
): ForeignCell {
  const link = linkIn(cell);
  const look = lookOf(cell, page);
  const number = numberOf(cell);
  const text = textOf(cell);
  // Parts with fonts of their own are looked for only in texts, not beside a told number.
  const letters = number === undefined ? lettersOf(cell, text, page) : undefined;
  return {
    text,
    ...(letters && { letters }),
    ...(number !== undefined && { number }),
    ...(cell.hasAttribute('x:str') && { isText: true as const }),
    ...(rows > 1 && { rows }),
    ...(columns > 1 && { columns }),
    ...(Object.keys(look).length > 0 && { look }),
    ...(link && { link }),
  };
}

/** Spreadsheets tell a number beside the text that shows it. */
function numberOf(cell: Element): number | undefined {
  // An attribute without a value counts as missing. It must not reach Number, which makes 0 of an
  // empty string, while a told "0" is a real number.
  const told = cell.getAttribute('x:num') || cell.getAttribute('sdval');
  return told && Number.isFinite(Number(told)) ? Number(told) : undefined;
}

/** As it is seen: blanks count once, and paragraphs and breaks begin a line. */
function textOf(cell: Element): string {
  let text = '';
  const visit = (node: Node) => {
    // Line breaks in the source are mere blanks, except within pre, where they are kept as they
    // are.
    if (node instanceof Text)
      text += node.parentElement?.closest('pre') ? node.data : node.data.replace(/[ \t\r\n]+/g, ' ');
    if (!(node instanceof Element) || node.tagName === 'STYLE' || node.tagName === 'SCRIPT') return;
    if (node.tagName === 'BR') text += '\n';
    // Only where a line has begun and isn't ended yet, so nested blocks don't add empty lines: a
    // div with the paragraphs "a" and "b" gives "a\nb".
    if (blockTags.has(node.localName) && text.trim() !== '' && !text.endsWith('\n')) text += '\n';
    for (const child of node.childNodes) visit(child);
  };
  for (const child of cell.childNodes) visit(child);
  // No-break spaces become blanks before the lines are trimmed, so a cell that holds nothing else
  // counts as empty.
  return text
    .replaceAll('\u00a0', ' ')
    .split('\n')
    .map(line => line.trim())
    .join('\n')
    .trim();
}

interface PageRules {
  /** The page comes from a spreadsheet, which aligns numbers by an attribute, and by a style only where somebody did. */
  readonly isSheet: boolean;
  /**
   * In the order of the page, on which declared relies.
   */
  readonly rules: readonly CSSStyleRule[];
  /** Number formats by selector: browsers drop the property in which spreadsheets name them. */
  readonly formats: readonly (readonly [selector: string, code: string])[];
}

const formatProperty = /mso-number-format:\s*("[^"]*"|[^;}]+)/;

/** What the page's own style sheets say; they aren't applied, since the page is never shown. */
function rulesOf(page: Document): PageRules {
  // Without this, the comment marks around a style sheet would become part of the first selector
  // that is found for the formats below.
  const texts = [...page.querySelectorAll('style')].map(({ textContent }) =>
    (textContent ?? '').replace(/<!--|-->/g, ''),
  );
  const rules = texts.flatMap(text => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    return [...sheet.cssRules].filter(rule => rule instanceof CSSStyleRule);
  });
  const formats = texts.flatMap(text =>
    [...text.matchAll(/([^{}]+)\{([^}]*)\}/g)].flatMap(([, selector, content]) => {
      const code = formatProperty.exec(content)?.[1];
      return code ? [[selector.trim(), code] as const] : [];
    }),
  );
  const isSheet = page.querySelector('meta[name="ProgId" i][content^="Excel" i]') !== null;
  return { isSheet, rules, formats };
}

/** Later rules win, and what an element says itself wins over them. */
function declared(element: Element, rules: readonly CSSStyleRule[]): Map<string, string> {
  const found = new Map<string, string>();
  const take = (style: CSSStyleDeclaration) => {
    // A style lists its longhand names, so a shorthand such as background is found as
    // background-color.
    for (const name of style) found.set(name, style.getPropertyValue(name));
  };
  for (const { selectorText, style } of rules) if (matches(element, selectorText)) take(style);
  take((element as HTMLElement).style);
  return found;
}

function matches(element: Element, selector: string): boolean {
  // Selectors of formats are cut from raw text and may be no valid selector, for which matches
  // throws. Such a rule applies to nothing.
  try {
    return element.matches(selector);
  } catch {
    return false;
  }
}

/** Parts of a single line that look different, such as a raised number; nothing where all of it looks the same. */
function lettersOf(
  cell: Element,
  whole: string,
  { rules }: PageRules,
): readonly ForeignLetters[] | undefined {
  // Wrappers around the whole content are skipped, since lookOf already takes their look for the
  // cell.
  let inner = cell;
  for (let next = onlyElement(cell); next; next = onlyElement(next)) inner = next;
  if (whole.includes('\n') || inner.childElementCount === 0) return undefined;
  const letters: ForeignLetters[] = [];
  const visit = (node: Node, css: ReadonlyMap<string, string>, tags: ReadonlySet<string>) => {
    if (node instanceof Text) {
      const text = node.data.replace(/[ \t\r\n\u00a0]+/g, ' ');
      const font = fontOf(css, tags);
      if (text) letters.push({ text, ...(Object.keys(font).length > 0 && { font }) });
    }
    if (!(node instanceof Element)) return;
    // Everything is handed down, even what CSS doesn't inherit, such as vertical-align: text deep
    // within a raised element must come out raised. The new map keeps it from the siblings.
    const own = new Map([...css, ...declared(node, rules)]);
    for (const child of node.childNodes) visit(child, own, new Set([...tags, node.tagName]));
  };
  for (const child of inner.childNodes) visit(child, new Map(), new Set());
  const [first, last] = [letters[0], letters.at(-1)];
  if (!first || !last || new Set(letters.map(({ font }) => JSON.stringify(font))).size === 1)
    return undefined;
  letters[0] = { ...first, text: first.text.trimStart() };
  letters[letters.length - 1] = { ...letters.at(-1)!, text: letters.at(-1)!.text.trimEnd() };
  // The parts must give exactly the text of the cell, or it stays without them. A no-break space
  // followed by a blank is one blank here but two in textOf, for instance.
  return letters.map(({ text }) => text).join('') === whole ? letters : undefined;
}

function fontOf(
  css: ReadonlyMap<string, string>,
  tags: ReadonlySet<string>,
): NonNullable<StylePatch['font']> {
  const weight = css.get('font-weight') ?? '';
  const lines = css.get('text-decoration-line') ?? css.get('text-decoration') ?? '';
  const color = hexColor(css.get('color'));
  const points = pointsOf(css.get('font-size'));
  // A declared weight wins over the tag: 400 within a B isn't bold. Of numbers, 600 and more are
  // bold.
  const isBold = weight
    ? /bold/.test(weight) || Number(weight) >= 600
    : ['B', 'STRONG', 'TH'].some(tag => tags.has(tag));
  const raised = tags.has('SUP') || css.get('vertical-align') === 'super';
  const lowered = tags.has('SUB') || css.get('vertical-align') === 'sub';
  return {
    ...(isBold && { bold: true }),
    ...((css.get('font-style') === 'italic' || tags.has('I') || tags.has('EM')) && { italic: true }),
    ...((lines.includes('underline') || tags.has('U')) && { underline: 'single' as const }),
    ...((lines.includes('line-through') || tags.has('S')) && { strike: true }),
    ...(color && color !== '#000000' && { color }),
    ...(points && { size: points }),
    ...((raised || lowered) && { verticalAlign: raised ? ('superscript' as const) : ('subscript' as const) }),
  };
}

function lookOf(cell: Element, { isSheet, rules, formats }: PageRules): StylePatch {
  // What stands in the only element of a cell holds for all of it.
  const chain: Element[] = [cell];
  // From the outside in, so that in the map below the innermost declaration wins: a blue span in a
  // red cell gives blue.
  for (let inner = onlyElement(cell); inner; inner = onlyElement(inner)) chain.push(inner);
  const css = new Map(chain.flatMap(element => [...declared(element, rules)]));
  const tags = new Set(chain.map(({ tagName }) => tagName));
  const font = fontOf(css, tags);
  const fill = hexColor(css.get('background-color')) ?? hexColor(cell.getAttribute('bgcolor') ?? undefined);
  const isUsual = isSheet || numberOf(cell) !== undefined;
  // A declared text-align comes first, even one that is then left out because a cell has no such
  // alignment.
  const align = css.get('text-align') ?? (isUsual ? '' : (cell.getAttribute('align') ?? ''));
  const borders = Object.fromEntries(
    (['left', 'right', 'top', 'bottom'] as const).flatMap(side => {
      const line = borderOf(css, side);
      return line ? [[side, line]] : [];
    }),
  );
  const numberFormat = formatOf(cell, formats);
  return {
    ...(Object.keys(font).length > 0 && { font }),
    ...(fill && fill !== '#FFFFFF' && { fill }),
    ...(/^(?:left|center|right|justify)$/.test(align) && { horizontal: align as 'left' }),
    ...(Object.keys(borders).length > 0 && { borders }),
    ...(numberFormat && { numberFormat }),
  };
}

function onlyElement({ childNodes }: Element): Element | undefined {
  // Blank text and elements without text, such as a break, don't count. Any text beside the
  // element does, as the look then holds only for a part.
  const nodes = [...childNodes].filter(node => node.textContent?.trim() !== '');
  return nodes.length === 1 && nodes[0] instanceof Element ? nodes[0] : undefined;
}

function formatOf(cell: Element, formats: PageRules['formats']): string | undefined {
  const own = formatProperty.exec(cell.getAttribute('style') ?? '')?.[1];
  // The code is all from the third field on, and may have semicolons itself:
  // "1033;0;0.00;[Red]-0.00" gives "0.00;[Red]-0.00".
  const beside = cell.getAttribute('sdnum')?.split(';').slice(2).join(';');
  // The cell's own style comes first, then the last rule that matches, then the attribute.
  const stored = own ?? (formats.findLast(([selector]) => matches(cell, selector))?.[1] || beside);
  // The order matters: outer quotes go before escaped ones turn into real ones, and those before
  // the other backslashes go. "\0022$\0022\#\,\#\#0" becomes "$"#,##0.
  const code = stored
    ?.replace(/^"|"$/g, '')
    .replaceAll('\\0022', '"')
    .replace(/\\(?=[^\\])/g, '')
    .trim();
  if (code === undefined || code === '' || /^General(?: Date)?$/.test(code)) return undefined;
  return namedFormats[code] ?? code;
}

/** Spreadsheets name some of their formats. */
const namedFormats: Readonly<Record<string, string>> = {
  Currency: '"$"#,##0.00_);[Red]("$"#,##0.00)',
  Fixed: '0.00',
  'Long Date': '[$-F800]dddd, mmmm dd, yyyy',
  'Long Time': '[$-F400]h:mm:ss AM/PM',
  'Medium Date': 'd-mmm-yy',
  'Medium Time': 'h:mm AM/PM',
  Percent: '0.00%',
  Scientific: '0.00E+00',
  'Short Date': 'm/d/yy',
  'Short Time': 'h:mm',
  Standard: '#,##0.00',
};

const lineNames: Readonly<Record<string, BorderLine>> = {
  solid: 'thin',
  dashed: 'dashed',
  dotted: 'dotted',
  double: 'double',
};

function borderOf(css: ReadonlyMap<string, string>, side: string) {
  // Styles that aren't listed, none among them, give no line.
  const line = lineNames[css.get(`border-${side}-style`) ?? ''];
  const width = css.get(`border-${side}-width`) ?? '1px';
  if (!line || Number.parseFloat(width) === 0) return undefined;
  const color = hexColor(css.get(`border-${side}-color`));
  return { line: line === 'thin' ? solidLine(width) : line, ...(color && { color }) };
}

/** Spreadsheets count in points, web pages in pixels. */
function solidLine(width: string): BorderLine {
  // The least widths for medium and thick: 1pt is medium and 1.5pt thick, while 1px is thin, 2px
  // medium and 3px thick.
  const [medium, thick] = width.endsWith('pt') ? [1, 1.5] : [2, 3];
  const size = Number.parseFloat(width);
  return size >= thick! ? 'thick' : size >= medium! ? 'medium' : 'thin';
}

function pointsOf(size: string | undefined): number | undefined {
  // Other units depend on their surroundings and give no size.
  const [, number, unit] = /^([\d.]+)(pt|px)$/.exec(size ?? '') ?? [];
  if (!number) return undefined;
  // Rounded to half points: 16px are 12, and 13px are 9.75 and become 10. Outside 1 to 409 there
  // is no size.
  const points = Number(number) * (unit === 'px' ? 0.75 : 1);
  return points >= 1 && points <= 409 ? Math.round(points * 2) / 2 : undefined;
}
