// The caret in the text of a slide, which turns with its shape.
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { Caret } from '#pages/shared/surface/caret.ts';
import { anchorWithin, type TextInput } from '#pages/shared/surface/text-input.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { isCaret } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import { caretAt } from '#text/places/text-places.ts';
import { tr } from '#types/tr.ts';
import type { SlideSurface } from './slide-surface.ts';
import { toldSelection, toldTarget } from './told-slide.ts';

type Shown = Pick<SlideTools, 'typing' | 'slide' | 'selected' | 'selection' | 'equations'>;

export class SlideCaret {
  readonly #surface: SlideSurface;
  readonly #input: TextInput;
  readonly #caret: Caret;

  /** The input's field follows the caret. */
  constructor(surface: SlideSurface, input: TextInput) {
    this.#surface = surface;
    this.#input = input;
    this.#caret = new Caret(surface.canvas, input.element);
  }

  /** Shows it where the open text has it, if there is one; `reveals` scrolls there. */
  show(shown: Shown, reveals = false): void {
    const { open } = shown.typing;
    this.#describe(open, shown);
    const { equations } = shown;
    equations.marks.show();
    // A caret inside an equation wins; the caret at the focus of the range is worked out only when
    // there is none. Without open text this is undefined, and the caret is hidden below.
    const caret =
      open && (equations.caret() ?? caretAt(open.placed.layout, open.range.focus, pageMeasurer()));
    if (!open || !caret) {
      this.#caret.hide();
      return;
    }
    const onSlide = ([x, y]: readonly [number, number]) => {
      const [across, down] = mapPoint(open.placed.place, x, y);
      return this.#surface.fromSlide({ x: across, y: down });
    };
    // Both ends go through the shape's transform on their own, so their distance is the caret's
    // length on the slide even when the shape is turned.
    const [top, foot] = [onSlide(caret.top), onSlide(caret.foot)];
    const box = { ...top, width: 0, height: Math.hypot(foot.x - top.x, foot.y - top.y) };
    if (reveals) this.#surface.canvas.reveal(box);
    // Zero while the foot lies straight below the top. If a shape's quarter turn puts the foot 20
    // points to the left, atan2(20, 0) gives 90 degrees.
    const turn = (Math.atan2(top.x - foot.x, foot.y - top.y) * 180) / Math.PI;
    // Tiny angles left over from rounding count as upright.
    this.#caret.show(box, { turn: Math.abs(turn) < 0.1 ? 0 : turn });
    const isSelecting = !isCaret(open.range) || shown.selection.equation?.anchor !== undefined;
    // Hiding comes after `show`, so the caret has its new box even while it can't be seen. It
    // stays hidden over a selected range, in an equation with an anchor, or while the field lacks
    // the focus.
    if (isSelecting || document.activeElement !== this.#input.element) this.#caret.hide();
  }

  /** For those who have the slide read to them. */
  #describe(open: OpenText | undefined, { slide, selected, equations }: Shown): void {
    // An equation's text goes before that of the paragraph around it, with the caret told at its
    // end.
    const formula = equations.editor.text();
    if (formula !== undefined) {
      this.#input.describe(formula, formula.length);
      return;
    }
    if (!open) {
      this.#input.describe(slide ? toldSelection(slide, selected) : '');
      return;
    }
    const { anchor, focus } = open.range;
    const { text = '' } = open.lines[focus.paragraph] ?? {};
    // Counts both ends, in either direction: an anchor in paragraph 4 and a focus in paragraph 2
    // make 3.
    const count = Math.abs(anchor.paragraph - focus.paragraph) + 1;
    this.#input.describe(text, anchorWithin(text, anchor, focus), focus.offset, () => [
      ...toldTarget(open),
      ...(count > 1 ? [tr('{count} paragraphs selected', { count })] : []),
    ]);
  }
}
