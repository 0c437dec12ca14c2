// What the presenter's page and that of the audience say to each other.
import type { OfferedFace } from '#pages/shared/fonts/register-face.ts';
import type { ShownStroke } from '#pages/slides/show/ink/ink-layer.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';

/** A presentation as it is shown, with unsaved edits. */
export interface ShownDeck {
  readonly document: Omit<OpenedDocument, 'bytes'>;
  readonly deck: DeckModel;
  /** Where its pictures, films and sounds lie. */
  readonly media: string;
}

/** What the presenter's screen does, and the other one after it. Slides are named by their parts. */
export type ScreenStep =
  | { readonly kind: 'bring'; readonly slide: string }
  /** `done` steps of the slide are over. */
  | { readonly kind: 'place'; readonly slide: string; readonly done: number }
  | { readonly kind: 'next'; readonly done: number }
  | { readonly kind: 'back' }
  | { readonly kind: 'trigger'; readonly shape: number };

export type ToAudience =
  | ({ readonly kind: 'start'; readonly faces: readonly OfferedFace[] } & ShownDeck)
  | { readonly kind: 'deck'; readonly deck: DeckModel }
  /** One color in place of the slide, and a text on it; no color shows the slide again. */
  | { readonly kind: 'look'; readonly blank?: string | undefined; readonly text: string }
  /** What was drawn on the slide in front. */
  | { readonly kind: 'ink'; readonly strokes: readonly ShownStroke[] }
  | ScreenStep;

export type FromAudience =
  | { readonly kind: 'ready' }
  /** It has the deck, and can begin. */
  | { readonly kind: 'drawing' }
  /** Its size changed, and it needs the slide again. */
  | { readonly kind: 'resized' }
  | { readonly kind: 'key'; readonly key: string }
  /** In shares of the slide. */
  | { readonly kind: 'click'; readonly x: number; readonly y: number };
