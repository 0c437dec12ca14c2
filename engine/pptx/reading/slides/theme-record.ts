// The theme of a master, for its readers and as the record that pages show.
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { numberedFill } from '#drawing/theme/format-scheme.ts';
import { readThemeFamily } from '#drawing/theme/theme-family.ts';
import { type ThemeFont as SchemeFont, schemeOf } from '#drawing/theme/theme-scheme.ts';
import type { ThemeStyles } from '#drawing/theme/theme-styles.ts';
import type { BackgroundStyle, ColorMap, SlideTheme, ThemeFont } from '#pptx/deck-model/theme.ts';

/** The theme as records carry it. */
export function themeRecord(theme: XmlNode | undefined, styles: ThemeStyles, colorMap: ColorMap): SlideTheme {
  // A missing name and one of spaces alone both become undefined, which takes the key out of the
  // record below.
  const name = (element: XmlNode | undefined, attribute = 'name') =>
    attrIfAny(element, attribute)?.trim() || undefined;
  const defaults = objectDefaultFills(theme, colorMap);
  const record: Record<string, unknown> = {
    themeName: name(theme),
    colorSchemeName: name(schemeOf(theme, 'clrScheme')),
    fontSchemeName: name(schemeOf(theme, 'fontScheme')),
    family: readThemeFamily(theme),
    colorMap,
    formatScheme: styles.format,
    objectDefaultFills: defaults,
    backgroundStyles: backgroundStyles(styles, colorMap),
  };
  // Removes the keys without a value, so that a reader can go by their presence. `colors` and
  // `fonts` stand outside the record and are always given.
  for (const key of Object.keys(record)) if (record[key] === undefined) delete record[key];
  return {
    colors: styles.colors,
    fonts: { heading: fontRecord(styles.fonts.major), body: fontRecord(styles.fonts.minor) },
    ...record,
  };
}

function fontRecord({ latin, ea, cs, scripts }: SchemeFont): ThemeFont {
  return {
    name: latin,
    ...(ea && { eastAsian: ea }),
    ...(cs && { complexScript: cs }),
    ...(scripts && { scripts }),
  };
}

function objectDefaultFills(
  theme: XmlNode | undefined,
  colorMap: ColorMap,
): SlideTheme['objectDefaultFills'] {
  const defaults = child(theme, 'objectDefaults');
  // Reads the fill from the shape properties of one default; a missing default or fill gives
  // nothing.
  const fillOf = (name: string): Fill | undefined =>
    readFill(child(child(defaults, name), 'spPr'), { colorMap });
  const shape = fillOf('spDef');
  const line = fillOf('lnDef');
  // Undefined instead of an empty object, so that `themeRecord` drops the key when neither default
  // has a fill.
  return shape || line ? { ...(shape && { shape }), ...(line && { line }) } : undefined;
}

/** The colors in which a gallery offers the theme's background fills. */
const backgroundColors = ['bg1', 'bg2', 'tx2', 'tx1'];

/**
 * Offers each background fill in four colors: three fills give up to twelve options, ordered by
 * fill first and by color within it.
 */
function backgroundStyles(styles: ThemeStyles, colorMap: ColorMap): BackgroundStyle[] | undefined {
  const options = styles.format.backgroundFills.flatMap((_, index) =>
    backgroundColors.flatMap(color => {
      // With a map that turns `bg1` into `lt1` this is `theme:lt1`; a name that the map lacks
      // stays as it is.
      const placeholder = `theme:${colorMap[color] ?? color}`;
      // Background fills are numbered from 1001, so the third is 1003. The same number goes into
      // `idx`, and a number that yields no fill is left out.
      const fill = numberedFill(1001 + index, placeholder, styles.format, { colorMap });
      return fill === undefined ? [] : [{ idx: 1001 + index, color, fill }];
    }),
  );
  return options.length > 0 ? options : undefined;
}
