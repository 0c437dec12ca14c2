// The speaker's notes of the slide in front: written below it, with bold, italic and underlined words.
import { behind, correctionOf } from '#pages/shared/typing/corrections.ts';
import type {
  NotesBullet,
  NotesFormat,
  NotesMark,
  NotesMarkSet,
  SlideNotes,
} from '#pptx/deck-model/notes.ts';
import { tr } from '#types/tr.ts';
import { correctNotes } from './correct-notes.ts';

export interface WrittenNotes {
  readonly text: string;
  readonly marks: readonly NotesMark[];
}

/** Each look by the element that stands for it. */
const looks = { bold: 'b', italic: 'i', underline: 'u' } as const;
const keys: Readonly<Record<string, keyof typeof looks>> = { b: 'bold', i: 'italic', u: 'underline' };

/** Commands whose keys are the presentation's here, too; all others would change what is on the slide. */
const shared =
  'edit.undo edit.redo edit.find edit.replace pane.spelling slide.new show.start show.current show.presenter';

/** Under this name the style sheet colors what was searched for. */
const found = 'found-in-notes';

export interface NotesHandlers {
  /** What was put right is a step of its own. */
  write(notes: WrittenNotes, isCorrected: boolean): void;
  /** A person comes here with the keyboard. */
  entered(): void;
  /** The caret may stand in text of another look. */
  moved(): void;
}

export class NotesPane {
  readonly element = document.createElement('section');
  readonly #text = document.createElement('div');
  readonly #handlers: NotesHandlers;
  #shown: string | undefined;
  #isCorrecting = false;

  constructor(handlers: NotesHandlers) {
    this.#handlers = handlers;
    this.element.dataset.beside = shared;
    this.#text.addEventListener('focus', handlers.entered);
    for (const type of ['keyup', 'pointerup', 'blur']) this.#text.addEventListener(type, handlers.moved);
    this.element.className = 'slide-notes';
    const grip = document.createElement('div');
    grip.className = 'slide-notes-grip';
    grip.addEventListener('pointerdown', event => this.#resize(event, grip));
    this.element.append(grip, this.#text);
    this.#text.contentEditable = 'true';
    this.#text.spellcheck = true;
    this.#text.tabIndex = 0;
    this.#text.setAttribute('role', 'textbox');
    this.#text.setAttribute('aria-multiline', 'true');
    this.#text.setAttribute('aria-label', tr('Notes'));
    this.#text.dataset.prompt = tr('Click to add notes');
    this.#text.addEventListener('input', event => {
      const { isComposing, inputType, data } = event as InputEvent;
      if (isComposing) return;
      this.#changed();
      if (inputType === 'insertText' && data?.length === 1) this.#correct(correctionOf);
    });
    this.#text.addEventListener('compositionend', () => this.#changed());
    this.#text.addEventListener('keydown', event => this.#key(event));
    this.#text.addEventListener('paste', event => this.#paste(event));
  }

  get hasFocus(): boolean {
    return document.activeElement === this.#text;
  }

  /** How the selected notes look. */
  get looks(): NotesMarkSet {
    const on = Object.keys(looks).filter(look => document.queryCommandState(look));
    return Object.fromEntries(on.map(look => [look, true]));
  }

  /** Switches looks of the selected notes. */
  toggle(changed: readonly string[]): void {
    for (const look of changed) if (look in looks) document.execCommand(look);
    this.#handlers.moved();
  }

  set readOnly(on: boolean) {
    const editable = on ? 'false' : 'true';
    // Also the same value would have the browser look at its styles again, with each step to another slide.
    if (this.#text.contentEditable !== editable) this.#text.contentEditable = editable;
  }

  /** Marks a stretch that was searched for, and scrolls to it; the person goes on where they are. */
  mark(stretch: { readonly start: number; readonly end: number } | undefined): void {
    CSS.highlights.delete(found);
    if (!stretch) return;
    const range = document.createRange();
    let at = 0;
    for (const line of this.#text.children) {
      const walker = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
      for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
        const end = at + node.length;
        if (stretch.start >= at && stretch.start < end) range.setStart(node, stretch.start - at);
        if (stretch.end > at && stretch.end <= end) range.setEnd(node, stretch.end - at);
        at = end;
      }
      at++;
    }
    CSS.highlights.set(found, new Highlight(range));
    range.startContainer.parentElement?.scrollIntoView({ block: 'nearest' });
  }

  /** The edge above the notes is pulled up or down. */
  #resize(start: PointerEvent, grip: HTMLElement): void {
    start.preventDefault();
    grip.setPointerCapture(start.pointerId);
    const before = this.element.offsetHeight;
    const most = (this.element.parentElement?.offsetHeight ?? before) * 0.8;
    const follow = ({ clientY }: PointerEvent) => {
      const height = Math.max(40, Math.min(most, before + start.clientY - clientY));
      this.element.style.height = `${height}px`;
    };
    grip.addEventListener('pointermove', follow);
    grip.addEventListener('lostpointercapture', () => grip.removeEventListener('pointermove', follow), {
      once: true,
    });
  }

  /** Leaves the text alone that a person is just writing. */
  show(notes: SlideNotes | undefined): void {
    const { text = '', format, lang = '', languages = [] } = notes ?? {};
    if (this.#text.lang !== lang) this.#text.lang = lang;
    const key = JSON.stringify([text, format?.marks ?? []]);
    if (key === this.#shown) return;
    this.#shown = key;
    let start = 0;
    const lines = text.split('\n').map((line, index) => {
      const element = paragraph(line, start, format?.marks ?? [], format?.bullets[index]);
      const end = start + line.length;
      const own = languages.find(stretch => stretch.start < end && stretch.end > start);
      if (own) element.lang = own.lang;
      start = end + 1;
      return element;
    });
    this.#text.replaceChildren(...lines);
    this.#text.toggleAttribute('data-empty', text === '');
    if (this.hasFocus) getSelection()?.selectAllChildren(this.#text);
    if (this.hasFocus) getSelection()?.collapseToEnd();
  }

  #correct(find: typeof correctionOf): void {
    if (this.#isCorrecting) return;
    this.#isCorrecting = true;
    correctNotes(this.#text, find);
    this.#isCorrecting = false;
  }

  #changed(): void {
    const notes = writtenIn(this.#text);
    this.#shown = JSON.stringify([notes.text, notes.marks]);
    this.#text.toggleAttribute('data-empty', notes.text === '');
    this.#handlers.write(notes, this.#isCorrecting);
  }

  #key(event: KeyboardEvent): void {
    if (event.key === 'Enter' && !event.isComposing) this.#correct(behind);
    const look = keys[event.key.toLowerCase()];
    if (!look || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
    event.preventDefault();
    event.stopPropagation();
    document.execCommand(look);
  }

  /** Other programs' looks stay outside. */
  #paste(event: ClipboardEvent): void {
    event.preventDefault();
    const text = event.clipboardData?.getData('text/plain') ?? '';
    document.execCommand('insertText', false, text.replace(/\r\n?/g, '\n'));
  }
}

function paragraph(
  line: string,
  start: number,
  all: readonly NotesMark[],
  bullet: NotesBullet | null | undefined,
): HTMLElement {
  const element = document.createElement('p');
  if (bullet) element.dataset.bullet = 'char' in bullet ? bullet.char : '•';
  const end = start + line.length;
  const marks = all.filter(mark => mark.start < end && mark.end > start);
  const cuts = marks.flatMap(mark => [Math.max(mark.start, start), Math.min(mark.end, end)]);
  const places = [...new Set([start, ...cuts, end])].sort((a, b) => a - b);
  element.append(
    ...places.slice(0, -1).map((from, piece) => {
      const own = marks.filter(mark => mark.start <= from && mark.end > from);
      return (Object.keys(looks) as (keyof typeof looks)[])
        .filter(look => own.some(mark => mark[look]))
        .reduce<Node>(
          (inner, look) => {
            const around = document.createElement(looks[look]);
            around.append(inner);
            return around;
          },
          document.createTextNode(line.slice(from - start, places[piece + 1]! - start)),
        );
    }),
  );
  if (line === '') element.append(document.createElement('br'));
  return element;
}

/** The text and marks of what the browser made of a person's typing: paragraphs, or lines in no paragraph at all. */
function writtenIn(root: HTMLElement): WrittenNotes {
  let text = '';
  const marks: NotesMark[] = [];
  const lookOf = (element: Element): NotesMarkSet => {
    const tag = element.localName;
    const { fontWeight, fontStyle, textDecoration } = (element as HTMLElement).style;
    return {
      ...((tag === 'b' || tag === 'strong' || fontWeight === 'bold') && { bold: true }),
      ...((tag === 'i' || tag === 'em' || fontStyle === 'italic') && { italic: true }),
      ...((tag === 'u' || textDecoration.includes('underline')) && { underline: true }),
    };
  };
  const visit = (node: Node, look: NotesMarkSet) => {
    if (node instanceof Text) {
      const start = text.length;
      text += node.data;
      const last = marks.at(-1);
      const isSame =
        last?.end === start &&
        JSON.stringify({ ...last, start: 0, end: 0 }) === JSON.stringify({ start: 0, end: 0, ...look });
      if (isSame) marks[marks.length - 1] = { ...last, end: text.length };
      else if (Object.keys(look).length > 0 && node.data) marks.push({ start, end: text.length, ...look });
      return;
    }
    if (!(node instanceof Element)) return;
    const isParagraph = node.localName === 'p' || node.localName === 'div';
    if (isParagraph && node !== root.firstChild) text += '\n';
    // A break that only holds an empty paragraph open is no text.
    if (node.localName === 'br' && node.nextSibling) text += '\n';
    for (const child of node.childNodes) visit(child, { ...look, ...lookOf(node) });
  };
  for (const child of root.childNodes) visit(child, {});
  return { text, marks };
}

/** Puts text in the place of a stretch; it looks as the stretch did. */
export function replacedNotes(
  { text, format }: SlideNotes,
  { start, end }: { readonly start: number; readonly end: number },
  next: string,
): WrittenNotes {
  const grown = next.length - (end - start);
  const moved = (place: number) => (place <= start ? place : place >= end ? place + grown : start);
  return {
    text: text.slice(0, start) + next + text.slice(end),
    marks: (format?.marks ?? [])
      .map(mark => ({ ...mark, start: moved(mark.start), end: moved(mark.end) }))
      .filter(mark => mark.end > mark.start),
  };
}

/** The notes as the deck will have them. */
export function notesWith(before: SlideNotes | undefined, { text, marks }: WrittenNotes): SlideNotes {
  const lines = text.split('\n');
  const { format } = before ?? {};
  const next: NotesFormat = {
    marks,
    bullets: lines.map((_, index) => format?.bullets[index] ?? null),
    lineBreaks: lines.map(() => false),
    endMarks: lines.map(() => null),
  };
  return { partPath: before?.partPath ?? '', ...before, text, format: next };
}
