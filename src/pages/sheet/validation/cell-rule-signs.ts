// What stands beside the active cell when there is a rule for it: the arrow of its list, and what to enter.

import { hangWithin } from '#pages/shared/surface/hang-within.ts';
import { seenSign } from '#pages/shared/surface/seen-sign.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { totalChoices } from '#pages/sheet/tables/total-choices.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
import { ChoiceList } from './choice-list.ts';

/**
 * Lays a box over the active cell that holds the list arrow, the input prompt and the list itself.
 * show places the box and decides from the given state what is seen; openList fills the list, and
 * a chosen text goes through #take to the sheet.
 */
export class CellRuleSigns {
  readonly element = document.createElement('div');
  readonly #arrow = document.createElement('button');
  readonly #prompt = document.createElement('div');
  readonly #list: ChoiceList;
  readonly #view: SheetEditor;

  constructor(view: SheetEditor) {
    this.#view = view;
    this.element.className = 'cell-rule';
    this.#arrow.type = 'button';
    this.#arrow.append(seenSign('▾'));
    this.#arrow.title = tr('Choose from a list (Alt+Down)');
    this.#arrow.tabIndex = -1;
    // The press is handled on pointerdown, before a change of focus could blur the open list and
    // close it, so isOpen still tells whether this press closes or opens the list.
    this.#arrow.addEventListener('pointerdown', event => {
      event.preventDefault();
      event.stopPropagation();
      if (this.#list.isOpen) this.#list.close();
      else view.do(this.openList());
    });
    this.#prompt.className = 'cell-prompt';
    this.#list = new ChoiceList(
      text => view.do(this.#take(text)),
      () => view.focus(),
    );
    this.element.append(this.#arrow, this.#prompt, this.#list.element);
  }

  show({ rule, box, headings, table }: SheetState, scale: number): void {
    const { style } = this.element;
    // One pixel of tolerance: with headings 40 wide, a cell at x 39 still counts as seen, while
    // one at 38 lies under them and gets no signs.
    const isSeen = box.x + 1 >= headings.width && box.y + 1 >= headings.height;
    const isTyping = this.#view.typing.active;
    // Dividing takes the zoom out: at a scale of 1.5, an x of 150 becomes 100px.
    style.translate = `${box.x / scale}px ${box.y / scale}px`;
    style.width = `${box.width / scale}px`;
    style.height = `${box.height / scale}px`;
    this.#arrow.hidden = !(rule?.hasList || table?.onTotal) || !isSeen || isTyping;
    this.#prompt.hidden = !rule?.prompt || !isSeen || isTyping;
    if (!rule?.prompt) return;
    const title = document.createElement('b');
    title.textContent = rule.prompt.title;
    this.#prompt.replaceChildren(...(rule.prompt.title ? [title] : []), rule.prompt.text);
    hangWithin(this.#prompt, this.#prompt.closest('.grid-overlay'));
  }

  /** A total row's cells choose what is calculated; all others take what is chosen. */
  #take(text: string): Promise<unknown> {
    // The label is matched back to its pair in totalChoices, whose first part is the function to
    // calculate. A text without a match is entered as if typed.
    const { sheet, client, typing } = this.#view;
    const total = sheet?.table?.onTotal && totalChoices.find(([, label]) => label === text);
    return total ? client.edit({ op: 'total_table_column', function: total[0] }) : typing.enter(text);
  }

  /** The cell's own list, or what stands in the cells around it. */
  async openList(): Promise<void> {
    const { client, sheet } = this.#view;
    if (sheet?.table?.onTotal) {
      this.#list.open(
        totalChoices.map(([, label]) => label),
        '',
      );
      return;
    }
    const choices = await client.run('choicesForCell');
    // The state is read again here, since the sheet taken before the wait may be out of date.
    // Without choices the list stays closed.
    if (choices.length > 0) this.#list.open(choices, this.#view.sheet?.input ?? '');
  }
}
