// Writes into the core properties who saved a document, when, and how many times it has been saved.

import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { escapeText } from '#core/xml/entities.ts';
import { corePart, registerCorePart } from './core-part.ts';
import { type PendingParts, pendingTree, setPendingTree } from './pending-parts.ts';

const namespaces = {
  cp: 'http://schemas.openxmlformats.org/package/2006/metadata/core-properties',
  dc: 'http://purl.org/dc/elements/1.1/',
  dcterms: 'http://purl.org/dc/terms/',
  dcmitype: 'http://purl.org/dc/dcmitype/',
  xsi: 'http://www.w3.org/2001/XMLSchema-instance',
};

const emptyCore = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n<cp:coreProperties ${Object.entries(
  namespaces,
)
  .map(([prefix, namespace]) => `xmlns:${prefix}="${namespace}"`)
  .join(' ')}></cp:coreProperties>`;

/** The order in which Word writes the core properties. */
const order = [
  'title',
  'subject',
  'creator',
  'keywords',
  'description',
  'lastModifiedBy',
  'revision',
  'lastPrinted',
  'created',
  'modified',
  'category',
  'contentStatus',
  'language',
  'version',
];

/** What a save writes about itself. */
export interface SaveStamp {
  /** The name for "last saved by"; a blank one is not written. */
  readonly by?: string;
  /** Whether the document counts one more revision. */
  readonly revision?: boolean;
  /** The revision that the document had when it was last saved here. */
  readonly previousRevision?: number;
  readonly at: Date;
  /** To what the time is rounded down; "second" when not given. */
  readonly precision?: 'minute' | 'second';
}

/**
 * The parts that a save changes to stamp itself: the core properties and, for a package without any, what registers
 * them. The package itself stays as it is. Fails for an invalid time and for core properties without a root.
 */
export function stampSaveProperties(pkg: OfficePackage, stamp: SaveStamp): PendingParts {
  const time = timeText(stamp.at, stamp.precision ?? 'second');
  if (time === undefined) throw new Error('A save stamp needs a valid time');
  const parts: PendingParts = {};
  const { part } = corePart(pkg, parts);
  let tree = pendingTree(pkg, parts, part);
  if (tree === undefined) {
    tree = parseLossless(emptyCore);
    registerCorePart(pkg, parts, part);
  }
  const root = first(tree);
  if (root === undefined) throw new Error('The core properties part has no root element');
  const by = stamp.by?.trim();
  if (by) setStampField(root, 'cp', 'lastModifiedBy', by);
  if (stamp.revision) {
    const revision = Math.max(coreRevision(root), stamp.previousRevision ?? 0) + 1;
    setStampField(root, 'cp', 'revision', String(revision));
  }
  setStampField(root, 'dcterms', 'modified', time);
  setPendingTree(pkg, parts, part, tree);
  return parts;
}

/** What the last save wrote, for the editor that shows it. */
export interface LastStamp {
  readonly modified: string;
  /** The save took personal information out. */
  readonly anonymous?: boolean;
  readonly lastModifiedBy?: string;
  readonly revision?: number;
}

/** The core properties that a saved file holds, made from the editor's own; the same bytes when they can't be made. */
export function coreWithSaveStamp(core: Uint8Array | undefined, stamp: LastStamp): Uint8Array | undefined {
  if (Number.isNaN(Date.parse(stamp.modified))) return core;
  const tree = parseLossless(core === undefined ? emptyCore : new TextDecoder().decode(core));
  const root = first(tree);
  if (root === undefined) return core;
  if (stamp.anonymous) {
    for (const field of elements(root).filter(each => /^(?:creator|lastModifiedBy)$/.test(localName(each)))) {
      field.children = [];
    }
  } else if (stamp.lastModifiedBy !== undefined)
    setStampField(root, 'cp', 'lastModifiedBy', stamp.lastModifiedBy);
  if (Number.isSafeInteger(stamp.revision)) setStampField(root, 'cp', 'revision', String(stamp.revision));
  setStampField(root, 'dcterms', 'modified', stamp.modified);
  return new TextEncoder().encode(serialize(tree));
}

/** How often the document says it has been saved; 0 when it doesn't tell. */
export function coreRevision(root: LosslessNode): number {
  const field = first(root, 'revision');
  const revision = field === undefined ? 0 : Number(textContent(field).trim());
  return Number.isSafeInteger(revision) && revision > 0 ? revision : 0;
}

function timeText(at: Date, precision: 'minute' | 'second'): string | undefined {
  if (Number.isNaN(at.getTime())) return undefined;
  const text = at.toISOString();
  return precision === 'minute' ? `${text.slice(0, 16)}:00Z` : `${text.slice(0, 19)}Z`;
}

type Prefix = keyof typeof namespaces;

/** Sets one field of the core properties; a new one takes its place in Word's order. */
function setStampField(root: LosslessNode, prefix: Prefix, name: string, text: string): void {
  const old = first(root, name);
  if (old !== undefined) {
    opened(old).children = [escapeText(text)];
    return;
  }
  const rank = order.indexOf(name);
  const at = root.children.findIndex(
    each => typeof each !== 'string' && order.indexOf(localName(each)) > rank,
  );
  const field = newField(root, prefix, name, text);
  opened(root).children.splice(at < 0 ? root.children.length : at, 0, field);
}

function newField(root: LosslessNode, prefix: Prefix, name: string, text: string): LosslessNode {
  const bound = Object.entries(bindingsAt(root));
  const declared: Record<string, string> = {};
  /** The prefix that the root binds to a namespace; else the usual one, which the field then declares itself. */
  const prefixOf = (usual: Prefix) => {
    const found = bound.find(([own, namespace]) => own !== '' && namespace === namespaces[usual]);
    if (found === undefined) declared[`xmlns:${usual}`] = namespaces[usual];
    return found?.[0] ?? usual;
  };
  const own = prefixOf(prefix);
  const type = prefix === 'dcterms' ? { [`${prefixOf('xsi')}:type`]: `${own}:W3CDTF` } : {};
  return create(`${own}:${name}`, { ...declared, ...type }, [escapeText(text)]);
}
