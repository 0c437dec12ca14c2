// The edits of how text and paragraphs look.

import { record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNonNegative,
  requirePositive,
  requireString,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { kind } from '#docx/edit/records/edit-kind.ts';
import type { Alignment } from '#docx/model/new-content.ts';
import { tr } from '#types/tr.ts';
import { clearAllLooks, plainParagraphs } from './clear-look.ts';
import { type DropCapLook, type LineBeside, setDropCap } from './drop-cap.ts';
import { formatParagraphs } from './format-paragraphs.ts';
import { formatText } from './format-text.ts';
import {
  type CombinedLook,
  combineEverywhere,
  combineText,
  encloseText,
  enclosures,
  separateText,
} from './overstruck-text.ts';
import { type ParagraphLook, paragraphLook, paragraphLookChecks } from './paragraph-look.ts';
import { type PhoneticGuide, setPhoneticGuide } from './phonetic-guide.ts';
import { type TextLook, textLook, textLookChecks } from './text-look.ts';

/**
 * Labels are functions, so `tr` runs when a step is named and not when this module loads. A
 * property without a label is allowed; the step then falls back to a general name.
 */
type Names<Look> = { readonly [Name in keyof Look]?: () => string };

/**
 * Some properties share a label: outline, shadow, glow and reflection all give “Text Effects”, and
 * `language` and `proofed` both give “Language”.
 */
const textSteps: Names<TextLook> = {
  family: () => tr('Font'),
  size: () => tr('Font Size'),
  bold: () => tr('Bold'),
  italic: () => tr('Italic'),
  underline: () => tr('Underline'),
  color: () => tr('Font Color'),
  highlight: () => tr('Highlight'),
  strike: () => tr('Strikethrough'),
  superscript: () => tr('Superscript'),
  subscript: () => tr('Subscript'),
  smallCaps: () => tr('Small Caps'),
  caps: () => tr('All Caps'),
  hidden: () => tr('Hidden'),
  outline: () => tr('Text Effects'),
  shadow: () => tr('Text Effects'),
  glow: () => tr('Text Effects'),
  reflection: () => tr('Text Effects'),
  characterStyle: () => tr('Style'),
  plain: () => tr('Clear Formatting'),
  language: () => tr('Language'),
  proofed: () => tr('Language'),
};

/**
 * A full record, unlike the tables of type `Names`: a new `Alignment` doesn't compile until it has
 * a label here.
 */
const sides: Readonly<Record<Alignment, () => string>> = {
  left: () => tr('Align Left'),
  center: () => tr('Center'),
  right: () => tr('Align Right'),
  both: () => tr('Justify'),
};

/**
 * `align` has no entry, because its label depends on the value and not on the property; the step
 * of `format_paragraphs` looks it up in `sides` first.
 */
const paragraphSteps: Names<ParagraphLook> = {
  lines: () => tr('Line Spacing'),
  before: () => tr('Paragraph Spacing'),
  after: () => tr('Paragraph Spacing'),
  keepNext: () => tr('Keep with Next'),
  pageBreakBefore: () => tr('Page Break Before'),
  shading: () => tr('Shading'),
  borders: () => tr('Borders'),
  tabs: () => tr('Tabs'),
};

/** What a change of a single thing is called. */
function onlyName<Look extends object>(look: Look, names: Names<Look>): string | undefined {
  // Keys are counted, whatever their values: `{ bold: false }` is a single thing and is called
  // “Bold”, while `{ bold: true, size: 12 }` has two and gets no name. A key that is present with
  // the value undefined counts as well.
  const [only, ...others] = Object.keys(look) as (keyof Look)[];
  // An empty look, several keys and a key without a label all end in undefined, which callers
  // replace with their own general name.
  return only !== undefined && others.length === 0 ? names[only]?.() : undefined;
}

/**
 * The edits by the name that a record gives as its `op`. In each entry `fields` holds the checks
 * of the record's values, `step` makes the label of the edit from them, and `command` turns them
 * into the `WordCommand` that does the work. Records refer to the keys as strings, so renaming one
 * breaks the records that use it.
 */
export const formatKinds = {
  format_text: kind<TextLook>({
    fields: textLookChecks,
    step: look => onlyName(look, textSteps) ?? tr('Font'),
    // `textLook` makes a single change of a run's properties from the look; `formatText` applies
    // it to the selected text, or to the whole word around a caret.
    command: look => formatText(textLook(look)),
    repeats: true,
    help: 'Changes how text looks; sizes in points, colors as #rrggbb.',
  }),
  format_paragraphs: kind<ParagraphLook>({
    fields: paragraphLookChecks,
    // The count comes first, so that an alignment names the step only when nothing else changes.
    // `{ align: 'center' }` gives “Center”, `{ before: 6 }` gives “Paragraph Spacing”, and `{
    // align: 'center', before: 6 }` gives “Paragraph”.
    step: look =>
      Object.keys(look).length === 1 && look.align
        ? sides[look.align]()
        : (onlyName(look, paragraphSteps) ?? tr('Paragraph')),
    // `paragraphLook` gives a list of changes, which `formatParagraphs` runs in that order on each
    // selected paragraph.
    command: look => formatParagraphs(...paragraphLook(look)),
    repeats: true,
    help: 'Changes how paragraphs are set; lengths in points, “lines” as a number of lines. “tabs” such as { stops: [{ position: 450, alignment: "right", leader: "dot" }] }, “borders” such as { bottom: { style: "single", width: 0.5, color: "#1F4E79" } }.',
  }),
  clear_formatting: kind<{ readonly what: 'all' | 'paragraphs' }>({
    fields: { what: oneOf('all', 'paragraphs') },
    step: ({ what }) => (what === 'all' ? tr('Clear Formatting') : tr('Reset Paragraph')),
    // `clearAllLooks` is a command already, while `plainParagraphs` has to be called to make one.
    command: ({ what }) => (what === 'all' ? clearAllLooks : plainParagraphs(false)),
    repeats: true,
    help: 'Leaves text and paragraphs as their style has them.',
  }),
  set_drop_cap: kind<{
    /**
     * `none` is no position of a `DropCapLook`; the command turns it into undefined before it
     * calls `setDropCap`.
     */
    readonly position: DropCapLook['position'] | 'none';
    readonly lines?: number;
    readonly distance?: number;
    readonly font?: string;
    readonly beside?: LineBeside;
  }>({
    fields: {
      position: oneOf('none', 'drop', 'margin'),
      beside: optional(record({ height: requirePositive, baseline: requirePositive })),
      lines: optional(wholeNumberFrom(1, 10)),
      distance: optional(requireNonNegative),
      font: optionalString,
    },
    step: () => tr('Drop Cap'),
    // `{ position: 'drop' }` becomes `{ position: 'drop', lines: 3, distance: 0 }`. An empty
    // `font` is left out just like an absent one, and with `none` all other fields are ignored.
    command: ({ position, lines = 3, distance = 0, font, beside }) =>
      setDropCap(
        position === 'none'
          ? undefined
          : { position, lines, distance, ...(font && { font }), ...(beside && { beside }) },
      ),
    repeats: true,
    help: 'Lets the first letter of a paragraph reach over several lines; “distance” in points. “beside” has the height and baseline of the lines beside it, where they are known.',
  }),
  combine_text: kind<CombinedLook & { readonly text?: string; readonly everywhere?: boolean }>({
    fields: {
      text: optionalString,
      font: optionalString,
      size: optional(requirePositive),
      everywhere: optionalBoolean,
    },
    step: () => tr('Combine Characters'),
    // `text` and `everywhere` are taken out, so `look` holds only font and size. The two commands
    // take their arguments in opposite order. Without `text`, `combineText` falls back to the
    // selected characters, but `combineEverywhere` has nothing to search for and refuses the empty
    // string with the message about 1 to 6 characters.
    command: ({ text, everywhere, ...look }) =>
      everywhere ? combineEverywhere(text ?? '', look) : combineText(look, text),
    help: 'Draws up to six characters in two lines in the place of one; with “everywhere”, all places of “text”.',
    // `combineEverywhere` goes through all paragraphs of the story and uses the selection only to
    // move it along with the text, so this form alone doesn't depend on what is selected.
    anywhere: ({ everywhere }) => everywhere === true,
  }),
  enclose_text: kind<{ readonly sign: string }>({
    fields: { sign: oneOf(...enclosures) },
    step: () => tr('Enclose Characters'),
    // The characters come from the selection, as the record has no field for them. Combined or
    // enclosed ones that it touches are taken whole and opened first, so a sign can be replaced by
    // another.
    command: ({ sign }) => encloseText(sign),
    help: `Draws a sign around a character or two: ${enclosures.join(' ')}.`,
  }),
  /** Combined and enclosed characters become text again. */
  separate_text: kind({
    fields: {},
    step: () => tr('Separate Characters'),
    // Already a command, so it is handed over and not called. It changes nothing where the
    // selection touches no drawn characters.
    command: () => separateText,
    help: 'Makes text of combined or enclosed characters again.',
  }),
  set_phonetic_guide: kind<PhoneticGuide>({
    fields: {
      text: requireString,
      size: optional(requirePositive),
      raise: optional(requireNonNegative),
      font: optionalString,
      align: optional(oneOf('center', 'distributeLetter', 'distributeSpace', 'left', 'right')),
    },
    step: () => tr('Phonetic Guide'),
    command: setPhoneticGuide,
    help: 'Writes how text is read above it, such as kana above kanji; sizes in points.',
  }),
};
