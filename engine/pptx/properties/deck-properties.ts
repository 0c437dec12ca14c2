// A presentation's properties as File ▸ Properties shows them, read from its parts and written back.
import type { CoreProperties } from '#core/document-properties/core-properties.ts';
import {
  type DocumentProperties,
  type DocumentPropertiesEdit,
  editDocumentProperties,
  readDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import type { SaveFacts } from '#core/save-stamp/document-stamps.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { changeDeckParts, deckStore } from '#pptx/stored/package/deck-store.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

export const readDeckProperties = (parts: PartMap): DocumentProperties =>
  readDocumentProperties(deckStore(parts));

/** What a PDF of the deck tells about itself; empty texts for what is no presentation. */
export function deckProperties(
  file: FileContent,
): Pick<CoreProperties, 'title' | 'author' | 'subject' | 'keywords'> {
  const { core } = readDeckProperties(partsOf(file));
  return { title: core.title, author: core.author, subject: core.subject, keywords: core.keywords };
}

/** What the last save of a presentation wrote about itself. */
export function saveFacts(file: FileContent): SaveFacts {
  const { revision, modified, lastModifiedBy } = readDeckProperties(partsOf(file)).core;
  return { revision, lastModifiedBy, ...(modified && { modified }) };
}

function partsOf(file: FileContent): PartMap {
  try {
    return new LazyPartMap(file);
  } catch {
    return new Map();
  }
}

/** Writes what the edit names; parts that the deck lacks are made. Fails for custom values that can't be stored. */
export const editDeckProperties = (parts: PartMap, edit: DocumentPropertiesEdit): void =>
  changeDeckParts(parts, staged => editDocumentProperties(staged, edit));
