// The Font dialog: all that a character can look like.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import {
  type ligatures,
  type numberForms,
  type numberSpacings,
  type TextLook,
  textLookChecks,
} from '#docx/edit/format/text-look.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { effectField, fontFields, pointsField } from '#pages/shared/dialogs/font-fields.ts';
import {
  choicesOf,
  type FormField,
  type FormGroup,
  type FormValues,
} from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { themeColors } from '#pages/word/view/theme-colors.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Describes the looks of text as groups of form fields, and turns changed fields back into a
 * `format_text` edit. The groups are built apart from the dialog, so that other dialogs can show
 * the same fields. Font features are stored as one string, which is taken apart here to find the
 * choice that each field starts with. On the way back, the ids of the fields serve as the names of
 * the looks, so the two must stay the same.
 */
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

/**
 * A color field starts from six hex digits. A color that is missing or named in another way, such
 * as `auto`, shows as black; the flag `i` lets capitals pass.
 */
const colored = (color: string | undefined) => (/^#[\da-f]{6}$/i.test(color ?? '') ? color! : '#000000');

/** Fields for the looks of text, as the dialogs of fonts and styles show them. */
export function fontGroups(
  { family, size, details, ...text }: TextFormat,
  model: WordDocumentModel,
): readonly FormGroup[] {
  // The order matters: `openFontDialog` puts the first two groups on its first tab and all the
  // others on the second.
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
    { label: tr('Forms of the font'), fields: formFields(details.features) },
  ];
}

/**
 * `satisfies` makes a value that `ligatures` doesn't know a type error, while `as const` keeps the
 * values literal. It doesn't notice when a known value is left out here.
 */
const ligatureNames = [
  ['none', tr('None')],
  ['standard', tr('Standard')],
  ['standardContextual', tr('Standard and contextual')],
  ['historicalDiscretional', tr('Historical and discretionary')],
  ['all', tr('All')],
] as const satisfies readonly (readonly [(typeof ligatures)[number], string])[];
const numberFormNames = [
  ['default', tr('As usual')],
  ['lining', tr('Lining')],
  ['oldStyle', tr('Old style')],
] as const satisfies readonly (readonly [(typeof numberForms)[number], string])[];
const numberSpacingNames = [
  ['default', tr('As usual')],
  ['proportional', tr('Proportional')],
  ['tabular', tr('Tabular')],
] as const satisfies readonly (readonly [(typeof numberSpacings)[number], string])[];

/** What the font is asked for stands in the text as names of four letters. */
function formFields(features: string): readonly FormField[] {
  // The quotes and the 1 belong to the match: `"liga" 1` counts as on, `"liga" 0` doesn't. The
  // string has to have exactly one blank between name and number.
  const has = (tag: string) => features.includes(`"${tag}" 1`);
  // The pair of `liga` and `hlig` is asked first, as either test alone would also hold for it. So
  // `"liga" 1, "clig" 1` gives standardContextual, and adding `"hlig" 1` gives all. `clig` without
  // the other two gives none.
  const joins =
    has('liga') && has('hlig')
      ? 'all'
      : has('liga')
        ? has('clig')
          ? 'standardContextual'
          : 'standard'
        : has('hlig')
          ? 'historicalDiscretional'
          : 'none';
  // `as const` keeps `kind` the literal 'choice', which the union of form fields is told apart by.
  const choice = (id: string, label: string, value: string, all: readonly (readonly [string, string])[]) =>
    ({ id, label, kind: 'choice', value, choices: choicesOf(all) }) as const;
  // `"ss07" 1` captures 07, which becomes 7. Without a match it is 0, the value for no set, which
  // is why the field below starts at 0 although its sets start at 1. Where several sets are on,
  // the first one in the string is shown.
  const set = Number(/"ss(\d\d)" 1/.exec(features)?.[1] ?? 0);
  return [
    choice('ligatures', tr('Ligatures'), joins, ligatureNames),
    choice(
      'numberForm',
      tr('Digits'),
      has('onum') ? 'oldStyle' : has('lnum') ? 'lining' : 'default',
      numberFormNames,
    ),
    choice(
      'numberSpacing',
      tr('Width of digits'),
      has('tnum') ? 'tabular' : has('pnum') ? 'proportional' : 'default',
      numberSpacingNames,
    ),
    {
      id: 'stylisticSet',
      label: tr('Stylistic set, 1 to 20'),
      kind: 'number',
      value: set,
      least: 0,
      most: 20,
    },
  ];
}

/** The looks among changed fields, which are called as these; nothing where no look was changed. */
export function changedLook(changed: FormValues): TextLook | undefined {
  // A form may hold other fields beside the looks, so only ids that `textLookChecks` knows are
  // kept. An empty text is dropped as well: a family left blank changes nothing. Values such as
  // false and 0 are kept, since switching bold off is a change too.
  const looks = Object.entries(changed).filter(([id, value]) => id in textLookChecks && value !== '');
  return looks.length > 0 ? Object.fromEntries(looks) : undefined;
}

export function openFontDialog(view: WordEditor, text: TextFormat): void {
  // The rest pattern sends each later group to the Advanced tab, so a group added at the end of
  // `fontGroups` shows up there without a change here.
  const [font, effects, ...others] = fontGroups(text, view.session.document.model);
  const tabs = [
    { label: tr('Font'), groups: [font!, effects!] },
    { label: tr('Advanced'), groups: others },
  ];
  openForm(view, tr('Font'), tabs, changed => {
    // Undefined means that no look was changed, and then no edit is made.
    const look = changedLook(changed);
    if (look) view.apply({ op: 'format_text', ...look });
  });
}
