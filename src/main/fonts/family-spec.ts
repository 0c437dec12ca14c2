// What a family's name says beside the family: "Open Sans Light Italic" is a face of Open Sans.

export interface FamilySpec {
  /** The name without such words at its end. */
  readonly rootFamily: string;
  readonly weight: number;
  readonly italic: boolean;
}

const weights: Readonly<Record<string, number>> = {
  thin: 100,
  hairline: 100,
  extralight: 200,
  ultralight: 200,
  'extra light': 200,
  'ultra light': 200,
  light: 300,
  book: 400,
  normal: 400,
  regular: 400,
  medium: 500,
  semibold: 600,
  demibold: 600,
  'semi bold': 600,
  'demi bold': 600,
  bold: 700,
  extrabold: 800,
  ultrabold: 800,
  'extra bold': 800,
  'ultra bold': 800,
  black: 900,
  heavy: 900,
};

/** The word nearest the end tells the weight; a name of nothing but such words is a family's own. */
export function parseFamilySpec(family: string): FamilySpec {
  const words = family.trim().split(/\s+/);
  let end = words.length;
  let weight: number | undefined;
  let italic = false;
  for (;;) {
    const last = words[end - 1]?.toLowerCase() ?? '';
    const both = `${words[end - 2]?.toLowerCase()} ${last}`;
    if (Object.hasOwn(weights, both)) {
      weight ??= weights[both];
      end -= 2;
    } else if (last === 'italic' || last === 'oblique') {
      italic = true;
      end--;
    } else if (Object.hasOwn(weights, last)) {
      weight ??= weights[last];
      end--;
    } else break;
  }
  const rootFamily = words.slice(0, end).join(' ') || family.trim();
  return { rootFamily, weight: weight ?? 400, italic };
}
