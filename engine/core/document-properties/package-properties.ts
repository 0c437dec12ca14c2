// What a document says of itself, as File ▸ Properties shows it: read from three parts of its package, and written back.

import { serialize } from '#core/lossless/node.ts';
import type { PartStore } from '#core/package/part-store.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import {
  type CoreProperties,
  type CoreText,
  editCoreProperties,
  parseCoreProperties,
} from './core-properties.ts';
import {
  type CustomEdit,
  type CustomProperty,
  editCustomProperties,
  parseCustomProperties,
} from './custom-properties.ts';
import {
  editExtendedProperties,
  parseSummaryProperties,
  type SummaryProperties,
} from './extended-properties.ts';

export interface DocumentProperties {
  readonly core: CoreProperties;
  readonly summary: SummaryProperties;
  readonly custom: readonly CustomProperty[];
}

/**
 * A group that is left out leaves its part untouched; within summary, an undefined text is skipped
 * too, while an empty one is passed on.
 */
export interface DocumentPropertiesEdit {
  readonly core?: Readonly<Partial<Record<CoreText, string>>>;
  readonly summary?: Partial<SummaryProperties>;
  readonly custom?: CustomEdit;
}

interface PropertiesPart {
  /** The relationship from the package, as `StagedParts.relate` takes it. */
  readonly relationship: string;
  readonly contentType: string;
  /**
   * Where a new part is put when the package has none; an existing part is found by its
   * relationship, whatever its name.
   */
  readonly usualName: string;
}

const officeType = 'application/vnd.openxmlformats-officedocument';

const corePart: PropertiesPart = {
  relationship: 'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties',
  contentType: 'application/vnd.openxmlformats-package.core-properties+xml',
  usualName: 'docProps/core.xml',
};
const extendedPart: PropertiesPart = {
  relationship: 'extended-properties',
  contentType: `${officeType}.extended-properties+xml`,
  usualName: 'docProps/app.xml',
};
const customPart: PropertiesPart = {
  relationship: 'custom-properties',
  contentType: `${officeType}.custom-properties+xml`,
  usualName: 'docProps/custom.xml',
};

/** Nothing is told where a part is missing or can't be read. */
export function readDocumentProperties(store: PartStore): DocumentProperties {
  const parts = new StagedParts(store);
  // Reading can throw as well as parsing, so below this is called inside `readable`.
  const textOf = (part: PropertiesPart) => textIn(parts, linkedPart(parts, part));
  // A missing part gives undefined and is parsed as `noCore`; a broken one throws, and the
  // fallback below then parses `noCore` instead. Both ways end in the same empty values.
  const core = readable(() => parseCoreProperties(textOf(corePart) ?? noCore));
  return {
    core: core ?? parseCoreProperties(noCore),
    summary: parseSummaryProperties(readable(() => textOf(extendedPart))),
    custom: readable(() => parseCustomProperties(textOf(customPart) ?? '')) ?? [],
  };
}

const noCore = '<coreProperties/>';

/** Writes what the edit names; parts that the document lacks are made. Fails for custom values that can't be stored. */
export function editDocumentProperties(
  parts: StagedParts,
  { core, summary, custom }: DocumentPropertiesEdit,
): void {
  if (core) editPart(parts, corePart, xml => editCoreProperties(xml, core));
  if (summary) {
    const { manager, company, hyperlinkBase } = summary;
    const named = { Manager: manager, Company: company, HyperlinkBase: hyperlinkBase };
    // Without this filter an undefined text would reach the editor as a change to be written.
    const given = Object.entries(named).filter((each): each is [string, string] => each[1] !== undefined);
    editPart(parts, extendedPart, xml => editExtendedProperties(xml, Object.fromEntries(given)));
  }
  if (custom) editPart(parts, customPart, xml => editCustomProperties(xml, custom));
}

function linkedPart(parts: StagedParts, { relationship }: PropertiesPart): string | undefined {
  // Takes the last segment of the relationship: the long core address gives "core-properties".
  // "extended-properties" has no slash, so lastIndexOf gives -1 and the slice from 0 keeps it
  // whole.
  return parts.related('', relationship.slice(relationship.lastIndexOf('/') + 1));
}

const textIn = (parts: StagedParts, name: string | undefined): string | undefined =>
  name === undefined ? undefined : serialize(parts.read(name));

/**
 * Turns any failure into undefined, so that one broken part doesn't keep the other two from being
 * read. Editing doesn't use it: there a failure reaches the caller.
 */
function readable<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

function editPart(parts: StagedParts, part: PropertiesPart, edit: (xml: string | undefined) => string): void {
  const linked = linkedPart(parts, part);
  const before = textIn(parts, linked);
  const after = edit(before);
  // Both texts are serialized from a lossless tree, so an edit that changes nothing gives an equal
  // string and the part isn't staged. For a missing part `before` is undefined, which no text
  // equals, so the part is made.
  if (after === before) return;
  // A linked part keeps its name and relationship and gets new bytes. Otherwise the part is added
  // first, because the relationship needs the name that `add` returns.
  if (linked !== undefined) parts.take(linked, new TextEncoder().encode(after));
  else parts.relate('', part.relationship, parts.add(part.usualName, after, part.contentType));
}
