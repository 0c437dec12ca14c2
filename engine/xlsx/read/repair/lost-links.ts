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
  // They stand behind the cells, of which there may be millions.
  const cells = Math.max(0, sheet.lastIndexOf('sheetData'));
  const behind = sheet.slice(cells);
  if (!behind.matchAll(reference).some(isLost)) return sheet;
  const rest = behind
    .replace(carrier, element => (element.matchAll(reference).some(isLost) ? '' : element))
    .replace(reference, (written, id) => (ids.has(id) ? written : ''))
    .replace(/<((?:\w+:)?(?:tableParts|pivotCaches))(?:\s[^>]*)?>\s*<\/\1>/, '')
    .replace(/(<(?:\w+:)?tableParts\s+)count="\d+"/, '$1');
  return sheet.slice(0, cells) + rest;
}
