// What a press on a form control does, by the part of it that lies under the pointer.
import type { Box } from '#types/scene.ts';
import { arrowsOf, dropButton, listWindow, sliderOf } from '#xlsx/drawings/controls/control-parts.ts';
import type { FormControl } from '#xlsx/drawings/controls/form-control.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

export type ControlPress =
  /** Once, at the end of the press. */
  | { readonly does: 'check' }
  | { readonly does: 'choose'; readonly item: number }
  /** Again and again while it is held. */
  | { readonly does: 'step'; readonly by: number }
  | { readonly does: 'slide' }
  /** The lines of a list box, which is no edit. */
  | { readonly does: 'scroll'; readonly to: number }
  | { readonly does: 'open' }
  /** A macro would run. */
  | { readonly does: 'call' };

const holds = ({ x, y, width, height }: Box, point: Point) =>
  point.x >= x && point.y >= y && point.x <= x + width && point.y <= y + height;

/** `point` is in points of the sheet, as the control's box; nothing where a press does nothing. */
export function pressOn(
  control: FormControl,
  point: Point,
  items: number,
  scrolled?: number,
): ControlPress | undefined {
  const { type, box, properties, macro } = control;
  switch (type) {
    case 'CheckBox':
    case 'Radio':
      return { does: 'check' };
    case 'Button':
      return macro ? { does: 'call' } : undefined;
    case 'Spin': {
      const { first, horizontal } = arrowsOf(control);
      const isUp = holds(first, point) !== horizontal;
      return { does: 'step', by: isUp ? properties.inc : -properties.inc };
    }
    case 'Scroll': {
      const { first, last, horizontal } = arrowsOf(control);
      const slider = sliderOf(control);
      if (holds(first, point)) return { does: 'step', by: -properties.inc };
      if (holds(last, point)) return { does: 'step', by: properties.inc };
      if (!slider || holds(slider, point)) return { does: 'slide' };
      const isBefore = horizontal ? point.x < slider.x : point.y < slider.y;
      return { does: 'step', by: isBefore ? -properties.page : properties.page };
    }
    case 'Drop':
      return holds(dropButton(box), point) || items > 0 ? { does: 'open' } : undefined;
    case 'List': {
      const { lines, bar, top } = listWindow(control, items, scrolled);
      if (bar && holds(bar.first, point)) return { does: 'scroll', to: Math.max(top - 1, 0) };
      if (bar && holds(bar.last, point)) return { does: 'scroll', to: top + 1 };
      if (bar && point.x >= bar.first.x) {
        const isAbove = bar.slider !== undefined && point.y < bar.slider.y;
        return { does: 'scroll', to: Math.max(top + (isAbove ? -lines.length : lines.length), 0) };
      }
      const line = lines.find(each => holds(each.box, point));
      return line && { does: 'choose', item: line.item + 1 };
    }
    default:
      return undefined;
  }
}
