// A gallery of the backgrounds that the slide's theme has ready.
import { remembered } from '#core/lists/remembered.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { Fill, RelativeRect } from '#drawing/model/paint.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import type { BackgroundStyleChoice } from '#pptx/edit/slides/background-style.ts';
import { tr } from '#types/tr.ts';

/** The same list for the same theme. */
export const backgroundStyleChoices = remembered((theme: SlideTheme): readonly Choice[] =>
  (theme.backgroundStyles ?? []).map(
    ({ idx, color, fill }, at): Choice => ({
      value: `${idx} ${color}`,
      label: tr('Style {number}', { number: String(at + 1) }),
      picture: tile(fill, theme.colors),
    }),
  ),
);

/**
 * Reads back the value that the gallery gives each choice, index and color with a space between:
 * '2 bg1' becomes idx 2 and color 'bg1'. The two formats have to change together.
 */
export function backgroundStyle(value: string): BackgroundStyleChoice {
  const [idx, color] = value.split(' ');
  return { idx: Number(idx), color: color as BackgroundStyleChoice['color'] };
}

/** The style of the slide in front, as the gallery names it. */
export function styleInFront({ slide }: SlideRooms, { colorMap }: SlideTheme): string {
  const { backgroundStyle: style, backgroundFillInheritedFromLayout: isInherited } = slide ?? {};
  // Every value of the gallery has a space in it, so the empty string matches none of them. That
  // is the answer for a slide without a style and for one whose fill comes from its layout.
  if (!style || isInherited) return '';
  // A slide counts as swapped when its own color map sends bg1 to the slot that the theme uses for
  // tx1, or to dk1 if the theme names none. A style stored as 'bg1' is then named 'tx1'.
  const isSwapped = slide?.colorMap !== undefined && slide.colorMap.bg1 === (colorMap?.tx1 ?? 'dk1');
  return `${style.idx} ${isSwapped ? style.color.replace('bg', 'tx') : style.color}`;
}

function tile(fill: Fill, colors: ColorsBySlot): string {
  const hex = (color: string | undefined) => resolveColorText(color, colors) ?? '#ffffff';
  const { gradientStops: stops = [], gradientAngle, color } = fill;
  // A fill without an angle is drawn as radial, even a plain one. That does no harm, since without
  // stops the rectangle is painted with the color and never refers to the gradient.
  const [kind, place] =
    gradientAngle === undefined
      ? ['radialGradient', around(fill.gradientFillToRect)]
      : ['linearGradient', `gradientTransform="rotate(${gradientAngle} .5 .5)"`];
  const drawn = stops
    .map(stop => `<stop offset="${stop.position}" stop-color="${hex(stop.color)}"/>`)
    .join('');
  const paint = stops.length > 0 ? 'url(#g)' : hex(color);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 36" width="64" height="36"><${kind} id="g" ${place}>${drawn}</${kind}><rect x=".5" y=".5" width="63" height="35" fill="${paint}" stroke="#00000040"/></svg>`;
  // The markup has to be encoded because it holds '#' in colors and in url(#g), which would
  // otherwise end the data and begin a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** Where a radial gradient begins, and how far it goes to the farthest corner. */
function around(
  { left, top, right, bottom }: RelativeRect = { left: 0.5, top: 0.5, right: 0.5, bottom: 0.5 },
) {
  // The rectangle is given as insets from each edge, and its middle is the center. Insets of 0.5
  // all round give 0.5, 0.5 and a radius of about 0.707; left 0, top 0, right 1, bottom 1 give the
  // corner 0, 0 and a radius of about 1.414.
  const [x, y] = [(left + 1 - right) / 2, (top + 1 - bottom) / 2];
  const radius = Math.hypot(Math.max(Math.abs(x), Math.abs(1 - x)), Math.max(Math.abs(y), Math.abs(1 - y)));
  return `cx="${x}" cy="${y}" r="${radius}"`;
}
