// The colors of a document's theme as every color menu lists them: ten, with five shades of each below.
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';

export const themeColorNames = {
  lt1: tr('Background 1'),
  dk1: tr('Text 1'),
  lt2: tr('Background 2'),
  dk2: tr('Text 2'),
  accent1: tr('Accent 1'),
  accent2: tr('Accent 2'),
  accent3: tr('Accent 3'),
  accent4: tr('Accent 4'),
  accent5: tr('Accent 5'),
  accent6: tr('Accent 6'),
} as const;

export type ThemeSlot = keyof typeof themeColorNames;

export const themeSlots = Object.keys(themeColorNames) as readonly ThemeSlot[];

/** Percent lighter, or darker below 0. White has no lighter shades, and black no darker ones. */
const shades: Readonly<Partial<Record<ThemeSlot, readonly number[]>>> = {
  lt1: [0, -5, -15, -25, -35, -50],
  dk1: [0, 50, 35, 25, 15, 5],
};
const otherShades = [0, 80, 60, 40, -25, -50];

/** `shade` answers what the document stores for a shade, and how it looks now; nothing where it has no such color. */
export function themePalette(
  shade: (slot: ThemeSlot, lighter: number) => Omit<ColorChoice, 'label'> | undefined,
): readonly ColorChoice[] {
  return otherShades.flatMap((_, row) =>
    themeSlots.flatMap(slot => {
      const lighter = (shades[slot] ?? otherShades)[row];
      const found = shade(slot, lighter);
      return found ? [{ ...found, label: labelOf(themeColorNames[slot], lighter) }] : [];
    }),
  );
}

function labelOf(name: string, lighter: number): string {
  if (lighter === 0) return name;
  const percent = Math.abs(lighter);
  return lighter > 0
    ? tr('{name}, lighter {percent} %', { name, percent })
    : tr('{name}, darker {percent} %', { name, percent });
}
