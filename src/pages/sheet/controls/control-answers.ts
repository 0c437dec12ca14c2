// What the page does for form controls that somebody presses: the list of a combo box, and a word about macros.

import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { ChoiceList } from '#pages/sheet/validation/choice-list.ts';
import type { ControlAnswer } from '#pages/sheet/worker/pointer/tool.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';

const lineHeight = 22;

export class ControlAnswers {
  readonly element = document.createElement('div');
  readonly #view: SheetEditor;
  readonly #list: ChoiceList;
  #open: string | undefined;
  #hasToldOfMacros = false;

  constructor(view: SheetEditor) {
    this.#view = view;
    this.element.className = 'control-choices';
    this.#list = new ChoiceList(
      (_, at) => view.do(view.client.run('chooseOnControl', this.#open!, { sel: at + 1 })),
      () => view.focus(),
    );
    this.element.append(this.#list.element);
  }

  /** `place` tells where a box of the window lies on the page. */
  take({ macro, choices }: ControlAnswer, place: (box: Box) => Box): void {
    if (macro && !this.#hasToldOfMacros) {
      this.#hasToldOfMacros = true;
      this.#view.host.notify(
        tr('Macros aren’t run. “{name}” stays in the file as it is.', { name: macro.replace(/^\[0\]!/, '') }),
      );
    }
    if (!choices || choices.items.length === 0) return;
    const { x, y, width, height } = place(choices.box);
    const { style } = this.element;
    style.translate = `${x}px ${y}px`;
    style.width = `${width}px`;
    style.height = `${height}px`;
    this.#list.element.style.maxHeight = `${choices.lines * lineHeight}px`;
    this.#open = choices.shapeId;
    this.#list.open(choices.items, choices.chosen - 1);
  }
}
