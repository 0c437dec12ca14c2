// The slide in front as a person sees it while editing: as it is or as it would be, with marks over it.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { paintEffectNumbers } from '#pages/slides/animations/effect-numbers.ts';
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { gridOf } from '#pages/slides/grid/grid-settings.ts';
import { guidesSeen, type PlacedGuide } from '#pages/slides/grid/guides.ts';
import { paintGrid } from '#pages/slides/grid/paint-grid.ts';
import { asDrawn } from '#pages/slides/shapes/drawn-height.ts';
import { selectedShapes, withMembers } from '#pages/slides/shapes/selection.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { TextPlace } from '#pages/slides/typing/text-range.ts';
import { placedTextOf } from '#pages/slides/typing/text-target.ts';
import type { TextTyping } from '#pages/slides/typing/text-typing.ts';
import { mapPoint, multiply } from '#painting/scene/affine.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { Box } from '#types/scene.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { paintMarks } from './slide-marks.ts';

/** Rooms whose work shows on the slide itself. */
interface PaintedSlide extends SlideEditor {
  readonly typing: TextTyping;
  readonly cropping: { decorated(slide: Slide): Slide };
  readonly spelling: { paint(context: CanvasRenderingContext2D, slide: Slide): void };
}

export class FrontSlide {
  readonly #view: PaintedSlide;
  #preview: { readonly slide: Slide; readonly live: ReadonlySet<number> } | undefined;
  #box: Box | undefined;
  #drop: TextPlace | undefined;
  #guides: readonly PlacedGuide[] | undefined;
  #sites: { readonly all: readonly Point[]; readonly chosen?: Point | undefined } = { all: [] };

  constructor(view: PaintedSlide) {
    this.#view = view;
  }

  /** Shows the slide as it would be; nothing shows it as it is. `live` are the shapes that go on changing. */
  preview(slide: Slide | undefined, live: ReadonlySet<number> = new Set()): void {
    this.#preview = slide && { slide, live };
    this.repaint();
  }

  /** Draws a box over the slide while the pointer pulls it up. */
  showBox(box: Box | undefined): void {
    this.#box = box;
    this.#view.surface.canvas.repaint();
  }

  /** Shows guides where the pointer has them; nothing shows those of the presentation. */
  showGuides(guides: readonly PlacedGuide[] | undefined): void {
    this.#guides = guides;
    this.#view.surface.canvas.repaint();
  }

  /** Shows where the text that is dragged would go. */
  showDrop(place: TextPlace | undefined): void {
    this.#drop = place;
    this.#view.surface.canvas.repaint();
  }

  /** Shows where the end of a line can be attached, and where it would be now. */
  showSites(all: readonly Point[], chosen?: Point): void {
    this.#sites = { all, chosen };
    this.#view.surface.canvas.repaint();
  }

  /** Shows the slide at once where it can; pictures that still load are waited for. */
  repaint(): void {
    const { slide, selection, session, surface, host } = this.#view;
    if (!slide) surface.clear();
    if (!slide || slide.stub) return;
    const shown = this.#shown()!;
    const live = this.#preview?.live ?? withMembers(slide, selection.text ? selection.shapes : []);
    const ready = session.readyToEdit(shown);
    if (!(ready instanceof Promise)) {
      if (this.#preview) surface.preview(ready, live);
      else surface.show(ready, live);
      return;
    }
    const showLater = (done: ReadySlide) => {
      // The person may have gone on meanwhile.
      if (this.#shown() === shown) surface.show(done, live);
    };
    ready.then(showLater, error => host.showError(error));
  }

  paintMarks(context: CanvasRenderingContext2D, unit: number): void {
    const { deck } = this.#view;
    const { own, below } = guidesSeen(this.#view);
    const guides = [...below, ...(this.#guides ?? own)];
    paintGrid(context, deck.dimensions, gridOf(deck), guides, unit);
    const { selection, session, typing } = this.#view;
    const slide = this.#preview?.slide ?? this.#view.slide;
    const selected = selectedShapes(slide, selection);
    const { cells } = selection;
    const [table] = selected;
    const marks = {
      selected: slide ? asDrawn(session, slide, selected) : [],
      text: typing.open,
      drop: this.#drop,
      box: this.#box,
      sites: this.#sites,
      cells: slide && cells && table ? { area: cells, placed: session.cells(slide, table) } : undefined,
    };
    // While shapes are pulled, their words are on the way.
    if (slide && !this.#preview) this.#view.spelling.paint(context, slide);
    paintMarks(context, marks, unit);
    if (slide && this.#view.panes.isOpen('animations'))
      paintEffectNumbers(context, slide, unit, (shape, paragraph) =>
        paragraphTop(placedTextOf(this.#view, slide, { shape }), paragraph),
      );
  }

  #shown(): Slide | undefined {
    const { slide, cropping } = this.#view;
    return this.#preview?.slide ?? (slide && cropping.decorated(slide));
  }
}

/** In points. */
function paragraphTop(text: PlacedText | undefined, paragraph: number): number | undefined {
  const [line] = text?.layout.lines.filter(each => each.paragraph === paragraph) ?? [];
  if (!text || !line) return undefined;
  const place = multiply(text.place, text.layout.plane);
  return mapPoint(place, line.x, line.y)[1];
}
