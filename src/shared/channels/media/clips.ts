// Channels of films and sounds that go onto slides. Their files are too large for pages and edits: the main process keeps
// them, and edits name them.
import { request } from '#shared/channels/channel.ts';

export interface KeptClip {
  /** As edits name it. */
  readonly clip: string;
  /** Where the page can play it. */
  readonly address: string;
  readonly fileName: string;
  readonly contentType: string;
}

export type ClipAnswer = KeptClip | { readonly error: 'unsupported' | 'tooLarge' | 'failed' };

export const clipChannels = {
  /** Null when nothing was chosen. */
  chooseClip: request<{ readonly kind: 'video' | 'audio' }, ClipAnswer | null>('clips:choose'),
  /** A file that a person dropped or pasted comes in pieces: the first without `clip`, all others for the one answered. */
  keepClip: request<
    { readonly fileName: string; readonly clip?: string; readonly piece: Uint8Array },
    ClipAnswer
  >('clips:keep'),
};
