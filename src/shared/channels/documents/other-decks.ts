// Channels on which slides of a presentation that isn't open are looked at and taken over.
import type { Revision } from '#pptx/compare/revisions.ts';
import { message, request } from '#shared/channels/channel.ts';

export interface OtherDeck {
  /** By which later questions name it. */
  readonly deck: number;
  readonly name: string;
  /** How many slides it has. */
  readonly count: number;
}

interface Chosen {
  readonly deck: number;
  readonly slides: readonly number[];
}

export const otherDeckChannels = {
  /**
   * Lets the person choose a presentation, and asks for its password where it has one; null when nothing was
   * chosen.
   */
  chooseOtherDeck: request<void, OtherDeck | null>('other-deck:choose'),
  /** The same presentation as its file is now; somebody may have gone on with it. */
  rereadOtherDeck: request<{ readonly deck: number }, OtherDeck | null>('other-deck:reread'),
  /** These slides as pictures, in PNG. */
  otherDeckPictures: request<Chosen, readonly Uint8Array[]>('other-deck:pictures'),
  /** A presentation of nothing but these slides. */
  otherDeckSlides: request<Chosen, Uint8Array>('other-deck:slides'),
  /** What it changed of this presentation, of which it is another version. */
  compareOtherDeck: request<{ readonly deck: number; readonly original: Uint8Array }, readonly Revision[]>(
    'other-deck:compare',
  ),
  leaveOtherDeck: message<{ readonly deck: number }>('other-deck:leave'),
};
