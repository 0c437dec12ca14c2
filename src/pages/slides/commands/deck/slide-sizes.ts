// The sizes that slides are offered.
import { tr } from '#types/tr.ts';

/** In points. */
export const slideSizes = {
  wide: { label: tr('Widescreen (16:9)'), width: 960, height: 540 },
  standard: { label: tr('Standard (4:3)'), width: 720, height: 540 },
  a4: { label: tr('A4 Paper'), width: 780, height: 540 },
} as const;
