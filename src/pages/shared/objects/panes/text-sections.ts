// The format pane's fields for the text in an object, and for the text that stands for it.
import type { ObjectFormat } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { formatField, type SectionMaker, shared } from './section.ts';

/**
 * Each key does three jobs: it is the field's id, the property read from a format, and the key
 * written back. One row here is therefore one length field, and `satisfies` rejects a key that
 * ObjectFormat doesn't have.
 */
const sides = [
  ['marginLeftPt', tr('Left Margin')],
  ['marginRightPt', tr('Right Margin')],
  ['marginTopPt', tr('Top Margin')],
  ['marginBottomPt', tr('Bottom Margin')],
] as const satisfies readonly (readonly [keyof ObjectFormat, string])[];

const anchors = [
  { value: 'top', label: tr('Top') },
  { value: 'middle', label: tr('Middle') },
  { value: 'bottom', label: tr('Bottom') },
] as const;

/**
 * The type of the direction field is taken from these values, so an entry added here also widens
 * what its edit may write. An object without a direction counts as 'horz'.
 */
const directions = [
  { value: 'horz', label: tr('Horizontal') },
  { value: 'vert', label: tr('Rotate All Text 90°') },
  { value: 'vert270', label: tr('Rotate All Text 270°') },
] as const;

/**
 * Reads the values from `painted` and writes the edits by id. Where `shared` yields nothing, a
 * choice gets '', which is none of its entries. A switch is on only if every holder agrees, and
 * what is unset counts differently: as on for wrapping and running out, as off for centering and
 * fitting. With `wordWrap` undefined in one shape and false in another the switch is off, and
 * turning it on writes true to both.
 */
export const textBoxSection: SectionMaker = (editor, _, painted) => {
  // A defined left margin is the sign that an object can hold text. The test is against undefined,
  // so a margin of 0 still counts.
  const holders = painted.filter(({ kind, format }) => kind !== 'line' && format.marginLeftPt !== undefined);
  // Without this return the section would appear with nothing to edit, and since `every` is true
  // for an empty list, its switches would stand on.
  if (holders.length === 0) return [];
  // Edits go to the holders alone: with two shapes and a line selected, the line's format stays
  // untouched.
  const ids = holders.map(({ id }) => id);
  return [
    {
      label: tr('Text Box'),
      fields: [
        formatField<'top' | 'middle' | 'bottom'>(
          {
            id: 'verticalAlign',
            label: tr('Align Text'),
            kind: 'choice',
            value: shared(holders, ({ format }) => format.verticalAlign ?? 'top') ?? '',
            choices: anchors,
          },
          verticalAlign => editor.format(tr('Align Text'), ids, { verticalAlign }),
        ),
        formatField<boolean>(
          {
            id: 'anchorCtr',
            label: tr('Center Text as a Block'),
            kind: 'switch',
            value: holders.every(({ format }) => format.anchorCtr === true),
          },
          anchorCtr => editor.format(tr('Align Text'), ids, { anchorCtr }),
        ),
        formatField<(typeof directions)[number]['value']>(
          {
            id: 'textDirection',
            label: tr('Text Direction'),
            kind: 'choice',
            value: shared(holders, ({ format }) => format.textDirection ?? 'horz') ?? '',
            choices: directions,
          },
          textDirection => editor.format(tr('Text Direction'), ids, { textDirection }),
        ),
        ...sides.map(([key, label]) =>
          formatField<number>(
            {
              id: key,
              label,
              kind: 'length',
              value: shared(holders, ({ format }) => format[key] ?? undefined),
            },
            points => editor.format(tr('Text Margins'), ids, { [key]: points }),
          ),
        ),
        formatField<boolean>(
          {
            id: 'wordWrap',
            label: tr('Wrap Text in Shape'),
            kind: 'switch',
            value: holders.every(({ format }) => format.wordWrap !== false),
          },
          wordWrap => editor.format(tr('Wrap Text'), ids, { wordWrap }),
        ),
        formatField<boolean>(
          {
            id: 'overflow',
            label: tr('Let Text Run Out of the Shape'),
            kind: 'switch',
            value: holders.every(({ format }) => format.textVerticalOverflow !== 'clip'),
          },
          runsOut => {
            const overflow = runsOut ? 'overflow' : 'clip';
            // Both directions are written in one edit, though the switch reads only the vertical
            // one. Turned off, both become 'clip', and the next reading shows the switch off.
            editor.format(tr('Text Overflow'), ids, {
              textVerticalOverflow: overflow,
              textHorizontalOverflow: overflow,
            });
          },
        ),
        formatField<boolean>(
          {
            id: 'autoSize',
            label: tr('Resize Shape to Fit Text'),
            kind: 'switch',
            value: holders.every(({ format }) => format.autoSize === 'SHAPE_TO_FIT_TEXT'),
          },
          isFitted =>
            editor.format(tr('Resize Shape to Fit Text'), ids, {
              autoSize: isFitted ? 'SHAPE_TO_FIT_TEXT' : 'NONE',
            }),
        ),
      ],
    },
  ];
};

/**
 * Works on all selected objects, lines included, as it needs no room for text. An emptied field is
 * stored as null rather than '', and reading turns a missing text back into '', so objects with no
 * text and with an empty one look alike here. The ids are collected when an edit is made, from the
 * selection this section was built with.
 */
export const altTextSection: SectionMaker = (editor, selected) => [
  {
    label: tr('Alternative Text'),
    fields: [
      formatField<string>(
        {
          id: 'altTextTitle',
          label: tr('Title'),
          kind: 'text',
          value: shared(selected, ({ format }) => format.altTextTitle ?? ''),
          optional: true,
        },
        title =>
          editor.format(
            tr('Alternative Text'),
            selected.map(({ id }) => id),
            { altTextTitle: title || null },
          ),
      ),
      formatField<string>(
        {
          id: 'altText',
          label: tr('For someone who can’t see it'),
          kind: 'text',
          value: shared(selected, ({ format }) => format.altText ?? ''),
          optional: true,
          lines: 3,
        },
        text =>
          editor.format(
            tr('Alternative Text'),
            selected.map(({ id }) => id),
            { altText: text || null },
          ),
      ),
      formatField<boolean>(
        {
          id: 'decorative',
          label: tr('Mark as decorative'),
          kind: 'switch',
          value: selected.every(({ format }) => format.decorative),
        },
        decorative =>
          editor.format(
            tr('Mark as Decorative'),
            selected.map(({ id }) => id),
            { decorative },
          ),
      ),
    ],
  },
];
