// Drawings (SVG) of a deck as scenes name them: the same part looks different under two themes.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';

export interface KeyedDrawing {
  readonly svg: string;
  readonly colors: ColorsBySlot;
  /** The picture for where it can't be drawn. */
  readonly standIn?: string;
}

const prefix = 'drawing:';

export const drawingKey = (svg: string, colors: ColorsBySlot, standIn: string | undefined): string =>
  prefix + JSON.stringify({ svg, colors, ...(standIn !== undefined && { standIn }) } satisfies KeyedDrawing);

/** Nothing for the key of any other picture. */
export const keyedDrawing = (key: string): KeyedDrawing | undefined =>
  key.startsWith(prefix) ? JSON.parse(key.slice(prefix.length)) : undefined;
