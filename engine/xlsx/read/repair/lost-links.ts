// A recovered sheet or workbook part names drawings, tables and the like that may be gone: other programs would refuse it.

/** Elements that mean nothing without the part that they, or something in them, name. */
const carriers = [
  'drawing',
  'legacyDrawing',
  'legacyDrawingHF',
  'picture',
  'tablePart',
  'oleObjects',
  'controls',
  'pivotCache',
  'pivotSelection',
];
const tag = `(?:"[^"]*"|'[^']*'|[^>"'])*`;
const carrier = new RegExp(
  `<(?<name>(?:\\w+:)?(?:${carriers.join('|')}))(?=[\\s/>])(?:${tag}(?<=/)>|${tag}>[^]*?</\\k<name>\\s*>)`,
  'g',
);
const reference = /\sr:id\s*=\s*["']([^"']*)["']/g;

/** The part's text without references to relationships that aren't among `ids`. */
export function withoutLostLinks(sheet: string, ids: ReadonlySet<string>): string {
  const isLost = ([, id]: RegExpMatchArray) => !ids.has(id!);
  // They stand before or behind the cells, of which there may be millions.
  const first = Math.max(0, sheet.indexOf('sheetData'));
  const cells = Math.max(0, sheet.lastIndexOf('sheetData'));
  const [before, behind] = [sheet.slice(0, first), sheet.slice(cells)];
  if (![before, behind].some(text => text.matchAll(reference).some(isLost))) return sheet;
  const head = before.replace(carrier, element => (element.matchAll(reference).some(isLost) ? '' : element));
  const rest = behind
    .replace(carrier, element => (element.matchAll(reference).some(isLost) ? '' : element))
    .replace(reference, (written, id) => (ids.has(id) ? written : ''))
    .replace(/<((?:\w+:)?(?:tableParts|pivotCaches))(?:\s[^>]*)?>\s*<\/\1>/, '')
    .replace(/(<(?:\w+:)?tableParts\s+)count="\d+"/, '$1');
  return head + sheet.slice(first, cells) + rest;
}
