// A field over the cells in which something else than a cell is written: a note, or the text of a shape.
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';

/**
 * Keys, clicks and the clipboard stay within it. Escape, as whatever takes the keyboard away, ends the writing; so do Save,
 * Print and Close, which then find what was written.
 */
export function fieldOverCells(view: SheetEditor, className: string, label: string): HTMLTextAreaElement {
  const field = document.createElement('textarea');
  field.className = className;
  field.hidden = true;
  field.dataset.beside = '';
  field.ariaLabel = label;
  for (const type of ['pointerdown', 'mousedown', 'contextmenu', 'wheel', 'copy', 'cut', 'paste'])
    field.addEventListener(type, event => event.stopPropagation());
  field.addEventListener('keydown', event => {
    if (isForWindow(event)) return view.focus();
    event.stopPropagation();
    if (event.key !== 'Escape' || event.isComposing) return;
    event.preventDefault();
    view.focus();
  });
  return field;
}
