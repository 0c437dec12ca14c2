// Beside the name of a theme's color, documents store what it came to, for programs that don't look the name up.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { resolveThemeColor } from '#docx/read/runs/theme-colors.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';

/** Six digits of a slot of the theme, with a tint or a shade. */
export type ThemeHex = (slot: string, tint?: string, shade?: string) => string;

export const themeHex =
  (theme: WordTheme): ThemeHex =>
  (slot, tint, shade) =>
    (resolveThemeColor(slot, tint, shade, theme) ?? '#000000').slice(1).toUpperCase();

/** An element whose stored colors differ from the theme's, and what they have to be by attribute. */
interface StaleColors {
  readonly path: TreePath;
  readonly colors: readonly (readonly [attribute: string, color: string])[];
}

/** All such elements below a node, which stay as they are. */
export function* staleColors(
  node: LosslessNode,
  theme: WordTheme,
  above: TreePath = [],
): Generator<StaleColors> {
  for (const each of node.children) {
    if (typeof each === 'string') continue;
    const path = [...above, each];
    const colors = storedColors(each, theme).filter(
      ([name, color]) => attribute(each, name)?.toLowerCase() !== color.toLowerCase(),
    );
    if (colors.length > 0) yield { path, colors };
    yield* staleColors(each, theme, path);
  }
}

/** Writes such colors into the element itself. */
export function refreshColors(element: LosslessNode, colors: StaleColors['colors']): void {
  for (const [name, color] of colors) setAttribute(element, attributeName(element, name) ?? name, color);
}

type Named = readonly [attribute: string, color: string | undefined];

function storedColors(element: LosslessNode, theme: WordTheme): readonly (readonly [string, string])[] {
  const { open } = element;
  const found: Named[] = [];
  if (open.includes('themeColor')) {
    const name = localName(element) === 'color' ? 'val' : 'color';
    found.push([name, colorOf(element, ['themeColor', 'themeTint', 'themeShade'], theme)]);
  }
  if (open.includes('themeFill'))
    found.push(['fill', colorOf(element, ['themeFill', 'themeFillTint', 'themeFillShade'], theme)]);
  if (open.includes('color="') && open.includes('[32'))
    for (const name of ['fillcolor', 'strokecolor']) found.push([name, olderColor(element, name, theme)]);
  return found.filter((each): each is readonly [string, string] => each[1] !== undefined);
}

function colorOf(
  element: LosslessNode,
  [slot, tint, shade]: readonly [string, string, string],
  theme: WordTheme,
): string | undefined {
  const named = attribute(element, slot) ?? '';
  return resolveThemeColor(named, attribute(element, tint), attribute(element, shade), theme)
    ?.slice(1)
    .toUpperCase();
}

const slots =
  'dark1 light1 dark2 light2 accent1 accent2 accent3 accent4 accent5 accent6 hyperlink followedHyperlink background1 text1 background2 text2'.split(
    ' ',
  );

/** Older shapes number the theme's colors behind the color itself, as in `#4472c4 [3204]`. */
function olderColor(element: LosslessNode, name: string, theme: WordTheme): string | undefined {
  const number = /\[(32\d\d)\]$/.exec(attribute(element, name) ?? '')?.[1];
  const slot = slots[Number(number) - 3200];
  const color = slot && resolveThemeColor(slot, undefined, undefined, theme);
  return color && `${color} [${number}]`;
}
