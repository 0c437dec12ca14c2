// Margins that people choose by name, in inches.
import { tr } from '#types/tr.ts';

/**
 * Opposite sides are equal, so three numbers give six margins: `preset(1, 1, 0.5)` has 1 on all
 * four sides and 0.5 for header and footer.
 */
const preset = (top: number, left: number, header: number) => ({
  top,
  bottom: top,
  left,
  right: left,
  header,
  footer: header,
});

export const marginPresets = [
  { id: 'normal', label: tr('Normal Margins'), margins: preset(0.75, 0.7, 0.3) },
  { id: 'wide', label: tr('Wide Margins'), margins: preset(1, 1, 0.5) },
  { id: 'narrow', label: tr('Narrow Margins'), margins: preset(0.75, 0.25, 0.3) },
] as const;
