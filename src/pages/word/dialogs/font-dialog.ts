// The Font dialog: all that a character can look like.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import { type TextLook, textLookChecks } from '#docx/edit/format/text-look.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { effectField, fontFields, pointsField } from '#pages/shared/dialogs/font-fields.ts';
import type { FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { themeColors } from '#pages/word/view/theme-colors.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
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
export function fontGroups(
  { family, size, details, ...text }: TextFormat,
  model: WordDocumentModel,
): readonly FormGroup[] {
  return [
    fontFields({
      family: family ?? '',
      size: size ?? 11,
      bold: text.bold,
      italic: text.italic,
      underline: details.underlineStyle,
      underlines,
      underlineColor: colored(details.underlineColor),
      color: colored(text.color),
      theme: themeColors(model),
    }),
    {
      label: tr('Effects'),
      fields: [
        effectField('strike', tr('Strikethrough'), text.strike),
        effectField('doubleStrike', tr('Double strikethrough'), details.doubleStrike),
        effectField('superscript', tr('Superscript'), text.verticalAlign === 'superscript'),
        effectField('subscript', tr('Subscript'), text.verticalAlign === 'subscript'),
        effectField('smallCaps', tr('Small caps'), details.smallCaps),
        effectField('caps', tr('All caps'), details.caps),
        effectField('hidden', tr('Hidden'), details.hidden),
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
        pointsField('spacing', tr('Spacing'), details.spacing),
        pointsField('position', tr('Raised by'), details.position),
        effectField('kerning', tr('Kerning'), details.kerning),
      ],
    },
  ];
}

/** The looks among changed fields, which are called as these; nothing where no look was changed. */
export function changedLook(changed: FormValues): TextLook | undefined {
  const looks = Object.entries(changed).filter(([id, value]) => id in textLookChecks && value !== '');
  return looks.length > 0 ? Object.fromEntries(looks) : undefined;
}

export function openFontDialog(view: WordEditor, text: TextFormat): void {
  openForm(view, tr('Font'), fontGroups(text, view.session.document.model), changed => {
    const look = changedLook(changed);
    if (look) view.apply({ op: 'format_text', ...look });
  });
}
