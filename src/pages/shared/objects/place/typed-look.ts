// How a field looks that lies over the text of a shape while somebody types into it.
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { parseCssColor } from '#drawing/colors/color-text.ts';
import { contrastRatio } from '#drawing/colors/luminance.ts';
import type { TextAlign } from '#drawing/model/text.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { Box } from '#types/scene.ts';

/** Where a text stands that fills a shape, and the look of its letters. */
export interface TextRoom {
  /** In fractions of the object's frame. */
  readonly box: Box;
  readonly family: string;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly color: string;
  readonly ground: string | undefined;
  readonly align: TextAlign;
}

/**
 * Puts an element there, with letters as high as `size` on the surface; `frame` is the room's. Answers their height in pixels.
 */
export function placeInRoom(
  surface: ObjectSurface,
  element: HTMLElement,
  { family, bold, italic, color, align }: TextRoom,
  frame: Box,
  size: number,
): number {
  const { style } = element;
  surface.place(element, frame);
  const height = (size * parseFloat(style.height)) / frame.height;
  style.font = fontCss({ family, size: height, bold, italic, color });
  style.textAlign = align;
  return height;
}

/** Between the shape's edge and its text, in pixels. */
const inset = 6;

/** As the shape shows them, as far as the letters can be read then. What lies below the field isn't seen. */
export function typedColors(letters: string, fill = '#ffffff'): Record<'color' | 'background', string> {
  const [color, ground] = [onPaper(letters), onPaper(fill)];
  if (contrastRatio(color, ground) > 1.3) return { color, background: ground };
  return { color, background: contrastRatio(color, '#ffffff') > 1.3 ? '#ffffff' : '#595959' };
}

function onPaper(text: string): string {
  const { rgb, alpha } = parseCssColor(text) ?? { rgb: [0, 0, 0], alpha: 1 };
  const [red, green, blue] = rgb.map(part => part * alpha + 1 - alpha) as [number, number, number];
  return hexOf([red, green, blue]);
}

/** The text stands as high in the field as it does in the shape. */
export function settleText(field: HTMLElement, vertical: 'top' | 'center' | 'bottom'): void {
  const { height } = field.style;
  field.style.paddingTop = field.style.height = '0';
  const needed = field.scrollHeight;
  field.style.height = height;
  const room = field.clientHeight - needed;
  field.style.paddingTop = `${Math.max(vertical === 'top' ? inset : vertical === 'center' ? room / 2 : room, 0)}px`;
}
