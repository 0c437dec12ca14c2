// The Font dialog: all that a character can look like.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import { type TextLook, textLookChecks } from '#docx/edit/format/text-look.ts';
import type { FormField, FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

const underlines = [
  { value: 'none', label: tr('None') },
  { value: 'words', label: tr('Words only') },
  { value: 'single', label: tr('Single') },
  { value: 'double', label: tr('Double') },
  { value: 'thick', label: tr('Thick') },
  { value: 'dotted', label: tr('Dotted') },
  { value: 'dash', label: tr('Dashed') },
  { value: 'dotDash', label: tr('Dots and dashes') },
  { value: 'wave', label: tr('Wavy') },
  { value: 'wavyDouble', label: tr('Double wavy') },
];

const colored = (color: string | undefined) => (/^#[\da-f]{6}$/i.test(color ?? '') ? color! : '#000000');

/** Fields for the looks of text, as the dialogs of fonts and styles show them. */
export function fontGroups({ family, size, details, ...text }: TextFormat): readonly FormGroup[] {
  const effect = (id: string, label: string, value: boolean): FormField => ({
    id,
    label,
    kind: 'switch',
    value,
  });
  const points = (id: string, label: string, value: number): FormField => ({
    id,
    label,
    kind: 'number',
    value,
    unit: 'pt',
    least: -1584,
    most: 1584,
  });
  return [
    {
      label: tr('Font'),
      fields: [
        { id: 'family', label: tr('Font'), kind: 'font', value: family ?? '' },
        {
          id: 'size',
          label: tr('Size'),
          kind: 'number',
          value: size ?? 11,
          unit: 'pt',
          least: 1,
          most: 1638,
        },
        effect('bold', tr('Bold'), text.bold),
        effect('italic', tr('Italic'), text.italic),
        {
          id: 'underline',
          label: tr('Underline'),
          kind: 'choice',
          value: details.underlineStyle,
          choices: underlines,
        },
        {
          id: 'underlineColor',
          label: tr('Underline color'),
          kind: 'color',
          value: colored(details.underlineColor),
        },
        { id: 'color', label: tr('Font color'), kind: 'color', value: colored(text.color) },
      ],
    },
    {
      label: tr('Effects'),
      fields: [
        effect('strike', tr('Strikethrough'), text.strike),
        effect('doubleStrike', tr('Double strikethrough'), details.doubleStrike),
        effect('superscript', tr('Superscript'), text.verticalAlign === 'superscript'),
        effect('subscript', tr('Subscript'), text.verticalAlign === 'subscript'),
        effect('smallCaps', tr('Small caps'), details.smallCaps),
        effect('caps', tr('All caps'), details.caps),
        effect('hidden', tr('Hidden'), details.hidden),
      ],
    },
    {
      label: tr('Character Spacing'),
      fields: [
        {
          id: 'scale',
          label: tr('Scale'),
          kind: 'number',
          value: details.scale,
          unit: '%',
          least: 1,
          most: 600,
        },
        points('spacing', tr('Spacing'), details.spacing),
        points('position', tr('Raised by'), details.position),
        effect('kerning', tr('Kerning'), details.kerning),
      ],
    },
  ];
}

/** The looks among changed fields, which are called as these; nothing where no look was changed. */
export function changedLook(changed: FormValues): TextLook | undefined {
  const looks = Object.entries(changed).filter(([id, value]) => id in textLookChecks && value !== '');
  return looks.length > 0 ? Object.fromEntries(looks) : undefined;
}

export function openFontDialog(view: WordView, text: TextFormat): void {
  openForm(view, tr('Font'), fontGroups(text), changed => {
    const look = changedLook(changed);
    if (look) view.apply({ op: 'format_text', ...look });
  });
}
