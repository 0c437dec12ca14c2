// The style part beside a newer chart: how each kind of element looks that the chart part says nothing of.
import type { ChartStyle } from '#charts/model/chart.ts';
import { seriesColorName } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import { type ReadContext, readLook } from '#charts/read/looks.ts';
import { characterFont } from '#charts/read/texts.ts';
import { classicStyle } from '#charts/styles/classic-style.ts';
import { attrIfAny, child, childElements, type XmlNode } from '#core/xml/node.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { styleFill, styleOutline } from '#drawing/theme/format-scheme.ts';
import type { SceneFont } from '#types/scene.ts';

export interface ElementStyle {
  readonly look: MarkLook;
  readonly font: SceneFont;
}

/** The style of an element by its name in style parts, such as `gridlineMajor`. */
export type StyleOf = (name: string) => ElementStyle;

const ruleLine = { color: '#D9D9D9', widthPt: 0.75 } as const;
const dark = '#404040';

/** Where there is no style part, or it leaves an element out. */
const usual: Readonly<
  Record<string, { readonly size?: number; readonly color?: string; readonly line?: true }>
> = {
  title: { size: 14 },
  dataLabel: { color: dark },
  chartArea: { size: 10 },
  categoryAxis: { line: true },
  gridlineMajor: { line: true },
  gridlineMinor: { line: true },
  seriesLine: { line: true },
};

export function elementStyles(part: XmlNode | undefined, context: ReadContext): StyleOf {
  const { theme, formats, colors } = context;
  const family = theme.fonts.minor.latin || 'Calibri';
  return name => {
    const { size = 9, color = '#595959', line } = usual[name] ?? {};
    const font = { family, size, color };
    const entry = child(part, name);
    if (!entry) return { look: line ? { line: ruleLine } : {}, font };
    const fill = formats && styleFill(child(entry, 'fillRef'), formats, colors);
    const outline = formats && styleOutline(child(entry, 'lnRef'), formats, colors);
    const look = readLook(entry, context, { ...(fill && { fill }), ...(outline && { line: outline }) });
    const letters = child(entry, 'fontRef');
    const own = {
      family: (attrIfAny(letters, 'idx') === 'major' && theme.fonts.major.latin) || family,
      size,
      color: resolveColorText(readColor(letters, colors), theme.colors) ?? color,
    };
    return { look, font: characterFont(child(entry, 'defRPr'), own, context) };
  };
}

/** The look of series, with a name in the place of each one's color. */
export function seriesStyle(part: XmlNode | undefined, context: ReadContext): ChartStyle {
  const plain = classicStyle(2, undefined, context.colors);
  const colors = { ...context.colors, placeholderColor: seriesColorName };
  const { fill, line, effects } = readLook(child(part, 'dataPoint'), { ...context, colors });
  return { ...plain, ...(fill && { fill }), ...(line && { line }), ...(effects && { effects }) };
}

/** The row of colors that the part beside a chart names; each further round through it is darker or lighter. */
export function readPalette(part: XmlNode | undefined, { theme, colors }: ReadContext): string[] | undefined {
  if (!part) return undefined;
  const [bases, variations] = [false, true].map(isVariation =>
    childElements(part).filter(({ name }) => (name === 'variation') === isVariation),
  ) as [XmlNode[], XmlNode[]];
  const rounds = variations.length > 0 ? variations : [undefined];
  const found = rounds.flatMap(variation =>
    bases.map(base => {
      const varied = { ...base, children: [...base.children, ...(variation?.children ?? [])] };
      return resolveColorText(readColor(varied, colors), theme.colors);
    }),
  );
  return found.length > 0 && found.every(color => color !== undefined) ? found : undefined;
}
