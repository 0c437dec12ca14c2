// Draws the slides of a deck, shape by shape. A shape whose record stayed the same keeps what was drawn of it.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { type ShapeBuildContext, shownPicture } from '#viewer/context/build-context.ts';
import { matchLayoutPlaceholder } from '#viewer/placeholders/layout-match.ts';
import { isPicturePlace } from '#viewer/placeholders/visible-shape.ts';
import { buildShape } from '#viewer/shapes/build-shape.ts';
import { prepareShapeForBuild } from '#viewer/shapes/prepare-shape.ts';
import { type PlacedCell, placedCells } from '#viewer/tables/placed-cells.ts';
import { type PlacedText, placedText } from '#viewer/text/placed-text.ts';
import { backgroundColor, backgroundPrimitives } from './slide-background.ts';
import { shownLayoutShapes, surroundingsOf } from './slide-layers.ts';

/** What the host of the renderer gives: the same for all slides. */
export type StageHost = Pick<ShapeBuildContext, 'measure' | 'pictureUri' | 'drawingUri'> & {
  readonly locale?: () => string;
  readonly now?: () => Date;
};

/** One shape as it stands on the slide. */
export interface DrawnShape {
  readonly shape: SlideShape;
  readonly primitives: readonly Primitive[];
}

export interface DrawnSlide {
  /** In points. */
  readonly width: number;
  readonly height: number;
  readonly background: readonly Primitive[];
  /** The theme's, by slot. */
  readonly colors: ColorsBySlot;
  /** Back to front: those of the master and layout, then the slide's own. */
  readonly shapes: readonly DrawnShape[];
}

/** What a shape's drawing depends on beside the shape; the drawing is kept while this stays the same. */
const dependencies = (context: ShapeBuildContext): readonly unknown[] => [
  context.theme,
  context.slideBackgroundColor,
  context.background?.fill,
  context.slideIndex,
  context.firstSlideNum,
  context.masterPlaceholder,
  context.locale,
];

/** `edit` shows what empty placeholders ask for; thumbnails, shows and exports leave them out. */
export type SlideLook = 'show' | 'edit';

interface Kept<Made> {
  readonly dependencies: readonly unknown[];
  readonly made: Made;
}

/** What was made of the shape, as long as nothing that it depends on is another. */
function keptOrMade<Made>(
  kept: WeakMap<SlideShape, Kept<Made>>,
  shape: SlideShape,
  dependencies: readonly unknown[],
  make: () => Made,
): Made {
  const known = kept.get(shape);
  if (known?.dependencies.every((value, index) => value === dependencies[index])) return known.made;
  const made = make();
  kept.set(shape, { dependencies, made });
  return made;
}

export class SlideStage {
  readonly #host: StageHost;
  #kept = new WeakMap<SlideShape, Kept<DrawnShape>>();
  /** Placeholders as they look while somebody edits. */
  #keptPrompts = new WeakMap<SlideShape, Kept<DrawnShape>>();
  /** Whoever moves the pointer over a table asks for its cells each time. */
  #keptCells = new WeakMap<SlideShape, Kept<readonly PlacedCell[]>>();

  constructor(host: StageHost) {
    this.#host = host;
  }

  /** The slide's background and shapes. A shape that can't be drawn is left out and told in the console. */
  draw(deck: DeckModel, slide: Slide, look: SlideLook = 'show'): DrawnSlide {
    const below = shownLayoutShapes(slide, surroundingsOf(deck, slide).layout);
    const context = this.#context(deck, slide, look);
    return drawnSlide(context, [
      ...this.#shapes(below, { ...context, slideShapes: below }),
      ...this.#shapes(slide.shapes, { ...context, partPath: slide.partPath }),
      ...this.#shapes(slide.ink ?? [], context),
    ]);
  }

  /** Where the text of one of the slide's shapes stands, for carets and selections. */
  text(deck: DeckModel, slide: Slide, shape: SlideShape): PlacedText {
    return placedText(shape, this.#context(deck, slide, 'edit'));
  }

  /** The cells of one of the slide's tables. */
  cells(deck: DeckModel, slide: Slide, shape: SlideShape): readonly PlacedCell[] {
    const context = this.#context(deck, slide, 'edit');
    return keptOrMade(this.#keptCells, shape, dependencies(context), () => placedCells(shape, context));
  }

  /** Draws everything anew next time, such as after a font arrived. */
  forget(): void {
    this.#kept = new WeakMap();
    this.#keptPrompts = new WeakMap();
    this.#keptCells = new WeakMap();
  }

  #context(deck: DeckModel, slide: Slide, look: SlideLook): ShapeBuildContext {
    const { layout, theme } = surroundingsOf(deck, slide);
    const { measure, pictureUri, drawingUri, locale, now } = this.#host;
    return {
      measure,
      pictureUri,
      ...(drawingUri && { drawingUri }),
      ...(locale && { locale: locale() }),
      ...(look === 'edit' && { placeholderPrompt: true }),
      ...(slide.isMaster && { masterPlaceholder: true }),
      theme,
      colors: theme.colors,
      slideShapes: slide.shapes,
      layoutPlaceholders: layout?.ownShapes.filter(shape => shape.isPlaceholder) ?? [],
      slideIndex: slide.index,
      firstSlideNum: deck.firstSlideNum,
      background: {
        width: deck.dimensions.width,
        height: deck.dimensions.height,
        ...(slide.backgroundFill && { fill: slide.backgroundFill }),
      },
      slideBackgroundColor: backgroundColor(slide.backgroundFill, theme.colors),
      now: now?.() ?? new Date(),
    };
  }

  #shapes(shapes: readonly SlideShape[], context: ShapeBuildContext): DrawnShape[] {
    const state = dependencies(context);
    return shapes.flatMap(shape => {
      const prepared = prepareShapeForBuild(shape, context);
      if (!prepared) return [];
      const asks =
        (context.placeholderPrompt || context.masterPlaceholder) &&
        (shape.isPlaceholder || isPicturePlace(shape));
      const drawings = asks ? this.#keptPrompts : this.#kept;
      // The layout's placeholder says what an empty one asks for.
      const source = asks && matchLayoutPlaceholder(shape, context.layoutPlaceholders ?? []);
      const now = asks ? [...state, source] : state;
      return keptOrMade(drawings, prepared, now, () => ({
        shape,
        primitives: drawnOrNothing(prepared, context),
      }));
    });
  }
}

function drawnSlide(context: ShapeBuildContext, shapes: readonly DrawnShape[]): DrawnSlide {
  const { colors, background } = context;
  const { width, height, fill } = background;
  const pictureOf = (picture: Fill) => shownPicture(picture, context);
  return {
    width,
    height,
    colors,
    background: backgroundPrimitives(fill, { width, height }, { colors, pictureOf }),
    shapes,
  };
}

/** One odd shape doesn't take its slide with it. */
function drawnOrNothing(shape: SlideShape, context: ShapeBuildContext): readonly Primitive[] {
  try {
    return buildShape(shape, context);
  } catch (error) {
    console.error(`Shape ${shape.id} (${shape.name}) can't be drawn:`, error);
    return [];
  }
}

/** The slide as one page for painters. */
export function sceneOf(slide: DrawnSlide): Scene {
  const { width, height, background, shapes } = slide;
  return {
    width,
    height,
    units: 'pt',
    primitives: [...background, ...shapes.flatMap(shape => shape.primitives)],
    diagnostics: [],
  };
}
