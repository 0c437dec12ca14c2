// Channels of presentations: their decks, which are read beside the main thread, and the pictures on them.
import { event, request } from '#shared/channels/channel.ts';

/** Which version of a presentation a question is about; one about an older version is refused. */
export interface DeckVersion {
  readonly docId: string;
  readonly revision: number;
  readonly generation?: number;
}

/** A deck model as JSON text in UTF-8: only who shows it takes it apart. */
export type DeckJson = Uint8Array;

/** A presentation after the first `kept` steps of edits since its editor opened it. */
export interface DeckAfterSteps extends Pick<DeckVersion, 'docId' | 'revision'> {
  readonly kept: number;
}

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
  /**
   * What the last of these steps of edits changes, as JSON of a `DeckChange`, when they follow the first `kept` steps
   * since the editor opened the presentation; a `RefusedStep` when one can't be applied. Nothing when the kept steps
   * aren't known any more: then ask with all steps.
   */
  editDeck: request<
    DeckAfterSteps & {
      /** JSON: a list of steps, each a list of operations. */
      readonly steps: Uint8Array;
    },
    DeckJson | undefined
  >('deck:edit'),
  /** The file of a presentation that holds nothing but these slides, to be copied from. Nothing as for `editDeck`. */
  copySlides: request<DeckAfterSteps & { readonly slides: readonly number[] }, Uint8Array | undefined>(
    'deck:copy-slides',
  ),
  /** How many words, notes, films … a presentation has, as JSON: numbers by the names that files have for them. */
  countDeck: request<DeckAfterSteps, DeckJson | undefined>('deck:count'),
  /** What the newest save wrote about itself; the opened file's own facts before the first one. */
  lastSave: request<
    Pick<DeckVersion, 'docId' | 'revision'>,
    {
      readonly revision: number;
      readonly lastModifiedBy: string;
      /** Milliseconds since 1970. */
      readonly modified?: number;
    }
  >('deck:last-save'),
  /** The layouts of a master with their shapes, as JSON, where the deck left them for later. */
  masterLayouts: request<DeckVersion & { readonly masterId: string }, DeckJson>('deck:layouts'),
};
