// The format pane's fields for an object's line.
import type { LineEnd, Outline } from '#drawing/model/paint.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { dashes, formatSelected } from '#pages/shared/objects/commands/look-commands.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { plainColor, transparencyOf, withTransparency } from './colors.ts';
import { colorField, formatField, type SectionMaker, shared, transparencyField } from './section.ts';

/**
 * The first of each pair is what goes into the outline, the second is its label. With `as const`
 * the values stay literal types, from which EndType is derived, so a new kind of end needs only a
 * new pair here.
 */
const ends = [
  ['none', tr('None')],
  ['triangle', tr('Arrow')],
  ['stealth', tr('Pointed Arrow')],
  ['arrow', tr('Open Arrow')],
  ['oval', tr('Dot')],
  ['diamond', tr('Diamond')],
] as const;

type EndType = (typeof ends)[number][0];

/** Across the line and along it. */
const endSizes = [
  ['sm sm', tr('Small ¦arrow')],
  ['med med', tr('Medium ¦arrow')],
  ['lg lg', tr('Large ¦arrow')],
  ['sm lg', tr('Narrow and Long')],
  ['lg sm', tr('Wide and Short')],
] as const;

/**
 * The first entry doubles as the default: `form` shows `choices[0]` for an outline that names no
 * compound, here 'sng'. Reordering the list would change what such lines seem to have.
 */
const compounds = [
  ['sng', tr('Single')],
  ['dbl', tr('Double')],
  ['thickThin', tr('Thick and Thin')],
  ['thinThick', tr('Thin and Thick')],
  ['tri', tr('Triple')],
] as const;

/**
 * Here too the first entry, 'flat', is shown where an outline has no cap of its own.
 */
const caps = [
  ['flat', tr('Flat ¦ends of lines')],
  ['rnd', tr('Round ¦ends of lines')],
  ['sq', tr('Square ¦ends of lines')],
] as const;

/**
 * A line without a join shows as 'round', because that comes first.
 */
const joins = [
  ['round', tr('Round ¦corners of lines')],
  ['bevel', tr('Bevel ¦corners of lines')],
  ['miter', tr('Miter ¦corners of lines')],
] as const;

/**
 * Shown values are mostly what all painted objects have in common, while `outline`, the first
 * object's, is the base for color and arrow changes. Every change goes through `take` to the
 * editor's selection. Where no object shows a line, only the switch is left.
 */
export const lineSection: SectionMaker = (editor, _, painted) => {
  if (painted.length === 0) return [];
  const { outline } = painted[0]!.format;
  // An object without an outline counts as not shown, just like one whose outline is marked
  // `none`.
  const isShown = (object: (typeof painted)[number]) =>
    object.format.outline !== undefined && !object.format.outline.none;
  // The change names only the properties that a field alters. An undefined change is passed on as
  // null.
  const take = (name: string, change: FormatChange['outline']) =>
    formatSelected(editor, name, { outline: change ?? null });
  // True or false where all agree, undefined where some have a line and others don't. The mixed
  // case leaves the switch off but keeps the details, since only a plain false hides them.
  const shows = shared(painted, isShown);
  // Gives one end of a line its fields: always the type, and the size only if the first object has
  // an arrow there. The type field is wide as long as it stands alone.
  const end = (key: 'headEnd' | 'tailEnd', label: string, sizeLabel: string) => {
    const now = outline?.[key];
    const hasArrow = now !== undefined && now.type !== 'none';
    const type = formatField<EndType>(
      {
        id: key,
        label,
        kind: 'choice',
        value: shared(painted, ({ format }) => format.outline?.[key]?.type ?? 'none') ?? '',
        choices: choicesOf(ends),
        isWide: !hasArrow,
      },
      type => take(tr('Arrows'), { [key]: type === 'none' ? null : { ...now, type } }),
    );
    // Width comes before length, as in `endSizes`, and a missing part counts as 'med'. No end at
    // all thus gives 'med med', and { w: 'lg', len: 'sm' } gives 'lg sm', Wide and Short.
    const sizeOf = ({ w = 'med', len = 'med' }: Partial<LineEnd> = {}) => `${w} ${len}`;
    const size = formatField<string>(
      {
        id: `${key}Size`,
        label: sizeLabel,
        kind: 'choice',
        value: shared(painted, ({ format }) => sizeOf(format.outline?.[key])) ?? '',
        choices: choicesOf(endSizes),
      },
      chosen => {
        // Takes apart what `sizeOf` puts together: 'sm lg' becomes w 'sm' and len 'lg'. Spreading
        // `now` in the change keeps the arrow's type.
        const [w, len] = chosen.split(' ') as [LineEnd['w'], LineEnd['len']];
        take(tr('Arrows'), { [key]: { ...now, w, len } });
      },
    );
    return hasArrow ? [type, size] : [type];
  };
  // One choice field for a property that holds a plain word. The type of `choices` admits only
  // values that the outline allows for that key, and the label also names the step.
  const form = <Key extends 'compound' | 'lineCap' | 'lineJoin'>(
    key: Key,
    label: string,
    choices: readonly (readonly [NonNullable<Outline[Key]> & string, string])[],
  ) =>
    formatField<string>(
      {
        id: key,
        label,
        kind: 'choice',
        value: shared(painted, ({ format }) => format.outline?.[key] ?? choices[0]![0]) ?? '',
        choices: choicesOf(choices),
      },
      value => take(label, { [key]: value }),
    );
  // Undefined where the objects differ; the field is then empty, and a newly chosen color gets 0
  // percent.
  const transparency = shared(painted, ({ format }) => transparencyOf(format.outline?.color));
  // Choosing a color also clears `none`, so it brings a hidden line into view. A new transparency
  // is put on the first object's plain color, or on 'theme:dk1' if it has none. Fields for the
  // ends come only if every painted object is a line.
  const details = [
    colorField(editor, 'lineColor', tr('Color'), outline?.color, color =>
      take(tr('Shape Outline'), { none: null, color: withTransparency(color, transparency ?? 0) }),
    ),
    transparencyField('lineTransparency', transparency, percent =>
      take(tr('Transparency'), {
        color: withTransparency(plainColor(outline?.color ?? 'theme:dk1'), percent),
      }),
    ),
    formatField<number>(
      {
        id: 'lineWidth',
        label: tr('Width'),
        kind: 'number',
        unit: 'pt',
        value: shared(painted, ({ format }) => format.outline?.widthPt ?? 0.75),
        most: 1584,
      },
      widthPt => take(tr('Line Weight'), { widthPt }),
    ),
    formatField<string>(
      {
        id: 'dash',
        label: tr('Dashes'),
        kind: 'choice',
        value: shared(painted, ({ format }) => format.outline?.dashStyle ?? 'solid') ?? '',
        choices: choicesOf(dashes),
      },
      dashStyle => take(tr('Dashes'), { dashStyle }),
    ),
    form('compound', tr('Compound Type'), compounds),
    form('lineCap', tr('Cap Type'), caps),
    form('lineJoin', tr('Join Type'), joins),
    ...(painted.every(({ kind }) => kind === 'line')
      ? [
          ...end('headEnd', tr('Begin'), tr('Size at the Beginning')),
          ...end('tailEnd', tr('End'), tr('Size at the End')),
        ]
      : []),
  ];
  // Switching on clears `none` and sets the color to 'theme:dk1'; switching off sets only `none`
  // and sends no color.
  return [
    {
      label: tr('Line'),
      fields: [
        formatField<boolean>({ id: 'line', label: tr('Line'), kind: 'switch', value: shows === true }, on =>
          take(tr('Shape Outline'), on ? { none: null, color: 'theme:dk1' } : { none: true }),
        ),
        ...(shows === false ? [] : details),
      ],
    },
  ];
};
