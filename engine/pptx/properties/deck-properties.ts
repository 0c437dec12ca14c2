// A presentation's properties as File ▸ Info shows them, read from its parts and written back.
import {
  type CoreProperties,
  type CoreText,
  editCoreProperties,
  parseCoreProperties,
} from '#core/document-properties/core-properties.ts';
import {
  type CustomEdit,
  type CustomProperty,
  editCustomProperties,
  parseCustomProperties,
} from '#core/document-properties/custom-properties.ts';
import {
  editExtendedProperties,
  parseSummaryProperties,
  type SummaryProperties,
} from '#core/document-properties/extended-properties.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';

export interface DeckProperties {
  readonly core: CoreProperties;
  readonly summary: SummaryProperties;
  readonly custom: readonly CustomProperty[];
}

export interface DeckPropertiesEdit {
  readonly core?: Readonly<Partial<Record<CoreText, string>>>;
  readonly summary?: Partial<SummaryProperties>;
  readonly custom?: CustomEdit;
}

interface PropertiesPart {
  /** The last segment of the relationship's type. */
  readonly kind: string;
  readonly relationship: string;
  readonly contentType: string;
  readonly usualPath: string;
}

const package2006 = 'http://schemas.openxmlformats.org/package/2006/relationships/metadata';
const office2006 = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

const corePart: PropertiesPart = {
  kind: 'core-properties',
  relationship: `${package2006}/core-properties`,
  contentType: 'application/vnd.openxmlformats-package.core-properties+xml',
  usualPath: '/docProps/core.xml',
};
const extendedPart: PropertiesPart = {
  kind: 'extended-properties',
  relationship: `${office2006}/extended-properties`,
  contentType: 'application/vnd.openxmlformats-officedocument.extended-properties+xml',
  usualPath: '/docProps/app.xml',
};
const customPart: PropertiesPart = {
  kind: 'custom-properties',
  relationship: `${office2006}/custom-properties`,
  contentType: 'application/vnd.openxmlformats-officedocument.custom-properties+xml',
  usualPath: '/docProps/custom.xml',
};

const emptyCore = '<coreProperties/>';

/** Nothing is told where a part is missing or can't be read. */
export function readDeckProperties(parts: PartMap): DeckProperties {
  const textOf = (part: PropertiesPart) => {
    const link = linkTo(parts, part);
    return link && getPartXml(parts, link);
  };
  return {
    core: readable(() => parseCoreProperties(textOf(corePart) ?? emptyCore), parseCoreProperties(emptyCore)),
    summary: parseSummaryProperties(textOf(extendedPart)),
    custom: readable(() => parseCustomProperties(textOf(customPart) ?? ''), []),
  };
}

function readable<T>(read: () => T, otherwise: T): T {
  try {
    return read();
  } catch {
    return otherwise;
  }
}

/** What a PDF of the deck tells about itself; empty texts for what is no presentation. */
export function deckProperties(
  file: Uint8Array,
): Pick<CoreProperties, 'title' | 'author' | 'subject' | 'keywords'> {
  const { core } = readDeckProperties(readable(() => new LazyPartMap(file), new Map()));
  return { title: core.title, author: core.author, subject: core.subject, keywords: core.keywords };
}

/** Writes what the edit names; parts that the deck lacks are made. Fails for custom values that can't be stored. */
export function editDeckProperties(parts: PartMap, { core, summary, custom }: DeckPropertiesEdit): void {
  if (core) editPart(parts, corePart, xml => editCoreProperties(xml, core));
  if (summary) {
    const names = { manager: 'Manager', company: 'Company', hyperlinkBase: 'HyperlinkBase' } as const;
    const changes = Object.entries(summary).map(([key, text]) => [names[key as keyof typeof names], text]);
    editPart(parts, extendedPart, xml => editExtendedProperties(xml, Object.fromEntries(changes)));
  }
  if (custom) editPart(parts, customPart, xml => editCustomProperties(xml, custom));
}

function linkTo(parts: PartMap, { kind }: PropertiesPart): string | undefined {
  return linksOf(parts, '/').find(link => link.kind === kind && !link.external)?.target;
}

function editPart(parts: PartMap, part: PropertiesPart, edit: (xml: string | undefined) => string): void {
  const linked = linkTo(parts, part);
  const path = linked ?? part.usualPath;
  const before = getPartXml(parts, path);
  const after = edit(before);
  if (after === before) return;
  setPartXml(parts, path, after);
  ensureContentTypeOverride(parts, path, part.contentType);
  if (linked === undefined) addRelationship(parts, '/', part.relationship, path);
}
