// The names of sections between the small pictures of slides: they fold their slides away, and are renamed in place.
import type { DeckSection } from '#pptx/deck-model/deck.ts';
import { tr } from '#types/tr.ts';

/**
 * Places a list item with a fold button, a name field and a slide count before each section's
 * first slide, and turns events on it into calls of these handlers. `show` lays everything out
 * from the sections and slide elements it gets and remembers both, so that folding can run it
 * again without the caller. Fold state is kept here by section id. A new name only goes out
 * through `rename`, and the sections held here change with the next `show`.
 */
export interface SectionHandlers {
  /** All slides of the section are chosen. */
  choose(section: number): void;
  rename(section: number, name: string): void;
  menu(section: number, event: MouseEvent): void;
}

interface PlacedSection {
  readonly index: number;
  readonly header: HTMLElement;
  /** Its first slide, and the one behind its last. */
  readonly first: number;
  readonly end: number;
}

interface Header {
  readonly element: HTMLElement;
  readonly fold: HTMLButtonElement;
  readonly name: HTMLInputElement;
  readonly count: HTMLElement;
}

export class SectionHeaders {
  readonly #host: HTMLElement;
  readonly #handlers: SectionHandlers;
  readonly #folded = new Set<string>();
  /**
   * Headers belong to positions, not to sections: the one at 2 shows whatever section is third
   * now. That is why listeners may hold on to their index.
   */
  #all: Header[] = [];
  #sections: readonly DeckSection[] = [];
  #slides: readonly HTMLElement[] = [];

  constructor(host: HTMLElement, handlers: SectionHandlers) {
    this.#host = host;
    this.#handlers = handlers;
  }

  /** Puts each name before the first slide of its section. */
  show(sections: readonly DeckSection[], slides: readonly HTMLElement[]): void {
    this.#sections = sections;
    this.#slides = slides;
    for (const gone of this.#all.splice(sections.length)) gone.element.remove();
    // Every slide is shown first, so those that left a folded section come back; the loop below
    // hides again what is still folded.
    for (const slide of slides) slide.hidden = false;
    // Counts the slides passed so far: sections of 2 and 3 slides get their names before slides 0
    // and 2. This needs sections that follow the order of the deck without gaps.
    let next = 0;
    for (const [index, section] of sections.entries()) {
      const header = (this.#all[index] ??= this.#add(index));
      const isFolded = this.#folded.has(section.id);
      const before = slides[next] ?? null;
      // A header already in place is left alone, as moving an element takes the focus from a field
      // inside it.
      if (header.element.parentElement !== this.#host || header.element.nextElementSibling !== before)
        this.#host.insertBefore(header.element, before);
      if (document.activeElement !== header.name) header.name.value = section.name;
      header.fold.setAttribute('aria-expanded', String(!isFolded));
      header.count.textContent = String(section.slides.length);
      for (const slide of section.slides) if (slides[slide]) slides[slide].hidden = isFolded;
      next += section.slides.length;
    }
  }

  /** The section at a height of the window; nothing in a deck without any. */
  at(clientY: number): PlacedSection | undefined {
    if (this.#sections.length === 0) return undefined;
    // The section sought is the one before the first header that starts lower. With tops at 0, 200
    // and 500, a height of 250 finds 2 and gives section 1. Above the first header it is section
    // 0, and with no header below, the last.
    const below = this.#all.findIndex(({ element }) => element.getBoundingClientRect().top > clientY);
    const index = Math.max(0, (below < 0 ? this.#all.length : below) - 1);
    const counts = this.#sections.map(({ slides }) => slides.length);
    const first = counts.slice(0, index).reduce((sum, count) => sum + count, 0);
    return { index, header: this.#all[index]!.element, first, end: first + counts[index]! };
  }

  /** Lets a person write over the name of a section. */
  edit(section: number): void {
    const { name } = this.#all[section] ?? {};
    if (!name) return;
    name.readOnly = false;
    name.focus();
    name.select();
  }

  foldAll(isFolded: boolean): void {
    this.#folded.clear();
    if (isFolded) for (const { id } of this.#sections) this.#folded.add(id);
    this.show(this.#sections, this.#slides);
  }

  #add(index: number): Header {
    const element = document.createElement('li');
    const fold = document.createElement('button');
    const name = document.createElement('input');
    const count = document.createElement('span');
    element.className = 'slide-section';
    element.setAttribute('role', 'presentation');
    fold.type = 'button';
    fold.tabIndex = -1;
    fold.setAttribute('aria-label', tr('Fold Section'));
    name.readOnly = true;
    name.tabIndex = -1;
    name.setAttribute('aria-label', tr('Name of the Section'));
    element.append(fold, name, count);
    fold.addEventListener('click', () => this.#toggle(index));
    name.addEventListener('dblclick', () => this.edit(index));
    name.addEventListener('blur', () => this.#renamed(index));
    element.addEventListener('mousedown', event => {
      // While the name is read-only, a press must not put the focus into it; during editing the
      // browser places the caret as usual.
      if (!name.readOnly) return;
      // Keys go on to the slides.
      event.preventDefault();
      this.#host.focus({ preventScroll: true });
    });
    element.addEventListener('keydown', event => {
      // Editing keys with Ctrl, such as C or Z, count as typing and stay in the field; other
      // combinations bubble on.
      const isShortcut = (event.ctrlKey || event.metaKey) && !/^[acvxyz]$/i.test(event.key);
      if (name.readOnly || isShortcut) return;
      event.stopPropagation();
      // The old name is put back before the focus leaves, so the blur that follows finds nothing
      // to rename.
      if (event.key === 'Escape') name.value = this.#sections[index]?.name ?? '';
      if (event.key === 'Escape' || event.key === 'Enter') this.#host.focus();
    });
    element.addEventListener('pointerdown', event => {
      event.stopPropagation();
      if (event.target !== fold && name.readOnly && event.button === 0) this.#handlers.choose(index);
    });
    element.addEventListener('contextmenu', event => {
      event.stopPropagation();
      this.#handlers.menu(index, event);
    });
    return { element, fold, name, count };
  }

  #toggle(index: number): void {
    const { id } = this.#sections[index]!;
    // `delete` tells whether the id was there, so one line both unfolds and decides whether to
    // fold.
    if (!this.#folded.delete(id)) this.#folded.add(id);
    this.show(this.#sections, this.#slides);
  }

  /**
   * Runs on every blur, also of a name that was only read; `readOnly` tells the two apart and must
   * be looked at before it is set again.
   */
  #renamed(index: number): void {
    const { name } = this.#all[index]!;
    const before = this.#sections[index]?.name ?? '';
    const isEdited = !name.readOnly;
    name.readOnly = true;
    name.setSelectionRange(0, 0);
    const next = name.value.trim();
    if (isEdited && next && next !== before) this.#handlers.rename(index, next);
    else name.value = before;
  }
}
