// A copied shape in another design that looks as it does at its source: what it has from the theme there becomes its own.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { readThemeScheme, type ThemeScheme } from '#drawing/theme/theme-scheme.ts';
import { colorMapOf } from '#pptx/edit/shapes/color-names.ts';
import { themePartOf } from '#pptx/edit/shapes/insert/theme-defaults.ts';
import { fixColorsIn } from '#pptx/edit/slides/fix-colors.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

/** The theme behind a slide. */
export function themeBehind(parts: PartMap, part: string): ThemeScheme {
  const theme = themePartOf(parts, part);
  const text = theme && getPartXml(parts, theme);
  return readThemeScheme(text ? parsePartTree(text).root : undefined);
}

/** Gives markup that was copied from `part` its theme's colors and fonts by value. */
export function fixTheme(copy: LosslessNode, parts: PartMap, part: string, theme: ThemeScheme): void {
  fixColorsIn(copy, theme.colors, colorMapOf(parts, part));
  const faces: Readonly<Record<string, string>> = {
    '+mj-lt': theme.fonts.major.latin,
    '+mn-lt': theme.fonts.minor.latin,
  };
  for (const font of walk(copy, 'latin')) {
    const face = faces[attribute(font, 'typeface') ?? ''];
    if (face) setAttribute(font, 'typeface', face);
  }
}
