// The element in which a text is shown and typed. It changes nothing by itself, except while an input method
// composes: every other input is reported, and comes back through `replace`.
import type { FindState } from '#pages/shared/find/find-state.ts';
import type { Selection } from './text-history.ts';

interface Typed {
  replace(inputType: string, selection: Selection, inserted: string): void;
  undo(): void;
  redo(): void;
  selected(): void;
}

const baseSize = 14;

export class TextSurface {
  readonly element = document.createElement('div');
  /** A line break at the end shows only when something follows it, so one more stands there always. */
  readonly #text = document.createTextNode('\n');
  readonly #typed: Typed;
  readonly #events = new AbortController();
  #selection: Selection = { start: 0, end: 0 };
  /** The selection of which the editor knows. */
  #told = this.#selection;
  #composing: { readonly selection: Selection; readonly replaced: string } | undefined;

  constructor(label: string, typed: Typed) {
    this.#typed = typed;
    const { element } = this;
    element.className = 'text-document';
    element.role = 'textbox';
    element.ariaLabel = label;
    element.ariaMultiLine = 'true';
    element.spellcheck = false;
    element.tabIndex = 0;
    element.append(this.#text);
    const options = { signal: this.#events.signal };
    element.addEventListener('beforeinput', event => this.#input(event), options);
    element.addEventListener('compositionstart', () => this.#compose(), options);
    element.addEventListener('compositionend', ({ data }) => this.#composed(data), options);
    for (const type of ['copy', 'cut'] as const)
      element.addEventListener(type, event => this.#copy(event), options);
    document.addEventListener('selectionchange', () => this.#followSelection(), options);
  }

  set readOnly(on: boolean) {
    const editable = on ? 'false' : 'plaintext-only';
    if (this.element.contentEditable !== editable) this.element.contentEditable = editable;
  }

  show(text: string): void {
    this.#text.data = `${text}\n`;
    this.#selection = { start: 0, end: 0 };
  }

  /** Shows another version of the text. Caret and view stay where `follow` says that their places are now. */
  showAnew(text: string, follow: (offset: number) => number): void {
    const { start, end } = this.selection();
    const hadSelection = this.#shownSelection() !== undefined;
    const seen = this.#firstSeen();
    const top = seen === undefined ? 0 : this.#topOf(seen);
    this.show(text);
    this.#selection = { start: follow(start), end: follow(end) };
    if (hadSelection) {
      const selected = getSelection()!;
      selected.removeAllRanges();
      selected.addRange(this.#range(this.#selection));
    }
    if (seen !== undefined) this.element.scrollTop += this.#topOf(follow(seen)) - top;
  }

  /** The offset of the text at the view's upper edge. */
  #firstSeen(): number | undefined {
    const { left, top } = this.element.getBoundingClientRect();
    const { paddingLeft } = getComputedStyle(this.element);
    const found = document.caretPositionFromPoint?.(left + Number.parseFloat(paddingLeft) + 1, top + 1);
    return found?.offsetNode === this.#text ? found.offset : undefined;
  }

  #topOf(offset: number): number {
    return this.#range({ start: offset, end: offset + 1 }).getBoundingClientRect().top;
  }

  replace(at: number, count: number, inserted: string): void {
    this.#text.replaceData(at, count, inserted);
  }

  /** As it stands in the page: the event that tells of a change comes later than the change. */
  selection(): Selection {
    if (!this.#composing) this.#selection = this.#shownSelection() ?? this.#selection;
    return this.#selection;
  }

  /** Selects and shows the place. */
  select({ start, end }: Selection): void {
    const most = this.#text.length - 1;
    this.#selection = { start: Math.min(start, most), end: Math.min(end, most) };
    if (!this.element.isConnected) return;
    const range = this.#range(this.#selection);
    // After a click in the ribbon the keyboard is there, but the page's selection is still here.
    if (document.activeElement === this.element || this.#shownSelection()) {
      const selected = getSelection()!;
      selected.removeAllRanges();
      selected.addRange(range);
    }
    this.#scrollTo(range);
  }

  focus(): void {
    if (document.activeElement === this.element) return;
    const selection = this.#selection;
    this.element.focus({ preventScroll: true });
    this.select(selection);
  }

  setZoom(zoom: number): void {
    this.element.style.fontSize = `${baseSize * zoom}px`;
  }

  setWrap(wraps: boolean): void {
    this.element.style.whiteSpace = wraps ? '' : 'pre';
  }

  /** Colors the matches of a search; no matches take the colors away. */
  mark(matches: readonly Selection[], find: FindState | undefined): void {
    const current = find?.current ? matches[find.current - 1] : undefined;
    if (matches.length === 0) CSS.highlights.delete('found');
    else CSS.highlights.set('found', new Highlight(...matches.map(match => this.#range(match))));
    if (current) CSS.highlights.set('found-current', new Highlight(this.#range(current)));
    else CSS.highlights.delete('found-current');
  }

  /** Takes in what an input method has not finished. */
  endComposition(): void {
    if (!this.#composing) return;
    this.element.blur();
    this.focus();
  }

  remove(): void {
    this.#events.abort();
    this.element.remove();
  }

  #input(event: InputEvent): void {
    if (event.inputType === 'insertCompositionText') return;
    event.preventDefault();
    const [target] = event.getTargetRanges();
    const selection = target ? this.#selectionOf(target) : this.selection();
    if (event.inputType === 'historyUndo') this.#typed.undo();
    else if (event.inputType === 'historyRedo') this.#typed.redo();
    else this.#typed.replace(event.inputType, selection, insertedText(event));
  }

  #compose(): void {
    const { start, end } = this.selection();
    this.#composing = { selection: { start, end }, replaced: this.#text.data.slice(start, end) };
  }

  /** The element took the composed text in by itself; that is taken back and typed anew, as a step of its own. */
  #composed(text: string): void {
    const composing = this.#composing;
    this.#composing = undefined;
    if (!composing) return;
    this.replace(composing.selection.start, text.length, composing.replaced);
    if (text || composing.replaced) this.#typed.replace('insertText', composing.selection, text);
  }

  #copy(event: ClipboardEvent): void {
    const { start, end } = this.selection();
    if (start === end) return;
    event.preventDefault();
    event.clipboardData?.setData('text/plain', this.#text.data.slice(start, end));
    if (event.type === 'cut') this.#typed.replace('deleteByCut', this.#selection, '');
  }

  #followSelection(): void {
    const { start, end } = this.#told;
    const selection = this.selection();
    if (selection.start === start && selection.end === end) return;
    this.#told = selection;
    this.#typed.selected();
  }

  #shownSelection(): Selection | undefined {
    const selected = getSelection();
    const isHere = selected?.rangeCount && this.element.contains(selected.anchorNode);
    return isHere ? this.#selectionOf(selected.getRangeAt(0)) : undefined;
  }

  #selectionOf(range: AbstractRange): Selection {
    const most = this.#text.length - 1;
    const offset = (node: Node, at: number) => Math.min(node === this.#text ? at : at === 0 ? 0 : most, most);
    return {
      start: offset(range.startContainer, range.startOffset),
      end: offset(range.endContainer, range.endOffset),
    };
  }

  #range({ start, end }: Selection): Range {
    const range = document.createRange();
    range.setStart(this.#text, start);
    range.setEnd(this.#text, end);
    return range;
  }

  #scrollTo(range: Range): void {
    const place = range.getBoundingClientRect();
    const view = this.element.getBoundingClientRect();
    const margin = 24;
    if (place.height === 0) return;
    if (place.top < view.top + margin) this.element.scrollTop -= view.top + margin - place.top;
    if (place.bottom > view.bottom - margin) this.element.scrollTop += place.bottom - view.bottom + margin;
    if (place.left < view.left + margin) this.element.scrollLeft -= view.left + margin - place.left;
    if (place.right > view.right - margin) this.element.scrollLeft += place.right - view.right + margin;
  }
}

function insertedText({ inputType, data, dataTransfer }: InputEvent): string {
  if (inputType === 'insertLineBreak' || inputType === 'insertParagraph') return '\n';
  return (data ?? dataTransfer?.getData('text/plain') ?? '').replace(/\r\n?/g, '\n');
}
