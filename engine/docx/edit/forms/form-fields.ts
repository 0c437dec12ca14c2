// The fields of older forms: text fields, check boxes and lists, whose settings stand at the field's beginning.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { isRevision } from '#docx/edit/text/rebuild-inline.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { calculationIn } from './formula-code.ts';

export type FormTextType = 'regular' | 'number' | 'date' | 'currentDate' | 'currentTime' | 'calculated';

/** What can be said of a form field; `shown` is what stands in it. */
export interface FormField {
  readonly kind: 'text' | 'checkbox' | 'dropdown';
  /** Its number among the inline items of its paragraph, and the offsets between which it shows. */
  readonly item: number;
  readonly start: number;
  readonly end: number;
  /** The name of its bookmark, by which formulas find it. */
  readonly name: string;
  readonly enabled: boolean;
  readonly shown: string;
  readonly defaultText: string;
  /** 0 where any length is right. */
  readonly maxLength: number;
  readonly textType: FormTextType;
  /** How a text, number or date is written when the field is left. */
  readonly format: string;
  readonly checked: boolean;
  readonly entries: readonly string[];
  readonly selected: number;
  readonly calcOnExit: boolean;
  /** The formula of a calculated field, with its equals sign and switches. */
  readonly formula?: string;
  readonly helpText: string;
  readonly statusText: string;
}

/** Stands in a text field that is empty: five blanks that a line doesn't drop. */
export const EMPTY_RESULT = '\u2002'.repeat(5);

/** Also as other programs write it. */
export const isEmptyResult = (text: string): boolean => /^[\u2002\u00A0 ]*$/.test(text);

const listedFields = rememberedOnceFrozen((paragraph: LosslessNode): readonly FormField[] =>
  positioned(flattenInline(paragraph)).flatMap((item, at) => {
    const field = item.wrappers.some(isRevision) ? undefined : fieldOf(item, at);
    return field ? [field] : [];
  }),
);

/** Those of a paragraph, in order; none that was inserted or deleted while changes were tracked. */
export function formFields(paragraph: LosslessNode): readonly FormField[] {
  if (walkShared(paragraph, 'ffData').length === 0) return [];
  return listedFields(paragraph);
}

const KINDS = { textInput: 'text', checkBox: 'checkbox', ddList: 'dropdown' } as const;

/** The element that holds a field's settings. */
export const formData = ({ parts }: Pick<PlacedItem, 'parts'>): LosslessNode | undefined =>
  first(parts && first(parts[0]!.node, 'fldChar'), 'ffData');

export const isOn = (node: LosslessNode | undefined): boolean =>
  node !== undefined && !/^(?:0|false|off)$/i.test(attribute(node, 'val') ?? '');

const valOf = (node: LosslessNode | undefined, name: string): string =>
  attribute(first(node, name), 'val') ?? '';

function fieldOf(item: PlacedItem, at: number): FormField | undefined {
  const data = formData(item);
  const own = data && elements(data).find(each => localName(each) in KINDS);
  if (!own) return undefined;
  const kind = KINDS[localName(own) as keyof typeof KINDS];
  const formula = kind === 'text' ? calculationIn(item.parts!)?.formula : undefined;
  const number = (name: string) => Math.trunc(Number(valOf(own, name))) || 0;
  const typed = (name: string) => {
    const text = first(data, name);
    return attribute(text, 'type') === 'autoText' ? '' : (attribute(text, 'val') ?? '');
  };
  return {
    kind,
    item: at,
    start: item.start,
    end: item.end,
    name: valOf(data, 'name'),
    enabled: isOn(first(data, 'enabled')),
    shown: kind === 'dropdown' && item.text === OBJECT_CHARACTER ? '' : item.text,
    defaultText: kind === 'text' ? valOf(own, 'default') : '',
    maxLength: kind === 'text' ? number('maxLength') : 0,
    textType: kind === 'text' ? textTypeOf(valOf(own, 'type')) : 'regular',
    format: kind === 'text' ? valOf(own, 'format') : '',
    checked: kind === 'checkbox' && isOn(first(own, 'checked') ?? first(own, 'default')),
    entries: elements(own, 'listEntry').map(entry => attribute(entry, 'val') ?? ''),
    selected: kind === 'dropdown' ? number(first(own, 'result') ? 'result' : 'default') : 0,
    calcOnExit: isOn(first(data, 'calcOnExit')),
    ...(formula !== undefined && { formula }),
    helpText: typed('helpText'),
    statusText: typed('statusText'),
  };
}

const TYPES = new Set<string>(['number', 'date', 'currentDate', 'currentTime', 'calculated']);

const textTypeOf = (type: string): FormTextType => (TYPES.has(type) ? (type as FormTextType) : 'regular');

/** A form field, and the paragraph in which it stands. */
export interface PlacedFormField extends FormField {
  readonly paragraph: number;
}
