// What every edit of a story's markup needs: the prefix to write under, and fresh ids.
import type { NextId } from './rebuild-inline.ts';

export interface RevisionContext {
  /** The document's prefix of the WordprocessingML namespace. */
  readonly prefix: string;
  /** A revision id that the story doesn't use yet. */
  readonly nextId: NextId;
  /** An id for a paragraph that no other has. */
  readonly newParaId: () => string;
}

/** The reviewer of a tracked edit. */
export interface TrackingStamp {
  readonly author: string;
  /** Nothing in documents that keep no personal data. */
  readonly date?: string;
}
