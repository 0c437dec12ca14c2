// Channels of presentations: their decks, which are read beside the main thread, and the pictures on them.
import { event, request } from './channel.ts';

/** Which version of a presentation a question is about; one about an older version is refused. */
export interface DeckVersion {
  readonly docId: string;
  readonly revision: number;
  readonly generation?: number;
}

/** A deck model as JSON text in UTF-8: only who shows it takes it apart. */
export type DeckJson = Uint8Array;

export const deckChannels = {
  /**
   * The deck with its first slides; the others are stubs until `deckCompleted` brings them. `media` is the address
   * under which its pictures lie: `media` + the part's path from a picture's `imageData`.
   */
  openDeck: request<
    DeckVersion,
    { readonly deck: DeckJson; readonly complete: boolean; readonly media: string }
  >('deck:open'),
  deckCompleted: event<DeckVersion & { readonly deck: DeckJson }>('deck:completed'),
  /** The layouts of a master with their shapes, as JSON, where the deck left them for later. */
  masterLayouts: request<DeckVersion & { readonly masterId: string }, DeckJson>('deck:layouts'),
};
