// A change of a group's format is one of the group itself and one of all that it holds.
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { FormatChange, ObjectIdentity } from './object-format.ts';
import { type FormatWriting, writeFormat } from './write-format.ts';

const identityKeys: readonly string[] = [
  'name',
  'altText',
  'altTextTitle',
  'decorative',
  'hidden',
  'locked',
  'aspectRatioLocked',
] satisfies readonly (keyof ObjectIdentity)[];

/** What is said of a group itself, and what its members take over. */
export function dividedChange(change: FormatChange): {
  readonly identity: FormatChange;
  readonly look: FormatChange;
} {
  const entries = Object.entries(change);
  return {
    identity: Object.fromEntries(entries.filter(([key]) => identityKeys.includes(key))),
    look: Object.fromEntries(entries.filter(([key]) => !identityKeys.includes(key))),
  };
}

/** The fill of a group is none of its pictures' business. */
export function changeForMember(member: LosslessNode, change: FormatChange): FormatChange {
  if (localName(member) !== 'pic') return change;
  const { fill: _, ...rest } = change;
  return rest;
}

const painted = ['sp', 'cxnSp', 'pic', 'grpSp'];

/** As `writeFormat`, but all that a group holds takes over its fill, line and effects. */
export function writeFormatWithin(object: LosslessNode, change: FormatChange, writing: FormatWriting): void {
  if (localName(object) !== 'grpSp') {
    writeFormat(object, change, writing);
    return;
  }
  const { identity, look } = dividedChange(change);
  writeFormat(object, identity, writing);
  for (const member of elements(object).filter(each => painted.includes(localName(each))))
    writeFormatWithin(member, changeForMember(member, look), writing);
}
