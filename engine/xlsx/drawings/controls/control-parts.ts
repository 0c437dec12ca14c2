// Where the parts of a control lie that can be pressed: arrows, the slider between them, and the lines of a list.
import type { Box } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { FormControl } from './form-control.ts';

/** The button of a list, and the arrows of a scroll bar. */
const arrowSize = 16 * pointsPerPixel;
const leastSlider = 8 * pointsPerPixel;
const lineHeight = 14 * pointsPerPixel;

type Sized = Pick<FormControl, 'type' | 'box' | 'properties'>;

/** Up and down, or left and right. */
export interface Arrows {
  readonly first: Box;
  readonly last: Box;
  readonly horizontal: boolean;
}

export function arrowsOf({ type, box, properties: { horiz } }: Sized): Arrows {
  const length = horiz ? box.width : box.height;
  const size = type === 'Spin' ? length / 2 : Math.min(arrowSize, length / 2);
  return arrowsIn(box, size, horiz);
}

function arrowsIn(box: Box, size: number, horizontal: boolean): Arrows {
  const first = horizontal ? { ...box, width: size } : { ...box, height: size };
  const last = horizontal
    ? { ...first, x: box.x + box.width - size }
    : { ...first, y: box.y + box.height - size };
  return { first, last, horizontal };
}

/** What slides between the arrows of a scroll bar; nothing where there is no room for it. */
export const sliderOf = (control: Sized): Box | undefined => {
  const { val, min, max, page } = control.properties;
  return sliderIn(arrowsOf(control), { val: val - min, span: max - min, page });
};

function sliderIn(
  { first, last, horizontal }: Arrows,
  { val, span, page }: { readonly val: number; readonly span: number; readonly page: number },
): Box | undefined {
  const start = horizontal ? first.x + first.width : first.y + first.height;
  const room = (horizontal ? last.x : last.y) - start;
  const size = Math.max(leastSlider, (room * page) / (span + page));
  if (!(room > size)) return undefined;
  const at = start + (span > 0 ? Math.min(val / span, 1) : 0) * (room - size);
  return horizontal ? { ...first, x: at, width: size } : { ...first, y: at, height: size };
}

/** The value that a scroll bar has once its slider's beginning is pulled to that place. */
export function valueAtSlider(control: Sized, place: number): number {
  const { first, last, horizontal } = arrowsOf(control);
  const slider = sliderOf(control);
  const { min, max } = control.properties;
  if (!slider) return min;
  const start = horizontal ? first.x + first.width : first.y + first.height;
  const room = (horizontal ? last.x - slider.width : last.y - slider.height) - start;
  return Math.round(min + Math.max(0, Math.min(1, (place - start) / room)) * (max - min));
}

/** The button at the right of a combo box. */
export function dropButton({ x, y, width, height }: Box): Box {
  const size = Math.min(arrowSize, width);
  return { x: x + width - size, y, width: size, height };
}

export interface ListWindow {
  /** The first line that shows, from 0. */
  readonly top: number;
  readonly lines: readonly { readonly item: number; readonly box: Box }[];
  /** Where not all items have room. */
  readonly bar?: Arrows & { readonly slider?: Box };
}

/** The lines of a list box that show. `scrolled` is where somebody scrolled it to; else the chosen item is in view. */
export function listWindow(
  { box, properties: { sel } }: Sized,
  items: number,
  scrolled?: number,
): ListWindow {
  const room = Math.max(1, Math.floor((box.height - 2 * pointsPerPixel) / lineHeight));
  const most = Math.max(items - room, 0);
  const top = Math.max(0, Math.min(scrolled ?? sel - room, most));
  const width = most > 0 ? box.width - arrowSize : box.width;
  const lines = Array.from({ length: Math.min(room, items - top) }, (_, at) => ({
    item: top + at,
    box: { x: box.x, y: box.y + pointsPerPixel + at * lineHeight, width, height: lineHeight },
  }));
  if (most === 0) return { top, lines };
  const arrows = arrowsIn(
    { ...box, x: box.x + width, width: arrowSize },
    Math.min(arrowSize, box.height / 2),
    false,
  );
  const slider = sliderIn(arrows, { val: top, span: most, page: room });
  return { top, lines, bar: { ...arrows, ...(slider && { slider }) } };
}
