// A field's code, typed where the field stands.
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import { editOnLeaving, paneHasKeyboard } from '#pages/shared/editor/pane-keyboard.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/** However near to the window's edge it stands, in pixels. */
const leastWidth = 240;

export class CodeEditor {
  readonly #view: WordEditor;
  #close: ((isTaken: boolean) => void) | undefined;

  constructor(view: WordEditor) {
    this.#view = view;
  }

  /** Enter, F9 and a click elsewhere take the code, Shift+Enter begins a line, Escape leaves the field as it was. */
  open(place: WordPosition, code: string, take: (code: string) => void): void {
    this.#close?.(true);
    const view = this.#view;
    const box = view.pages.caret(view.textPosition(place), view.nearPage);
    if (!box || view.readOnly) return;
    const field = document.createElement('textarea');
    field.className = 'field-code';
    field.ariaLabel = tr('Field codes');
    field.spellcheck = false;
    field.value = code;
    const held = field.value;
    const { surface } = view.pages;
    const { x, width } = surface.visible();
    field.style.maxWidth = `${Math.max(leastWidth, (x + width - box.x) * surface.zoom)}px`;
    field.style.transform = `translate(${box.x * surface.zoom}px, ${box.y * surface.zoom}px)`;
    const close = (isTaken: boolean) => {
      if (this.#close !== close) return;
      this.#close = undefined;
      const typed = field.value;
      field.remove();
      if (!paneHasKeyboard()) view.focus();
      // The box writes line ends in its own way.
      if (isTaken) take(typed === held ? code : typed);
    };
    this.#close = close;
    field.addEventListener('blur', ({ relatedTarget }) => editOnLeaving(relatedTarget, () => close(true)));
    field.addEventListener('keydown', event => {
      if (isForWindow(event)) return close(true);
      event.stopPropagation();
      if (!['Enter', 'F9', 'Escape'].includes(event.key) || (event.key === 'Enter' && event.shiftKey)) return;
      event.preventDefault();
      close(event.key !== 'Escape');
    });
    // The page would take the keyboard away.
    for (const press of ['pointerdown', 'mousedown'] as const)
      field.addEventListener(press, event => event.stopPropagation());
    surface.overlay.append(field);
    field.focus();
    field.setSelectionRange(code.length, code.length);
  }
}
