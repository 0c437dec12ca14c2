// A field in which stretches of the text look different. Typing changes its text alone: what is new looks as what is
// around it.
import type { TextStretch } from '#shapes/text/type-text.ts';

export interface StyledRun {
  readonly text: string;
  readonly style: Readonly<Partial<Record<'font' | 'color' | 'textDecoration' | 'verticalAlign', string>>>;
}

export class StyledField {
  readonly element = document.createElement('div');

  constructor() {
    const { element } = this;
    element.contentEditable = 'plaintext-only';
    element.role = 'textbox';
    element.ariaMultiLine = 'true';
    element.addEventListener('input', () => this.#holdOpen());
  }

  get value(): string {
    return (this.element.textContent ?? '').replace(/\n$/, '');
  }

  show(runs: readonly StyledRun[]): void {
    const spans = runs.map(({ text, style }) => {
      const span = document.createElement('span');
      Object.assign(span.style, style);
      span.textContent = text;
      return span;
    });
    this.element.replaceChildren(...spans);
    this.#holdOpen();
  }

  /** A line break at the end shows only when something follows it, so one more stands there always. */
  #holdOpen(): void {
    const last = this.element.lastChild;
    if (last instanceof Text && last.data === '\n') return;
    this.element.append('\n');
  }

  /** Nothing while something else is selected. */
  get selection(): TextStretch | undefined {
    const selected = getSelection();
    const range = selected?.rangeCount ? selected.getRangeAt(0) : undefined;
    if (!range || !this.element.contains(range.commonAncestorContainer)) return undefined;
    const before = document.createRange();
    before.setStart(this.element, 0);
    before.setEnd(range.startContainer, range.startOffset);
    const from = before.toString().length;
    const most = this.value.length;
    return { from: Math.min(from, most), to: Math.min(from + range.toString().length, most) };
  }

  /** Puts the caret at a point of the window; nothing happens where that isn't in the field. */
  selectAt(x: number, y: number): void {
    const found = document.caretPositionFromPoint(x, y);
    if (!found || !this.element.contains(found.offsetNode)) return;
    getSelection()?.collapse(found.offsetNode, found.offset);
    // The line break that holds the field open isn't text.
    const { selection } = this;
    if (selection) this.select(selection);
  }

  select({ from, to }: TextStretch): void {
    const range = document.createRange();
    range.setStart(...this.#placeOf(from));
    range.setEnd(...this.#placeOf(to));
    const selected = getSelection();
    selected?.removeAllRanges();
    selected?.addRange(range);
  }

  #placeOf(offset: number): [Node, number] {
    const walker = document.createTreeWalker(this.element, NodeFilter.SHOW_TEXT);
    let left = offset;
    for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
      if (left <= node.length) return [node, left];
      left -= node.length;
    }
    return [this.element, this.element.childNodes.length];
  }
}
