// A field over the cells in which something else than a cell is written: a note, or the text of a shape.
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';

/**
 * Keys, clicks and the clipboard stay within it. Escape, as whatever takes the keyboard away, ends the writing; so do Save,
 * Print and Close, which then find what was written.
 */
export function fieldOverCells<Field extends HTMLElement>(
  field: Field,
  className: string,
  label: string,
  end: () => void,
): Field {
  field.className = className;
  field.hidden = true;
  field.dataset.beside = '';
  field.ariaLabel = label;
  for (const type of ['pointerdown', 'mousedown', 'contextmenu', 'wheel', 'copy', 'cut', 'paste'])
    field.addEventListener(type, event => event.stopPropagation());
  field.addEventListener('keydown', event => {
    if (isForWindow(event)) return end();
    event.stopPropagation();
    if (event.key !== 'Escape' || event.isComposing) return;
    event.preventDefault();
    end();
  });
  return field;
}
