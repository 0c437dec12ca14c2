// The format painter: the look of one shape goes to those that are pressed next, and the look of text to what is selected
// next.

import type { CharacterLook, SlideTextLine } from '#drawing/model/text.ts';
import { withoutRelationship } from '#pages/slides/clipboard/stated-look.ts';
import { paintedShapes } from '#pages/slides/shapes/shape-tree.ts';
import type { FormattedText } from '#pages/slides/typing/text-format.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { clearedLook, formatCharacters, lookOf } from '#pptx/edit/text/runs/line-runs.ts';
import { tr } from '#types/tr.ts';
import { changeCharacters, textEdits, textLookOf } from './text-format.ts';
import { isCaret, ordered, wholeText } from './text-range.ts';

interface Copied {
  readonly characters: CharacterLook | undefined;
  /** Missing when only text was selected. */
  readonly shape?: SlideShape;
}

/** Whoever takes up the brush twice paints until it is put down. */
const doubleMs = 500;

export class FormatPainter {
  readonly #view: FormattedText;
  #copied: Copied | undefined;
  /** The look that a key can give to what is selected, also after the brush did. */
  #held: Copied | undefined;
  #taken = 0;
  #stays = false;

  constructor(view: FormattedText) {
    this.#view = view;
  }

  get isOn(): boolean {
    return this.#copied !== undefined;
  }

  /** Takes the look of what is selected, or puts the brush down. */
  toggle(): void {
    const view = this.#view;
    const now = performance.now();
    if (this.isOn && now - this.#taken < doubleMs) this.#stays = true;
    else if (this.isOn) this.putDown();
    else {
      const look = textLookOf(view)?.characters;
      const characters = look && withoutRelationship(letterLook(look));
      const [shape] = view.typing.open ? [] : view.selected;
      if (characters || shape) this.#copied = { characters, ...(shape && { shape }) };
      this.#taken = now;
      this.#stays = false;
      this.#held = this.#copied;
      // Whoever comes back from another program may have copied something there.
      addEventListener('blur', () => this.drop(), { once: true });
    }
    view.tellFrameSoon();
    view.focusSlide();
  }

  putDown(): void {
    this.#copied = this.#held = undefined;
    this.#view.tellFrameSoon();
  }

  /** Something else was copied. */
  drop(): void {
    this.#held = undefined;
  }

  /** Gives what is selected the look that was taken last; tells whether there is one. */
  applyHeld(): boolean {
    if (!this.#held) return false;
    this.#apply(this.#held);
    this.#copied = undefined;
    this.#view.tellFrameSoon();
    return true;
  }

  /** The mouse has selected something else. */
  finish(): void {
    const copied = this.#copied;
    if (!copied || !this.#apply(copied)) return;
    if (!this.#stays) this.#copied = undefined;
    this.#view.tellFrameSoon();
  }

  /** Tells whether anything was selected that could take the look. */
  #apply(copied: Copied): boolean {
    const view = this.#view;
    const { open } = view.typing;
    const { characters } = copied;
    if (copied.shape) {
      // A press on its text means the shape as well.
      if (open) view.select({ shapes: [open.shape.id] });
      if (view.selected.length === 0) return false;
      this.#paintShapes(copied.shape, characters);
    } else {
      const isNothing = open && isCaret(open.range) && open.lines[open.range.focus.paragraph]!.text === '';
      if (!characters || isNothing) return false;
      changeCharacters(view, tr('Format Painter'), painted(characters));
    }
    return true;
  }

  #paintShapes(from: SlideShape, characters: CharacterLook | undefined): void {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const texts = characters
      ? textEdits(view, lines => formatCharacters(lines, ordered(wholeText(lines)), painted(characters)))
      : [];
    const looks = paintedShapes(slide, view.selected).map(
      (shape): DeckOperation => ({
        type: 'shape.update',
        slideIndex: slide.index,
        shapeId: String(shape.id),
        updates: lookFor(shape, from),
      }),
    );
    void view.edit([...looks, ...texts.flatMap(({ operations }) => operations)], {
      name: tr('Format Painter'),
    });
  }
}

/** Neither where the letters lead nor in which language they are. */
function letterLook(look: CharacterLook): CharacterLook {
  const { lang: _, altLang: __, noProof: ___, ...plain } = lookOf(look as SlideTextLine);
  return plain;
}

/** Nothing stays of how the letters looked before, and of what their paragraph gives them only what the look has, too. */
const painted =
  (characters: CharacterLook) =>
  (_: CharacterLook, line: SlideTextLine): Partial<CharacterLook> => {
    const cleared = clearedLook(line);
    const off = (['bold', 'italic', 'underline'] as const).filter(key => cleared[key] && !characters[key]);
    return { ...cleared, ...characters, ...Object.fromEntries(off.map(key => [key, false])) };
  };

const isSurface = ({ elementTag }: SlideShape): boolean => elementTag === 'p:sp';

/** What a shape takes over of another one's look: pictures and lines have no fill to give or take. */
function lookFor(shape: SlideShape, from: SlideShape): ShapeUpdate {
  const { fill, outline, shadow, innerShadow, glow, reflection, softEdgeRadiusPt, verticalAlign } = from;
  const { headEnd: _, tailEnd: __, ...line } = outline ?? { none: true };
  return {
    ...(isSurface(shape) && isSurface(from) && { fill: fill ?? { type: 'none' } }),
    ...(isSurface(shape) && isSurface(from) && verticalAlign && { verticalAlign }),
    outline: line,
    shadow: shadow ?? null,
    innerShadow: innerShadow ?? null,
    glow: glow ?? null,
    reflection: reflection ?? null,
    softEdgeRadiusPt: softEdgeRadiusPt ?? null,
  };
}
