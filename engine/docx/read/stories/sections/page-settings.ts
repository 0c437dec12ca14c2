// Page measures. Damaged ones are replaced, since no page can be laid out on them.
import { attrIfAny, child, children, type XmlNode } from '#core/xml/node.ts';
import type { PageSettings } from '#docx/model/section.ts';
import { isOff, lengthIn } from '#docx/read/markup.ts';

/** Notes a repair: what was wrong, and where below the main part. */
export type Report = (message: string, address: string) => void;

type Range = readonly [least: number, most: number];

/** Twentieths of a point. Word refuses pages beyond 22 inches, but files hold larger ones. */
const PAGE_SIZE_TWIPS: Range = [1, 144000];
const SIGNED_MARGIN_TWIPS: Range = [-31680, 31680];
const MARGIN_TWIPS: Range = [0, 31680];

const INCH = 72;

/** One measure in twentieths of a point; a missing one is the fallback, and so is one out of range. */
function pageTwips(
  node: XmlNode | undefined,
  name: string,
  fallback: number,
  range: Range,
  report: Report,
): number {
  const stored = attrIfAny(node, name);
  if (node === undefined || stored === undefined) return fallback;
  const value = (lengthIn(stored, 20) ?? Number.NaN) * 20;
  if (value >= range[0] && value <= range[1]) return value;
  report(`Out-of-range section ${name}="${stored}" uses ${fallback}`, `sectPr/${node.name}/${name}`);
  return fallback;
}

export function readPageSettings(properties: XmlNode | undefined, report: Report): PageSettings {
  const size = child(properties, 'pgSz');
  const margins = child(properties, 'pgMar');
  const points = (node: XmlNode | undefined, name: string, fallback: number, range: Range) =>
    pageTwips(node, name, fallback, range, report) / 20;
  const read = {
    width: points(size, 'w', 12240, PAGE_SIZE_TWIPS),
    height: points(size, 'h', 15840, PAGE_SIZE_TWIPS),
    top: points(margins, 'top', 1440, SIGNED_MARGIN_TWIPS),
    right: points(margins, 'right', 1440, MARGIN_TWIPS),
    bottom: points(margins, 'bottom', 1440, SIGNED_MARGIN_TWIPS),
    left: points(margins, 'left', 1440, MARGIN_TWIPS),
    header: points(margins, 'header', 720, MARGIN_TWIPS),
    footer: points(margins, 'footer', 720, MARGIN_TWIPS),
  };
  if (read.width - read.left - read.right <= 0) {
    report("Side margins wider than the page use Word's 1-inch margins", 'sectPr/pgMar');
    read.left = read.right = INCH;
    if (read.width <= 2 * INCH) read.width = 612;
  }
  if (read.height - read.bottom <= read.top) {
    report("Top and bottom margins taller than the page use Word's 1-inch margins", 'sectPr/pgMar');
    read.top = read.bottom = INCH;
    if (read.height <= 2 * INCH) read.height = 792;
  }
  return read;
}

/** The gutter in points; none where it would leave no room for text. */
export function sectionGutter(
  properties: XmlNode | undefined,
  page: PageSettings,
  atTop: boolean,
  report: Report,
): number {
  const gutter = pageTwips(child(properties, 'pgMar'), 'gutter', 0, MARGIN_TWIPS, report) / 20;
  const room = atTop ? page.height - page.top - page.bottom : page.width - page.left - page.right;
  if (gutter === 0 || gutter < room) return gutter;
  report('A gutter wider than the text area uses none', 'sectPr/pgMar/gutter');
  return 0;
}

/** The space between columns in points; none where the gaps would leave no room for text. */
export function columnGap(
  cols: XmlNode | undefined,
  page: PageSettings,
  gutter: number,
  report: Report,
): number {
  const own = children(cols, 'col');
  const unequal = own.length > 0 && isOff(attrIfAny(cols, 'equalWidth'));
  const twips = unequal
    ? pageTwips(own[0], 'space', 0, MARGIN_TWIPS, report)
    : pageTwips(cols, 'space', 720, MARGIN_TWIPS, report);
  const gap = twips / 20;
  const count = columnCount(cols);
  if (count < 2 || gap * (count - 1) < page.width - page.left - page.right - gutter) return gap;
  report('Column space wider than the text area uses none', 'sectPr/cols/space');
  return 0;
}

/** 1 to 12. */
export function columnCount(cols: XmlNode | undefined): number {
  const stored = attrIfAny(cols, 'num');
  const count = stored === undefined ? children(cols, 'col').length : Number.parseInt(stored, 10);
  return Math.min(12, Math.max(1, count || 1));
}
