// Writes into the core properties who saved a document, when, and how many times it has been saved.
import { coreField, emptyCore, setCoreField } from '#core/document-properties/core-fields.ts';
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { corePart, registerCorePart } from './core-part.ts';
import { type PendingParts, pendingTree, setPendingTree } from './pending-parts.ts';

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
  if (by && !isNameless(root)) setCoreField(root, 'lastModifiedBy', by);
  if (stamp.revision) {
    const revision = Math.max(coreRevision(root), stamp.previousRevision ?? 0) + 1;
    setCoreField(root, 'revision', String(revision));
  }
  setCoreField(root, 'modified', time);
  setPendingTree(pkg, parts, part, tree);
  return parts;
}

/** Somebody took the names out of the document: both fields are there, and say nothing. */
const isNameless = (root: LosslessNode): boolean =>
  (['creator', 'lastModifiedBy'] as const)
    .map(name => coreField(root, name))
    .every(field => field !== undefined && textContent(field).trim() === '');

/** How often the document says it has been saved; 0 when it doesn't tell. */
function coreRevision(root: LosslessNode): number {
  const field = first(root, 'revision');
  const revision = field === undefined ? 0 : Number(textContent(field).trim());
  return Number.isSafeInteger(revision) && revision > 0 ? revision : 0;
}

function timeText(at: Date, precision: 'minute' | 'second'): string | undefined {
  if (Number.isNaN(at.getTime())) return undefined;
  const text = at.toISOString();
  return precision === 'minute' ? `${text.slice(0, 16)}:00Z` : `${text.slice(0, 19)}Z`;
}
