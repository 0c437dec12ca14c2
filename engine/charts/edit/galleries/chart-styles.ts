// Ready looks for whole charts: their ground, letters and lines, and how their series are filled.
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { OuterShadow } from '#drawing/model/effects.ts';
import type { ColorText, Fill, Outline } from '#drawing/model/paint.ts';
import { tr } from '#types/tr.ts';

type SeriesForm = 'flat' | 'shaded' | 'outlined' | 'pale' | 'raised';

/**
 * An undefined ground, frame, plot or lines means that none is drawn, except that axes and
 * gridlines have a color to fall back on in styleEdit.
 */
export interface ChartLook {
  readonly label: string;
  readonly ground: ColorText | undefined;
  readonly frame?: ColorText;
  readonly plot?: ColorText;
  readonly ink: ColorText;
  readonly lines: ColorText | undefined;
  readonly series: SeriesForm;
}

/**
 * Mixes the text color with its opposite: gray(15) gives lumMod=15000 and lumOff=85000. With a
 * dark text color a small share is a light gray and a large one is nearly the full color.
 */
const gray = (share: number) => `theme:tx1|lumMod=${share}000|lumOff=${100 - share}000`;
const white = 'theme:bg1';
const usual = { ground: white, frame: gray(15), ink: gray(65), lines: gray(15), series: 'flat' } as const;

/**
 * The place in this list makes the number in the label, so putting a style in between renumbers
 * those after it. Most start from the usual look and replace single keys; an explicit undefined
 * takes a key of the usual look away.
 */
const styles = [
  usual,
  { ...usual, frame: undefined, series: 'shaded' },
  { ...usual, ground: 'theme:bg1|lumMod=95000', plot: white, lines: gray(15) },
  { ...usual, lines: undefined, series: 'raised' },
  { ...usual, series: 'outlined' },
  { ...usual, ground: undefined, frame: undefined, lines: gray(25) },
  { ...usual, series: 'pale', ink: gray(85) },
  {
    ground: 'theme:tx1|lumMod=75000|lumOff=25000',
    ink: white,
    lines: 'theme:bg1|lumMod=65000',
    series: 'flat',
  },
  {
    ground: 'theme:tx1|lumMod=85000|lumOff=15000',
    ink: 'theme:bg1|lumMod=85000',
    lines: undefined,
    series: 'shaded',
  },
  { ground: 'theme:accent1|lumMod=50000', ink: white, lines: 'theme:accent1|lumMod=75000', series: 'pale' },
] satisfies readonly Omit<ChartLook, 'label'>[];

export const chartStyles: readonly ChartLook[] = styles.map((style, at) => ({
  ...style,
  label: tr('Style {number}', { number: at + 1 }),
}));

const none: Fill = { type: 'none' };
/**
 * No color gives a fill of type none, not a missing one, so a style also clears a ground that was
 * there before.
 */
const solid = (color: ColorText | undefined): Fill => (color ? { type: 'solid', color } : none);
/**
 * Likewise states that there is no line when the color is missing, which takes an older frame
 * away.
 */
const line = (color: ColorText | undefined, widthPt = 0.75): Outline =>
  color ? { color, widthPt } : { none: true };

/**
 * Endings to be put behind a color text: theme:accent1 becomes theme:accent1|lumMod=75000. colorOf
 * compares with the pale one to know a series again, so both places must use the same text.
 */
const strong = '|lumMod=75000';
const pale = '|lumMod=60000|lumOff=40000';

const raised: OuterShadow = {
  ...evenShadow,
  color: '#000000',
  opacity: 0.35,
  blurPt: 4,
  distPt: 2,
  dirDeg: 45,
  alignment: 'tl',
};

/** Of bars, areas and slices; lines keep theirs. */
function seriesLook(form: SeriesForm, color: ColorText): AnyChange {
  // Each form starts from this, with outline and shadow stated as absent. Without the null a
  // series would keep the shadow of the raised form when another style follows.
  const plain = { fill: solid(color), outline: line(undefined), shadow: null } as const;
  switch (form) {
    case 'shaded': {
      // The stops stand at 0, 0.5 and 1: pale, the color itself, then strong. The middle one has
      // to stay unshaded, since colorOf reads it to get the color back.
      const gradientStops = [pale, '', strong].map((shade, at) => ({
        position: at / 2,
        color: color + shade,
      }));
      return { ...plain, fill: { type: 'gradient', gradientAngle: 90, gradientStops } };
    }
    case 'outlined':
      return { ...plain, fill: solid(white), outline: line(color, 1.5) };
    case 'pale':
      return { ...plain, fill: solid(color + pale), outline: line(color) };
    case 'raised':
      return { ...plain, shadow: raised };
    default:
      return plain;
  }
}

/** However the document's map of colors calls it. */
const isGround = /^theme:(?:bg|lt|dk)\d$/;

/** The color by which a series is known, also where a style made others of it. */
function colorOf({ format: { fill, outline } }: ElementFacts): ColorText | undefined {
  // Undoes what seriesLook did, so that styles applied one after the other don't shade a shade. An
  // outlined series has a fill of the ground and a pale one a fill that is the paler shade of its
  // edge; in both the edge holds the real color. Otherwise it is the middle stop of a gradient, or
  // the plain fill.
  const edge = outline?.none ? undefined : outline?.color;
  // Colors are compared as resolved and in lower case, so two spellings of one color count as
  // equal. What can't be resolved is compared as it is written.
  const shade = (color: ColorText | undefined) => resolveColorText(color, {})?.toLowerCase() ?? color;
  const isStyled = isGround.test(fill?.color ?? '') || shade(fill?.color) === shade(`${edge}${pale}`);
  if (edge && isStyled) return edge;
  return fill?.gradientStops?.[1]?.color ?? fill?.color;
}

/** Points of these kinds have colors of their own, as slices do. */
const manyColored: ReadonlySet<string> = new Set(['waterfall', 'treemap', 'sunburst', 'regionMap']);

/** What the style changes of a chart, element by element. */
export function styleEdit({ elements, form, isRound }: ChartFacts, style: ChartLook): ChartEdit {
  const { ground, frame, plot, ink, lines, series } = style;
  const font = { color: ink };
  // One function for each kind of element that a style touches. Kinds without an entry, such as
  // points, are left as they are.
  const looks: Partial<Record<ElementFacts['kind'], (element: ElementFacts) => AnyChange | undefined>> = {
    chart: () => ({ fill: solid(ground), outline: line(frame), font }),
    plot: () => ({ fill: solid(plot), outline: line(undefined) }),
    title: () => ({ font }),
    legend: () => ({ font }),
    dataTable: () => ({ font, outline: line(lines) }),
    labels: () => ({ font }),
    // An axis whose line is switched off keeps it off and gets just the font. Where the style has
    // no lines, the axis takes the color of the letters.
    axis: ({ format }) => ({ font, ...(!format.outline?.none && { outline: line(lines ?? ink) }) }),
    // Existing gridlines aren't removed by a style without lines; they get a light shade of the
    // ground.
    gridlines: () => ({ outline: line(lines ?? 'theme:bg1|lumMod=95000') }),
    series(element) {
      // Round charts and kinds with a color for each point are left out, since one color for the
      // series would cover those of its slices. A series without a fill, or without a color that
      // can be told, is left alone too.
      const isFilled = element.format.fill?.type !== 'none' && !isRound && !manyColored.has(form ?? '');
      const color = isFilled ? colorOf(element) : undefined;
      return color ? seriesLook(series, color) : undefined;
    },
  };
  // Elements without a change are dropped, so the edit names just those that the style touches.
  const changes = elements.flatMap(element => {
    const change = looks[element.kind]?.(element);
    return change ? [[element.name, change] as const] : [];
  });
  return { elements: Object.fromEntries(changes) };
}
