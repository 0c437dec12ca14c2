// The operations on whole slides.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  must,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requireBoolean,
  requireNonNegativeInteger,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import { addSlide } from '#pptx/building/add-slide.ts';
import { duplicateSlide } from '#pptx/building/copy-slide.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import { removeSlides } from '#pptx/building/remove-slides.ts';
import { moveSlides, reorderSlides } from '#pptx/building/slide-order.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { kind, onSlides } from '#pptx/edit/batch/operation-kind.ts';
import { partPath } from '#pptx/edit/checks/part-path.ts';
import { slideIndexList } from '#pptx/edit/checks/slide-index-list.ts';
import { layoutOfForm } from '#pptx/edit/masters/new-layout.ts';
import { dropMastersLeftUnused, mastersUsedBySlides } from '#pptx/edit/masters/unused-masters.ts';
import { type NotesEdit, writeSlideNotes } from '#pptx/edit/notes/write-notes.ts';
import { deckLanguage, isLanguageTag } from '#pptx/edit/presentation/language.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { fill } from '#shapes/format/paint-checks.ts';
import { tr } from '#types/tr.ts';
import { setBackground } from './background.ts';
import { type BackgroundStyleChoice, backgroundColors, setBackgroundStyle } from './background-style.ts';
import { changeLayout } from './change-layout.ts';
import { chosenLayout, type LayoutChoice } from './find-layout.ts';
import { type FixedColors, fixColors } from './fix-colors.ts';
import { type PlaceholderTexts, withLayoutPlaceholders } from './new-slide.ts';
import { recolorSlide } from './recolor-slide.ts';
import { resetPlaceholders } from './reset-slide.ts';
import { resetSlideColorOverride, setMasterShapesHidden, setSlideHidden } from './slide-flags.ts';
import { identifySlide, lowestSlideId, type NewSlideIdentity } from './slide-identity.ts';

/**
 * Shared by `deck.insertSlide` and `deck.changeLayout`, so both name a layout in the same ways.
 * The checks look at the form of the values alone; `chosenLayout` finds the layout in the deck
 * when the operation runs.
 */
const layoutFields = {
  layoutPath: optional(partPath),
  layoutId: optionalString,
  slideMasterId: stringOrNull,
  layoutIndex: optional(requireNonNegativeInteger),
};

/** Texts by placeholder; null leaves a placeholder out. */
const placeholderText: Check = orNull((errors, value, path) => {
  // A wrong text is reported under its own key, such as `.title` behind the path, so one call can
  // report several. Whether the layout has a placeholder for a key isn't checked here.
  if (!isRecord(value)) errors.push(`${path} must be an object`);
  else for (const [key, text] of Object.entries(value)) stringOrNull(errors, text, `${path}.${key}`);
});

/**
 * Expects a slide that is already in the deck, which is why the count leaves one out. With three
 * slides before the insert, index 3 puts the new one last and index 4 throws.
 */
function moveTo(scope: EditScope, slide: string, index: number): void {
  const count = scope.builder.getSlidePartPaths().length - 1;
  if (index > count) {
    throw new Error(`Slide insert index ${index} is out of range for ${count} existing slides`);
  }
  if (scope.builder.getSlidePartPaths()[index] !== slide) moveSlides(scope.builder, [slide], index);
}

/**
 * Comes in two forms: plain, with `blank`, `placeholderText` and `slideCreationId` on the
 * operation itself, or with `newSlide`, which brings its own identity. Where `newSlide` is given,
 * those three outer fields have no effect, while `sldId` counts in both forms.
 */
interface InsertSlide extends LayoutChoice {
  readonly insertIndex: number;
  /** Leaves out the layout's placeholders. */
  readonly blank?: boolean;
  readonly placeholderText?: PlaceholderTexts | null;
  /** The slide's number in the presentation's list; the next free one when missing. */
  readonly sldId?: number;
  readonly slideCreationId?: number;
  /** Stands in the place of `blank` and `placeholderText`. */
  readonly newSlide?: NewSlideIdentity & {
    /** A layout of this form, such as "Title and Text", is made when the master has none. */
    readonly legacyLayout?: string;
    /**
     * The language of the deck when missing.
     */
    readonly lang?: string;
    /** The slide takes the lowest free number. */
    readonly fromOutline?: boolean;
  };
}

/**
 * Slide ids in a presentation start at 256 and stay below 2^31; `lowestSlideId` counts up from the
 * same lower bound.
 */
const slideNumber = optional(
  must(
    value => Number.isInteger(value) && Number(value) >= 256 && Number(value) < 2 ** 31,
    'must be a slide id',
  ),
);
/**
 * An unsigned number of 32 bits, 0 included. The replacement that `identifySlide` makes for a mark
 * already in use, from eight hex digits, falls in the same range.
 */
const creationId = optional(
  must(
    value => Number.isInteger(value) && Number(value) >= 0 && Number(value) < 2 ** 32,
    'must be a creation id',
  ),
);

/**
 * Finds or makes the layout, adds the slide, fills in the placeholders and sets the marks last.
 * Returns the part path of the slide without placing it; the caller does that with `moveTo`.
 */
function insertNewSlide(scope: EditScope, operation: InsertSlide): string {
  const { builder } = scope;
  const { newSlide, sldId, blank, placeholderText: texts } = operation;
  const chosen = chosenLayout(scope, operation);
  const { legacyLayout: name, lang = deckLanguage(builder), fromOutline = false } = newSlide ?? {};
  const master = linkedPart(scope.parts, chosen, 'slideMaster');
  // A layout by form needs a master to belong to, so without a name or a linked master the chosen
  // layout is used.
  const layout =
    name && master ? layoutOfForm(scope, master, { name, lang, preserve: !fromOutline }) : chosen;
  // An explicit `sldId` wins over `fromOutline`. When neither is given, undefined leaves the
  // number to `addSlide`.
  const slideId = sldId ?? (fromOutline ? lowestSlideId(builder) : undefined);
  const slide = addSlide(builder, layout, slideId);
  const identity = newSlide ?? { slideCreationId: operation.slideCreationId };
  // `blank` holds back the placeholders in the plain form alone; with `newSlide` they are put in
  // whatever `blank` says.
  if (newSlide || !blank) {
    // Null, missing texts and the `newSlide` form all end up as an empty object, so the
    // placeholders come without given texts.
    const fill = (text: string) =>
      withLayoutPlaceholders(text, scope.text(layout), lang, (!newSlide && texts) || {});
    scope.rewrite(slide, fill);
  }
  // Has to follow the rewrite, because it raises shape ids and hands out `creationIds` by the
  // order of the shapes that are on the slide by then. A blank slide can still get its slide mark
  // here.
  identifySlide(scope, slide, layout, identity);
  return slide;
}

/**
 * One entry of the `marks` of `slide.notes`; both ends are whole numbers from 0.
 */
const mark = record({ start: requireNonNegativeInteger, end: requireNonNegativeInteger });

/**
 * The keys are the `type` of an operation, as in `{ type: 'slide.hidden', slideIndex: 0, hidden:
 * true }`. `fields` checks its values, `step` names it to the user and `run` carries it out on the
 * scope. Kinds marked `isDeckWide` read no `slideIndex`; the others work on the slide or part that
 * the operation names.
 */
export const slideKinds = {
  'deck.insertSlide': kind<InsertSlide>({
    fields: {
      insertIndex: requireNonNegativeInteger,
      ...layoutFields,
      blank: optionalBoolean,
      placeholderText,
      sldId: slideNumber,
      slideCreationId: creationId,
      newSlide: optional(
        record({
          legacyLayout: optionalString,
          lang: optional(must(value => isLanguageTag(String(value)), 'must be a language tag')),
          fromOutline: optionalBoolean,
          afterOwnLayout: optionalBoolean,
          afterDefaultLayout: optionalBoolean,
          slideCreationId: creationId,
          creationIds: optional(listOf(requireString)),
        }),
      ),
    },
    isDeckWide: true,
    // Labels are functions so that `tr` is called when a label is asked for, not when this module
    // loads.
    step: () => tr('New Slide'),
    run(scope, operation) {
      const slide = insertNewSlide(scope, operation);
      moveTo(scope, slide, operation.insertIndex);
    },
    help: 'Adds a slide; its placeholders get texts by their keys, null leaves one out.',
    example: {
      insertIndex: 1,
      layoutIndex: 1,
      placeholderText: { title: 'Findings', obj: 'First point\nSecond point' },
    },
  }),
  'deck.duplicateSlide': kind<{ readonly insertIndex?: number }>({
    fields: { insertIndex: optional(requireNonNegativeInteger) },
    step: () => tr('Duplicate Slide'),
    // Without `insertIndex`, a copy of the slide at index 1 goes to index 2, right behind it. A
    // given index is checked against the deck without the copy, so the old number of slides is
    // still allowed and means the end.
    run(scope, { slideIndex, insertIndex = slideIndex + 1 }) {
      const copy = duplicateSlide(scope.builder, scope.slide(slideIndex));
      moveTo(scope, copy, insertIndex);
    },
    help: 'Copies a slide; the copy stands behind it, or at “insertIndex”.',
  }),
  'deck.deleteSlides': kind<{ readonly deletedSlideIndexes: readonly number[] }>({
    fields: { deletedSlideIndexes: listOf(requireNonNegativeInteger) },
    isDeckWide: true,
    step: () => tr('Delete Slide'),
    run(scope, { deletedSlideIndexes }) {
      // Read before the removal, since deleted slides can no longer tell which masters they used.
      // The cleanup at the end needs this earlier state.
      const masters = mastersUsedBySlides(scope.builder);
      const paths = scope.builder.getSlidePartPaths();
      // All indexes mean the deck as it stands before the operation. Turning them into paths first
      // keeps them from shifting: [1, 2] deletes the second and third slides, and [1, 1] deletes
      // one. An index without a slide throws here, before anything is removed.
      const gone = [...new Set(deletedSlideIndexes)].map(index => {
        if (paths[index] !== undefined) return paths[index];
        throw new Error(`Slide delete index ${index} is not present in the current deck`);
      });
      removeSlides(scope.builder, gone);
      dropMastersLeftUnused(scope.builder, masters, scope.neededMasters());
    },
    help: 'Deletes slides.',
    example: { deletedSlideIndexes: [1] },
  }),
  'deck.reorderSlides': kind<{
    /** The slides' present positions in their new order. */ readonly order: readonly number[];
  }>({
    fields: { order: slideIndexList('slide order') },
    isDeckWide: true,
    step: () => tr('Move Slide'),
    run(scope, { order }) {
      const { builder } = scope;
      const count = builder.getSlides().length;
      // The field check sees only the list, so its length and upper bound are compared with the
      // deck here. With three slides, [2, 0, 1] brings the third to the front, while [0, 1] and
      // [0, 1, 3] throw.
      if (order.length !== count || order.some(index => index >= count)) {
        throw new Error('The new order must name every slide once');
      }
      reorderSlides(builder, order);
    },
    help: 'Puts all slides in a new order.',
    example: { order: [1, 0] },
  }),
  'deck.changeLayout': kind<LayoutChoice>({
    fields: layoutFields,
    repeats: onSlides,
    step: () => tr('Layout'),
    run(scope, operation) {
      // The new layout may belong to another master, which can leave the old one without slides,
      // so the masters in use are noted before the change.
      const masters = mastersUsedBySlides(scope.builder);
      changeLayout(scope, scope.slide(operation.slideIndex), chosenLayout(scope, operation));
      dropMastersLeftUnused(scope.builder, masters, scope.neededMasters());
    },
    help: 'Gives a slide another layout.',
    example: { layoutIndex: 1 },
  }),
  /** Placeholders stand and look as on the layout again, and those that were deleted come back. */
  'slide.reset': kind<object>({
    fields: {},
    repeats: onSlides,
    step: () => tr('Reset Slide'),
    run(scope, { slideIndex }) {
      const slide = scope.slide(slideIndex);
      // Clears the placeholders' own places and formatting first; applying the slide's present
      // layout afterwards brings back those that were deleted. A slide with no linked layout gets
      // the first step alone.
      resetPlaceholders(scope, slide);
      const layout = linkedPart(scope.parts, slide, 'slideLayout');
      if (layout) changeLayout(scope, slide, layout);
    },
    help: 'Has the placeholders of a slide stand and look as on its layout again.',
  }),
  'slide.background': kind<{ /** Null shows the layout's. */ readonly fill: FillWithPicture | null }>({
    fields: { fill },
    repeats: onSlides,
    step: () => tr('Background'),
    // Null goes through to `setBackground` as it is and stands for the layout's background, so it
    // must not be treated as a missing fill.
    run: (scope, operation) => setBackground(scope, scope.partOf(operation), operation.fill),
    help: 'Fills the background of a slide; null shows that of its layout.',
    example: { fill: { type: 'solid', color: 'theme:accent1' } },
  }),
  'slide.backgroundStyle': kind<BackgroundStyleChoice>({
    fields: {
      idx: must(value => Number.isInteger(value) && Number(value) > 1000, 'must be 1001 or more'),
      color: must(value => backgroundColors.some(name => name === value), 'must be bg1, bg2, tx1 or tx2'),
    },
    repeats: onSlides,
    step: () => tr('Background Style'),
    run: (scope, operation) => setBackgroundStyle(scope, scope.partOf(operation), operation),
    // slide.background says it in plain colors.
    help: false,
  }),
  /** All that shows accent colors takes shades of one: of an accent (`theme:accent2`) or of `#rrggbb`. */
  'slide.recolor': kind<{ readonly color: string; readonly lockedShapeIds?: readonly string[] }>({
    fields: {
      color: must(
        value => /^(?:theme:[a-z]+[1-6](?:\|lum(?:Mod|Off)=\d+)*|#[\da-f]{6})$/i.test(String(value)),
        'must be an accent of the theme or #rrggbb',
      ),
      lockedShapeIds: optional(listOf(requireString)),
    },
    repeats: onSlides,
    step: () => tr('Recolor Slide'),
    // Without `lockedShapeIds` the set is empty and no shape is held back. The ids are strings
    // because they are compared with ids read from markup. `recolorSlide` appends its shade to
    // `color`, so `theme:accent2|lumMod=75000` can become
    // `theme:accent2|lumMod=75000|lumMod=50000` on the topmost shape.
    run: (scope, { slideIndex, color, lockedShapeIds }) =>
      recolorSlide(scope, scope.slide(slideIndex), color, new Set(lockedShapeIds)),
    help: 'Has all that shows accent colors take shades of one, such as theme:accent2 or #336699.',
  }),
  /** Colors of the theme become these wherever the slide uses them. */
  'slide.fixColors': kind<{ readonly colors: FixedColors; readonly lockedShapeIds?: readonly string[] }>({
    fields: {
      colors: record(
        Object.fromEntries(
          themeColorSlots.map(slot => [
            slot,
            optional(must(value => /^#[\da-f]{6}$/i.test(String(value)), 'must be #rrggbb')),
          ]),
        ),
      ),
      lockedShapeIds: optional(listOf(requireString)),
    },
    repeats: onSlides,
    step: () => tr('Replace Theme Colors'),
    // The keys are the theme's slot names, and a slot left out keeps its theme color. `dk1` also
    // reaches shapes whose markup says `tx1`, with their changes of brightness worked into the
    // fixed color.
    run: (scope, { slideIndex, colors, lockedShapeIds }) =>
      fixColors(scope, scope.slide(slideIndex), colors, new Set(lockedShapeIds)),
    help: 'Replaces colors of the theme wherever a slide uses them.',
    example: { colors: { accent1: '#336699' } },
  }),
  'slide.hidden': kind<{ readonly hidden: boolean }>({
    fields: { hidden: requireBoolean },
    repeats: onSlides,
    // The label depends on the operation, since one kind serves both directions.
    step: ({ hidden }) => (hidden ? tr('Hide Slide') : tr('Show Slide')),
    // Hiding writes `show="0"` on the slide's root element; showing drops the attribute, because a
    // slide without it is shown.
    run: (scope, { slideIndex, hidden }) => setSlideHidden(scope, scope.slide(slideIndex), hidden),
    help: 'Hides a slide in the show, or shows it again.',
  }),
  /** Hides the graphics that the slide shows from its layout and master. */
  'slide.masterShapes': kind<{ readonly hidden: boolean }>({
    fields: { hidden: requireBoolean },
    repeats: onSlides,
    step: () => tr('Background Graphics'),
    // Works like `slide.hidden`, but through the root's `showMasterSp`. The part comes from
    // `scope.partOf`, as for the two background kinds, and the setter takes a layout as well as a
    // slide.
    run: (scope, operation) => setMasterShapesHidden(scope, scope.partOf(operation), operation.hidden),
    help: 'Hides the graphics that a slide shows from its layout and master.',
  }),
  'slide.resetColorOverride': kind<object>({
    fields: {},
    repeats: onSlides,
    step: () => tr('Reset Colors'),
    // Besides the color mapping in the slide's markup, this takes away the links to theme override
    // parts and releases the parts behind them, so both sources of own colors go together.
    run: (scope, { slideIndex }) => resetSlideColorOverride(scope, scope.slide(slideIndex)),
    help: 'Has a slide use the colors of its master again.',
  }),
  'slide.notes': kind<NotesEdit>({
    fields: {
      text: requireString,
      marks: optional(listOf(mark)),
      lineBreaks: optional(listOf(requireBoolean)),
      lang: optionalString,
    },
    step: () => tr('Notes'),
    // The whole operation is handed on, so `marks`, `lineBreaks` and `lang` reach the writer along
    // with the text; only the text is required.
    run: (scope, operation) => writeSlideNotes(scope, scope.slide(operation.slideIndex), operation),
    help: 'Writes speaker notes.',
    example: { text: 'Thank the team.' },
  }),
};
