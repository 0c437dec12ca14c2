// The format pane's fields for a gradient: how it runs, and its colors.
import type { Fill, GradientStop, RelativeRect } from '#drawing/model/paint.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { plainColor, transparencyOf, withTransparency } from './colors.ts';
import { withAnotherStop, withStopAt } from './gradient-stops.ts';
import { colorField, type FormatField, formatField, transparencyField } from './section.ts';

/**
 * All but 'linear' are values of `gradientPath`. A linear gradient is one without a path, so
 * 'linear' exists only as a choice in the form and isn't written to the fill.
 */
const forms = [
  ['linear', tr('Linear')],
  ['circle', tr('Radial ¦gradient')],
  ['rect', tr('Rectangular ¦gradient')],
  ['shape', tr('Along the Outline')],
] as const;

type Form = (typeof forms)[number][0];

/**
 * Degrees count clockwise from the right, so 90 runs down. They are text because choices compare
 * text; `direction` below is rounded and written the same way to match them.
 */
const angles: readonly (readonly [string, string])[] = [
  ['90', tr('Down')],
  ['0', tr('To the Right')],
  ['270', tr('Up')],
  ['180', tr('To the Left')],
  ['45', tr('Down to the Right')],
  ['135', tr('Down to the Left')],
  ['315', tr('Up to the Right')],
  ['225', tr('Up to the Left')],
];

/**
 * The sides are insets, and opposite ones add up to 1, so the rectangle shrinks to a point.
 * `focus(1, 0)` gives left 1, top 0, right 0, bottom 1, which is the top right corner.
 */
const focus = (left: number, top: number): RelativeRect => ({ left, top, right: 1 - left, bottom: 1 - top });

/** Where a gradient begins that spreads to all sides. */
const origins: readonly (readonly [string, string, RelativeRect])[] = [
  ['middle', tr('From the Middle'), focus(0.5, 0.5)],
  ['topLeft', tr('From the Top Left'), focus(0, 0)],
  ['topRight', tr('From the Top Right'), focus(1, 0)],
  ['bottomLeft', tr('From the Bottom Left'), focus(0, 1)],
  ['bottomRight', tr('From the Bottom Right'), focus(1, 1)],
];

/**
 * Left and top are enough, as the rectangles in `origins` are points. The tolerance lets a
 * rectangle at 0.495 still count as the middle, and a fill without one counts as the middle too.
 */
const isSameRect = (one: RelativeRect, other: RelativeRect | undefined = focus(0.5, 0.5)) =>
  Math.abs(one.left - other.left) < 0.01 && Math.abs(one.top - other.top) < 0.01;

/**
 * Only hides the button for adding a color. A gradient that already has more stops keeps them all,
 * each with its fields.
 */
const mostStops = 10;

interface GradientHolder extends Pick<ObjectEditor, 'colors'> {
  /** In front of the fields' names, where a pane has several fills. */
  readonly prefix?: string;
  take(step: string, fill: Fill): void;
}

/**
 * Which fields appear follows from the path: direction and angle without one, a starting point for
 * 'circle' and 'rect', neither for 'shape'. The stops come after that in any case.
 */
export function gradientFields(holder: GradientHolder, now: Fill): readonly FormatField[] {
  const { prefix = '', colors } = holder;
  const { gradientStops: stops = [], gradientPath: path, gradientAngle: angle = 0 } = now;
  // For changes that leave the course of the gradient alone, such as its stops. `run` is for the
  // others: it starts a new fill, so that an old angle doesn't linger beside a new path.
  const take = (change: Partial<Fill>) => holder.take(tr('Gradient'), { ...now, ...change });
  /** Nothing of how it ran before stays. */
  const run = (way: Partial<Fill>) =>
    holder.take(tr('Gradient'), {
      type: 'gradient',
      gradientStops: stops,
      ...(now.gradientRotateWithShape === false && { gradientRotateWithShape: false }),
      ...way,
    });
  const spread = (gradientPath: Fill['gradientPath'], gradientFillToRect: RelativeRect) =>
    run({ ...(gradientPath && { gradientPath }), gradientFillToRect });
  // Brings the field's range of -360 to 360 into 0 up to but not including 360: -90 becomes 270,
  // and 360 becomes 0.
  const turned = (degrees: number) => run({ gradientAngle: (degrees + 360) % 360 });
  const choice = <Value extends string>(
    id: string,
    label: string,
    value: string,
    choices: readonly (readonly [string, string, ...unknown[]])[],
    chosen: (value: Value) => void,
  ) =>
    formatField<Value>(
      { id: prefix + id, label, kind: 'choice', value, choices: choicesOf(choices) },
      chosen,
    );
  // The remainder is taken after rounding, so 359.6 becomes 0 and not 360, which no choice has.
  const direction = String(Math.round(angle + 360) % 360);
  // An angle that isn't listed, such as 30, is added to the choices as "30°"; otherwise the field
  // would have no entry for its own value.
  const isNamed = angles.some(([value]) => value === direction);
  // A missing value means that the gradient turns with the shape. That is why `run` has to carry
  // over only an explicit false.
  const { gradientRotateWithShape: turns = true } = now;
  return [
    choice<Form>('gradientForm', tr('Type'), path ?? 'linear', forms, form =>
      form === 'linear' ? turned(90) : spread(form, focus(0.5, 0.5)),
    ),
    ...(path === undefined
      ? [
          choice(
            'direction',
            tr('Direction'),
            direction,
            isNamed ? angles : [...angles, [direction, `${direction}°`]],
            value => turned(Number(value)),
          ),
          formatField<number>(
            {
              id: `${prefix}gradientAngle`,
              label: tr('Angle'),
              kind: 'number',
              isWide: true,
              unit: '°',
              value: angle,
              least: -360,
              most: 360,
            },
            turned,
          ),
        ]
      : []),
    ...(path === 'circle' || path === 'rect'
      ? [
          choice(
            'direction',
            tr('Direction'),
            origins.find(([, , rect]) => isSameRect(rect, now.gradientFillToRect))?.[0] ?? '',
            origins,
            value => spread(path, origins.find(([id]) => id === value)![2]),
          ),
        ]
      : []),
    // Letters turn with their line in any case.
    ...(prefix
      ? []
      : [
          formatField<boolean>(
            { id: 'gradientTurns', label: tr('Rotate with Shape'), kind: 'switch', value: turns },
            on => take({ gradientRotateWithShape: on }),
          ),
        ]),
    ...stops.flatMap((stop, index) => stopFields(stop, index)),
    ...(stops.length < mostStops
      ? [
          formatField<string>(
            { id: `${prefix}moreStops`, label: tr('Add a Color'), kind: 'button', value: '' },
            () => take({ gradientStops: withAnotherStop(stops, colors) }),
          ),
        ]
      : []),
  ];

  function stopFields(stop: GradientStop, index: number): readonly FormatField[] {
    // The index is part of the id: with the prefix 'letter', the position of the first stop is
    // 'letterstop0At'. The color field itself has no suffix.
    const id = (name: string) => `${prefix}stop${index}${name}`;
    const percent = Math.round(stop.position * 100);
    const transparency = transparencyOf(stop.color);
    // Replaces one stop in a copy of the list. Its position stays, so the order needs no sorting
    // here, unlike in `withStopAt`.
    const paint = (color: string) => take({ gradientStops: stops.with(index, { ...stop, color }) });
    // The old alpha has to go first, or the color would carry two. 'theme:accent1|alpha=50000' set
    // to 20 % becomes 'theme:accent1|alpha=80000'.
    const clearness = transparencyField(id('Transparency'), transparency, share =>
      paint(withTransparency(plainColor(stop.color), share)),
    );
    // A gradient runs between two colors at least.
    const canGo = stops.length > 2;
    // A newly picked color gets the transparency the stop had. With only two stops there is no
    // button to remove one, and the transparency field is made wide instead.
    return [
      colorField(holder, id(''), tr('Color at {percent} %', { percent }), stop.color, color =>
        paint(withTransparency(color, transparency)),
      ),
      formatField<number>(
        { id: id('At'), label: tr('Position'), kind: 'number', unit: '%', value: percent, most: 100 },
        at => take({ gradientStops: withStopAt(stops, index, at / 100) }),
      ),
      { ...clearness, field: { ...clearness.field, isWide: !canGo } },
      ...(canGo
        ? [
            formatField<string>({ id: id('Gone'), label: tr('Remove'), kind: 'button', value: '' }, () =>
              take({ gradientStops: stops.toSpliced(index, 1) }),
            ),
          ]
        : []),
    ];
  }
}
