// Fields for how paragraphs are set, as the dialogs of paragraphs and styles show them.

import type { ParagraphLook } from '#docx/edit/format/paragraph-look.ts';
import type { Alignment } from '#docx/model/new-content.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import {
  type FormField,
  type FormGroup,
  type FormValues,
  lengthField,
} from '#pages/shared/dialogs/forms/form.ts';
import { seenAlignment, turnedSide } from '#pages/word/commands/text/seen-alignment.ts';
import { tr } from '#types/tr.ts';

const points = (id: string, label: string, value: number): FormField => ({
  id,
  label,
  kind: 'number',
  value,
  unit: 'pt',
  most: 1584,
});

/** In points. */
const usualIndent = 36;
/**
 * Taken when line spacing goes from a number of lines to points.
 */
const usualLineHeight = 12;

const firstLines = [
  { value: 'none', label: tr('None') },
  { value: 'first', label: tr('First line') },
  { value: 'hanging', label: tr('Hanging') },
];
const lineRules = [
  { value: 'auto', label: tr('Lines') },
  { value: 'atLeast', label: tr('At least (pt)') },
  { value: 'exact', label: tr('Exactly (pt)') },
];
const alignments: readonly { readonly value: Alignment; readonly label: string }[] = [
  { value: 'left', label: tr('Left') },
  { value: 'center', label: tr('Centered') },
  { value: 'right', label: tr('Right') },
  { value: 'both', label: tr('Justified') },
];

const directions = [
  { value: 'ltr', label: tr('Left-to-Right') },
  { value: 'rtl', label: tr('Right-to-Left') },
];

/** What belongs to a changed field and may have stayed. */
function together({ left, firstLine, lineRule, line, bidi }: ParagraphStyle) {
  // With a left of 36 and a first line of -18, the fields show 18, hanging and 18: the sign goes
  // into the choice and the amount is never negative. Line spacing is stored in 240ths of a line
  // for auto, so 360 shows as 1.5, and in 20ths of a point otherwise, so 280 shows as 14.
  return {
    // The text's edge as far as the first line goes: what hangs is stored as part of the indent.
    left: left + Math.min(firstLine, 0),
    direction: bidi ? 'rtl' : 'ltr',
    special: firstLine === 0 ? 'none' : firstLine > 0 ? 'first' : 'hanging',
    by: Math.abs(firstLine),
    lineRule,
    line: lineRule === 'auto' ? line / 240 : line / 20,
  };
}

export function paragraphGroups(style: ParagraphStyle): readonly FormGroup[] {
  // Shown values come from the same function that changedParagraphs falls back on, so an untouched
  // field means there what was seen here.
  const { left, special, by, line, lineRule } = together(style);
  const flag = (id: string, label: string, value: boolean): FormField => ({
    id,
    label,
    kind: 'switch',
    value,
  });
  // A switch whose setting is missing shows as off, except for widow control, which is on unless
  // it is explicitly false.
  return [
    {
      label: tr('General ¦settings'),
      fields: [
        {
          id: 'align',
          label: tr('Alignment'),
          kind: 'choice',
          value: seenAlignment(style),
          choices: alignments,
        },
        {
          id: 'direction',
          label: tr('Direction'),
          kind: 'choice',
          value: style.bidi ? 'rtl' : 'ltr',
          choices: directions,
        },
      ],
    },
    {
      label: tr('Indentation'),
      fields: [
        lengthField('left', tr('Left'), left, -1584),
        lengthField('right', tr('Right'), style.right, -1584),
        {
          id: 'special',
          label: tr('Special'),
          kind: 'choice',
          value: special,
          choices: firstLines,
          // None clears the amount. The other two keep an amount that is there, so going from
          // first line to hanging doesn't reset it, and put 36 in place of 0.
          sets: (value, { by }) => (value === 'none' ? { by: 0 } : by ? {} : { by: usualIndent }),
        },
        {
          ...lengthField('by', tr('By ¦so much'), by),
          // An amount typed while nothing special is chosen would have no effect, so the choice
          // moves to first line.
          sets: (value, now) => (value !== 0 && now.special === 'none' ? { special: 'first' } : {}),
        },
      ],
    },
    {
      label: tr('Spacing'),
      fields: [
        points('before', tr('Before'), style.before),
        points('after', tr('After'), style.after),
        {
          id: 'lineRule',
          label: tr('Line spacing'),
          kind: 'choice',
          value: lineRule,
          choices: lineRules,
          // A number of lines would be a line that nobody can read, in points.
          sets: (value, now) =>
            value === 'auto' ? { line: 1 } : now.lineRule === 'auto' ? { line: usualLineHeight } : {},
        },
        { id: 'line', label: tr('At'), kind: 'number', value: line, least: 0.1, most: 1584 },
        flag(
          'contextualSpacing',
          tr('No space between paragraphs of the same style'),
          style.contextualSpacing === true,
        ),
      ],
    },
    {
      label: tr('Line and Page Breaks'),
      fields: [
        flag('keepNext', tr('Keep with next'), style.keepNext === true),
        flag('keepLines', tr('Keep lines together'), style.keepLines === true),
        flag('pageBreakBefore', tr('Page break before'), style.pageBreakBefore === true),
        flag('widowControl', tr('Widow and orphan control'), style.widowControl !== false),
        flag('suppressAutoHyphens', tr('Don’t hyphenate'), style.suppressAutoHyphens === true),
        flag('suppressLineNumbers', tr('No line numbers'), style.suppressLineNumbers === true),
      ],
    },
  ];
}

/**
 * These fields have the same name and meaning in the look and are copied over. Any other field
 * must be worked out in changedParagraphs, and its name doesn't belong here.
 */
const sameNames = [
  'right',
  'before',
  'after',
  'contextualSpacing',
  'keepNext',
  'keepLines',
  'pageBreakBefore',
  'widowControl',
  'suppressAutoHyphens',
  'suppressLineNumbers',
];

/** The look that changed fields ask for; nothing where none of them is one. */
export function changedParagraphs(style: ParagraphStyle, changed: FormValues): ParagraphLook | undefined {
  // Changed fields lie over the present ones, so the order of the two matters. Several fields make
  // up one setting, and those that stayed are needed to work it out.
  const now: FormValues = { ...together(style), ...changed };
  const has = (...ids: readonly string[]) => ids.some(id => id in changed);
  const [by, line] = [now.by as number, now.line as number];
  const isRightToLeft = now.direction === 'rtl';
  // Undoes the split in together: a hanging paragraph stores the edge of its lower lines, so an
  // edge of 18 with a hang of 18 gives 36 again.
  const left = (now.left as number) + (now.special === 'hanging' ? by : 0);
  // A setting is included when a field it depends on was changed. The indent must also differ from
  // the stored one: on a paragraph without indents, a first line of 36 leaves left out and gives
  // only firstLine. The alignment is turned by the direction as it will be, so changing both at
  // once agrees. Hanging makes the first line negative.
  const look: ParagraphLook = {
    ...Object.fromEntries(sameNames.filter(id => has(id)).map(id => [id, changed[id]])),
    ...(has('left', 'special', 'by') && left !== style.left && { left }),
    ...(has('direction') && { rightToLeft: isRightToLeft }),
    ...(has('align') && { align: turnedSide(changed.align as Alignment, isRightToLeft) }),
    ...(has('special', 'by') && {
      firstLine: now.special === 'none' ? 0 : now.special === 'first' ? by : -by,
    }),
    ...(has('lineRule', 'line') &&
      (now.lineRule === 'auto'
        ? { lines: line }
        : { lineHeight: { points: line, isExact: now.lineRule === 'exact' } })),
  };
  // Lets callers skip the command instead of applying an empty look.
  return Object.keys(look).length > 0 ? look : undefined;
}
