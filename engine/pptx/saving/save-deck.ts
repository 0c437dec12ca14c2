// From a deck's file and what is to be changed in it to the file that is saved.
import { mendThemes } from '#drawing/theme/mend-themes.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { writeStatistics } from '#pptx/properties/deck-statistics.ts';
import { repairIfReadable } from '#pptx/stored/markup/readable-parts.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { completeCommentAuthors } from './comment-authors.ts';
import { defineTableStyles } from './define-table-styles.ts';
import { dropMissingParts, pruneCommentAuthors } from './missing-parts.ts';
import { renewDates } from './renew-dates.ts';
import { repairPackageStructure } from './repair-structure.ts';
import { type DeckStamp, stampDeck } from './stamp-deck.ts';
import { dropThumbnails, firstSlideOf } from './thumbnails.ts';
import { tidyChangedParts } from './tidy-text.ts';
import { dropUnnamedLinks } from './unnamed-links.ts';

export interface SavedDeck {
  readonly bytes: Uint8Array;
  /** What was mended on the way, a line each. */
  readonly notes: readonly string[];
}

/** A deck that is ready to be written. */
export interface ChangedDeck extends Pick<SavedDeck, 'notes'> {
  readonly parts: LazyPartMap;
}

/**
 * Mends the deck where it needs it, lets `edit` change it, brings its properties up to date and writes it. Parts that
 * nobody touched lie in the new file as they lay in the old one. Fails as `edit` does, and then nothing was changed.
 */
export async function saveDeck(...change: Parameters<typeof changeDeck>): Promise<SavedDeck> {
  const { parts, notes } = await changeDeck(...change);
  return { bytes: writePackage(parts), notes };
}

/** As `saveDeck`, for who writes the parts himself. */
export async function changeDeck(
  file: Uint8Array,
  edit: (builder: PptxBuilder) => void | Promise<void>,
  stamp: DeckStamp,
): Promise<ChangedDeck> {
  const parts = new LazyPartMap(file);
  const notes = repairPackageStructure(parts);
  const builder = new PptxBuilder(parts);
  const first = firstSlideOf(builder);
  const opened = new LazyPartMap(parts);
  await edit(builder);
  dropUnnamedLinks(opened, parts);
  if (firstSlideOf(builder) !== first) dropThumbnails(parts);
  pruneUnreferencedParts(parts);
  tidyChangedParts(parts);
  changeDeckParts(parts, mendThemes);
  dropMissingParts(builder, notes);
  repairIfReadable('the table styles', () => defineTableStyles(builder, parts));
  repairIfReadable('the list of comment authors', () => {
    pruneCommentAuthors(builder);
    completeCommentAuthors(builder);
  });
  repairIfReadable('the dates', () => renewDates(builder, stamp.at));
  repairIfReadable('the statistics', () => writeStatistics(builder, new PptxBuilder(opened)));
  stampDeck(parts, stamp);
  return { parts, notes };
}
