// Channels of the Start screen's Recent list.

import { event, request } from '#shared/channels/channel.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';

export interface RecentDocument {
  readonly path: string;
  readonly name: string;
  readonly kind: DocumentKind;
  /**
   * Left out for an entry that isn't pinned, never `false`, while `setRecentPinned` takes either
   * boolean.
   */
  readonly pinned?: true;
}

/**
 * `recentChanged` carries no entries: whoever hears it gets the new list only by asking
 * `recentDocuments` again.
 */
export const recentChannels = {
  recentDocuments: request<void, readonly RecentDocument[]>('recent:list'),
  setRecentPinned: request<{ readonly path: string; readonly pinned: boolean }, void>('recent:pin'),
  recentChanged: event<void>('recent:changed'),
};
