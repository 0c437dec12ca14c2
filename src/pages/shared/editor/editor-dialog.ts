// The dialog that is open over a document.
import type { ComponentType } from 'react';

interface Editor {
  /** Tells the frame at once. */
  tellFrame(): void;
  focus(): void;
}

/** One at a time; the document has the keyboard again when it closes. */
export class EditorDialog {
  readonly #editor: Editor;
  #shown: ComponentType | undefined;

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  get shown(): ComponentType | undefined {
    return this.#shown;
  }

  /** Nothing closes it. */
  open(dialog: ComponentType | undefined): void {
    this.#shown = dialog;
    this.#editor.tellFrame();
    if (!dialog) this.#editor.focus();
  }
}
