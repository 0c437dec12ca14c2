// The diagrams of the slide in front, as the window's tools for diagrams know them.
import type { DiagramHost } from '#pages/shared/diagrams/diagram-host.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { holdsText } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import { placedOnSlide, slotFor } from './insert-content.ts';
import { withoutShape } from './insert-shape.ts';
import { innerShape, nothing } from './selection.ts';
import { diagramOf, shapeById } from './shape-tree.ts';

/**
 * Names a diagram by a string made of its shape id and its slide's part path. `diagram` makes that
 * string and `#named` takes it apart, so `facts`, `write`, `went` and `edit` reach the diagram
 * they were given even if another is selected by then. No shape is kept between calls: each lookup
 * reads the deck as it stands, and a name whose diagram has gone leads to undefined, false or no
 * action.
 */
export class SlideDiagrams implements DiagramHost {
  readonly #view: SlideRooms;

  constructor(view: SlideRooms) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return this.#view.readOnly || !this.#view.slide;
  }

  /** The only selected one, or that whose text is being typed. */
  get shape(): SlideShape | undefined {
    const { selected, slide } = this.#view;
    const [shape, ...others] = selected;
    if (!shape || !slide || others.length > 0) return undefined;
    // The selected shape may be a part drawn inside a diagram, in which case the diagram around it
    // counts.
    const diagram = shape.diagram ? shape : diagramOf(slide, shape);
    return diagram?.diagram?.items ? diagram : undefined;
  }

  diagram(): string | undefined {
    const { shape } = this;
    // Shape 7 on a part `a/b.xml` becomes `7 a/b.xml`. The slide can be asserted because `shape`
    // is undefined without one.
    return shape && `${shape.id} ${this.#view.slide!.partPath}`;
  }

  facts(diagram: string): DiagramFacts | undefined {
    return this.#named(diagram)?.shape.diagram as DiagramFacts | undefined;
  }

  #named(diagram: string) {
    // The digits before the first space are the id and all the rest is the path, which may hold
    // spaces itself. The match is asserted, so pass only strings that `diagram` made.
    const [, id, part] = /^(\d+) (.*)$/.exec(diagram)!;
    // Found by path and not by index, so the name does not depend on where the slide stands in the
    // deck.
    const slide = this.#view.deck.slides.find(({ partPath }) => partPath === part);
    const shape = slide && shapeById(slide, Number(id));
    return shape?.diagram?.items ? { slide: slide!, shape } : undefined;
  }

  write(diagram: string, item: string): boolean {
    const { slide, shape: whole } = this.#named(diagram) ?? {};
    // More than one shape can carry the same point id, so only those that hold text and lie in
    // this very diagram count, and the last of them in the slide's list wins.
    const shape = slide?.shapes.findLast(
      each => each.smartArtPointId === item && holdsText({ shape: each }) && diagramOf(slide, each) === whole,
    );
    if (shape) this.#view.openText({ shape });
    return shape !== undefined;
  }

  went(diagram: string, item: string): void {
    const { slide, selection } = this.#view;
    const whole = this.#named(diagram)?.shape;
    const inner = innerShape(slide, selection);
    // Selects the whole diagram only if a part of another item is selected inside. A part of the
    // same item, or one without a point id, keeps its selection.
    if (whole && inner?.smartArtPointId !== undefined && inner.smartArtPointId !== item)
      this.#view.select({ shapes: [whole.id] });
  }

  openText(): void {
    this.#view.panes.show('smartArtText');
  }

  /** In the place of an empty placeholder for it, or in the middle of the slide. */
  async insert(layoutId: string): Promise<void> {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const slot = slotFor(view, ['ORG_CHART', 'OBJECT']);
    const { width, height } = view.deck.dimensions;
    // The size for want of a slot: a slide of 960 by 540 gives 720 by 334.8.
    const usual = placedOnSlide(view, { width: width * 0.75, height: height * 0.62 });
    const { x: left, y: top } = usual;
    const box = slot ?? { left, top, width: usual.width, height: usual.height };
    // Remembers which diagrams were there before the edit, as that is how the new one is told
    // apart below.
    const before = new Set(slide.shapes.filter(shape => shape.diagram).map(({ id }) => id));
    await view.edit(
      [
        {
          type: 'smartart.insert',
          slideIndex: slide.index,
          box: { left: box.left, top: box.top, width: box.width, height: box.height },
          layoutId,
          ...(slot && { placeholderShapeId: String(slot.id) }),
        },
      ],
      { select: nothing, ...(slot && { foreseen: withoutShape(view, slot) }) },
    );
    // Reads `view.slide` again because `slide` is still the one from before the edit. If no new
    // diagram turned up, the selection is left alone.
    const made = view.slide?.shapes.find(({ id, diagram }) => diagram && !before.has(id));
    if (made) view.select({ shapes: [made.id] });
  }

  async edit(diagram: string, name: string, edit: DiagramEdit, joins?: string): Promise<void> {
    const found = this.#named(diagram);
    if (!found) return;
    await this.#view.edit(
      [{ type: 'smartart.edit', slideIndex: found.slide.index, shapeId: String(found.shape.id), edit }],
      { name, ...(joins !== undefined && { joins }) },
    );
  }

  expect(edits: Promise<unknown>): void {
    void this.#view.keepKeysFor(edits);
  }

  /**
   * Unlike `edit`, this takes the diagram from the selection, and selects the same shape id again
   * with the edit.
   */
  async convert(to: 'shapes' | 'text'): Promise<void> {
    const [shape, slide] = [this.shape, this.#view.slide];
    if (!shape || !slide) return;
    const shapeId = String(shape.id);
    const name = to === 'text' ? tr('Convert to Text') : tr('Convert to Shapes');
    await this.#view.edit([{ type: 'smartart.convert', slideIndex: slide.index, shapeId, to }], {
      name,
      select: { shapes: [shape.id] },
    });
  }
}
