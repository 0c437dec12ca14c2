// The format pane's fields for shadow, glow, soft edges and reflection.
import type { InnerShadow, OuterShadow } from '#drawing/model/effects.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { shadow as newShadow, reflectionBelow } from '#pages/shared/objects/commands/effects.ts';
import { formatSelected } from '#pages/shared/objects/commands/look-commands.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { colorField, type FormatField, formatField, type SectionMaker, shared } from './section.ts';
import { offsetOf, thrownTo } from './shadow-offset.ts';

/**
 * In points: the limit for a shadow's offset in either direction, for its blur, and for the radius
 * of glow and soft edges.
 */
const farthest = 100;

type Shadow = OuterShadow | InnerShadow;

/**
 * The outer shadow wins where an object has both. An object with only a preset shadow gives
 * undefined, as does one with none.
 */
const shadowIn = ({ format: { shadow, innerShadow } }: DrawnObject): Shadow | undefined =>
  shadow ?? innerShadow;

const kinds = [
  ['outerShadow', tr('Outside')],
  ['innerShadow', tr('Inside')],
] as const;

/** The same shadow, thrown outwards or inwards. */
const ofKind = (kind: Shadow['kind'], { color, opacity, blurPt, distPt, dirDeg }: Shadow): Shadow =>
  kind === 'outerShadow'
    ? { ...newShadow(dirDeg, distPt, blurPt), color, opacity }
    : { kind, color, opacity, blurPt, distPt, dirDeg };

/**
 * The first painted object decides which fields appear and is the base of every change, while
 * `shared` reads most of the shown values from all painted objects. Switching on a shadow starts
 * from a fresh one, and only then do the detail fields have something to describe.
 */
export const shadowSection: SectionMaker = (editor, _, painted) => {
  if (painted.length === 0) return [];
  const shadow = shadowIn(painted[0]!);
  /** It takes the place of those of other kinds. */
  const take = (next: Shadow | null) =>
    formatSelected(editor, tr('Shadow'), {
      shadow: next?.kind === 'outerShadow' ? next : null,
      innerShadow: next?.kind === 'innerShadow' ? next : null,
      presetShadow: null,
    });
  // One chart among the painted objects is enough to leave out the choice between outside and
  // inside; the other fields stay.
  const isChart = painted.some(({ kind }) => kind === 'chart');
  // A preset shadow counts as on although `shadow` is undefined then. The switch therefore shows
  // on without detail fields below it, and switching it off clears the preset as well, since
  // `take` sets all three properties.
  const isOn = shadow !== undefined || painted[0]!.format.presetShadow !== undefined;
  return [
    {
      label: tr('Shadow'),
      fields: [
        formatField<boolean>({ id: 'shadow', label: tr('Shadow'), kind: 'switch', value: isOn }, on =>
          take(on ? newShadow(45, 3, 4) : null),
        ),
        ...(shadow ? detailsOf(shadow) : []),
      ],
    },
  ];

  // A function declaration, so the `return` above can already call it. It closes over `painted`,
  // `isChart` and `take`, and runs only when the first object has an outer or inner shadow.
  function detailsOf(now: Shadow): readonly FormatField[] {
    // Right and down of the first object's shadow. The two offset fields each replace one of them
    // and hand both to `thrownTo`, so moving a shadow to the right leaves its way down as it was.
    const offset = offsetOf(now);
    // Builds a number field that reads from all objects but writes from the first: the typed value
    // goes through `change`, and the result is laid over `now`. The whole shadow is passed on, not
    // just the changed part. Typing 30 as transparency, for example, gives an opacity of 0.7 next
    // to the color, blur and offset of `now`.
    const number = <Of extends Shadow>(
      id: string,
      label: string,
      value: (of: Of) => number,
      [least, most, unit]: readonly [number, number, string],
      change: (value: number) => Partial<Of>,
    ) =>
      formatField<number>(
        {
          id,
          label,
          kind: 'number',
          unit,
          least,
          most,
          value: shared(painted, object => {
            // An object without a shadow of its own gives undefined, so `value` isn't called with
            // nothing.
            const own = shadowIn(object);
            return own && value(own as Of);
          }),
        },
        typed => take({ ...now, ...change(typed) }),
      );
    // Negative values throw the shadow to the left or upwards, so both offset fields reach equally
    // far to either side of 0.
    const reach = [-farthest, farthest, 'pt'] as const;
    return [
      ...(isChart
        ? []
        : [
            formatField<Shadow['kind']>(
              {
                id: 'shadowKind',
                label: tr('Type'),
                kind: 'choice',
                value: shared(painted, object => shadowIn(object)?.kind) ?? '',
                choices: choicesOf(kinds),
              },
              kind => take(ofKind(kind, now)),
            ),
          ]),
      colorField(editor, 'shadowColor', tr('Color'), now.color, color => take({ ...now, color })),
      number(
        'shadowTransparency',
        tr('Transparency'),
        ({ opacity }) => Math.round((1 - opacity) * 100),
        [0, 100, '%'],
        percent => ({ opacity: 1 - percent / 100 }),
      ),
      ...(now.kind === 'outerShadow'
        ? [
            number<OuterShadow>(
              'shadowSize',
              tr('Size'),
              ({ scaleX }) => Math.round(scaleX * 100),
              [1, 200, '%'],
              percent => ({ scaleX: percent / 100, scaleY: percent / 100 }),
            ),
          ]
        : []),
      number(
        'shadowRight',
        tr('To the Right'),
        of => offsetOf(of).right,
        reach,
        right => thrownTo({ ...offset, right }),
      ),
      number(
        'shadowDown',
        tr('Down'),
        of => offsetOf(of).down,
        reach,
        down => thrownTo({ ...offset, down }),
      ),
      number(
        'shadowBlur',
        tr('Blur'),
        of => of.blurPt,
        [0, farthest, 'pt'],
        blurPt => ({ blurPt }),
      ),
    ];
  }
};

/** Glow, soft edges and reflection: a size of 0 takes them away. */
export const effectSection: SectionMaker = (editor, _, painted) => {
  if (painted.length === 0) return [];
  // Taken from the first object alone: its glow decides whether the color field appears, and its
  // reflection sets the switch. The glow and soft edge sizes are read from all objects, with 0
  // standing for none.
  const { glow, reflection } = painted[0]!.format;
  // Used when a glow is first given a size. Going from 0 to 8 pt makes a glow in this color with
  // an opacity of 0.4; an existing glow keeps its own color, and its opacity too, because it is
  // spread over that default.
  const glowColor = glow?.color ?? 'theme:accent1';
  return [
    {
      label: tr('Effects'),
      fields: [
        formatField<number>(
          {
            id: 'glow',
            label: tr('Glow'),
            kind: 'number',
            unit: 'pt',
            value: shared(painted, ({ format }) => format.glow?.radiusPt ?? 0),
            most: farthest,
          },
          radiusPt =>
            formatSelected(editor, tr('Glow'), {
              glow: radiusPt > 0 ? { opacity: 0.4, ...glow, color: glowColor, radiusPt } : null,
            }),
        ),
        ...(glow
          ? [
              colorField(editor, 'glowColor', tr('Glow Color'), glow.color, color =>
                formatSelected(editor, tr('Glow'), { glow: { ...glow, color } }),
              ),
            ]
          : []),
        formatField<number>(
          {
            id: 'softEdges',
            label: tr('Soft Edges'),
            kind: 'number',
            unit: 'pt',
            value: shared(painted, ({ format }) => format.softEdgeRadiusPt ?? 0),
            most: farthest,
          },
          radius =>
            formatSelected(editor, tr('Soft Edges'), { softEdgeRadiusPt: radius > 0 ? radius : null }),
        ),
        formatField<boolean>(
          { id: 'reflection', label: tr('Reflection'), kind: 'switch', value: reflection !== undefined },
          on => formatSelected(editor, tr('Reflection'), { reflection: on ? reflectionBelow : null }),
        ),
      ],
    },
  ];
};
