// What the main thread and the deck parser's thread say to each other.

export interface DeckPicture {
  readonly bytes: Uint8Array;
  readonly mime: string;
}

/** What the thread is told when it starts. */
export interface DeckThreadData {
  /** Where converted pictures are kept; they aren't without it. */
  readonly imagesFolder?: string | undefined;
}

/** Each question names the deck it is about; `open` brings the bytes, and the thread keeps the deck under the key. */
export type DeckQuestion =
  | {
      readonly ask: 'open';
      readonly deck: string;
      readonly bytes: Uint8Array;
      /** The version that was open until now: what is the same there isn't read again. */
      readonly before?: string | undefined;
    }
  | { readonly ask: 'layouts'; readonly deck: string; readonly masterId: string }
  | {
      readonly ask: 'picture';
      readonly deck: string;
      readonly path: string;
      /** Nothing of the deck may lie readable on disk. */
      readonly secret?: boolean;
    }
  /** What the last of these steps changes, after the first `kept` ones; `bytes` are those that the editor opened. */
  | {
      readonly ask: 'step';
      readonly deck: string;
      readonly bytes: Uint8Array;
      readonly kept: number;
      /** JSON: a list of steps, each a list of operations. */
      readonly steps: Uint8Array;
    }
  /** A presentation of nothing but these slides, as they are after so many steps. */
  | {
      readonly ask: 'slides';
      readonly deck: string;
      readonly bytes: Uint8Array;
      readonly kept: number;
      readonly slides: readonly number[];
    }
  /** The file with a batch of edits in it; `partial` leaves out those that can't be applied. */
  | {
      readonly ask: 'edited';
      readonly deck: string;
      readonly bytes: Uint8Array;
      readonly operations: readonly unknown[];
      readonly partial: boolean;
      /** Who saves. */
      readonly by: string;
    };

export type DeckRequest =
  | (DeckQuestion & { readonly id: number })
  /** Nobody shows the deck any longer. */
  | { readonly ask: 'forget'; readonly deck: string };

export type DeckReply =
  /** The first slides; the rest follows with `complete`. */
  | { readonly id: number; readonly deck: Uint8Array; readonly complete: boolean }
  | { readonly id: number; readonly layouts: Uint8Array }
  | { readonly id: number; readonly picture: DeckPicture | undefined }
  | { readonly id: number; readonly bytes: Uint8Array }
  /** Nothing when the thread doesn't know the steps before; all of them are needed then. */
  | { readonly id: number; readonly change: Uint8Array | undefined }
  /** `damaged`: the file is at fault, not the program. */
  | { readonly id: number; readonly error: string; readonly damaged: boolean };
