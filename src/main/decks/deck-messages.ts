// What the main thread and the thread of edited decks say to each other.
import type { PartialFile } from '#core/zip/distant-data.ts';

export interface DeckPicture {
  readonly bytes: Uint8Array;
  readonly mime: string;
}

/** What the thread is told when it starts. */
export interface DeckThreadData {
  /** Where converted pictures are kept; they aren't without it. */
  readonly imagesFolder?: string | undefined;
  /** Where films and sounds are kept that edits name. */
  readonly clipsFolder?: string | undefined;
}

/**
 * Each question names the deck it is about and brings its bytes as the editor opened them: the thread that kept the deck
 * may have ended over another one.
 */
interface AboutDeck {
  readonly deck: string;
  readonly bytes: Uint8Array;
}

interface OpenQuestion extends AboutDeck {
  readonly ask: 'open';
  /** The version that was open until now: what is the same there isn't read again. */
  readonly before?: string | undefined;
}

interface LayoutsQuestion extends AboutDeck {
  readonly ask: 'layouts';
  readonly masterId: string;
}

interface PictureQuestion extends AboutDeck {
  readonly ask: 'picture';
  readonly path: string;
  /** As many points as a screen shows; without it the picture comes as it is. */
  readonly points?: number;
  /** Nothing of the deck may lie readable on disk. */
  readonly secret?: boolean;
}

/** A stretch of a film or sound, or of the texts shown with it. */
interface PartQuestion extends AboutDeck {
  readonly ask: 'part';
  readonly path: string;
  readonly start: number;
  /** Not included. */
  readonly end: number;
}

/** What the last of these steps changes, after the first `kept` ones. */
interface StepQuestion extends AboutDeck {
  readonly ask: 'step';
  readonly kept: number;
  /** JSON: a list of steps, each a list of operations. */
  readonly steps: Uint8Array;
}

/** A presentation of nothing but these slides, as they are after so many steps. */
interface SlidesQuestion extends AboutDeck {
  readonly ask: 'slides';
  readonly kept: number;
  readonly slides: readonly number[];
}

/** How many words, notes, films … it has after so many steps. */
interface CountsQuestion extends AboutDeck {
  readonly ask: 'counts';
  readonly kept: number;
}

/** The file with a batch of edits in it; `partial` leaves out those that can't be applied. */
interface EditedQuestion extends AboutDeck {
  readonly ask: 'edited';
  readonly operations: readonly unknown[];
  readonly partial: boolean;
  /** Who saves. */
  readonly by: string;
  /** How often it was saved until now, also since its editor opened it. */
  readonly previousRevision?: number;
}

export type DeckQuestion =
  | OpenQuestion
  | LayoutsQuestion
  | PictureQuestion
  | PartQuestion
  | StepQuestion
  | SlidesQuestion
  | CountsQuestion
  | EditedQuestion;

export type DeckRequest =
  | (DeckQuestion & { readonly id: number })
  /** Nobody shows the deck any longer. */
  | { readonly ask: 'forget'; readonly deck: string };

export type DeckReply =
  /** The thread gets on with a long deck. */
  | { readonly atWork: true }
  /** The first slides; the rest follows with `complete`. */
  | { readonly id: number; readonly deck: Uint8Array; readonly complete: boolean }
  | { readonly id: number; readonly layouts: Uint8Array }
  | { readonly id: number; readonly picture: DeckPicture | undefined }
  /** `size` is that of the whole part; nothing when there is none. */
  | { readonly id: number; readonly part: { readonly bytes: Uint8Array; readonly size: number } | undefined }
  /** `file` lacks what it has in common with the deck's bytes. `repairs`: what had to be mended in it, a line each. */
  | { readonly id: number; readonly file: PartialFile; readonly repairs: readonly string[] }
  /** Nothing when the thread doesn't know the steps before; all of them are needed then. */
  | { readonly id: number; readonly change: Uint8Array | undefined }
  /** `damaged`: the file is at fault, not the program. `forPerson`: a person reads the text as it stands. */
  | {
      readonly id: number;
      readonly error: string;
      readonly damaged: boolean;
      readonly forPerson: boolean;
    };
