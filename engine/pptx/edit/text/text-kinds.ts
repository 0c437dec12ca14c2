// The operations on the text of shapes.
import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  isRecord,
  must,
  named,
  nullOr,
  numberOrNull,
  oneOf,
  optional,
  optionalString,
  requireBoolean,
  requireNonNegative,
  requireNonNegativeInteger,
  requireString,
} from '#core/checks/value-checks.ts';
import { dateFieldTypes } from '#formats/dates/date-field-text.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { cellPosition } from '#pptx/edit/checks/tables/tables.ts';
import { textLines } from '#pptx/edit/checks/text/text-lines.ts';
import { textRuns } from '#pptx/edit/checks/text/text-runs.ts';
import { diagramMember, writeMemberText } from '#pptx/edit/diagrams/diagram-member.ts';
import { lendLooksToSlides } from '#pptx/edit/masters/level-styles.ts';
import { keepPrompt } from '#pptx/edit/masters/own-prompts.ts';
import { isLanguageTag } from '#pptx/edit/presentation/language.ts';
import { editShape, identityOf } from '#pptx/edit/shapes/edit-shape.ts';
import { tr } from '#types/tr.ts';
import type { EditedLine } from './body/edited-line.ts';
import { writeFrameTexts } from './frame-texts.ts';
import { paragraphRange as paragraphs } from './look-kinds.ts';
import { markOverflow, type TranslationOverflow } from './mark-overflow.ts';
import {
  applyParagraphDirection,
  applyParagraphList,
  type ParagraphList,
  type ParagraphRange,
} from './paragraph-edits.ts';
import { type CheckedText, markMisspelt, setTextLanguage, type TextLanguage } from './proofing.ts';
import { findAndReplace, type TextReplacement } from './replace/find-and-replace.ts';
import type { TextRun } from './replace/text-runs.ts';
import { setTextField } from './set-field.ts';
import { replaceShapeText, writeShapeText } from './write-shape-text.ts';

/**
 * The id counts within one part, which `run` gets from `scope.partOf(operation)`; by itself it
 * doesn't say on which slide the shape is.
 */
interface InShape {
  readonly shapeId: string;
}

/**
 * `String` comes first so that isLanguageTag is handed text whatever kind of value a script
 * passes. `text.field` may leave the tag out, `text.language` must give it.
 */
const languageTag = must(value => isLanguageTag(String(value)), 'must be a language tag');

/**
 * One text that a spelling check went through: that of a shape, or of one table cell where `cell`
 * is given. Paragraphs are counted from 0 within that text, and each stretch within its paragraph,
 * with both of its ends given as whole numbers from 0.
 */
const checkedText = record({
  shapeId: requireString,
  cell: optional(record(cellPosition)),
  paragraphs: listOf(
    record({
      paragraph: requireNonNegativeInteger,
      misspelt: listOf(record({ start: requireNonNegativeInteger, end: requireNonNegativeInteger })),
    }),
  ),
});

/**
 * Null passes and stands for no list. For the rest `kind` picks which set of fields is checked,
 * since a bullet needs a character where a number needs a scheme.
 */
const list: Check<ParagraphList | null> = nullOr((errors, value, path) => {
  const kinds = { kind: oneOf('bullet', 'number') };
  const bullet = record({ ...kinds, char: requireString, font: optionalString });
  // A scheme has to pass both checks: be a string, and be a name that TextAutonumberScheme has.
  const scheme = all(requireString, namedAs('TextAutonumberScheme'));
  const number = record({ ...kinds, scheme, startAt: numberOrNull });
  // The kind is looked at before a record is chosen. A value of neither kind, such as { kind:
  // 'dash' }, gets a single fault that names the choices instead of faults about fields of a kind
  // that nobody asked for.
  if (isRecord(value) && value.kind === 'bullet') bullet(errors, value, path);
  else if (isRecord(value) && value.kind === 'number') number(errors, value, path);
  else errors.push(`${path} must be a bullet, a number or null`);
});

/**
 * The keys are the `type` that operations of a batch carry, so a renamed key no longer matches
 * operations that are written with the old one. An entry joins the checks of its fields with a
 * `step` that gives a label and a `run` that passes the checked operation to the function that
 * does the writing.
 */
export const textKinds = {
  /** Puts a text in the place of another one on all slides, on some, or once. */
  'deck.replaceText': kind<TextReplacement>({
    fields: {
      find: requireString,
      replacement: requireString,
      matchCase: optional(requireBoolean),
      wholeWords: optional(requireBoolean),
      all: optional(requireBoolean),
      slideIndexes: optional(listOf(requireNonNegativeInteger)),
    },
    holdsSlideNumbers: true,
    isDeckWide: true,
    // A function and not a plain string, so that `tr` runs when the label is asked for and not
    // when this module loads.
    step: () => tr('Replace'),
    // No part is resolved here, because the search isn't bound to one. The operation's own
    // `slideIndex` goes along beside the whole operation, which holds the optional `slideIndexes`.
    run: (scope, operation) => findAndReplace(scope, operation.slideIndex, operation),
    help: 'Puts a text in the place of another one, on all slides or on some.',
    example: { find: '2024', replacement: '2025', all: true, slideIndexes: [0, 1] },
  }),
  /** The paragraphs of a shape as the deck model has them, changed. */
  'shape.textLines': kind<InShape & { readonly lines: readonly EditedLine[] }>({
    fields: { shapeId: requireString, lines: textLines },
    step: () => tr('Text'),
    run(scope, operation) {
      const part = scope.partOf(operation);
      // A shape drawn by a diagram takes its text through the diagram, so this is asked before
      // anything treats the id as that of a shape in the part itself.
      const member = diagramMember(scope, part, operation.shapeId);
      // Returning here skips both keepPrompt and the lending of looks; for a diagram's member
      // writeMemberText does the whole work.
      if (member) return writeMemberText(scope, part, member, operation.lines);
      // The write is handed over as a function, which leaves it to keepPrompt when it runs and
      // lets it work both before and after it.
      keepPrompt(scope, operation, () => writeShapeText(scope, part, operation.shapeId, operation.lines));
      // Has to follow the write, as it starts from the part as it is stored by then. Operations
      // without a `target` skip it.
      if (operation.target) lendLooksToSlides(scope, part, operation.shapeId);
    },
    // It takes text with all that the editor knows of it.
    help: false,
  }),
  /** Its translation doesn't fit; null when it does again. */
  'shape.translationOverflow': kind<InShape & { readonly counts: TranslationOverflow | null }>({
    fields: {
      shapeId: requireString,
      counts: nullOr(
        record({ originalCharCount: requireNonNegative, translatedCharCount: requireNonNegative }),
      ),
    },
    step: () => tr('Translate'),
    // The mark goes onto what identityOf finds in the shape, not into its text body, so setting or
    // clearing it leaves the text as it is.
    run: (scope, operation) =>
      editShape(scope, scope.partOf(operation), operation.shapeId, shape =>
        markOverflow(identityOf(shape), operation.counts),
      ),
    // The window marks with it what it translated.
    help: false,
  }),
  /** Those of a chart or a diagram, by their places in `textsOfFrame`; null leaves one as it is. */
  'frame.texts': kind<{ readonly frameId: string; readonly texts: readonly (string | null)[] }>({
    fields: { frameId: requireString, texts: listOf(nullOr(requireString)) },
    step: () => tr('Translate'),
    // Texts are matched by position, so one to be skipped needs its null. With ['Umsatz', null,
    // 'Kosten'] the third text becomes “Kosten”; without the null the second one would.
    run: (scope, operation) =>
      writeFrameTexts(scope, scope.partOf(operation), operation.frameId, operation.texts),
    help: 'Replaces the texts in a chart or diagram, in their order; null leaves one as it is.',
    example: { frameId: 'growth', texts: ['Umsatz', null] },
  }),
  /** A new text in the place of the whole; the paragraphs that were there lend it their look. */
  'shape.text': kind<InShape & { readonly runs: readonly TextRun[] }>({
    fields: { shapeId: requireString, runs: textRuns },
    step: () => tr('Text'),
    // Wrapped in keepPrompt like `shape.textLines`, but without a way for diagrams: the write ends
    // in editText, which throws for a frame that isn't an `sp`.
    run: (scope, operation) =>
      keepPrompt(scope, operation, () =>
        replaceShapeText(scope, scope.partOf(operation), operation.shapeId, operation.runs),
      ),
    help: 'Replaces the text of a shape and keeps its look, and without any “font” that of each word that stays; "\\n" begins a paragraph.',
    example: {
      shapeId: '2',
      runs: [{ text: 'Sales ' }, { text: 'rose', font: { bold: true, color: '#C00000' } }],
    },
  }),
  /** A field such as `slidenum` or `datetime1` in the place of the shape's text; null makes it plain text again. */
  'text.field': kind<InShape & { readonly field: string | null; readonly lang?: string }>({
    fields: {
      shapeId: requireString,
      lang: optional(languageTag),
      field: all(
        nullOr(
          must(
            (value): value is string => typeof value === 'string' && /^[a-z]\w*$/i.test(value),
            'must be a type of field',
          ),
        ),
        named(['slidenum', ...dateFieldTypes]),
      ),
    },
    step: () => tr('Field'),
    // The operation itself serves as the options, of which setTextField reads `field` and `lang`.
    // In a shape with two fields, 'slidenum' turns the first into that type under its old id and
    // the second into a plain run. With null no field is chosen, so `lang` has no effect.
    run: (scope, operation) => setTextField(scope, scope.partOf(operation), operation.shapeId, operation),
    help: 'Has a shape show a field such as slidenum or datetime1 in the place of its text; null makes it plain text again.',
  }),
  /** The language in which text is checked, or that it isn't; without `paragraphs` that of all text in a shape or table. */
  'text.language': kind<InShape & TextLanguage & { readonly paragraphs?: ParagraphRange }>({
    fields: {
      shapeId: requireString,
      lang: languageTag,
      noProof: requireBoolean,
      paragraphs: optional(paragraphs),
    },
    // Paragraph numbers count within one shape's text and mean nothing in another, so a change
    // with a range isn't repeated; one for the whole text may go to several shapes.
    repeats: ({ paragraphs: some }) => (some ? undefined : 'shapes'),
    step: () => tr('Language'),
    run(scope, operation) {
      // Renamed because `paragraphs` is already the name of the check for ranges in this module.
      const { shapeId, paragraphs: range } = operation;
      // The operation doubles as the TextLanguage, with its `lang` and `noProof`; an undefined
      // range stands for the whole text.
      setTextLanguage(scope, scope.partOf(operation), shapeId, operation, range);
    },
    help: 'The language in which text is checked, or that it isn’t.',
    example: { shapeId: '2', lang: 'en-GB', noProof: false },
  }),
  /** What a check of the slide's texts found. */
  'text.misspelt': kind<{ readonly texts: readonly CheckedText[] }>({
    fields: { texts: listOf(checkedText) },
    step: () => tr('Spelling'),
    // One operation carries the findings for several texts, which all have to be in the one part
    // that is resolved here.
    run: (scope, operation) => markMisspelt(scope, scope.partOf(operation), operation.texts),
    // The window marks with it what its check found.
    help: false,
  }),
  'text.list': kind<InShape & { readonly paragraphs: ParagraphRange; readonly list: ParagraphList | null }>({
    fields: { shapeId: requireString, paragraphs, list },
    // Taking a list away has null for `list` and so reads “Bullets”, as setting a bullet does; a
    // kind of 'number' alone gives “Numbering”.
    step: ({ list }) => (list?.kind === 'number' ? tr('Numbering') : tr('Bullets')),
    run(scope, operation) {
      const { shapeId, paragraphs: range } = operation;
      // `list` goes on even when it is null, since that is the request to take the list away and
      // not a missing value.
      applyParagraphList(scope, scope.partOf(operation), shapeId, range, operation.list);
    },
    // text.toggleList does it.
    help: false,
  }),
  'text.direction': kind<InShape & { readonly paragraphs: ParagraphRange; readonly rtl: boolean }>({
    fields: { shapeId: requireString, paragraphs, rtl: requireBoolean },
    step: () => tr('Text Direction'),
    // `rtl` must be given: false asks for left to right, it doesn't mean that the direction stays
    // as it was.
    run(scope, operation) {
      const { shapeId, paragraphs: range, rtl } = operation;
      applyParagraphDirection(scope, scope.partOf(operation), shapeId, range, rtl);
    },
    help: 'Has paragraphs, from the first to the last of “paragraphs”, run from right to left, or from left to right.',
    example: { shapeId: '2', paragraphs: [0, 0], rtl: true },
  }),
};
