// The field over the active cell: it stands where the cell's text does, and grows with what is typed.
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import { setFieldFont } from './field-font.ts';
import { FormulaField } from './formula-field.ts';

export class CellField extends FormulaField {
  #vertical: CellStyle['vertical'] = 'bottom';
  #isRightToLeft = false;

  constructor(label: string) {
    super(label);
    this.element.classList.add('cell-field');
  }

  /** Puts it over the active cell. */
  cover({ box, style, view, zoom }: SheetState, scale: number): void {
    const { element } = this;
    const { x, y, width, height } = box;
    const { font, horizontal, vertical } = style;
    const { rightToLeft } = view;
    this.#vertical = vertical;
    this.#isRightToLeft = rightToLeft;
    // It grows with its text, away from where the sheet begins.
    const left = rightToLeft ? `calc(${(x + width) / scale}px - 100%)` : `${x / scale}px`;
    element.style.translate = `${left} ${y / scale}px`;
    element.style.minWidth = `${width / scale - 1}px`;
    element.style.minHeight = `${height / scale - 1}px`;
    setFieldFont(element, font, zoom);
    const isStated = horizontal === 'left' || horizontal === 'center' || horizontal === 'right';
    element.style.textAlign = isStated ? horizontal : rightToLeft ? 'right' : 'left';
  }

  /** Makes it as large as its text, as far as the window goes; until then the text stands where its cell shows it. */
  fit(): void {
    const { element } = this;
    const { style } = element;
    style.width = style.height = '';
    style.setProperty('--above', '0');
    const { width, height } = this.size();
    const { clientWidth } = element.parentElement!;
    const room = this.#isRightToLeft ? clientWidth : clientWidth - element.offsetLeft;
    style.width = `${Math.min(width + 12, room)}px`;
    style.height = `${height}px`;
    const above = { top: 0, center: 0.5 }[this.#vertical as string] ?? 1;
    style.setProperty('--above', `${Math.max(element.offsetHeight - height, 0) * above}px`);
  }

  /** It waits over its cell for the next entry. */
  close(): void {
    const { element } = this;
    element.classList.remove('open');
    element.style.width = element.style.height = '';
    this.show('');
    this.color([]);
  }
}
