// The form for the line, shadow, glow and fading colors of letters.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import { outlineDashes, type TextLook } from '#docx/edit/format/text-look.ts';
import type { FormField, FormGroup } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { themeColors } from '#pages/word/view/theme-colors.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

const dashNames: Readonly<Record<(typeof outlineDashes)[number], string>> = {
  solid: tr('Line'),
  sysDot: tr('Dots'),
  sysDash: tr('Short dashes'),
  dash: tr('Dashes'),
  dashDot: tr('Dots and dashes'),
  lgDash: tr('Long dashes'),
  lgDashDot: tr('Long dashes and dots'),
};

const hex = (color: string | undefined, usual: string) =>
  /^#[\da-f]{6}/i.exec(color ?? '')?.[0].toLowerCase() ?? usual;

export function openTextEffects(view: WordEditor, { color, details }: TextFormat): void {
  const { textOutline: line, shadow, glow, gradientFill } = details.effects;
  const theme = themeColors(view.session.document.model);
  const stops = gradientFill?.stops ?? [];
  const toggle = (id: string, value: boolean): FormField => ({ id, label: tr('On'), kind: 'switch', value });
  const ink = (id: string, label: string, value: string): FormField => ({
    id,
    label,
    kind: 'color',
    value,
    theme,
  });
  const points = (id: string, label: string, value: number, least = 0, most = 100): FormField => ({
    id,
    label,
    kind: 'number',
    value: Math.round(value * 100) / 100,
    unit: 'pt',
    least,
    most,
  });
  const shown = (on: string, fields: readonly FormField[]): readonly FormField[] =>
    fields.map(field => ({ ...field, when: values => values[on] === true }));
  const groups: readonly FormGroup[] = [
    {
      label: tr('Outline'),
      fields: [
        toggle('outline', line !== undefined),
        ...shown('outline', [
          ink('outlineColor', tr('Line Color'), hex(line?.color, '#4472c4')),
          points('outlineWidth', tr('Line Weight'), line?.width ?? 0.75, 0.25, 50),
          {
            id: 'outlineDash',
            label: tr('Line Style'),
            kind: 'choice',
            value: 'solid',
            choices: outlineDashes.map(value => ({ value, label: dashNames[value] })),
          },
        ]),
      ],
    },
    {
      label: tr('Fading colors'),
      fields: [
        toggle('fades', gradientFill !== undefined),
        ...shown('fades', [
          ink('from', tr('At the top'), hex(stops[0]?.color ?? color, '#4472c4')),
          ink('to', tr('At the foot'), hex(stops.at(-1)?.color, '#a5a5a5')),
        ]),
      ],
    },
    {
      label: tr('Shadow'),
      fields: [
        toggle('shadow', shadow !== undefined),
        ...shown('shadow', [
          ink('shadowColor', tr('Color'), hex(shadow?.color, '#000000')),
          points('shadowBlur', tr('Blur'), shadow?.blurRadius ?? 4),
          points('shadowDistance', tr('Distance'), shadow?.distance ?? 3),
        ]),
      ],
    },
    {
      label: tr('Glow'),
      fields: [
        toggle('glow', glow !== undefined),
        ...shown('glow', [
          ink('glowColor', tr('Color'), hex(glow?.color, '#4472c4')),
          points('glowSize', tr('Size'), glow?.radius ?? 8, 0.5, 150),
        ]),
      ],
    },
    { label: tr('Reflection'), fields: [toggle('reflection', details.reflection)] },
  ];
  openForm(view, tr('Text Effects'), groups, ({ fades, from, to, ...changed }) => {
    const isFading = fades ?? gradientFill !== undefined;
    const isNew = fades !== undefined || from !== undefined || to !== undefined;
    const ends = [
      from ?? hex(stops[0]?.color ?? color, '#4472c4'),
      to ?? hex(stops.at(-1)?.color, '#a5a5a5'),
    ];
    const fill: TextLook = !isNew ? {} : isFading ? { fading: ends.map(String) } : { color: color ?? 'auto' };
    const look: TextLook = { ...changed, ...fill };
    if (Object.keys(look).length > 0) view.apply({ op: 'format_text', ...look });
  });
}
