// A part of a header or footer while somebody types into it, over the page where it stands.
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import type { HeaderPlace } from '#pages/sheet/worker/pointer/tool.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';

/**
 * Lays a text area with a bar of field buttons over a part of a header or footer and hands the
 * typed text back. `open` fills it for one place, and leaving it by key, by blur or by opening
 * another place runs through `#end`. That reports the text only if it is wanted and differs from
 * what the place had. The held place tells whether there is anything to end.
 */
const fields = [
  ['Page', tr('Page Number')],
  ['Pages', tr('Number of Pages')],
  ['Date', tr('Date')],
  ['Time', tr('Time')],
  ['File', tr('File Name')],
  ['Tab', tr('Sheet Name')],
] as const;

export class HeaderField {
  readonly element = document.createElement('div');
  readonly #area = document.createElement('textarea');
  readonly #done: (place: HeaderPlace, text: string) => void;
  #place: HeaderPlace | undefined;

  /** `done` gets what was typed, when it differs and nobody gave it up; `typing` hears of each letter. */
  constructor(done: (place: HeaderPlace, text: string) => void, typing: () => void) {
    this.#done = done;
    this.#area.addEventListener('input', typing);
    this.element.className = 'header-field';
    this.element.hidden = true;
    this.#area.ariaLabel = tr('Header or footer');
    this.#area.spellcheck = false;
    const bar = document.createElement('div');
    bar.append(...fields.map(([name, label]) => this.#button(name, label)));
    this.element.append(this.#area, bar);
    this.#area.addEventListener('keydown', event => {
      // The text is handed over first, and the event goes on to the window, whose command then
      // finds it in place. Other keys are stopped here.
      if (isForWindow(event)) return this.#end(true);
      event.stopPropagation();
      if (event.key === 'Escape') this.#end(false);
      if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) this.#end(true);
    });
    this.#area.addEventListener('blur', () => this.#end(true));
  }

  /** `box` is where the part stands, in CSS pixels of the grid. */
  open(place: HeaderPlace, box: Box): void {
    // The area may keep its focus when another part is opened, so no blur would hand over the text
    // of the part before.
    this.#end(true);
    this.#place = place;
    const { style } = this.element;
    style.translate = `${box.x}px ${box.y}px`;
    style.width = `${box.width}px`;
    this.#area.style.height = `${box.height}px`;
    this.#area.style.textAlign = place.section;
    this.#area.value = place.text;
    this.element.classList.toggle('footer', place.name.endsWith('Footer'));
    this.element.hidden = false;
    this.#area.focus();
    this.#area.select();
  }

  #button(name: string, label: string): HTMLButtonElement {
    const button = document.createElement('button');
    button.type = 'button';
    button.textContent = label;
    // The field keeps the keys.
    button.addEventListener('pointerdown', event => event.preventDefault());
    button.addEventListener('click', () => {
      const { selectionStart, selectionEnd } = this.#area;
      this.#area.setRangeText(`&[${name}]`, selectionStart, selectionEnd, 'end');
      // `setRangeText` fires no event of its own, so `typing` would not hear of the inserted
      // field.
      this.#area.dispatchEvent(new Event('input'));
    });
    return button;
  }

  /** What the sheet doesn't have yet. */
  get typed(): { readonly place: HeaderPlace; readonly text: string } | undefined {
    const place = this.#place;
    const { value: text } = this.#area;
    return place && text !== place.text ? { place, text } : undefined;
  }

  #end(takes: boolean): void {
    // Read before the place is cleared, as `typed` gives nothing without one.
    const { typed } = this;
    if (!this.#place) return;
    // Cleared before hiding, which can blur the area and call this again: the second call must
    // find nothing to end.
    this.#place = undefined;
    this.element.hidden = true;
    if (takes && typed) this.#done(typed.place, typed.text);
  }
}
