// Looks that a theme has ready for shapes, in each of its colors.
import { remembered } from '#core/lists/remembered.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { relativeLuminance } from '#drawing/colors/luminance.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { ShapeStyleRefs } from '#shapes/format/style-refs.ts';
import { tr } from '#types/tr.ts';

const slots = ['dk1', ...[1, 2, 3, 4, 5, 6].map(number => `accent${number}`)];

interface Look {
  readonly label: string;
  readonly line: number;
  readonly fill: number;
  readonly effect: number;
  /** Whether the fill is the background's color, so that text on it is dark. */
  readonly isLight?: true;
}

/** By the numbers of the theme's own styles: 0 is nothing, 3 the strongest. */
const looks: readonly Look[] = [
  { label: tr('Outline'), line: 2, fill: 1, effect: 0, isLight: true },
  { label: tr('Plain Fill'), line: 0, fill: 1, effect: 0 },
  { label: tr('Fill with Outline'), line: 2, fill: 1, effect: 0 },
  { label: tr('Subtle'), line: 1, fill: 2, effect: 1 },
  { label: tr('Strong'), line: 0, fill: 3, effect: 3 },
];

export function quickStyle(value: string): ShapeStyleRefs | undefined {
  const [row, scheme] = value.split(' ');
  const look = looks[Number(row)];
  if (!look || !scheme) return undefined;
  const color = { scheme };
  const shade = look.line > 0 && !look.isLight ? [{ name: 'shade', val: 50_000 }] : [];
  return {
    line: { idx: look.line, color: { scheme, transforms: shade } },
    fill: { idx: look.fill, color: look.isLight ? { scheme: 'lt1' } : color },
    effect: { idx: look.effect, color },
    font: { idx: 'minor', color: { scheme: look.isLight ? 'dk1' : 'lt1' } },
  };
}

/** The same list for the same colors of a theme. */
export const quickStyles = remembered((colors: ColorsBySlot): readonly Choice[] => {
  return looks.flatMap(({ label, line, effect, isLight }, row) =>
    slots.map((slot, index): Choice => {
      const color = resolveColorText(`theme:${slot}`, colors) ?? '#888888';
      const ink = isLight ? color : '#ffffff';
      const paint = isLight ? '#ffffff' : color;
      // What is white has a frame, or nobody would see the tile.
      const isPale = relativeLuminance(color) > 0.85;
      const drawn = isPale ? '#00000059' : isLight ? color : '#00000066';
      const edge = line > 0 || isPale ? `stroke="${drawn}" stroke-width="${line > 0 ? 1.5 : 0.75}"` : '';
      const shadow = effect > 1 ? '<rect x="5" y="6" width="40" height="24" rx="3" fill="#00000033"/>' : '';
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 32" width="48" height="32">${shadow}<rect x="4" y="4" width="40" height="24" rx="3" fill="${paint}" ${edge}/><text x="24" y="20" font-family="sans-serif" font-size="10" text-anchor="middle" fill="${ink}">Abc</text></svg>`;
      return {
        value: `${row} ${slot}`,
        label: tr('{look}, Color {number}', { look: label, number: index + 1 }),
        picture: `data:image/svg+xml,${encodeURIComponent(svg)}`,
      };
    }),
  );
});
