// Mends the list of content types where it is damaged: other programs refuse a file without it.
import { escapeXml } from '#core/xml/entities.ts';
import { contentTypeElements, contentTypesPart } from '#pptx/stored/links/content-types.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { tr } from '#types/tr.ts';

const office = 'application/vnd.openxmlformats';
/**
 * For example, "slide" gives
 * application/vnd.openxmlformats-officedocument.presentationml.slide+xml.
 */
const presentation = (name: string) => `${office}-officedocument.presentationml.${name}+xml`;
const drawing = (name: string) => `${office}-officedocument.drawingml.${name}+xml`;

/** The types of parts by the names of their roots. */
const typesByRoot: Readonly<Record<string, string>> = {
  presentation: presentation('presentation.main'),
  sld: presentation('slide'),
  sldLayout: presentation('slideLayout'),
  sldMaster: presentation('slideMaster'),
  notes: presentation('notesSlide'),
  notesMaster: presentation('notesMaster'),
  handoutMaster: presentation('handoutMaster'),
  presentationPr: presentation('presProps'),
  viewPr: presentation('viewProps'),
  tblStyleLst: presentation('tableStyles'),
  cmLst: presentation('comments'),
  cmAuthorLst: presentation('commentAuthors'),
  tagLst: presentation('tags'),
  theme: `${office}-officedocument.theme+xml`,
  themeOverride: `${office}-officedocument.themeOverride+xml`,
  chartSpace: drawing('chart'),
  dataModel: drawing('diagramData'),
  layoutDef: drawing('diagramLayout'),
  styleDef: drawing('diagramStyle'),
  colorsDef: drawing('diagramColors'),
  coreProperties: `${office}-package.core-properties+xml`,
  Properties: `${office}-officedocument.extended-properties+xml`,
};

/**
 * The starting set of defaults. It is written out in full, whether or not the deck has parts with
 * each extension.
 */
const typesByExtension: Readonly<Record<string, string>> = {
  rels: `${office}-package.relationships+xml`,
  xml: 'application/xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  svg: 'image/svg+xml',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
  vml: `${office}-officedocument.vmlDrawing`,
  xlsx: `${office}-officedocument.spreadsheetml.sheet`,
};

/** Keeps what can be read of a damaged list, and tells the types of all parts that it lacks from what is in them. */
export function repairContentTypes(parts: PartMap, notes: string[]): void {
  // A list that isn't there is taken as empty text and rebuilt like a damaged one.
  const text = getPartXml(parts, contentTypesPart) ?? '';
  if (isReadable(text)) return;
  // The guesses are filled in first and what the old list says comes after, so that its readable
  // entries win over them.
  const extensions = new Map(Object.entries(typesByExtension));
  const named = new Map<string, string>();
  for (const part of parts.keys()) {
    // Finds the first tag that starts with a letter, which passes over the XML declaration and
    // comments. From "<p:sld " it takes "sld", without the prefix.
    const root = /<(?:[\w.-]+:)?([A-Za-z]+)[\s>/]/.exec(headOf(parts, part))?.[1] ?? '';
    // A part with an unknown root gets no entry of its own and falls back on the default for its
    // extension.
    if (Object.hasOwn(typesByRoot, root)) named.set(part, typesByRoot[root]!);
  }
  for (const { name, key, contentType } of readableElements(text)) {
    // Entries without a type are ignored, since they would wipe out a good guess. Where a key
    // comes twice, the later one counts.
    if (contentType) (name === 'Default' ? extensions : named).set(key, contentType);
  }
  const types = [
    ...Array.from(extensions, ([key, type]) => `<Default Extension="${escapeXml(key)}" ${typeOf(type)}/>`),
    ...Array.from(named, ([key, type]) => `<Override PartName="${escapeXml(key)}" ${typeOf(type)}/>`),
  ];
  setPartXml(
    parts,
    contentTypesPart,
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${types.join('')}</Types>`,
  );
  notes.push(tr('Repaired {part}: it was damaged.', { part: contentTypesPart.slice(1) }));
}

const typeOf = (type: string) => `ContentType="${escapeXml(type)}"`;

/**
 * Text that parses but has another root is as useless as text that doesn't parse, so both count as
 * damaged.
 */
function isReadable(text: string): boolean {
  try {
    return rootElement(text).localName === 'Types';
  } catch {
    return false;
  }
}

/**
 * If the old text can't be read at all, nothing of it is kept, and the new list rests on the roots
 * and extensions alone.
 */
function readableElements(text: string): ReturnType<typeof contentTypeElements> {
  try {
    return contentTypeElements(text);
  } catch {
    return [];
  }
}

/** Where the root of a part stands; of pictures and films nothing. */
function headOf(parts: PartMap, part: string): string {
  // The list itself is left out, as it is the part under repair. Relationship parts end in .rels
  // and are covered by their default.
  if (!part.endsWith('.xml') || part === contentTypesPart) return '';
  // The name of the root stands near the start, so large parts needn't be decoded whole. If the
  // cut splits a character, the decoder puts a replacement in its place and doesn't throw.
  return new TextDecoder().decode(parts.get(part)!.subarray(0, 2000));
}
