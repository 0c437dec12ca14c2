// What is told of one element of a chart: how it looks, and what else is set of it.

import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartFont, ChartTitle, MarkLook } from '#charts/model/looks.ts';
import type { ElementName } from '#charts/model/places.ts';
import type { ObjectFormat } from '#shapes/format/object-format.ts';

export type ElementKind =
  | 'chart'
  | 'plot'
  | 'title'
  | 'legend'
  | 'legendEntry'
  | 'dataTable'
  | 'axis'
  | 'gridlines'
  | 'series'
  | 'labels'
  | 'totals'
  | 'point'
  | 'trendline'
  | 'trendLabel'
  | 'errorBars'
  | 'bars'
  | 'wall'
  | 'drawing'
  | 'drawnGroup';

export interface ElementFacts {
  readonly name: ElementName;
  readonly kind: ElementKind;
  readonly label: string;
  /** Fill, line and effects. */
  readonly format: ObjectFormat;
  /** What else is set, in the words in which it is changed. */
  readonly now: AnyChange;
  /** What a title says, also where nobody typed it. */
  readonly shown?: string;
}

/** These have nothing to fill. */
const lines: readonly ElementKind[] = ['gridlines', 'trendline', 'errorBars'];

function formatOf(kind: ElementKind, { fill, line, effects, threeD }: MarkLook): ObjectFormat {
  if (kind === 'legendEntry' || kind === 'drawnGroup' || kind === 'totals') return {};
  const outline = line ?? { none: true };
  if (lines.includes(kind)) return { outline, ...effects };
  return { fill: fill ?? { type: 'none' }, outline, ...effects, threeD: threeD ?? {} };
}

export const elementFacts = (
  name: ElementName,
  kind: ElementKind,
  label: string,
  look: MarkLook,
  now: AnyChange = {},
): ElementFacts => ({ name, kind, label, format: formatOf(kind, look), now });

export const fontOf = ({
  family,
  size,
  bold,
  italic,
  color,
  ...more
}: ChartFont): NonNullable<AnyChange['font']> => ({
  fontName: family,
  fontSize: size,
  bold: bold ?? false,
  italic: italic ?? false,
  underline: Boolean(more.underline),
  strikethrough: more.strike ?? false,
  allCaps: more.capitals === 'all',
  smallCaps: more.capitals === 'small',
  letterSpacing: more.letterSpacing ?? 0,
  color: color ?? null,
});

/** Of any title. */
export const titleFacts = (
  name: ElementName,
  label: string,
  title: ChartTitle,
  now: AnyChange = {},
): ElementFacts => {
  const { text, rotation = null, font, look } = title;
  const own = { text: typedTitle(title), rotation, font: fontOf(font), ...now };
  return { ...elementFacts(name, 'title', label, look, own), shown: text };
};

/** As a person would type it. */
const typedTitle = ({ text, link, isAutomatic }: ChartTitle) =>
  link ? `=${link}` : isAutomatic ? null : text;
