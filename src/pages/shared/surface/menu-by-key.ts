// A menu that a key opens is for what is selected, wherever the field for text lies.
import type { Point } from './canvas-surface.ts';

/** Whether the menu key or Shift+F10 asked for it: no pointer tells then what is meant. */
export const isByKey = ({ button }: MouseEvent): boolean => button < 0;

/** Below the selected objects within `view`. */
export function belowSelected(view: HTMLElement): Point | undefined {
  const handles = view.querySelector('.object-handles:not([hidden])');
  if (!handles) return undefined;
  const { x, bottom } = handles.getBoundingClientRect();
  return { x: x + 8, y: bottom };
}
