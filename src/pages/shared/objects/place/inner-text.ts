// Types into what is chosen within a selected object, such as the title of a chart, in a field that lies over it.
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import { editOnLeaving } from '#pages/shared/editor/pane-keyboard.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { placeInRoom, settleText, type TextRoom, typedColors } from './typed-look.ts';

export interface InnerText {
  readonly value: string;
  /** The height of its letters, as a fraction of the object's height. */
  readonly size: number;
  /** Where and how it stands in several lines; without it, the field grows around the middle of what is chosen. */
  readonly room?: TextRoom;
  /** The look of letters in a single place; without it, they are plain. */
  readonly letters?: Omit<TextRoom, 'box' | 'align'> & {
    /** In degrees, to the right. */
    readonly turn: number;
  };
  /** What the field surrounds where that isn't all of what is chosen. */
  readonly box?: Box;
  take(value: string): void;
}

/** The commands whose keys mean the letters of what is chosen, also while its text is typed. */
export const letterKeys = 'font.bold font.italic font.underline font.grow font.shrink';

/** Beside the letters, in pixels: as in surface.css. */
const inset = 7;

export class InnerTextField {
  readonly #surface: ObjectSurface;
  readonly #element = document.createElement('textarea');
  #open: InnerText | undefined;
  #presses = new AbortController();
  /** Of its letters, while they fit. */
  #size = 0;
  /** Where the keyboard goes on afterwards. */
  #before: Element | null = null;

  constructor(surface: ObjectSurface) {
    this.#surface = surface;
    const element = this.#element;
    element.className = 'inner-text';
    element.ariaLabel = tr('Text');
    element.dataset.beside = letterKeys;
    element.addEventListener('blur', ({ relatedTarget }) => editOnLeaving(relatedTarget, () => this.#take()));
    element.addEventListener('input', () => this.#settle());
    for (const type of ['pointerdown', 'mousedown', 'contextmenu', 'wheel', 'copy', 'cut', 'paste'])
      element.addEventListener(type, event => event.stopPropagation());
    element.addEventListener('keydown', event => {
      const leaves = isForWindow(event);
      // The window has those for letters, and leaves all others to the field.
      if (!(leaves || event.ctrlKey || event.metaKey)) event.stopPropagation();
      const isNewLine = event.key === 'Enter' && (event.shiftKey || this.#open?.room !== undefined);
      const ends = ['Escape', 'Tab', 'Enter'].includes(event.key) && !isNewLine;
      if (event.isComposing || !(leaves || ends)) return;
      if (!leaves) event.preventDefault();
      this.#element.blur();
      if (this.#before instanceof HTMLElement) this.#before.focus({ preventScroll: true });
    });
  }

  get isOpen(): boolean {
    return this.#open !== undefined;
  }

  /** `typed` takes the place of what the text says; `object` is the object's place on the surface. */
  open(text: InnerText, frame: ObjectFrame, object: Box, typed?: string): void {
    const element = this.#element;
    this.#open = text;
    this.#before = document.activeElement;
    this.#surface.overlay.append(element);
    this.#endAtPress();
    element.value = typed ?? text.value;
    this.follow(frame, object);
    element.focus({ preventScroll: true });
    if (typed === undefined) element.select();
  }

  /** A press beside it selects something else before the keyboard leaves: the text is for what was selected until then. */
  #endAtPress(): void {
    this.#presses.abort();
    this.#presses = new AbortController();
    const { signal } = this.#presses;
    const press = ({ target }: Event) => target !== this.#element && this.#take();
    this.#surface.element.parentElement?.addEventListener('pointerdown', press, { capture: true, signal });
  }

  /** The object stands elsewhere on the surface now, such as after a pane opened beside it, or its text has another look. */
  follow(frame: ObjectFrame, object: Box, now?: InnerText): void {
    if (!this.#open) return;
    const { value, take } = this.#open;
    const text = now ? { ...now, value, take } : this.#open;
    this.#open = text;
    this.#element.style.cssText = '';
    if (text.room) this.#fill(text.room, frame, text.size * object.height);
    else this.#surroundMiddle(text, frame, object);
    this.#settle();
  }

  /** What stood there is covered, and what is typed wraps before it leaves the object. */
  #surroundMiddle({ size, letters }: InnerText, frame: ObjectFrame, object: Box): void {
    const { style } = this.#element;
    const { turn = 0, ground } = letters ?? {};
    const isTurned = Math.abs(Math.sin((turn * Math.PI) / 180)) > 0.7;
    const { x, y, width, height } = frame;
    this.#surface.place(this.#element, { ...frame, x: x + width / 2, y: y + height / 2 });
    const zoom = parseFloat(style.height) / height;
    const [along, room] = isTurned ? [height, object.height] : [width, object.width];
    style.transform += ` translate(-50%, -50%) rotate(${turn}deg)`;
    style.width = 'max-content';
    style.height = '';
    style.minWidth = `${along * zoom + 2 * inset}px`;
    style.maxWidth = `${Math.max(room, along) * zoom + 2 * inset}px`;
    style.whiteSpace = 'pre-wrap';
    const pixels = size * object.height * zoom;
    if (letters) {
      style.font = fontCss({ ...letters, size: pixels });
      Object.assign(style, typedColors(letters.color, ground));
    } else style.fontSize = `${pixels}px`;
  }

  #fill(room: TextRoom, frame: ObjectFrame, size: number): void {
    const { style } = this.#element;
    this.#size = placeInRoom(this.#surface, this.#element, room, frame, size);
    Object.assign(style, typedColors(room.color, room.ground));
    style.whiteSpace = 'pre-wrap';
    style.overflow = 'hidden';
    style.setProperty('field-sizing', 'fixed');
  }

  /** Letters that don't fit get smaller, as the shape will have them. */
  #settle(): void {
    if (!this.#open?.room) return;
    const { style } = this.#element;
    style.paddingTop = '0';
    for (let size = this.#size; size > 1; size *= 0.94) {
      style.fontSize = `${size}px`;
      if (this.#element.scrollHeight <= this.#element.clientHeight) break;
    }
    settleText(this.#element, 'center');
  }

  #take(): void {
    const open = this.#open;
    if (!open) return;
    this.#open = undefined;
    this.#presses.abort();
    this.#element.remove();
    const { value } = this.#element;
    if (value !== open.value) open.take(value);
  }
}
