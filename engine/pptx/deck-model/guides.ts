// The lines to which shapes are aligned.
import type { ColorText } from '#drawing/model/paint.ts';

export interface DeckGuide {
  readonly orientation: 'horizontal' | 'vertical';
  /** Points from the slide's top left corner. */
  readonly position: number;
  readonly id?: string;
  readonly name?: string;
  readonly color?: ColorText;
}
