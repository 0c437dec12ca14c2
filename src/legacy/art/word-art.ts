// Words that are drawn as shapes.
import { fraction, switchOf, textValue } from './properties.ts';
import type { ArtShape } from './shape.ts';

export interface WordArt {
  readonly text: string;
  readonly font: string;
  /** Points; the words fill their box all the same. */
  readonly size: number;
  readonly bold: boolean;
  readonly italic: boolean;
}

/** The types of words that are shapes. */
export const firstWordArt = 136;
const last = 175;

/** Nothing for an object that draws no words. */
export function wordArtOf({ type, properties }: ArtShape): WordArt | undefined {
  const text = textValue(properties, 0xc0);
  if (!text || type < firstWordArt || type > last) return undefined;
  return {
    text,
    font: textValue(properties, 0xc5) || 'Times New Roman',
    size: fraction(properties, 0xc3) ?? 36,
    bold: switchOf(properties, 0xff, 5) === true,
    italic: switchOf(properties, 0xff, 4) === true,
  };
}
