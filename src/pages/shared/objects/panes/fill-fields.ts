// Fields for a fill, be it that of an object or of letters.
import type { Fill } from '#drawing/model/paint.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { mainColor, patterns } from '#pages/shared/objects/commands/fill-commands.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { plainColor, transparencyOf, withTransparency } from './colors.ts';
import { gradientFields } from './gradient-fields.ts';
import { colorField, type FormatField, formatField, transparencyField } from './section.ts';

const kinds: readonly (readonly [Fill['type'], string])[] = [
  ['solid', tr('Solid Color')],
  ['gradient', tr('Gradient')],
  ['pattern', tr('Pattern')],
  ['picture', tr('Picture')],
];

/** What is filled when a person chooses this kind. */
function newFill(type: string, before: Fill | undefined): Fill {
  const color = mainColor(before);
  switch (type) {
    case 'solid':
      return { type, color };
    case 'gradient': {
      const gradientStops = [
        { position: 0, color },
        { position: 1, color: `${color}|lumMod=60000|lumOff=40000` },
      ];
      return { type, gradientStops, gradientAngle: 90 };
    }
    case 'pattern':
      return { type, patternPreset: 'pct20', patternForeground: color, patternBackground: 'theme:lt1' };
    default:
      return { type: 'none' };
  }
}

export interface FilledThing extends Pick<ObjectEditor, 'colors'> {
  /** In front of the fields' names, where a pane has several fills. */
  readonly prefix?: string;
  /** What the step of a new fill is called, and what the first field is. */
  readonly step: string;
  readonly label: string;
  /** Of the first one, where several are selected. */
  readonly fill: Fill | undefined;
  /** Empty where they differ. */
  readonly type: string;
  /** What shows without a fill of its own. */
  readonly unfilled: string;
  /** It takes neither patterns nor pictures. */
  readonly isPlain?: true;
  /** Of all, as far as it is the same. */
  readonly transparency: number | undefined;
  take(step: string, fill: Fill): void;
  choosePicture(): void | Promise<void>;
}

export function fillFields(thing: FilledThing): readonly FormatField[] {
  const { prefix = '', step, label, fill, type, unfilled, take } = thing;
  const kind = formatField<string>(
    {
      id: `${prefix}fill`,
      label,
      kind: 'choice',
      value: type,
      choices: choicesOf([['none', unfilled], ...(thing.isPlain ? kinds.slice(0, 2) : kinds)]),
    },
    chosen => (chosen === 'picture' ? thing.choosePicture() : take(step, newFill(chosen, fill))),
  );
  return [kind, ...(fill ? detailsOf(thing, fill) : [])];
}

const fillColor = (
  { prefix = '', step, take, ...editor }: FilledThing,
  id: string,
  label: string,
  value: string | undefined,
  change: (color: string) => Fill,
) => colorField(editor, prefix + id, label, value, chosen => take(step, change(chosen)));

function detailsOf(thing: FilledThing, now: Fill): readonly FormatField[] {
  const { prefix = '', type, transparency, take } = thing;
  if (type === 'solid')
    return [
      fillColor(thing, 'fillColor', tr('Color'), now.color, chosen => ({
        type: 'solid',
        color: withTransparency(chosen, transparencyOf(now.color)),
      })),
      transparencyField(`${prefix}fillTransparency`, transparency, percent =>
        take(tr('Transparency'), {
          type: 'solid',
          color: withTransparency(plainColor(now.color ?? mainColor(now)), percent),
        }),
      ),
    ];
  if (type === 'gradient') return gradientFields(thing, now);
  if (type !== 'pattern') return [];
  return [
    formatField<string>(
      {
        id: `${prefix}pattern`,
        label: tr('Pattern'),
        kind: 'choice',
        value: now.patternPreset ?? '',
        choices: choicesOf(patterns),
      },
      patternPreset => take(tr('Pattern'), { ...now, patternPreset }),
    ),
    fillColor(thing, 'patternForeground', tr('Foreground'), now.patternForeground, chosen => ({
      ...now,
      patternForeground: chosen,
    })),
    fillColor(thing, 'patternBackground', tr('Background'), now.patternBackground, chosen => ({
      ...now,
      patternBackground: chosen,
    })),
  ];
}
