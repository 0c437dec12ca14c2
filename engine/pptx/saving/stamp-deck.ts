// Writes into a deck's properties who saved it and when.
import { OfficePackage } from '#core/package/office-package.ts';
import { stampSaveProperties } from '#core/save-stamp/stamp.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

export interface DeckStamp {
  readonly at: Date;
  /** The name for "last saved by". */
  readonly by?: string;
  /** How often the deck had been saved, where it has been since these edits began. */
  readonly previousRevision?: number;
}

/** Notes the save in the core properties, which a deck without any gets. Damaged ones stay as they are. */
export function stampDeck(parts: PartMap, stamp: DeckStamp): void {
  try {
    writeStamp(parts, stamp);
  } catch (error) {
    // Who loses a stamp has lost nothing; a save that fails loses work.
    console.warn('[save] the properties can’t be stamped', error);
  }
}

function writeStamp(parts: PartMap, stamp: DeckStamp): void {
  const wanted = ['/[Content_Types].xml', '/_rels/.rels', linkedPart(parts, '/', 'core-properties') ?? ''];
  const named = wanted.filter(part => parts.has(part)).map(part => [part.slice(1), parts.get(part)!]);
  const small = OfficePackage.fromParts(Object.fromEntries(named));
  const changed = stampSaveProperties(small, { ...stamp, revision: true, precision: 'minute' });
  for (const [name, bytes] of Object.entries(changed)) parts.set(`/${name}`, bytes);
}
