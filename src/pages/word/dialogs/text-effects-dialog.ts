// The form for the line, shadow, glow and fading colors of letters.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import { outlineDashes, type TextLook } from '#docx/edit/format/text-look.ts';
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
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

/**
 * Takes the `#` and the first six hex digits and lowers their case, so '#4472C4FF' gives
 * '#4472c4'. A missing color, or a word such as 'auto', doesn't match and gives `usual`.
 */
const hex = (color: string | undefined, usual: string) =>
  /^#[\da-f]{6}/i.exec(color ?? '')?.[0].toLowerCase() ?? usual;

const usualLine = '#4472c4';

const toggle = (id: string, value: boolean): FormField => ({ id, label: tr('On'), kind: 'switch', value });

/**
 * Rounds to hundredths of a point, so a stored 2.8346 shows as 2.83. The limits are in points too,
 * 0 to 100 unless the caller narrows or widens them.
 */
const points = (id: string, label: string, value: number, least = 0, most = 100): FormField => ({
  id,
  label,
  kind: 'number',
  value: Math.round(value * 100) / 100,
  unit: 'pt',
  least,
  most,
});

/** An effect with what is asked of it while it is on. */
const effect = (id: string, label: string, isOn: boolean, fields: readonly FormField[] = []): FormGroup => ({
  label,
  fields: [
    toggle(id, isOn),
    ...fields.map((field): FormField => ({ ...field, when: values => values[id] === true })),
  ],
});

/** The colors between which the letters fade, or would. */
const endsOf = ({ color, details }: TextFormat): readonly [string, string] => {
  // Without a gradient the list is empty, and both ends below come from their fallbacks.
  const stops = details.effects.gradientFill?.stops ?? [];
  // Only the outer two stops count; a gradient with a single stop gives the same color twice.
  // Without stops the fade begins at the text's own color, or the usual blue, and ends in grey.
  return [hex(stops[0]?.color ?? color, usualLine), hex(stops.at(-1)?.color, '#a5a5a5')];
};

/**
 * An effect that the format has starts switched on with its own values; otherwise its switch is
 * off and the values after `??` wait in its fields. The ids of the fields are also the keys under
 * which `openTextEffects` gets the answers, and most go into the edit under the same name, so
 * renaming one changes the edit.
 */
function effectGroups(format: TextFormat, theme: readonly ColorChoice[]): readonly FormGroup[] {
  const { effects, reflection } = format.details;
  const { textOutline: line, shadow, glow, gradientFill } = effects;
  const [from, to] = endsOf(format);
  const ink = (id: string, label: string, value: string): FormField => ({
    id,
    label,
    kind: 'color',
    value,
    theme,
  });
  return [
    effect('outline', tr('Outline'), line !== undefined, [
      ink('outlineColor', tr('Line Color'), hex(line?.color, usualLine)),
      points('outlineWidth', tr('Line Weight'), line?.width ?? 0.75, 0.25, 50),
      {
        id: 'outlineDash',
        label: tr('Line Style'),
        kind: 'choice',
        value: 'solid',
        choices: outlineDashes.map(value => ({ value, label: dashNames[value] })),
      },
    ]),
    effect('fades', tr('Fading colors'), gradientFill !== undefined, [
      ink('from', tr('At the top'), from),
      ink('to', tr('At the foot'), to),
    ]),
    effect('shadow', tr('Shadow'), shadow !== undefined, [
      ink('shadowColor', tr('Color'), hex(shadow?.color, '#000000')),
      points('shadowBlur', tr('Blur'), shadow?.blurRadius ?? 4),
      points('shadowDistance', tr('Distance'), shadow?.distance ?? 3),
    ]),
    effect('glow', tr('Glow'), glow !== undefined, [
      ink('glowColor', tr('Color'), hex(glow?.color, usualLine)),
      points('glowSize', tr('Size'), glow?.radius ?? 8, 0.5, 150),
    ]),
    effect('reflection', tr('Reflection'), reflection),
  ];
}

export function openTextEffects(view: WordEditor, format: TextFormat): void {
  const { color, details } = format;
  const groups = effectGroups(format, themeColors(view.session.document.model));
  // The three fading answers are taken out because they become one property, `fading` or `color`;
  // all others pass through as they are.
  openForm(view, tr('Text Effects'), groups, ({ fades, from, to, ...changed }) => {
    // `fades` is undefined when its switch wasn't touched; then the format tells whether the
    // letters fade.
    const isFading = fades ?? details.effects.gradientFill !== undefined;
    const isNew = fades !== undefined || from !== undefined || to !== undefined;
    const [top, foot] = endsOf(format);
    // An end that wasn't changed keeps the color the form showed for it. With no gradient and no
    // text color, choosing only '#ff0000' for the foot gives ['#4472c4', '#ff0000'].
    const fading = [String(from ?? top), String(to ?? foot)];
    // Untouched fading adds nothing, so changing only the glow leaves the fill alone. Fading
    // switched off puts the text's plain color in its place, or 'auto' where it has none.
    const fill: TextLook = !isNew ? {} : isFading ? { fading } : { color: color ?? 'auto' };
    const look: TextLook = { ...changed, ...fill };
    if (Object.keys(look).length > 0) view.apply({ op: 'format_text', ...look });
  });
}
