// A text field whose formula has colored references: the colors lie behind the field's own, unseen text.
import type { TextRun } from '#xlsx/model/cell.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import type { ColoredPart } from './formula-text.ts';

/** All that a font changes but widths: the caret stands where the field's own, plain text has it. */
function showFont(style: CSSStyleDeclaration, { color, bold, underline, strike }: CellFont): void {
  if (color) style.color = color;
  if (bold) style.webkitTextStroke = '0.5px';
  style.textDecoration = [underline && 'underline', strike && 'line-through'].filter(Boolean).join(' ');
}

export class FormulaField {
  readonly element = document.createElement('div');
  readonly area = document.createElement('textarea');
  readonly #colors = document.createElement('div');

  constructor(label: string) {
    this.element.className = 'formula-field';
    this.#colors.className = 'formula-colors';
    this.#colors.ariaHidden = 'true';
    this.area.ariaLabel = label;
    this.area.spellcheck = false;
    this.area.autocapitalize = 'off';
    this.area.autocomplete = 'off';
    this.area.rows = 1;
    this.element.append(this.#colors, this.area);
    this.area.addEventListener('scroll', () => {
      this.#colors.scrollTop = this.area.scrollTop;
      this.#colors.scrollLeft = this.area.scrollLeft;
    });
  }

  get text(): string {
    return this.area.value;
  }

  get caret(): number {
    return this.area.selectionEnd;
  }

  /** The caret stays where it is unless a place is given. */
  show(text: string, caret?: number): void {
    if (this.area.value !== text) this.area.value = text;
    if (caret !== undefined) this.area.setSelectionRange(caret, caret);
  }

  color(parts: readonly (ColoredPart | TextRun)[]): void {
    this.#colors.replaceChildren(
      ...parts.map(part => {
        const shown = document.createElement('span');
        shown.textContent = part.text;
        if ('color' in part && part.color) shown.style.color = part.color;
        if ('font' in part && part.font) showFont(shown.style, part.font);
        return shown;
      }),
      // A line break at the end makes a new line only with something behind it.
      '\u200b',
    );
  }

  /** As wide and high as its text, in CSS pixels. */
  size(): { readonly width: number; readonly height: number } {
    return { width: this.#colors.scrollWidth, height: this.#colors.scrollHeight };
  }
}
