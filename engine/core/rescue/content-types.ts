// The content types of recovered parts: what the list in the file says, else told from their names.
import { strFromU8 } from 'fflate';
import { escapeXml } from '#core/xml/entities.ts';
import { attr, children } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { readableXml } from '#core/xml/readable.ts';

/**
 * The last resort for a part's type: `contentTypesFor` asks this table by extension when the
 * file's own list has no default for it. Keys are in lower case because `extensionOf` lowers what
 * it finds. `rels` and `xml` are read without a check for a missing value, so these two must stay.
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
  ['wdp', 'image/vnd.ms-photo'],
  ['doc', 'application/msword'],
  ['xls', 'application/vnd.ms-excel'],
  ['ppt', 'application/vnd.ms-powerpoint'],
  ['htm', 'text/html'],
  ['rtf', 'application/rtf'],
  ['mp4', 'video/mp4'],
  ['wav', 'audio/x-wav'],
  ['mp3', 'audio/mpeg'],
  ['fntdata', 'application/x-fontdata'],
  ['odttf', 'application/vnd.openxmlformats-officedocument.obfuscatedFont'],
  ['xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'],
  ['docx', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'],
  ['pptx', 'application/vnd.openxmlformats-officedocument.presentationml.presentation'],
]);

/**
 * Adds `+xml` itself, and so do the three helpers built on it: `sheet('worksheet')` ends in
 * `spreadsheetml.worksheet+xml`. Pass the bare type, or the suffix stands there twice.
 */
const office = (type: string) => `application/vnd.openxmlformats-officedocument.${type}+xml`;
const sheet = (type: string) => office(`spreadsheetml.${type}`);
const word = (type: string) => office(`wordprocessingml.${type}`);
const slides = (type: string) => office(`presentationml.${type}`);

/**
 * Unlike `office`, this adds no suffix: callers write `+xml` themselves.
 */
const excel = (type: string) => `application/vnd.ms-excel.${type}`;
/**
 * The same prefix as `office` but without `+xml`, for parts that are stored as `.bin`.
 */
const binary = (type: string) => `application/vnd.openxmlformats-officedocument.${type}`;

/** `$1` is what the pattern's first group found in the name. */
const PART_TYPES: readonly (readonly [name: RegExp, type: string])[] = [
  [/^\w+\/vbaProject\.bin$/i, 'application/vnd.ms-office.vbaProject'],
  [/^\w+\/vbaProjectSignature\.bin$/i, 'application/vnd.ms-office.vbaProjectSignature'],
  [/^word\/vbaData\.xml$/i, 'application/vnd.ms-word.vbaData+xml'],
  [/^\w+\/embeddings\/[^/]+\.bin$/i, binary('oleObject')],
  [/^\w+\/activeX\/[^/]+\.bin$/i, 'application/vnd.ms-office.activeX'],
  [/^\w+\/activeX\/[^/]+\.xml$/i, 'application/vnd.ms-office.activeX+xml'],
  [/^xl\/printerSettings\/[^/]+\.bin$/i, binary('spreadsheetml.printerSettings')],
  [/^word\/printerSettings\/[^/]+\.bin$/i, binary('wordprocessingml.printerSettings')],
  [/^ppt\/printerSettings\/[^/]+\.bin$/i, binary('presentationml.printerSettings')],
  [/^xl\/customProperty\d*\.bin$/i, binary('spreadsheetml.customProperty')],
  [/^ppt\/drawings\/legacyDiagramText[^/]*\.bin$/i, 'application/vnd.ms-office.legacyDiagramText'],
  [/^ppt\/legacyDocTextInfo\.bin$/i, 'application/vnd.ms-office.legacyDocTextInfo'],
  [/^word\/(?:glossary\/)?stylesWithEffects\.xml$/i, 'application/vnd.ms-word.stylesWithEffects+xml'],
  [/^word\/customizations\.xml$/i, 'application/vnd.ms-word.keyMapCustomizations+xml'],
  [/^\w+\/theme\/themeOverride\d*\.xml$/i, office('themeOverride')],
  [/^(?:ppt|word)\/drawings\/drawing\d*\.xml$/i, office('drawingml.chartshapes')],
  [/^xl\/tables\/tableSingleCells\d*\.xml$/i, sheet('tableSingleCells')],
  [/^xl\/ctrlProps\/[^/]+\.xml$/i, excel('controlproperties+xml')],
  [/^xl\/macrosheets\/[^/]+\.xml$/i, excel('macrosheet+xml')],
  [/^xl\/dialogsheets\/[^/]+\.xml$/i, sheet('dialogsheet')],
  [/^xl\/metadata\.xml$/i, sheet('sheetMetadata')],
  [/^xl\/persons\/[^/]+\.xml$/i, excel('person+xml')],
  [/^xl\/threadedComments\/[^/]+\.xml$/i, excel('threadedcomments+xml')],
  [
    /^xl\/richData\/(rdrichvalue|rdrichvaluestructure|rdRichValueTypes|richValueRel|rdarray|rdsupportingpropertybag|rdsupportingpropertybagstructure|richStyles)\.xml$/i,
    excel('$1+xml'),
  ],
  [/^xl\/slicers\/[^/]+\.xml$/i, excel('slicer+xml')],
  [/^xl\/slicerCaches\/[^/]+\.xml$/i, excel('slicerCache+xml')],
  [/^xl\/timelines\/[^/]+\.xml$/i, excel('timeline+xml')],
  [/^xl\/timelineCaches\/[^/]+\.xml$/i, excel('timelineCache+xml')],
  [/^\w+\/charts\/style\d*\.xml$/i, 'application/vnd.ms-office.chartstyle+xml'],
  [/^\w+\/charts\/colors\d*\.xml$/i, 'application/vnd.ms-office.chartcolorstyle+xml'],
  [/^\w+\/charts\/chartEx\d*\.xml$/i, 'application/vnd.ms-office.chartex+xml'],
  [/^\w+\/ink\/[^/]+\.xml$/i, 'application/inkml+xml'],
  [/^ppt\/comments\/modernComment[^/]*\.xml$/i, 'application/vnd.ms-powerpoint.comments+xml'],
  [/^ppt\/authors\.xml$/i, 'application/vnd.ms-powerpoint.authors+xml'],
  [/^xl\/workbook\.xml$/i, sheet('sheet.main')],
  [/^xl\/worksheets\/[^/]+\.xml$/i, sheet('worksheet')],
  [/^xl\/chartsheets\/[^/]+\.xml$/i, sheet('chartsheet')],
  [
    /^xl\/(?:\w+\/)?(styles|sharedStrings|calcChain|comments|connections|table|pivotTable|queryTable|pivotCacheDefinition|pivotCacheRecords|externalLink)\d*\.xml$/,
    sheet('$1'),
  ],
  [/^xl\/drawings\/drawing\d*\.xml$/i, office('drawing')],
  [/^word\/document\.xml$/i, word('document.main')],
  [/^word\/glossary\/document\.xml$/i, word('document.glossary')],
  [
    /^word\/(?:glossary\/)?(styles|fontTable|settings|webSettings|numbering|header|footer|footnotes|endnotes|comments|commentsExtended|commentsIds|commentsExtensible|people)\d*\.xml$/,
    word('$1'),
  ],
  [/^ppt\/presentation\.xml$/i, slides('presentation.main')],
  [
    /^ppt\/(?:\w+\/)?(slide|slideLayout|slideMaster|notesSlide|notesMaster|handoutMaster|presProps|viewProps|tableStyles|commentAuthors)\d*\.xml$/,
    slides('$1'),
  ],
  [/^ppt\/tags\/tag\d*\.xml$/i, slides('tags')],
  [/^ppt\/comments\/comment\d*\.xml$/i, slides('comments')],
  [/^\w+\/theme\/theme\d*\.xml$/i, office('theme')],
  [/^\w+\/charts\/chart\d+\.xml$/i, office('drawingml.chart')],
  [/^\w+\/diagrams\/data\d*\.xml$/i, office('drawingml.diagramData')],
  [/^\w+\/diagrams\/layout\d*\.xml$/i, office('drawingml.diagramLayout')],
  [/^\w+\/diagrams\/colors\d*\.xml$/i, office('drawingml.diagramColors')],
  [/^\w+\/diagrams\/quickStyle\d*\.xml$/i, office('drawingml.diagramStyle')],
  [/^\w+\/diagrams\/drawing\d*\.xml$/i, 'application/vnd.ms-office.drawingml.diagramDrawing+xml'],
  [/^docProps\/core\.xml$/i, 'application/vnd.openxmlformats-package.core-properties+xml'],
  [/^docProps\/app\.xml$/i, office('extended-properties')],
  [/^docProps\/custom\.xml$/i, office('custom-properties')],
  [/^customXml\/itemProps\d*\.xml$/i, office('customXmlProperties')],
];

/** Nothing made by a repair is a template. */
const macroTypes: ReadonlyMap<string, string> = new Map([
  ['xl/workbook.xml', 'application/vnd.ms-excel.sheet.macroEnabled.main+xml'],
  ['word/document.xml', 'application/vnd.ms-word.document.macroEnabled.main+xml'],
  ['ppt/presentation.xml', 'application/vnd.ms-powerpoint.presentation.macroEnabled.main+xml'],
]);

export const typesPart = '[Content_Types].xml';

/**
 * Takes what follows the last dot, as long as no slash comes after it: `xl/media/image1.PNG` gives
 * `png`, `_rels/.rels` gives `rels`, and a name without an extension gives an empty string.
 */
const extensionOf = (name: string) => /\.([^./]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

/**
 * The first pattern that fits wins, so a narrow pattern has to stand before a wider one in
 * `PART_TYPES`. Nothing is answered when none fits.
 */
function typeByName(name: string): string | undefined {
  const [pattern, type] = PART_TYPES.find(([each]) => each.test(name)) ?? [];
  // Each pattern is anchored at both ends, so the replacement swaps the whole name for the type
  // and fills in `$1` on the way. `word/header2.xml` captures `header`, the digit stays outside
  // the group, and the result ends in `wordprocessingml.header+xml`. The captured word keeps the
  // spelling it has in the name.
  return pattern && name.replace(pattern, type!);
}

/** What the file's own list says, as far as it can be read. */
function listedTypes(list: Uint8Array | undefined) {
  const tree = list && parseXmlText(readableXml(strFromU8(list)));
  // Keys are lowered so that a part is found however the list spells it; whoever looks something
  // up must lower it too. Where the list names the same part or extension twice, the later entry
  // holds.
  const named = (element: string, name: string) =>
    new Map(children(tree, element).map(each => [attr(each, name).toLowerCase(), attr(each, 'ContentType')]));
  return { parts: named('Override', 'PartName'), extensions: named('Default', 'Extension') };
}

/**
 * The text of a new `[Content_Types].xml` for these parts, and the parts whose type nobody knows: with one of them, other
 * programs would refuse the file. `list` is the old one, which may be lost, damaged or name what is gone. The names of
 * drawings don't tell whether they lie on a sheet or on a chart: `isOnChart` does.
 */
export function contentTypesFor(
  names: readonly string[],
  list?: Uint8Array,
  isOnChart = (_name: string) => false,
): { readonly text: string; readonly unknown: readonly string[]; readonly hasMacros: boolean } {
  const listed = listedTypes(list);
  // `rels` and `xml` are set before any part is seen. They are therefore written even if no part
  // needs them, and a default in the old list can't replace them.
  const defaults = new Map(['rels', 'xml'].map(extension => [extension, DEFAULT_TYPES.get(extension)!]));
  const overrides: (readonly [name: string, type: string])[] = [];
  const unknown: string[] = [];
  // Counts only where the old list doesn't give a type for the main part.
  const holdsMacros = names.some(name => /^\w+\/vbaProject\.bin$/i.test(name));
  for (const name of names) {
    const extension = extensionOf(name);
    // The list writes part names with a leading slash, `names` come without one.
    const own = listed.parts.get(`/${name}`.toLowerCase());
    const isMain = macroTypes.has(name);
    // Only the three main parts can get a macro type. If the list names the part, its word
    // decides, whether or not a macro project is among the parts; only without it does the project
    // decide. A listed macro template also ends up here, as an ordinary document with macros.
    const macros = (own ? /macroEnabled/.test(own) : holdsMacros) ? macroTypes.get(name) : undefined;
    const byName = isOnChart(name) ? office('drawingml.chartshapes') : typeByName(name);
    // A main part never takes its listed type as it stands: a workbook listed as a template is
    // written as a plain workbook. For other parts the list comes first, even before `isOnChart`,
    // and the name only fills the gaps.
    const type = macros ?? (isMain ? byName : (own ?? byName));
    const usual = listed.extensions.get(extension) ?? DEFAULT_TYPES.get(extension);
    // A part is unknown only if neither its own type nor a default for its extension was found. An
    // unlisted `xl/media/image1.png` fits no pattern but is covered by the `png` default; an
    // unlisted `xl/other.bin` is reported, unless the list has a default for `bin`.
    if (type) overrides.push([name, type]);
    else if (!usual) unknown.push(name);
    // Keeps one default per extension, also for parts that have an override.
    if (usual && !defaults.has(extension)) defaults.set(extension, usual);
  }
  // Names and types may come from a damaged file, so both are escaped before they go into
  // attributes.
  const types = [
    ...[...defaults].map(
      ([extension, type]) =>
        `<Default Extension="${escapeXml(extension)}" ContentType="${escapeXml(type)}"/>`,
    ),
    ...overrides.map(
      ([name, type]) => `<Override PartName="/${escapeXml(name)}" ContentType="${escapeXml(type)}"/>`,
    ),
  ];
  const text = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${types.join('')}</Types>`;
  // Only a main part can match: for other names the map gives undefined, which no override's type
  // equals.
  return { text, unknown, hasMacros: overrides.some(([name, type]) => type === macroTypes.get(name)) };
}
