// How the cells of a web page look.
import { normalizeColor } from '#pptx/generate/css/colors.ts';
import { numericCss, type StyleMap } from '#pptx/generate/css/declarations.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';
import { type CssRule, mergedStyle } from '#pptx/generate/css/rules.ts';
import type { BorderLine, StylePatch } from '#xlsx/model/style.ts';

/** Names that spreadsheets have for number formats in pages. */
const namedFormats: Readonly<Record<string, string>> = {
  fixed: '0.00',
  standard: '#,##0.00',
  percent: '0.00%',
  scientific: '0.00E+00',
  'short date': 'm/d/yyyy',
  'medium date': 'd-mmm-yy',
  'long date': 'dddd, mmmm d, yyyy',
  'short time': 'h:mm',
  'medium time': 'h:mm AM/PM',
  'long time': 'h:mm:ss AM/PM',
};

/**
 * The stored "\0022$\0022\#\,\#\#0" becomes "$"#,##0: the outer quotes go, \0022 turns into a
 * quote, then single backslashes are dropped. That order matters, since dropping the backslashes
 * first would leave 0022 in the code.
 */
function formatOf(stored: string | undefined): string | undefined {
  const code = stored
    ?.replace(/^"|"$/g, '')
    .replaceAll('\\0022', '"')
    .replace(/\\(?=[^\\])/g, '')
    .trim();
  // Three or more letters or spaces are taken for a name; one that the table above lacks, such as
  // General, gives no format.
  return code && /^[a-z ]{3,}$/i.test(code) ? namedFormats[code.toLowerCase()] : code || undefined;
}

const alignments = /^(?:left|center|right|justify)$/;

/** Cells with the same marks look the same, so each look is made out once. */
export class CellLooks {
  readonly #rules: readonly CssRule[];
  readonly #known = new Map<string, StylePatch>();

  constructor(rules: readonly CssRule[]) {
    this.#rules = rules;
  }

  of(cell: HtmlElement, line: HtmlElement, table: HtmlElement): StylePatch {
    // Each attribute of the cell and its row that lookOf reads has to be among these marks. With
    // one left out, cells that differ in it would share the look made for the first of them.
    const marks = [cell, line].flatMap(({ tagName, attrs }) => [
      tagName,
      attrs.class,
      attrs.style,
      attrs.bgcolor,
      attrs.align,
      attrs.valign,
      attrs.id,
    ]);
    const only = onlyElement(cell)?.tagName ?? '';
    const key = JSON.stringify([marks, only, table.attrs.border]);
    let look = this.#known.get(key);
    if (!look) {
      // The cell's own declarations are laid over those of its row, which hold where the cell says
      // nothing.
      const css = { ...mergedStyle(line, this.#rules), ...mergedStyle(cell, this.#rules) };
      look = { ...lookOf(css, cell, line, only), ...linesOf(css, table) };
      this.#known.set(key, look);
    }
    return look;
  }
}

/** What stands alone in a cell holds for all of it. */
function onlyElement({ children }: HtmlElement): HtmlElement | undefined {
  // Blank text around an element doesn't count: a lone <b> between spaces is found, but one with a
  // word beside it is not.
  const [first, ...others] = children.filter(each => typeof each !== 'string' || each.trim() !== '');
  return others.length === 0 && typeof first === 'object' ? first : undefined;
}

function lookOf(css: StyleMap, cell: HtmlElement, line: HtmlElement, only: string): StylePatch {
  // A weight told in the styles decides alone, so a th with a weight of 400 isn't bold. Without
  // one the tags decide.
  const isBold = css['font-weight']
    ? /bold|[6-9]00/.test(css['font-weight'])
    : cell.tagName === 'th' || only === 'b' || only === 'strong';
  const color = normalizeColor(css.color);
  const ground = css['background-color'] ?? css.background ?? cell.attrs.bgcolor ?? line.attrs.bgcolor;
  const fill = normalizeColor(ground);
  const align = (css['text-align'] ?? cell.attrs.align ?? line.attrs.align ?? '').toLowerCase();
  const numberFormat = formatOf(css['mso-number-format']);
  const font = {
    ...(isBold && { bold: true }),
    ...((css['font-style'] === 'italic' || only === 'i' || only === 'em') && { italic: true }),
    ...(color && color !== '#000000' && { color }),
    ...fontOf(css, only),
  };
  const vertical = verticals[(css['vertical-align'] ?? cell.attrs.valign ?? '').toLowerCase()];
  // Only what differs from a plain cell is put in, so black letters and a white ground are left
  // out. An empty cell then has an empty look, and putTables can skip it.
  return {
    ...(Object.keys(font).length > 0 && { font }),
    ...(fill && fill !== '#FFFFFF' && { fill }),
    ...(vertical && { vertical }),
    ...(/^(?:normal|pre-wrap)$/.test(css['white-space'] ?? '') && { wrap: true }),
    ...(alignments.test(align) && { horizontal: align as 'left' }),
    ...(numberFormat && numberFormat !== 'General' && { numberFormat }),
  };
}

const verticals: Readonly<Record<string, StylePatch['vertical']>> = {
  top: 'top',
  middle: 'center',
  bottom: 'bottom',
};

/** Fonts that stand for whatever the reader's own is. */
const anyFont = /^(?:inherit|initial|serif|sans-serif|monospace|system-ui|-apple-system)$/i;

function fontOf(css: StyleMap, only: string): StylePatch['font'] {
  // The pattern also matches an empty string, so exec never gives null here. Of 'Arial,
  // sans-serif' only Arial is kept.
  const family = /^[^,]*/
    .exec(css['font-family'] ?? '')![0]
    .replace(/["']/g, '')
    .trim();
  // Sizes come back in pixels and 0.75 makes them points again, so 14.0pt stays 14. Relative sizes
  // such as 1.2em count as 0, which is below the least size and gives none.
  const points = /^[\d.]+(?:pt|px)$/i.test(css['font-size'] ?? '') ? numericCss(css['font-size']) * 0.75 : 0;
  const decoration = `${css['text-decoration'] ?? ''} ${css['text-decoration-line'] ?? ''}`;
  return {
    ...(family && !anyFont.test(family) && { family }),
    ...(points >= 1 && points <= 409 && { size: Math.round(points * 2) / 2 }),
    ...((only === 'u' || decoration.includes('underline')) && { underline: 'single' as const }),
    ...((/^(?:s|strike|del)$/.test(only) || decoration.includes('line-through')) && { strike: true }),
  };
}

const sides = ['left', 'right', 'top', 'bottom'] as const;

/** The lines around a cell; a table with a border has thin ones around all that say nothing else. */
function linesOf(css: StyleMap, table: HtmlElement): Pick<StylePatch, 'borders'> {
  const all = Number(table.attrs.border) > 0 ? 'thin solid' : '';
  const lines = sides.flatMap(side => {
    // The side's own declaration goes before the one for all sides, and the table's border comes
    // last. A cell with 'border: none' thus has no lines even in a table with a border.
    const said = css[`border-${side}`] ?? css.border ?? all;
    const line = lineOf(said);
    // With windowtext taken out, '.5pt solid windowtext' yields no color and the line goes without
    // one.
    const color = normalizeColor(said.replace(/windowtext|solid|thin|thick|medium/gi, ''));
    return line ? [[side, { line, ...(color && color !== '#000000' && { color }) }] as const] : [];
  });
  return lines.length > 0 ? { borders: Object.fromEntries(lines) } : {};
}

/** Spreadsheets write half a point for thin lines, one for medium and one and a half for thick ones. */
function lineOf(said: string): BorderLine | undefined {
  const [, style] =
    /\b(solid|dashed|dotted|double|hairline|inset|outset|ridge|groove)\b/i.exec(said.toLowerCase()) ?? [];
  // Colors are removed first, or the digits of #336699 or rgb(255, 0, 0) would be taken for a
  // width.
  const [width] = /[\d.]+(?:pt|px)?/i.exec(said.replace(/#[\da-f]+|\([^)]*\)/gi, '')) ?? [];
  // Without a number a line counts as half a point, or as two if it is called thick.
  const points = width === undefined ? (/\bthick\b/.test(said) ? 2 : 0.5) : numericCss(width) * 0.75;
  if (!style || points === 0) return undefined;
  if (style === 'double') return 'double';
  if (style === 'hairline') return 'hair';
  if (style === 'dotted') return 'dotted';
  if (style === 'dashed') return points < 1 ? 'dashed' : 'mediumDashed';
  // A line of 1px has 0.75 points and is thin, one of 1.0pt is medium, and one of 2px reaches 1.5
  // points and is thick.
  return points < 1 ? 'thin' : points < 1.5 ? 'medium' : 'thick';
}
