// The kinds of charts and their rows of colors, each with a small picture of itself.

import { type ChartFormName, chartFormNames, formLabel, isNewerForm } from '#charts/design/forms.ts';
import { type ChartForm, classicForms } from '#charts/design/kinds.ts';
import { colorRows } from '#charts/design/recolor.ts';
import { chartStyles } from '#charts/edit/galleries/chart-styles.ts';
import { type NewerFormName, newerForms } from '#charts/model/newer-kinds.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';

/**
 * Fixed colors instead of the theme's, since the pictures of the kinds are made once and kept
 * whatever document is open.
 */
const [one, other, third] = ['#4472C4', '#ED7D31', '#A5A5A5'];

/**
 * The encoding matters: a bare `#` of a color would start the fragment of the address and cut the
 * picture off there.
 */
const svg = (content: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" width="24" height="24">${content}</svg>`)}`;

const box = (x: number, y: number, width: number, height: number, color: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${color}"/>`;

const path = (d: string, look: string) => `<path d="${d}" ${look}/>`;
const stroke = (color: string) => `fill="none" stroke="${color}" stroke-width="1.6" stroke-linejoin="round"`;
const dots = (places: readonly (readonly [number, number])[], color: string, size = 1.7) =>
  places.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="${size}" fill="${color}"/>`).join('');

const axes = path('M2.5 2V21.5H22', 'fill="none" stroke="#8a92a0" stroke-width="1"');

/**
 * Draws three pairs of bars, upright or level, from the form's grouping. The pairs for
 * `percentStacked` add up to 17 each (9 + 8, 6 + 11, 11 + 6), so their tops line up; those for the
 * other groupings end at different heights.
 */
function barsOf(form: ChartForm): string {
  const grouping = form.head.find(([name]) => name === 'grouping')?.[1];
  const heights =
    grouping === 'percentStacked'
      ? [
          [9, 8],
          [6, 11],
          [11, 6],
        ]
      : [
          [6, 4],
          [9, 3],
          [7, 8],
        ];
  // Whatever isn't `clustered` is piled, a form without a grouping included.
  const piled = grouping !== 'clustered';
  const bars = heights
    .map(([low, high], at) => {
      const start = 4.5 + at * 6;
      // Rows are start across, thickness, distance from the base, length, color. Piled, the second
      // piece begins where the first ends; side by side both begin at 0 and are lengthened by 4
      // and 3.
      const pieces = piled
        ? [
            [start, 4, 0, low!, one],
            [start, 4, low!, high!, other],
          ]
        : [
            [start, 2.2, 0, low! + 4, one],
            [start + 2.2, 2.2, 0, high! + 3, other],
          ];
      return pieces
        .map(([x, width, from, length, color]) => {
          // Rows mix numbers with a color, so their entries are typed as either; the cast holds as
          // long as the color stays last.
          const [a, w, f, l] = [x, width, from, length] as [number, number, number, number];
          // SVG counts y downwards, so upright bars are measured up from the base at 21. The first
          // pair's upper piece, 4 long from 6, gets y = 21 - 6 - 4 = 11 and ends at 15, where the
          // lower one starts. Level, it gets x = 3 + 6 = 9.
          return form.isLevel
            ? box(3 + f, a - 2, l, w, String(color))
            : box(a, 21 - f - l, w, l, String(color));
        })
        .join('');
    })
    .join('');
  return axes + (form.isSolid ? raised(bars) : bars);
}

/** With sides in the same colors behind it. */
const raised = (marks: string) => `<g transform="translate(1.6 -1.6)" opacity=".45">${marks}</g>${marks}`;

/**
 * Three equal sectors of a circle with radius 9 around 12, 12, meeting the rim at the top and at
 * 120° and 240° from there. The hole is a white disc painted over them, not a gap, so it has to
 * come last.
 */
const slices = (hole: boolean) =>
  path('M12 12V3A9 9 0 0 1 19.8 16.5Z', `fill="${one}"`) +
  path('M12 12L19.8 16.5A9 9 0 0 1 4.2 16.5Z', `fill="${other}"`) +
  path('M12 12L4.2 16.5A9 9 0 0 1 12 3Z', `fill="${third}"`) +
  (hole ? '<circle cx="12" cy="12" r="4.5" fill="#fff"/>' : '');

/**
 * The corners of both paths in `lineThrough`: change them together, or the markers leave their
 * line.
 */
const places = [
  [5, 16],
  [10, 9],
  [15, 13],
  [20, 5],
] as const;
const lineThrough = (smooth: boolean) =>
  smooth ? 'M5 16C7 11 8 9 10 9S13 13 15 13S18 9 20 5' : 'M5 16L10 9L15 13L20 5';

/**
 * Goes from the special cases to the general one, so the order of the checks counts. A combined
 * form is drawn by calling this again without `others` and painting the second kind over the
 * result.
 */
function pictureOf({ others, ...form }: ChartForm): string {
  if (others?.form === 'stock')
    return (
      pictureOf(classicForms.stock) +
      tiles([4, 17, 4, 4, third], [10, 15, 4, 6, third], [16, 18, 4, 3, third])
    );
  if (others?.form === 'line') return pictureOf(form) + path(lineThrough(false), stroke(third));
  if (others)
    return pictureOf(form) + tiles([5, 14, 3, 7, third], [11, 11, 3, 10, third], [17, 15, 3, 6, third]);
  const { element, shows, isSmooth = false } = form;
  if (element.startsWith('bar')) return barsOf(form);
  if (element.startsWith('area')) {
    const areas =
      path('M3 21V12L9 7L15 11L21 4V21Z', `fill="${one}"`) +
      path('M3 21V16L9 13L15 17L21 11V21Z', `fill="${other}"`);
    return axes + (form.isSolid ? raised(areas) : areas);
  }
  if (element.startsWith('surface')) return surfacePicture(form);
  if (element === 'stockChart')
    return (
      axes +
      path('M6 6V18M12 3V14M18 7V19', stroke('#8a92a0')) +
      path('M6 14H8.5M12 6H14.5M18 11H20.5', stroke(one))
    );
  if (element === 'bubbleChart') return axes + dots([[8, 15]], one, 3) + dots([[16, 9]], other, 4.5);
  if (element === 'ofPieChart')
    return `<g transform="translate(-1.5 3) scale(.75)">${slices(false)}</g>${box(18, 7, 4, 5, one)}${box(18, 12, 4, 5, other)}`;
  // Has to follow the check for `ofPieChart`, which would come out as a plain pie here if its form
  // has no axes either.
  if (form.axes === 'none') return slices(element === 'doughnutChart');
  if (element === 'radarChart') {
    const net = path('M12 2.5L21 9.3L17.6 20H6.4L3 9.3Z', 'fill="none" stroke="#8a92a0" stroke-width="1"');
    const star = 'M12 6L17.5 10.5L15 16.5L8 18L6.5 10Z';
    return net + path(star, shows === 'fill' ? `fill="${one}"` : stroke(one));
  }
  // What is left are lines and scattered points: `markers` leaves the line out, `line` leaves the
  // dots out, and other values get both.
  const line = shows === 'markers' ? '' : path(lineThrough(isSmooth), stroke(one));
  const grouping = form.head.find(([name]) => name === 'grouping')?.[1];
  // A second line shows the stacking. For `percentStacked` it is flat, as the top of such a stack
  // is the full share everywhere. Other groupings, or none, find no entry and get no second line.
  const above = { stacked: 'M5 10L10 5L15 8L20 2.5', percentStacked: 'M5 3H20' }[String(grouping)];
  const second = above === undefined ? '' : path(above, stroke(other));
  return axes + second + line + (shows === 'line' ? '' : dots(places, one));
}

/** Seen at an angle, or from straight above. */
function surfacePicture({ element, head }: ChartForm): string {
  // Needs the number 1: a `true` or a text in its place would give filled faces.
  const isWireframe = head.some(([name, value]) => name === 'wireframe' && value === 1);
  const look = (color: string) =>
    isWireframe ? `fill="none" stroke="${color}" stroke-width="1"` : `fill="${color}"`;
  return element === 'surfaceChart'
    ? path('M3 3H21V21H3Z', look(one)) +
        path('M5 5L19 7L17 18L6 16Z', look(other)) +
        path('M9 9L15 10L13 15L9 14Z', look(third))
    : path('M2 15L8 8L14 12L22 7V13L14 18L8 14L2 20Z', look(one)) +
        path('M8 8L14 12L22 7L16 4L10 6Z', look(other));
}

/**
 * Takes x, y, width, height and color per tile; later ones are painted over earlier ones.
 */
const tiles = (...all: readonly (readonly [number, number, number, number, string])[]) =>
  all.map(tile => box(...tile)).join('');

/**
 * The type asks for a picture per name, so a new kind without one doesn't compile. It is built
 * while the module loads and so has to stand below the helpers it calls. In the waterfall a bar
 * starts where the one before ended: the first reaches up to y = 12, the second goes from there to
 * 6, the third from 6 down to 14.
 */
const newerPictures: Readonly<Record<NewerFormName, string>> = {
  waterfall:
    axes + tiles([4, 12, 4, 9, third], [8.5, 6, 4, 6, one], [13, 6, 4, 8, other], [17.5, 14, 4, 7, third]),
  funnel: tiles([2, 3, 20, 4, one], [4.5, 8, 15, 4, one], [7.5, 13, 9, 4, one], [10, 18, 4, 4, one]),
  histogram:
    axes + tiles([3.5, 15, 4, 6, one], [8, 7, 4, 14, one], [12.5, 4, 4, 17, one], [17, 13, 4, 8, one]),
  pareto:
    axes +
    tiles([3.5, 7, 4, 14, one], [8, 12, 4, 9, one], [12.5, 16, 4, 5, one], [17, 18, 4, 3, one]) +
    path('M5.5 8L10 5.5L14.5 4L19 3', stroke(other)),
  boxWhisker:
    axes +
    path('M7.5 4V20M16.5 6V19', stroke('#8a92a0')) +
    tiles([5, 8, 5, 8, one], [14, 10, 5, 6, other]) +
    path('M5 12H10M14 13H19', stroke('#fff')),
  treemap: tiles(
    [2, 3, 11, 11, one],
    [2, 17, 11, 5, one],
    [14, 3, 8, 8, other],
    [14, 12, 4, 10, third],
    [19, 12, 3, 10, third],
  ),
  sunburst: `${slices(true)}<circle cx="12" cy="12" r="7" fill="none" stroke="#fff" stroke-width="1"/>`,
  regionMap:
    path('M2 5L9 4L10 9L7 13L3 11Z', `fill="${one}"`) +
    path('M10 4L21 3L22 12L15 14L11 9Z', 'fill="#A9BFE3"') +
    path('M7 14L11 10L15 15L18 21L9 20Z', 'fill="#DAE3F3"'),
};

/**
 * Filled by the first call of `chartChoices` and kept while the module lives, so labels and
 * pictures stay as they were then.
 */
let choices: readonly Choice[] | undefined;

/** By family; kinds that fit what is selected come first. */
export function chartChoices(fitting: readonly ChartFormName[] = []): readonly Choice[] {
  choices ??= chartFormNames.map(value => ({
    value,
    label: formLabel(value),
    group: isNewerForm(value) ? newerForms[value].family : classicForms[value].family,
    picture: svg(isNewerForm(value) ? newerPictures[value] : pictureOf(classicForms[value])),
  }));
  // A constant keeps the type without `undefined` inside the callback below, where TypeScript
  // wouldn't trust the variable.
  const all = choices;
  // Keeps the order of `fitting`; a name without a choice is dropped, and one given twice appears
  // twice.
  const first = fitting.flatMap(form => all.find(({ value }) => value === form) ?? []);
  // The recommended ones are copies, since a new group set on the kept objects would still be
  // there at the next call. They also stay in their own family, so a value can occur more than
  // once.
  return [...first.map(choice => ({ ...choice, group: tr('Recommended') })), ...all];
}

export const isForm = (name: string | undefined): name is ChartFormName =>
  (chartFormNames as readonly (string | undefined)[]).includes(name);

/** Each style as a small chart of its own look. */
export const styleChoices = (colors: ColorsBySlot): readonly Choice[] =>
  chartStyles.map(({ label, ground, frame, plot, lines, series }, at) => {
    // A part that the style leaves out, or a color that can't be resolved, becomes `none`, which
    // SVG paints as nothing.
    const color = (text: string | undefined) => (text && resolveColorText(text, colors)) ?? 'none';
    const bars = [10, 15, 7].map((height, place) => {
      // Bars take accents 1 to 3. In the units of DrawingML, pale means 60% of the luminance plus
      // 40%, so 0.5 becomes 0.5 × 0.6 + 0.4 = 0.7.
      const fill = color(`theme:accent${place + 1}${series === 'pale' ? '|lumMod=60000|lumOff=40000' : ''}`);
      const look = series === 'outlined' ? `fill="#fff" stroke="${fill}"` : `fill="${fill}"`;
      return `<rect x="${4.5 + place * 6}" y="${21 - height}" width="4" height="${height}" ${look}/>`;
    });
    const rules = [6, 11, 16].map(y => path(`M3 ${y}H21`, `stroke="${color(lines)}" stroke-width="0.6"`));
    // With the rectangle set in by 0.5, half of the 0.6 wide line reaches out to 0.2 and isn't
    // clipped at the picture's edge.
    const around = `fill="${color(ground)}" stroke="${color(frame)}" stroke-width="0.6"`;
    const inner = plot ? box(3, 3, 18, 18, color(plot)) : '';
    // The value is the style's index in `chartStyles` as text, "0" for the first, so reordering
    // that list changes what a value means.
    return {
      value: String(at),
      label,
      picture: svg(
        `<rect x="0.5" y="0.5" width="23" height="23" ${around}/>${inner}${rules.join('')}${bars.join('')}`,
      ),
    };
  });

/** As the theme's colors are now. */
export const colorChoices = (colors: ColorsBySlot): readonly Choice[] =>
  colorRows.map(({ id, colors: row }, at) => ({
    value: id,
    label: at < 4 ? tr('Colors {number}', { number: at + 1 }) : tr('Shades {number}', { number: at - 3 }),
    picture: svg(
      row
        .slice(0, 6)
        .map((color, place, all) =>
          box(
            (place * 24) / all.length,
            4,
            24 / all.length,
            16,
            resolveColorText(color, colors) ?? '#888888',
          ),
        )
        .join(''),
    ),
  }));
