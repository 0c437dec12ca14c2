// The content types of recovered parts, told from their names: the original list may be lost or name what is gone.
import { escapeXml } from '#core/xml/entities.ts';

/**
 * Keys are in lower case, as `extensionOf` gives them. This map also decides what `hasKnownType`
 * accepts, so taking out an extension makes parts that end in it count as unknown.
 */
const DEFAULT_TYPES: ReadonlyMap<string, string> = new Map([
  ['rels', 'application/vnd.openxmlformats-package.relationships+xml'],
  ['xml', 'application/xml'],
  ['png', 'image/png'],
  ['jpeg', 'image/jpeg'],
  ['jpg', 'image/jpeg'],
  ['gif', 'image/gif'],
  ['bmp', 'image/bmp'],
  ['tiff', 'image/tiff'],
  ['svg', 'image/svg+xml'],
  ['emf', 'image/x-emf'],
  ['wmf', 'image/x-wmf'],
  ['vml', 'application/vnd.openxmlformats-officedocument.vmlDrawing'],
  ['psmdcp', 'application/vnd.openxmlformats-package.core-properties+xml'],
  ['bin', 'application/vnd.openxmlformats-officedocument.spreadsheetml.printerSettings'],
]);

const sheet = (type: string) => `application/vnd.openxmlformats-officedocument.spreadsheetml.${type}+xml`;
const office = (type: string) => `application/vnd.openxmlformats-officedocument.${type}+xml`;

/**
 * The first pattern that matches wins. Names have no leading slash, and `[^/]+` keeps folders
 * below out: `xl/worksheets/_rels/sheet1.xml.rels` is no worksheet. A part that matches nothing
 * here has the type of its extension, such as `application/xml` for an XML part.
 */
const PART_TYPES: readonly (readonly [name: RegExp, type: string])[] = [
  [/^xl\/workbook\.xml$/i, sheet('sheet.main')],
  [/^xl\/worksheets\/[^/]+\.xml$/i, sheet('worksheet')],
  [/^xl\/chartsheets\/[^/]+\.xml$/i, sheet('chartsheet')],
  [/^xl\/styles\.xml$/i, sheet('styles')],
  [/^xl\/sharedStrings\.xml$/i, sheet('sharedStrings')],
  [/^xl\/calcChain\.xml$/i, sheet('calcChain')],
  [/^xl\/tables\/[^/]+\.xml$/i, sheet('table')],
  [/^xl\/comments\d*\.xml$/i, sheet('comments')],
  [/^xl\/pivotTables\/[^/]+\.xml$/i, sheet('pivotTable')],
  [/^xl\/pivotCache\/pivotCacheDefinition\d*\.xml$/i, sheet('pivotCacheDefinition')],
  [/^xl\/pivotCache\/pivotCacheRecords\d*\.xml$/i, sheet('pivotCacheRecords')],
  [/^xl\/externalLinks\/[^/]+\.xml$/i, sheet('externalLink')],
  [/^xl\/theme\/[^/]+\.xml$/i, office('theme')],
  [/^xl\/drawings\/[^/]+\.xml$/i, office('drawing')],
  [/^xl\/charts\/chart\d+\.xml$/i, office('drawingml.chart')],
  [/^docProps\/core\.xml$/i, 'application/vnd.openxmlformats-package.core-properties+xml'],
  [/^docProps\/app\.xml$/i, office('extended-properties')],
];

/**
 * `xl/media/Image1.PNG` gives "png" and `_rels/.rels` gives "rels". A name without an extension
 * gives an empty text, which the map doesn't hold.
 */
const extensionOf = (name: string) => /\.([^./]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

/** A part without a type would make other programs refuse the file. */
export const hasKnownType = (name: string): boolean => DEFAULT_TYPES.has(extensionOf(name));

/** The text of a new `[Content_Types].xml` for these parts. */
export function contentTypesFor(names: readonly string[]): string {
  // Both are declared whatever the names are; the set keeps an extension from being declared
  // twice.
  const extensions = new Set(['rels', 'xml']);
  for (const name of names) {
    // Unknown extensions have to stay out, or the lookup below would write "undefined" as their
    // type.
    if (hasKnownType(name)) extensions.add(extensionOf(name));
  }
  const defaults = [...extensions].map(
    extension => `<Default Extension="${extension}" ContentType="${DEFAULT_TYPES.get(extension)}"/>`,
  );
  // Overrides name a part by its path from the root, hence the slash in front. For
  // `xl/workbook.xml` and `xl/media/a.PNG` the result has defaults for rels, xml and png, and one
  // override, for the workbook.
  const overrides = names.flatMap(name => {
    const type = PART_TYPES.find(([pattern]) => pattern.test(name))?.[1];
    return type ? [`<Override PartName="/${escapeXml(name)}" ContentType="${type}"/>`] : [];
  });
  return `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${defaults.join('')}${overrides.join('')}</Types>`;
}
