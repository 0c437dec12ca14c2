// A field's code, typed where the field stands.
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

export class CodeEditor {
  readonly #view: WordView;
  #close: ((isTaken: boolean) => void) | undefined;

  constructor(view: WordView) {
    this.#view = view;
  }

  /** Enter, F9 and a click elsewhere take the code, Escape leaves the field as it was. */
  open(place: WordPosition, code: string, take: (code: string) => void): void {
    this.#close?.(true);
    const view = this.#view;
    const box = view.pages.caret(view.textPosition(place), view.nearPage);
    if (!box || view.readOnly) return;
    const field = document.createElement('input');
    field.className = 'field-code';
    field.ariaLabel = tr('Field codes');
    field.spellcheck = false;
    field.value = code;
    const fit = () => {
      field.size = Math.max(field.value.length + 1, 8);
    };
    fit();
    const { surface } = view.pages;
    field.style.transform = `translate(${box.x * surface.zoom}px, ${box.y * surface.zoom}px)`;
    const close = (isTaken: boolean) => {
      if (this.#close !== close) return;
      this.#close = undefined;
      const typed = field.value;
      field.remove();
      view.focus();
      if (isTaken) take(typed);
    };
    this.#close = close;
    field.addEventListener('input', fit);
    field.addEventListener('blur', () => close(true));
    field.addEventListener('keydown', event => {
      if (isForWindow(event)) return close(true);
      event.stopPropagation();
      if (!['Enter', 'F9', 'Escape'].includes(event.key)) return;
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
