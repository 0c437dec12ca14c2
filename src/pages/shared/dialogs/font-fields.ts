// The fields that the Font dialogs of documents and presentations have alike.
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';
import type { FormField, FormGroup } from './forms/form.ts';

/**
 * What `fontFields` needs to fill its fields. `theme` isn't a value of its own but what both color
 * fields offer.
 */
export interface ShownFont {
  readonly family: string;
  readonly size: number;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly underline: string;
  /** By the names that the document has for them. */
  readonly underlines: readonly { readonly value: string; readonly label: string }[];
  readonly underlineColor: string;
  readonly color: string;
  /** The colors of the document's theme. */
  readonly theme: readonly ColorChoice[];
}

/** Letters have one of each pair. */
const pairs = [
  ['superscript', 'subscript'],
  ['strike', 'doubleStrike'],
  ['smallCaps', 'caps'],
] as const;

/**
 * Turning an effect on turns its partner off: `superscript` sets `subscript` to false. Turning it
 * off leaves the partner alone, and `bold`, which is in no pair, sets nothing. An undefined
 * `value` shows as off.
 */
export function effectField(id: string, label: string, value: boolean | undefined): FormField {
  const others = pairs.find(pair => pair.some(each => each === id))?.filter(each => each !== id) ?? [];
  const off = Object.fromEntries(others.map(each => [each, false]));
  return { id, label, kind: 'switch', value: value === true, sets: isOn => (isOn ? off : {}) };
}

/**
 * `least` is given because a number field without it begins at 0 and would refuse negative
 * amounts. With the unit `pt`, a text such as 2.54 cm is taken too, as 72.
 */
export const pointsField = (id: string, label: string, value: number, least = -1584): FormField => ({
  id,
  label,
  kind: 'number',
  value,
  unit: 'pt',
  least,
  most: 1584,
});

/**
 * The bounds of the size work by place: a dialog refuses 2000, while a pane takes 1638 for it.
 */
export const fontFields = ({ theme, ...font }: ShownFont): FormGroup => ({
  label: tr('Font'),
  fields: [
    { id: 'family', label: tr('Font'), kind: 'font', value: font.family },
    { id: 'size', label: tr('Size'), kind: 'number', value: font.size, unit: 'pt', least: 1, most: 1638 },
    effectField('bold', tr('Bold'), font.bold),
    effectField('italic', tr('Italic'), font.italic),
    {
      id: 'underline',
      label: tr('Underline'),
      kind: 'choice',
      value: font.underline,
      choices: font.underlines,
    },
    {
      id: 'underlineColor',
      label: tr('Underline color'),
      kind: 'color',
      value: font.underlineColor,
      theme,
    },
    { id: 'color', label: tr('Font color'), kind: 'color', value: font.color, theme },
  ],
});
