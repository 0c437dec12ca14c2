// The operations that copy shapes and slides, also out of other presentations.
import { record } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  must,
  oneOf,
  optional,
  optionalBoolean,
  orNull,
  requireBoolean,
  requireNonNegativeInteger,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { importSlides } from '#pptx/building/other-decks/import-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { openNativeSourcePackage, sourcePackage } from '#pptx/edit/batch/source-package.ts';
import { partPath } from '#pptx/edit/checks/part-path.ts';
import { slideIndexList } from '#pptx/edit/checks/slide-index-list.ts';
import { bringWithGuides } from '#pptx/edit/masters/carried-guides.ts';
import { masterOfSlide } from '#pptx/edit/masters/master-list.ts';
import { keepNoMasters } from '#pptx/edit/masters/unused-masters.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { shapeUpdate } from '#pptx/edit/shapes/shape-kinds.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { type ShapeUpdate, updateShape } from '#pptx/edit/shapes/update-shape.ts';
import { settleOnLayout } from '#pptx/edit/slides/change-layout.ts';
import { inheritedShapeSourcePart } from '#pptx/stored/links/relationships.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { type CloneOptions, type CloneSource, cloneShape } from './clone-shape.ts';
import { fillPlaceholder } from './fill-placeholder.ts';
import { markPromoted } from './promote.ts';

/**
 * Distances from where the copy stands after cloning, in the operation's own length unit; `moveBy`
 * turns them into EMU.
 */
interface Translation {
  readonly x: number;
  readonly y: number;
}

interface CloneShape extends CloneOptions {
  readonly sourceShapeId: string;
  /** Where the shape stands; missing: on the same slide. A slide of a source package counts there. */
  readonly source?: { readonly slideIndex: number } | { readonly partPath: string };
  /** The presentation that it comes from, when it is another one. */
  readonly sourcePackage?: string;
  /** `original`: as the shape was before this batch. */
  readonly sourceSnapshot?: 'original';
  /**
   * Null and missing both leave the copy where `cloneShape` put it.
   */
  readonly translation?: Translation | null;
  readonly updates?: ShapeUpdate | null;
}

interface PasteShape extends CloneShape {
  /** An empty placeholder of the slide, which the copy fills if it is a picture. */
  readonly placeholderShapeId?: string;
}

/**
 * Null passes, as does an empty object. Each value must be a string, and an error names its key,
 * so a wrong id for member 5 is reported at the path ending in `.5`.
 */
const idMap: Check = orNull((errors, value, path) => {
  if (!isRecord(value)) errors.push(`${path} must be an object`);
  else for (const [key, id] of Object.entries(value)) requireString(errors, id, `${path}.${key}`);
});

/**
 * The presence of the key `partPath` decides which form is checked, even if its value is bad;
 * anything else is held to the `slideIndex` form.
 */
const source: Check = optional((errors, value, path) => {
  if (isRecord(value) && 'partPath' in value) partPath(errors, value.partPath, `${path}.partPath`);
  else record({ slideIndex: requireNonNegativeInteger })(errors, value, path);
});

const cloneFields = {
  shapeId: stringOrNull,
  sourceShapeId: requireString,
  descendantShapeIds: idMap,
  preserveName: optionalBoolean,
  keepsLook: optionalBoolean,
  translation: orNull(record({ x: requireNumber, y: requireNumber })),
  updates: orNull(shapeUpdate),
};

/**
 * The ids that an operation asks for, its own first and then those of the group's members. The
 * first entry is null or undefined when the operation asks for none.
 */
const createdIds = ({ shapeId, descendantShapeIds }: CloneOptions) => [
  shapeId,
  ...Object.values(descendantShapeIds ?? {}),
];

/**
 * Turns the operation's source into parts, part path and shape id for `cloneShape`. A source
 * package goes first; within it `slideIndex` and `partPath` refer to that package, not to the
 * presentation being edited.
 */
function sourceOf(scope: EditScope, part: string, operation: CloneShape): CloneSource {
  const { source: place, sourceShapeId: shapeId } = operation;
  if (operation.sourcePackage !== undefined) {
    const deck = openNativeSourcePackage(operation.sourcePackage);
    const slides = deck.getSlidePartPaths();
    // With no source given, a package falls back to its first slide, while the same presentation
    // falls back to the part that receives the copy. An index past the last slide gives undefined
    // and throws below.
    const from = place && 'partPath' in place ? place.partPath : slides[place?.slideIndex ?? 0];
    if (from === undefined) throw new Error('The source presentation has no such slide');
    return { parts: deck.parts, part: from, shapeId, samePresentation: false };
  }
  const from =
    place === undefined
      ? part
      : 'partPath' in place
        ? scope.part(place.partPath)
        : scope.slide(place.slideIndex);
  // The snapshot only changes which parts are read. The part path is still worked out from the
  // presentation as it is now.
  const isOriginal = operation.sourceSnapshot === 'original';
  return {
    parts: isOriginal ? scope.original : scope.parts,
    part: from,
    shapeId: isOriginal ? shapeId : scope.shapeId(from, shapeId),
    samePresentation: true,
  };
}

function moveBy(
  scope: EditScope,
  part: string,
  id: string,
  by: Translation,
  unit: LengthUnit | undefined,
): void {
  // The text is read here, after the clone has been written, because the copy's id is found only
  // in the new text.
  const text = scope.text(part);
  const { left, top } = readShapeView(scope.parts, part, text, shapeWithId(text, id));
  // The view gives points and `updateShape` gets EMU, so both parts of the sum are converted
  // first. A copy at 10 points starts from 127,000 EMU, and the distance in its own unit is added
  // to that.
  const emu = (points: number, distance: number) => Math.round(points * emuPerPoint) + toEmu(distance, unit);
  updateShape(scope, part, id, { left: emu(left, by.x), top: emu(top, by.y) }, 'emu');
}

/**
 * Both steps work on the copy by its new id, and the source stays untouched. The order matters: a
 * `left` or `top` among the updates is set after the move and so replaces the moved position.
 */
function finish(
  scope: EditScope,
  part: string,
  id: string,
  operation: CloneShape & { readonly unit?: LengthUnit },
): void {
  if (operation.translation) moveBy(scope, part, id, operation.translation, operation.unit);
  if (operation.updates) updateShape(scope, part, id, operation.updates, operation.unit);
}

export const copyKinds = {
  'shape.clone': kind<PasteShape>({
    fields: {
      ...cloneFields,
      source,
      sourcePackage: optional(sourcePackage),
      sourceSnapshot: optional(oneOf('original')),
      placeholderShapeId: optional(requireString),
    },
    creates: createdIds,
    takesSourcePackage: true,
    step: () => tr('Paste'),
    run(scope, operation) {
      const part = scope.partOf(operation);
      const copy = cloneShape(scope, part, sourceOf(scope, part, operation), operation);
      finish(scope, part, copy, operation);
      const { placeholderShapeId: empty } = operation;
      // This comes last because filling sets the position and size of the picture anew, over those
      // from the translation and updates. `copy` is already an id of the markup, while the
      // placeholder's may be a name from this batch.
      if (empty !== undefined) fillPlaceholder(scope, part, copy, scope.shapeId(part, empty));
    },
    help: 'Copies a shape, also from another slide.',
    example: {
      sourceShapeId: '2',
      source: { slideIndex: 0 },
      shapeId: 'copy',
      translation: { x: 20, y: 20 },
    },
  }),
  /** Gives the slide its own copy of a shape that it shows from its layout or master. */
  'shape.promote': kind<CloneShape & { readonly layer: 'layout' | 'master' }>({
    fields: {
      ...cloneFields,
      layer: oneOf('layout', 'master'),
      source: must(value => value === undefined, 'is given by the layer'),
      sourcePackage: must(value => value === undefined, 'can’t be given here'),
      sourceSnapshot: optional(oneOf('original')),
    },
    creates: createdIds,
    step: () => tr('Edit Shape'),
    run(scope, operation) {
      const part = scope.slide(operation.slideIndex);
      const { layer, sourceShapeId } = operation;
      const from = inheritedShapeSourcePart(scope.parts, part, layer);
      // The layer alone decides the part, so its path replaces the source. The checks above refuse
      // a `sourcePackage`, which keeps `sourceOf` within this presentation.
      const origin = sourceOf(scope, part, { ...operation, source: { partPath: from } });
      // `preserveName` stands after the spread, so it wins over the operation's own value. In
      // `cloneShape` it keeps the name unnumbered and also skips the settling of placeholders.
      const id = cloneShape(scope, part, origin, { ...operation, preserveName: true });
      // The mark gets the shape id as the operation gave it, not the id of the copy.
      markPromoted(scope, part, id, { layer, shapeId: sourceShapeId });
      finish(scope, part, id, operation);
    },
    // Whoever clicks on a shape of the layout means it.
    help: false,
  }),
  /** Slides of another presentation, in its design or in that of the slide before them. */
  'deck.reuseSlides': kind<{
    readonly sourcePackage: string;
    readonly slideIndexes: readonly number[];
    readonly insertIndex?: number;
    readonly keepSourceFormatting: boolean;
    /** They were copied from this very presentation. */
    readonly isOwn?: boolean;
    /** They come only for the shapes on them: those stay as large as they are, and the design goes with the slides. */
    readonly forShapes?: boolean;
  }>({
    fields: {
      sourcePackage,
      slideIndexes: slideIndexList(),
      insertIndex: optional(requireNonNegativeInteger),
      keepSourceFormatting: requireBoolean,
      isOwn: optionalBoolean,
      forShapes: optionalBoolean,
    },
    takesSourcePackage: true,
    step: () => tr('Reuse Slides'),
    run(scope, { sourcePackage: file, slideIndexes, insertIndex, keepSourceFormatting, ...more }) {
      const { isOwn = false, forShapes = false } = more;
      const deck = openNativeSourcePackage(file);
      if (forShapes) keepNoMasters(deck);
      const slides = deck.getSlidePartPaths();
      // All indexes are looked up before the import starts, so one wrong index throws before any
      // slide is added. The order and any repeats of the list are kept.
      const chosen = slideIndexes.map(index => {
        if (slides[index] !== undefined) return slides[index];
        throw new Error(`The source presentation has no slide ${index}`);
      });
      const here = scope.builder.getSlidePartPaths();
      const at = insertIndex ?? here.length;
      // The slide before the insertion point lends its master. Of five slides, position 3 takes
      // the one at index 2, position 0 has none before it and takes the first, and position 9 is
      // held to the last. Without slides there is none.
      const beside = here[Math.max(0, Math.min(at, here.length) - 1)];
      const master = beside && { master: masterOfSlide(scope.builder, beside) };
      // An object asks for the design found here, and it is empty when there is no slide to take a
      // master from.
      const design = keepSourceFormatting ? 'source' : { ...master };
      bringWithGuides(scope, deck, () => {
        const copies = importSlides(scope.builder, deck, chosen, { at, design, isOwn, keepsSize: forShapes });
        if (keepSourceFormatting) return;
        // Only slides that take on the design here are settled on a layout. Each copy is paired
        // with its source slide by index, so `copies` has to be in the order of `chosen`.
        for (const [index, copy] of copies.entries())
          settleOnLayout(scope, copy, { parts: deck.parts, slide: chosen[index]! });
      });
    },
    // It takes a whole presentation.
    help: false,
  }),
};
