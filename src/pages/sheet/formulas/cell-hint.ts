// A sign beside the active cell where its formula can't show its result, with the reason and what helps.
import { openPopupMenu } from '#pages/shared/popup-menu.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import type { SpillCause } from '#xlsx/calculation/spill-cause.ts';

const reasons: Readonly<Record<SpillCause['cause'], string>> = {
  table: tr('Arrays can’t spill within a table.'),
  tooBig: tr('The array would run over the edge of the sheet.'),
  notBlank: tr('Other cells stand where the array would spill.'),
  merged: tr('Merged cells stand where the array would spill.'),
};

const circularReason = tr(
  'A formula needs its own result, directly or through other cells. It shows 0 until you change it.',
);

export class CellHint {
  readonly element = document.createElement('button');
  readonly #view: SheetView;
  #told = false;

  constructor(view: SheetView) {
    this.#view = view;
    this.element.type = 'button';
    this.element.className = 'cell-hint';
    this.element.textContent = '!';
    this.element.hidden = true;
    this.element.addEventListener('pointerdown', event => event.stopPropagation());
    this.element.addEventListener('click', () => this.#openMenu());
    view.client.state.subscribe(() => this.#show());
  }

  #show(): void {
    const sheet = this.#view.sheet;
    const spill = sheet?.formulas.spill;
    this.element.hidden = !spill || this.#view.typing.active;
    if (!sheet) return;
    if (spill) {
      const scale = devicePixelRatio;
      const { x, y, height } = sheet.box;
      this.element.title = this.element.ariaLabel = reasons[spill];
      const left = x / scale - 22;
      const isBeside = left >= sheet.headings.width / scale;
      this.element.style.translate = isBeside
        ? `${left}px ${y / scale}px`
        : `${x / scale}px ${(y + height) / scale + 2}px`;
    }
    const isCircular = sheet.formulas.circular !== undefined;
    if (isCircular && !this.#told) this.#view.host.notify(circularReason);
    this.#told = isCircular;
  }

  #openMenu(): void {
    const { commands } = this.#view.state();
    const reason = { id: 'hint.reason', label: this.element.title, enabled: false, run: () => {} };
    const listed = new Map([...commands, [reason.id, reason]]);
    const { left, bottom } = this.element.getBoundingClientRect();
    const entries = [reason.id, '', 'formula.obstructions'];
    openPopupMenu(
      this.element.closest<HTMLElement>('.sheet-view')!,
      { x: left, y: bottom + 2 },
      entries,
      listed,
      id => this.#view.host.run(id),
    );
  }
}
