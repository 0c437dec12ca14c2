// Single cells by the areas that hold them.
import { areasOf } from '#xlsx/edit/records/record-place.ts';
import type { Position } from '#xlsx/model/address.ts';

/** Row by row, area by area: "B2:C2,E5" names three. */
export const cellsIn = (text: string): readonly Position[] =>
  areasOf(text.replaceAll('$', '')).flatMap(({ top, left, bottom, right }) => {
    const width = right - left + 1;
    return Array.from({ length: (bottom - top + 1) * width }, (_, at) => ({
      row: top + Math.floor(at / width),
      column: left + (at % width),
    }));
  });
