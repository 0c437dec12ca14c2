// Words that are drawn as shapes.
import { firstWords } from '#shapes/older/word-bends.ts';
import { fraction, signedValue, switchOf, textValue } from './properties.ts';
import type { ArtShape } from './shape.ts';

export interface WordArt {
  readonly text: string;
  readonly font: string;
  /** Points; the words fill their box all the same. */
  readonly size: number;
  readonly bold: boolean;
  readonly italic: boolean;
  /** Where its yellow handles stand, as far as somebody moved them. */
  readonly handles: readonly (number | undefined)[];
}

const last = 175;

/** Nothing for an object that draws no words. */
export function wordArtOf({ type, properties }: ArtShape): WordArt | undefined {
  const text = textValue(properties, 0xc0);
  if (!text || type < firstWords || type > last) return undefined;
  return {
    text,
    font: textValue(properties, 0xc5) || 'Times New Roman',
    size: fraction(properties, 0xc3) ?? 36,
    bold: switchOf(properties, 0xff, 5) === true,
    italic: switchOf(properties, 0xff, 4) === true,
    handles: [0x147, 0x148].map(number => signedValue(properties, number)),
  };
}
