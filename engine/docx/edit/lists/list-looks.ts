// The bullets and numbers that a person can choose from.

import type { ListLevel } from '#docx/model/new-content.ts';
import { tr } from '#types/tr.ts';

/**
 * `id` is the name by which `choose_list` finds a look, so it has to be unique across bullets,
 * numbers and outlines together.
 */
export interface ListLook {
  readonly id: string;
  readonly label: string;
  /** How the gallery shows it. */
  readonly sample: string;
  /** The looks of the levels, outermost first; deeper ones begin again with the first. */
  readonly levels: readonly ListLevel[];
  /** Numbers show those of the levels above, so each level stands a little further in. */
  readonly isOutline?: boolean;
}

const symbol = (text: string, font: string): ListLevel => ({ format: 'bullet', text, font });

const usual: readonly ListLevel[] = [
  symbol('\uF0B7', 'Symbol'),
  symbol('o', 'Courier New'),
  symbol('\uF0A7', 'Wingdings'),
];

/**
 * The chosen bullet comes first and the usual ones follow, without the one that has the same text.
 * “circle” thus has three levels, beginning with `o`, while “diamond” has four, as its sign is not
 * among the usual ones.
 */
const bullet = (id: string, label: string, sample: string, first: ListLevel): ListLook => ({
  id,
  label,
  sample,
  levels: [first, ...usual.filter(each => each.text !== first.text)],
});

/**
 * `tr` runs while the module loads, so these labels keep the language that is set at that moment.
 */
export const bulletLooks: readonly ListLook[] = [
  { id: 'bullet', label: tr('Dots'), sample: '•', levels: usual },
  bullet('circle', tr('Circles'), '○', usual[1]!),
  bullet('square', tr('Squares'), '▪', usual[2]!),
  bullet('diamond', tr('Diamonds'), '❖', symbol('\uF076', 'Wingdings')),
  bullet('arrow', tr('Arrows'), '➢', symbol('\uF0D8', 'Wingdings')),
  bullet('check', tr('Check Marks'), '✓', symbol('\uF0FC', 'Wingdings')),
  bullet('dash', tr('Dashes'), '–', symbol('–', 'Calibri')),
];

/** `%` stands for the level's own number. */
const numbers = (
  id: string,
  sample: string,
  ...levels: readonly (readonly [string, string])[]
): ListLook => ({
  id,
  label: sample,
  sample,
  levels: Array.from({ length: 9 }, (_, index) => {
    // The patterns repeat over the nine levels: with three of them, index 3 uses the first again.
    const [format, text] = levels[index % levels.length]!;
    // Level texts count from 1, so the pattern `%.` becomes `%1.` at index 0 and `%4.` at index 3.
    // Only the first `%` is replaced, so a pattern can hold just one number.
    return { format, text: text.replace('%', `%${index + 1}`) };
  }),
});

const decimal = ['decimal', '%.'] as const;
const lowerLetter = ['lowerLetter', '%.'] as const;
const lowerRoman = ['lowerRoman', '%.'] as const;

export const numberLooks: readonly ListLook[] = [
  numbers('number', '1. 2. 3.', decimal, lowerLetter, lowerRoman),
  numbers('numberBracket', '1) 2) 3)', ['decimal', '%)'], ['lowerLetter', '%)'], ['lowerRoman', '%)']),
  numbers('upperRoman', 'I. II. III.', ['upperRoman', '%.'], ['upperLetter', '%.'], decimal),
  numbers('upperLetter', 'A. B. C.', ['upperLetter', '%.'], decimal, lowerLetter),
  numbers('letterBracket', 'a) b) c)', ['lowerLetter', '%)'], ['lowerRoman', '%)'], ['decimal', '%)']),
  numbers('lowerLetter', 'a. b. c.', lowerLetter, lowerRoman, decimal),
  numbers('lowerRoman', 'i. ii. iii.', lowerRoman, decimal, lowerLetter),
];

/**
 * Joins the numbers of all levels down to this one: `counted(2, '.')` gives `%1.%2.%3.`, and with
 * an empty end `%1.%2.%3`.
 */
const counted = (index: number, end: string) =>
  Array.from({ length: index + 1 }, (_, at) => `%${at + 1}`).join('.') + end;

/**
 * The order matters, since `number_headings` takes its look from here by index. `outlineBracket`
 * is made by `numbers` and has no `isOutline`, because each of its levels shows only its own
 * number.
 */
export const outlineLooks: readonly ListLook[] = [
  {
    id: 'outline',
    label: '1. 1.1. 1.1.1.',
    sample: '1.1.',
    isOutline: true,
    levels: Array.from({ length: 9 }, (_, index) => ({ format: 'decimal', text: counted(index, '.') })),
  },
  {
    id: 'outlinePlain',
    label: '1 1.1 1.1.1',
    sample: '1.1',
    isOutline: true,
    levels: Array.from({ length: 9 }, (_, index) => ({ format: 'decimal', text: counted(index, '') })),
  },
  numbers('outlineBracket', '1) a) i)', ['decimal', '%)'], ['lowerLetter', '%)'], ['lowerRoman', '%)']),
];

/**
 * Names are looked up in this one array and the first match wins, so a repeated id would hide the
 * later look.
 */
export const listLooks: readonly ListLook[] = [...bulletLooks, ...numberLooks, ...outlineLooks];
