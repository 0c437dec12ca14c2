// What a color is called by those who see it: the nearest of some names.
import { tr } from '#types/tr.ts';

const names: readonly (readonly [color: number, name: string])[] = [
  [0xffffff, tr('White')],
  [0xd0d0d0, tr('Light Gray')],
  [0xe8e8e8, tr('Light Gray')],
  [0x808080, tr('Gray')],
  [0x404040, tr('Dark Gray')],
  [0x000000, tr('Black')],
  [0xffa0a0, tr('Pink')],
  [0xff0000, tr('Red')],
  [0x900000, tr('Dark Red')],
  [0xffd0a0, tr('Light Orange')],
  [0xfbe4d5, tr('Light Orange')],
  [0xf08020, tr('Orange')],
  [0x804010, tr('Brown')],
  [0xfff0a0, tr('Light Yellow')],
  [0xfff2cc, tr('Light Yellow')],
  [0xffd000, tr('Yellow')],
  [0xb0e0a0, tr('Light Green')],
  [0xe2efd9, tr('Light Green')],
  [0x40a840, tr('Green')],
  [0x205020, tr('Dark Green')],
  [0x40c0c0, tr('Turquoise')],
  [0xa8c8f0, tr('Light Blue')],
  [0xdae3f3, tr('Light Blue')],
  [0x3070d0, tr('Blue')],
  [0x102060, tr('Dark Blue')],
  [0xd0b0e8, tr('Light Purple')],
  [0x8030a0, tr('Purple')],
];

const parts = (color: number) => [color >> 16, (color >> 8) & 255, color & 255] as const;

/** Of a color such as `#4472C4`; nothing for other texts. */
export function colorName(color: string): string | undefined {
  if (!/^#[\da-f]{6}$/i.test(color)) return undefined;
  const [red, green, blue] = parts(Number.parseInt(color.slice(1), 16));
  // Eyes tell greens apart best, and blues least.
  const distance = (other: number) => {
    const [r, g, b] = parts(other);
    return 3 * (r - red) ** 2 + 4 * (g - green) ** 2 + 2 * (b - blue) ** 2;
  };
  return names.toSorted(([one], [other]) => distance(one) - distance(other))[0]![1];
}
