// The format pane's fields for what fills an object.
import type { Fill } from '#drawing/model/paint.ts';
import { choosePictureFill, mainColor, patterns } from '#pages/shared/objects/commands/fill-commands.ts';
import { formatSelected } from '#pages/shared/objects/commands/look-commands.ts';
import type { DrawnObject, FillEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { plainColor, transparencyOf, withTransparency } from './colors.ts';
import { colorField, type FormatField, type FormatSection, formatField, shared } from './section.ts';

const kinds: readonly (readonly [Fill['type'], string])[] = [
  ['solid', tr('Solid Color')],
  ['gradient', tr('Gradient')],
  ['pattern', tr('Pattern')],
  ['picture', tr('Picture')],
];

/** Where a gradient leads: an angle, or from the middle outwards. */
const directions: readonly (readonly [string, string])[] = [
  ['90', tr('Down')],
  ['0', tr('To the Right')],
  ['270', tr('Up')],
  ['180', tr('To the Left')],
  ['45', tr('Down to the Right')],
  ['135', tr('Down to the Left')],
  ['middle', tr('From the Middle')],
];

const fromMiddle: Partial<Fill> = {
  gradientPath: 'circle',
  gradientFillToRect: { left: 0.5, top: 0.5, right: 0.5, bottom: 0.5 },
};

const choicesOf = (list: readonly (readonly [string, string])[]) =>
  list.map(([value, label]) => ({ value, label }));

/** How an object is filled when a person chooses this kind. */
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

/** `unfilled` is what an object shows without a fill of its own. */
export function fillSection(
  editor: FillEditor,
  _: readonly DrawnObject[],
  painted: readonly DrawnObject[],
  unfilled = tr('No Fill'),
): readonly FormatSection[] {
  const filled = painted.filter(({ kind }) => kind !== 'line' && kind !== 'picture');
  if (filled.length === 0) return [];
  const { fill } = filled[0]!.format;
  const type = shared(filled, ({ format }) => format.fill?.type ?? 'none') ?? '';
  const take = (name: string, next: Fill) => formatSelected(editor, name, { fill: next });
  const color = (id: string, label: string, value: string | undefined, change: (color: string) => Fill) =>
    colorField(editor, id, label, value, chosen => take(tr('Shape Fill'), change(chosen)));
  const kind = formatField<string>(
    {
      id: 'fill',
      label: tr('Fill'),
      kind: 'choice',
      value: type,
      choices: choicesOf([['none', unfilled], ...kinds]),
    },
    chosen => {
      if (chosen === 'picture') choosePictureFill(editor);
      else take(tr('Shape Fill'), newFill(chosen, fill));
    },
  );
  return [{ label: tr('Fill'), fields: [kind, ...(fill ? detailsOf(type, fill) : [])] }];

  function detailsOf(shown: string, now: Fill): readonly FormatField[] {
    if (shown === 'solid')
      return [
        color('fillColor', tr('Color'), now.color, chosen => ({
          type: 'solid',
          color: withTransparency(chosen, transparencyOf(now.color)),
        })),
        formatField<number>(
          {
            id: 'fillTransparency',
            label: tr('Transparency'),
            kind: 'number',
            unit: '%',
            value: shared(filled, ({ format }) => transparencyOf(format.fill?.color)),
            most: 100,
          },
          percent =>
            take(tr('Transparency'), {
              type: 'solid',
              color: withTransparency(plainColor(now.color ?? mainColor(now)), percent),
            }),
        ),
      ];
    if (shown === 'gradient') return gradientFields(now);
    if (shown !== 'pattern') return [];
    return [
      formatField<string>(
        {
          id: 'pattern',
          label: tr('Pattern'),
          kind: 'choice',
          value: now.patternPreset ?? '',
          choices: choicesOf(patterns),
        },
        patternPreset => take(tr('Pattern'), { ...now, patternPreset }),
      ),
      color('patternForeground', tr('Foreground'), now.patternForeground, chosen => ({
        ...now,
        patternForeground: chosen,
      })),
      color('patternBackground', tr('Background'), now.patternBackground, chosen => ({
        ...now,
        patternBackground: chosen,
      })),
    ];
  }

  function gradientFields(now: Fill): readonly FormatField[] {
    const stops = now.gradientStops ?? [];
    const direction =
      now.gradientPath !== undefined ? 'middle' : String(Math.round((now.gradientAngle ?? 0) + 360) % 360);
    const isKnown = directions.some(([value]) => value === direction);
    return [
      formatField<string>(
        {
          id: 'direction',
          label: tr('Direction'),
          kind: 'choice',
          value: direction,
          choices: choicesOf(isKnown ? directions : [...directions, [direction, `${direction}°`]]),
        },
        chosen =>
          take(tr('Gradient'), {
            type: 'gradient',
            gradientStops: stops,
            ...(chosen === 'middle' ? fromMiddle : { gradientAngle: Number(chosen) }),
          }),
      ),
      ...stops.map((stop, index) =>
        color(
          `stop${index}`,
          tr('Color at {percent} %', { percent: Math.round(stop.position * 100) }),
          stop.color,
          chosen => ({ ...now, gradientStops: stops.with(index, { ...stop, color: chosen }) }),
        ),
      ),
    ];
  }
}
