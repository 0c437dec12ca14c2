// The format pane's fields for shadow, glow, soft edges and reflection.
import type { OuterShadow } from '#drawing/model/effects.ts';
import { shadow as newShadow, reflectionBelow } from '#pages/shared/objects/commands/effects.ts';
import { formatSelected } from '#pages/shared/objects/commands/look-commands.ts';
import { tr } from '#types/tr.ts';
import { colorField, type FormatField, formatField, type SectionMaker, shared } from './section.ts';
import { offsetOf, thrownTo } from './shadow-offset.ts';

const farthest = 100;

export const shadowSection: SectionMaker = (editor, _, painted) => {
  if (painted.length === 0) return [];
  const { shadow } = painted[0]!.format;
  const take = (next: OuterShadow | null) => formatSelected(editor, tr('Shadow'), { shadow: next });
  return [
    {
      label: tr('Shadow'),
      fields: [
        formatField<boolean>(
          { id: 'shadow', label: tr('Shadow'), kind: 'switch', value: shadow !== undefined },
          on => take(on ? newShadow(45, 3, 4) : null),
        ),
        ...(shadow ? detailsOf(shadow) : []),
      ],
    },
  ];

  function detailsOf(now: OuterShadow): readonly FormatField[] {
    const offset = offsetOf(now);
    const number = (
      id: string,
      label: string,
      value: (of: OuterShadow) => number,
      [least, most, unit]: readonly [number, number, string],
      change: (value: number) => Partial<OuterShadow>,
    ) =>
      formatField<number>(
        {
          id,
          label,
          kind: 'number',
          unit,
          least,
          most,
          value: shared(painted, ({ format }) => format.shadow && value(format.shadow)),
        },
        typed => take({ ...now, ...change(typed) }),
      );
    const reach = [-farthest, farthest, 'pt'] as const;
    return [
      colorField(editor, 'shadowColor', tr('Color'), now.color, color => take({ ...now, color })),
      number(
        'shadowTransparency',
        tr('Transparency'),
        ({ opacity }) => Math.round((1 - opacity) * 100),
        [0, 100, '%'],
        percent => ({ opacity: 1 - percent / 100 }),
      ),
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
  const { glow, reflection } = painted[0]!.format;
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
