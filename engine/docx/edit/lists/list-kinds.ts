// The edits of lists and of how far paragraphs are indented.
import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  keyOf,
  must,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNonNegativeInteger,
  requireNumber,
  requireString,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { chooseList, continueList, setListLevel } from './choose-list.ts';
import { moveLevels } from './list-levels.ts';
import { type ListLook, listLooks, outlineLooks } from './list-looks.ts';
import { applyListStyle, createListStyle } from './list-styles.ts';
import type { ListKind } from './new-list.ts';
import { shiftIndents } from './shift-indents.ts';
import { numberHeadings } from './styled-levels.ts';
import { restartList, toggleList } from './toggle-list.ts';

/** A list of a person's own making; the levels are those of `ListLook`. */
type OwnLook = Pick<ListLook, 'levels' | 'isOutline'>;

/**
 * Functions rather than strings, so that `tr` runs when a step is named and not while the module
 * loads. The keys also serve as the permitted values of `toggle_list`.
 */
const names: Readonly<Record<ListKind, () => string>> = {
  bullet: () => tr('Bullets'),
  number: () => tr('Numbering'),
  outline: () => tr('Multilevel List'),
};
const direction = oneOf('in', 'out');

/**
 * Checks a look that is given as data instead of by name. Only `format` and `text` are required
 * for a level. `picture` may be a number or a string, since it is turned into a string before its
 * digits are tested. `create_list_style` accepts nothing but this form, while `choose_list` falls
 * back to it for values that aren't strings.
 */
const ownLook = record({
  levels: listOf(
    record({
      format: all(requireString, namedAs('NumberFormat')),
      text: requireString,
      font: optionalString,
      start: optional(requireNonNegativeInteger),
      left: optional(requireNumber),
      hanging: optional(requireNumber),
      align: optional(oneOf('left', 'center', 'right')),
      behind: optional(oneOf('space', 'nothing')),
      style: optionalString,
      picture: optional(must(value => /^\d+$/.test(String(value)), 'must be the number of a picture bullet')),
    }),
  ),
  isOutline: optionalBoolean,
});

/**
 * Each entry ties the name of an edit to the checks of its fields, the label of its step and a
 * function that builds the command from the checked fields. The commands rely on those checks and
 * don't repeat them: `lookOf`, for one, assumes that a name it gets is a known one.
 */
export const listKinds = {
  toggle_list: kind<{ readonly list: ListKind }>({
    fields: { list: keyOf(names) },
    step: ({ list }) => names[list](),
    command: ({ list }) => toggleList(list),
    repeats: true,
    help: 'Makes paragraphs a list, or plain paragraphs again where all of them are one.',
  }),
  choose_list: kind<{ readonly look: string | OwnLook; readonly start?: number }>({
    fields: {
      // A string has to be the id of one of `listLooks`, and the error lists them all. Any other
      // value is checked as a look of one's own. Problems are added to `errors` instead of being
      // thrown, so the checks of other fields can still add theirs.
      look: (errors, value, path) => {
        const isKnown = listLooks.some(({ id }) => id === value);
        if (typeof value === 'string' && !isKnown)
          errors.push(`${path} must be one of ${listLooks.map(({ id }) => id).join(', ')}`);
        else if (!isKnown) ownLook(errors, value, path);
      },
      start: optional(requireNonNegativeInteger),
    },
    // The outermost level alone decides the label: `dash` begins with a bullet and gives
    // “Bullets”, `upperRoman` gives “Numbering”, whatever their deeper levels are.
    step: ({ look }) => (lookOf(look).levels[0]!.format === 'bullet' ? tr('Bullets') : tr('Numbering')),
    command: ({ look, start }) => chooseList(lookOf(look), start),
    repeats: true,
    help: 'Makes paragraphs a list of this look: a name, or { levels: [{ format: upperRoman, text: "%1.", left: 36, hanging: 18 }] }.',
  }),
  create_list_style: kind<{ readonly name: string; readonly look: OwnLook }>({
    fields: { name: requireString, look: ownLook },
    step: () => tr('New List Style'),
    // `createListStyle` takes a full `ListLook`, so `lookOf` fills in the gallery fields that a
    // person's own look doesn't have.
    command: ({ name, look }) => createListStyle(name, lookOf(look)),
    help: 'Makes a list style of such a look, and gives it to the paragraphs.',
  }),
  apply_list_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('List Style'),
    command: ({ style }) => applyListStyle(style),
    repeats: true,
    help: 'Gives paragraphs a list style of the document, by its name.',
  }),
  continue_list: kind({
    fields: {},
    step: () => tr('Continue Numbering'),
    // `continueList` takes no settings and is itself the command, so it is returned and not
    // called.
    command: () => continueList,
    repeats: true,
    help: 'Has the list that begins with the paragraph count on from the list before it.',
  }),
  number_headings: kind({
    fields: {},
    step: () => tr('Number Headings'),
    // Index 1 is `outlinePlain`, whose numbers end without a dot, as the help text promises.
    // Putting another look before it in `outlineLooks` would change what headings get.
    command: () => numberHeadings(outlineLooks[1]!),
    anywhere: always,
    help: 'Numbers all headings 1, 1.1, 1.1.1.',
  }),
  restart_list: kind<{ readonly start?: number }>({
    fields: { start: optional(requireNonNegativeInteger) },
    step: () => tr('Restart Numbering'),
    // `start` may be undefined here; the count then begins at 1 again for an ordinary numbered
    // list.
    command: ({ start }) => restartList(start),
    repeats: true,
    help: 'Counts the list from “start” again, beginning with “paragraph”.',
  }),
  /** Counts from 0. */
  set_list_level: kind<{ readonly level: number }>({
    fields: { level: wholeNumberFrom(0, 8) },
    step: () => tr('Change List Level'),
    // The field check has already kept the level within 0 to 8, the nine levels that a Word list
    // can have.
    command: ({ level }) => setListLevel(level),
    repeats: true,
    help: 'Puts list entries on a level, counted from 0.',
  }),
  move_list_level: kind<{ readonly to: 'in' | 'out' }>({
    fields: { to: direction },
    step: () => tr('Change List Level'),
    // The step is relative to each paragraph's own level, so a selection over several levels keeps
    // its nesting until one of them reaches an end. `setLevel` holds the result within 0 to 8:
    // “out” on level 0 stays at 0. Paragraphs outside lists are passed over.
    command: ({ to }) => moveLevels(to === 'in' ? 1 : -1),
    repeats: true,
    help: 'Takes list entries, with those below them, one level in or out.',
  }),
  /** Entries of lists change their level. */
  indent: kind<{ readonly to: 'in' | 'out' }>({
    fields: { to: direction },
    step: ({ to }) => (to === 'in' ? tr('Increase Indent') : tr('Decrease Indent')),
    command: ({ to }) => shiftIndents(to === 'in' ? 1 : -1),
    repeats: true,
    help: 'Moves paragraphs half an inch in or out, and list entries a level.',
  }),
};

/**
 * Turns both forms of a look into a `ListLook`. The `!` holds because the check of `look` refuses
 * unknown names before a command or a label is made. A look of one's own never appears in the
 * gallery, so its id, label and sample stay blank.
 */
const lookOf = (look: string | OwnLook): ListLook =>
  typeof look === 'string'
    ? listLooks.find(({ id }) => id === look)!
    : { id: '', label: '', sample: '', ...look };
