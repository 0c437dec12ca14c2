// Channels on which slides of a presentation that isn't open are looked at and taken over.
import { message, request } from './channel.ts';

export interface OtherDeck {
  readonly name: string;
  /** How many slides it has. */
  readonly count: number;
}

interface Chosen {
  readonly slides: readonly number[];
}

export const otherDeckChannels = {
  /**
   * Lets the person choose a presentation, and asks for its password where it has one; null when nothing was chosen. The
   * next questions of the window are about it.
   */
  chooseOtherDeck: request<void, OtherDeck | null>('other-deck:choose'),
  /** These slides as pictures, in PNG. */
  otherDeckPictures: request<Chosen, readonly Uint8Array[]>('other-deck:pictures'),
  /** A presentation of nothing but these slides. */
  otherDeckSlides: request<Chosen, Uint8Array>('other-deck:slides'),
  leaveOtherDeck: message<void>('other-deck:leave'),
};
