// The variants that a presentation's theme has: those of the offered themes, and those that came with a theme file.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import type { ThemeFamily } from '#drawing/theme/theme-family.ts';
import type { ThemeFields } from '#drawing/theme/theme-fields.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { offeredTheme, themeLook, themeTile, variantChoices } from '#pages/shared/themes/offered-themes.ts';
import { type ThemeVariant, themeVariants } from '#pptx/themes/theme-variants.ts';
import { tr } from '#types/tr.ts';

/** By the ids of their families, as long as the window is open. */
const ofFiles = new Map<string, readonly ThemeVariant[]>();

const known = (family: ThemeFamily | undefined) => ofFiles.get(family?.id.toUpperCase() ?? '') ?? [];

/** Remembers what a theme file offers beside its theme. What is wrong with the file is told by whoever applies it. */
export function learnVariants(themeFile: string): void {
  try {
    const found = themeVariants(fromBase64(themeFile));
    if (found) ofFiles.set(found.family.toUpperCase(), found.variants);
  } catch {
    // There are none to offer.
  }
}

export const hasVariants = (family: ThemeFamily | undefined): boolean =>
  offeredTheme(family) !== '' || known(family).length > 0;

export function variantsOf(family: ThemeFamily | undefined, hasFixedGround: boolean): readonly Choice[] {
  const own = known(family);
  if (own.length === 0) return variantChoices(family, hasFixedGround);
  return own.map(({ variant, colors, fonts }) => ({
    value: String(variant),
    label: tr('Variant {number}', { number: variant + 1 }),
    picture: themeTile(
      themeColorSlots.map(slot => colors[slot].replace('#', '')),
      fonts.major.latin,
    ),
  }));
}

/** Nothing for one that the theme hasn't. */
export function variantLook(
  family: ThemeFamily | undefined,
  variant: number,
): (ThemeFields & { readonly darkGround?: boolean }) | undefined {
  const own = known(family).find(each => each.variant === variant);
  return own ? { themeFile: toBase64(own.file) } : themeLook(offeredTheme(family), variant);
}
