// Channels of what Word documents share beyond their files: AutoText entries and the master list of sources.
import type { PieceKind } from '#docx/edit/blocks/template-pieces.ts';
import { request } from '#shared/channels/channel.ts';

/** A piece of a document that can be inserted again by its name. */
export interface AutoTextEntry {
  readonly name: string;
  readonly kind: PieceKind;
  /** A small document that holds the piece with its styles, lists and pictures, base64. */
  readonly document: string;
  /** What is shown of it in lists. */
  readonly preview?: string;
}

export interface SourceList {
  /** The file's name. */
  readonly name: string;
  /** Missing when the list doesn't exist yet. */
  readonly xml?: string;
}

export const wordStoreChannels = {
  autoText: request<void, readonly AutoTextEntry[]>('word:autotext'),
  /** The whole list, as JSON. */
  saveAutoText: request<{ readonly text: string }, void>('word:save-autotext'),
  masterSources: request<void, SourceList>('word:sources'),
  saveMasterSources: request<{ readonly xml: string }, void>('word:save-sources'),
  /** The person picks another list, which is the master list from then on; null when they cancelled. */
  browseMasterSources: request<void, SourceList | null>('word:browse-sources'),
};
