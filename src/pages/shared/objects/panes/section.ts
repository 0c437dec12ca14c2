// What the format pane is made of: fields, each with what a new value does.
import type { ColorText } from '#drawing/model/paint.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { tr } from '#types/tr.ts';
import { shownColor } from './colors.ts';

export interface FormatField {
  readonly field: FormField;
  readonly take: (value: string | number | boolean) => void;
}

export interface FormatSection {
  readonly label: string;
  readonly fields: readonly FormatField[];
}

/** Gives the fields for what is selected; none where they mean nothing. `painted` has members in the place of groups. */
export type SectionMaker = (
  editor: ObjectEditor,
  selected: readonly DrawnObject[],
  painted: readonly DrawnObject[],
) => readonly FormatSection[];

/** A field with its effect; `take` gets the type that the field gives. */
export const formatField = <Value extends string | number | boolean>(
  field: FormField,
  take: (value: Value) => void,
): FormatField => ({ field, take: take as FormatField['take'] });

/** A color, with those of the document's theme to choose from. */
export const colorField = (
  { colors }: Pick<ObjectEditor, 'colors'>,
  id: string,
  label: string,
  value: ColorText | undefined,
  take: (color: ColorText) => void,
): FormatField =>
  formatField<string>(
    { id, label, kind: 'color', value: shownColor(value, colors), theme: objectPalette(colors) },
    take,
  );

/** How much shows through, in percent; empty where `value` is none. */
export const transparencyField = (
  id: string,
  value: number | undefined,
  take: (percent: number) => void,
): FormatField =>
  formatField<number>({ id, label: tr('Transparency'), kind: 'number', unit: '%', value, most: 100 }, take);

/** What all have alike; nothing where they differ. */
export function shared<Value extends string | number | boolean>(
  objects: readonly DrawnObject[],
  read: (object: DrawnObject) => Value | undefined,
): Value | undefined {
  const [first, ...others] = objects.map(read);
  const isSame = (value: Value | undefined) =>
    typeof value === 'number' && typeof first === 'number'
      ? Math.abs(value - first) < 0.005
      : value === first;
  return others.every(isSame) ? first : undefined;
}
