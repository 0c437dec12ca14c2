// Small pictures of the layouts on which slides can stand, for the galleries of the ribbon.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';

const width = 112;

function notDrawn(error: unknown): string {
  console.error('A layout has no picture:', error);
  return '';
}

/** The names of the masters by their ids; those that share one are numbered. */
function designNames(layouts: readonly SlideLayout[]): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  for (const { masterId, masterName } of layouts) {
    if (names.has(masterId)) continue;
    const taken = new Set(names.values());
    let [name, number] = [masterName, 1];
    while (taken.has(name)) name = `${masterName} (${++number})`;
    names.set(masterId, name);
  }
  return names;
}

/** One layout after the other is drawn while nobody waits for anything else. */
export class LayoutPictures {
  readonly #session: DeckSession;
  readonly #changed: () => void;
  /** Empty for a layout that can't be drawn: nobody tries it again. */
  readonly #pictures = new WeakMap<SlideLayout, string>();
  /** The layouts beside the slide's own: only they are drawn. */
  #own: readonly SlideLayout[] = [];
  #shown:
    | {
        readonly layouts: readonly SlideLayout[];
        readonly master: string | undefined;
        readonly choices: readonly Choice[];
      }
    | undefined;
  #isDrawing = false;
  #isClosed = false;

  constructor(session: DeckSession, changed: () => void) {
    this.#session = session;
    this.#changed = changed;
  }

  /** Those of the slide's own master come first; the same list until something changes. */
  choices(slide: Slide | undefined): readonly Choice[] {
    const { layouts } = this.#session.deck.state();
    const master = layouts.find(({ id }) => id === slide?.layoutId)?.masterId ?? layouts[0]?.masterId;
    if (this.#shown?.layouts !== layouts || this.#shown.master !== master) {
      this.#own = layouts.filter(({ masterId }) => masterId === master);
      const listed = [...this.#own, ...layouts.filter(({ masterId }) => masterId !== master)];
      const designs = designNames(listed);
      const choices = listed.map(layout => ({
        ...this.#choiceOf(layout),
        // Their layouts have the same names.
        ...(designs.size > 1 && { group: designs.get(layout.masterId)! }),
      }));
      this.#shown = { layouts, master, choices };
    }
    void this.#draw();
    return this.#shown.choices;
  }

  close(): void {
    this.#isClosed = true;
  }

  #choiceOf(layout: SlideLayout): Choice {
    const picture = this.#pictures.get(layout);
    return { value: layout.partPath, label: layout.layoutName, ...(picture && { picture }) };
  }

  #next(): SlideLayout | undefined {
    return this.#own.find(layout => !this.#pictures.has(layout));
  }

  async #draw(): Promise<void> {
    if (this.#isDrawing) return;
    this.#isDrawing = true;
    try {
      for (let next = this.#next(); next && !this.#isClosed; next = this.#next()) {
        await new Promise(idle => requestIdleCallback(idle));
        this.#pictures.set(next, await this.#pictureOf(next).catch(notDrawn));
        if (this.#next()) continue;
        this.#shown = undefined;
        this.#changed();
      }
    } finally {
      this.#isDrawing = false;
    }
  }

  async #pictureOf(layout: SlideLayout): Promise<string> {
    const { drawn, paint } = await this.#session.layoutPreview(layout);
    const pixels = (width * devicePixelRatio) / drawn.width;
    const canvas = document.createElement('canvas');
    canvas.width = Math.round(drawn.width * pixels);
    canvas.height = Math.round(drawn.height * pixels);
    paint(canvas.getContext('2d')!, pixels);
    return canvas.toDataURL('image/png');
  }
}
