// Puts the parts of a new document together: its content types and relationships follow from one table.
import { strToU8, type Zippable, zipSync } from 'fflate';

/**
 * newPackage puts this in front of every part and relationship file, so the `xml` in a table must
 * start at its root element. XML allows the declaration only at the very start of a file.
 */
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
export const drawingNamespace = 'http://schemas.openxmlformats.org/drawingml/2006/main';
export const relationshipNamespace = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageNamespace = 'http://schemas.openxmlformats.org/package/2006';
const formats = 'application/vnd.openxmlformats-officedocument.';

export interface NewPart {
  /** What stands after the common head of all XML parts. */
  readonly xml: string;
  /** Such as `wordprocessingml.styles`; a type with a slash stands as it is. */
  readonly type: string;
  /** Relationships of this part: id → type's last segment (or a whole address) and target. */
  readonly links?: Readonly<Record<string, readonly [type: string, target: string]>>;
}

/**
 * The ampersand has to go first: done last, it would turn the `&lt;` just made from `<` into
 * `&amp;lt;`. Apostrophes stay as they are, so the result fits text and double-quoted attributes,
 * not single-quoted ones.
 */
export const escapeXml = (text: string) =>
  text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;').replace(/"/g, '&quot;');

/** Zips the parts; `main` is the part that the package opens with. `facts` are extended properties. */
export function newPackage(main: string, parts: Readonly<Record<string, NewPart>>, facts = ''): Uint8Array {
  // The property parts are spread last, so they replace a caller's part of the same name.
  const all: Readonly<Record<string, NewPart>> = { ...parts, ...propertyParts(facts) };
  const overrides = Object.entries(all).map(([name, { type }]) => {
    // `wordprocessingml.styles` gets the common head and `+xml`; the core properties belong to
    // another family and bring their whole type with a slash.
    const contentType = type.includes('/') ? type : `${formats}${type}+xml`;
    return `<Override PartName="/${name}" ContentType="${contentType}"/>`;
  });
  // Relationship files get no Override of their own, since the Default for `rels` covers them.
  const files: Record<string, string> = {
    '[Content_Types].xml': `<Types xmlns="${packageNamespace}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${overrides.join('')}</Types>`,
    '_rels/.rels': relationships({
      rId1: ['officeDocument', main],
      rId2: [`${packageNamespace}/relationships/metadata/core-properties`, 'docProps/core.xml'],
      rId3: ['extended-properties', 'docProps/app.xml'],
    }),
  };
  for (const [name, { xml, links }] of Object.entries(all)) {
    files[name] = xml;
    // `$&` is the matched last segment: `word/document.xml` gives `word/_rels/document.xml.rels`,
    // the place where readers look for a part's relationships.
    if (links) files[name.replace(/[^/]+$/, '_rels/$&.rels')] = relationships(links);
  }
  const entries: Zippable = {};
  for (const [name, xml] of Object.entries(files)) entries[name] = strToU8(xmlHead + xml);
  // Zip entries can't carry a year before 1980, so all get the earliest one instead of the clock's
  // time.
  return zipSync(entries, { mtime: new Date(1980, 0, 1) });
}

/**
 * Targets count from the folder of the part that owns them, or from the package root for
 * `_rels/.rels`. Nothing is escaped here, so values must be ready for an attribute.
 */
function relationships(links: NonNullable<NewPart['links']>): string {
  const each = Object.entries(links).map(([id, [type, target]]) => {
    const address = type.includes('/') ? type : `${relationshipNamespace}/${type}`;
    return `<Relationship Id="${id}" Type="${address}" Target="${target}"/>`;
  });
  return `<Relationships xmlns="${packageNamespace}/relationships">${each.join('')}</Relationships>`;
}

function propertyParts(facts: string): Readonly<Record<string, NewPart>> {
  // Cuts the milliseconds and puts the zone back: `09:30:15.123Z` becomes `09:30:15Z`. It is read
  // once, so both times in the part agree.
  const now = `${new Date().toISOString().slice(0, 19)}Z`;
  const time = (name: string) => `<dcterms:${name} xsi:type="dcterms:W3CDTF">${now}</dcterms:${name}>`;
  return {
    'docProps/core.xml': {
      type: 'application/vnd.openxmlformats-package.core-properties+xml',
      xml: `<cp:coreProperties xmlns:cp="${packageNamespace}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">${time('created')}${time('modified')}</cp:coreProperties>`,
    },
    'docProps/app.xml': {
      type: 'extended-properties',
      xml: `<Properties xmlns="http://schemas.openxmlformats.org/officeDocument/2006/extended-properties" xmlns:vt="http://schemas.openxmlformats.org/officeDocument/2006/docPropsVTypes"><Application>kestro</Application>${facts}</Properties>`,
    },
  };
}
