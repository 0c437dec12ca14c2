// A sign beside the active cell where its formula can't show its result or something looks like a mistake, with the
// reason and what helps.

import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { seenSign } from '#pages/shared/surface/seen-sign.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { SpillCause } from '#xlsx/calculation/arrays/spill-cause.ts';
import type { CellCheck } from '#xlsx/calculation/audit/cell-checks.ts';

/**
 * These texts are for a formula whose array can't spill. They are keyed by the same cause names
 * that the worker reports, so the compiler asks for a text here as soon as a cause is added.
 */
const reasons: Readonly<Record<SpillCause['cause'], string>> = {
  table: tr('Arrays can’t spill within a table.'),
  tooBig: tr('The array would run over the edge of the sheet.'),
  notBlank: tr('Other cells stand where the array would spill.'),
  merged: tr('Merged cells stand where the array would spill.'),
};

/**
 * Used for the sign's title and also by the Error Checking command, which tells the same text as a
 * notice. A changed wording shows in both places.
 */
export const mistakes: Readonly<Record<CellCheck, string>> = {
  numberStoredAsText: tr('The number in this cell is stored as text.'),
  twoDigitTextYear: tr('This cell has a date as text, with a year of two digits.'),
  evalError: tr('The formula results in an error.'),
  calculatedColumn: tr('The formula differs from that of its table column.'),
  formula: tr('The formula differs from those in the cells around it.'),
  formulaRange: tr('The formula leaves out numbers beside the cells that it reads.'),
  unlockedFormula: tr('This cell has a formula, but it isn’t locked.'),
};

const circularReason = tr(
  'A formula needs its own result, directly or through other cells. It shows 0 until you change it. If it is meant so, switch on Iterative Calculation: Formulas, Calculation Options.',
);

export class CellHint {
  readonly element = document.createElement('button');
  readonly #view: SheetEditor;
  /**
   * Whether the present circle was already told. It falls back to false once no circle is
   * reported, so a later one is told again.
   */
  #told = false;

  constructor(view: SheetEditor) {
    this.#view = view;
    this.element.type = 'button';
    this.element.className = 'cell-hint';
    this.element.append(seenSign('!'));
    this.element.hidden = true;
    // Keeps the press from reaching the elements around the button, whose own pointer handlers
    // would otherwise get it too. The click still arrives, as it is a separate event.
    this.element.addEventListener('pointerdown', event => event.stopPropagation());
    this.element.addEventListener('click', () => this.#openMenu());
    view.client.state.subscribe(() => this.#show());
  }

  #show(): void {
    const sheet = this.#view.sheet;
    if (!sheet) return;
    const { spill, check } = sheet.formulas;
    // A spill cause wins over a check, so a cell that has both shows only why its array has no
    // room.
    const reason = spill ? reasons[spill] : check && mistakes[check];
    const { box, headings } = sheet;
    // The cell's corner may lie up to one pixel under the headings: with headings 40 wide, x = 39
    // still counts as seen, while 38 hides the sign.
    const isSeen = box.x + 1 >= headings.width && box.y + 1 >= headings.height;
    this.element.hidden = !reason || !isSeen || this.#view.typing.active;
    if (reason) {
      const scale = devicePixelRatio;
      this.element.title = reason;
      // The box is in device pixels and the style in CSS pixels, hence the division. The sign goes
      // left of the cell unless it would cover the row headings. At scale 2 with headings 80 wide,
      // a cell at 200 gives 100 - 22 = 78, which is past 40 and stays. A cell at 80 and 160 wide
      // gives 18, so the sign moves to its right, at 120 + 4 = 124.
      const before = box.x / scale - 22;
      const left = before >= headings.width / scale ? before : (box.x + box.width) / scale + 4;
      this.element.style.translate = `${left}px ${box.y / scale}px`;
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
    // An array without room gets one fixed entry, which its own command disables where no cells
    // can be selected. For mistakes, disabled commands are left out, so only what helps with this
    // check is listed.
    const ways = this.#view.sheet?.formulas.spill
      ? ['formula.obstructions']
      : ['checks.convert', 'checks.include', 'formula.evaluate', 'checks.ignore'].filter(
          id => listed.get(id)?.enabled !== false,
        );
    const entries = [reason.id, '', ...ways];
    openPopupMenu(
      this.element.closest<HTMLElement>('.sheet-view')!,
      { x: left, y: bottom + 2 },
      entries,
      listed,
      id => this.#view.host.run(id),
    );
  }
}
