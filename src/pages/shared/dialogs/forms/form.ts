// Forms as data: what a dialog or a pane asks for, without a word about how it is drawn.
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { decimalText, lengthText, readDecimal, readLength } from '#pages/shared/settings/lengths.ts';

export type FormField = {
  readonly id: string;
  readonly label: string;
  /** The field is there only while this holds for what the form says now. */
  readonly when?: (values: FormValues) => boolean;
  /** It has a row for itself. */
  readonly isWide?: boolean;
  /** It has the keyboard when the form opens; else the first one that is typed has. */
  readonly hasFocus?: boolean;
  /** What other fields of a dialog say once the person gave this one that value. */
  readonly sets?: (value: FormValue, values: FormValues) => Readonly<Record<string, FormValue | undefined>>;
} & (
  | {
      readonly kind: 'number';
      /** Nothing where the selected things differ: the field is empty, and may stay so. */
      readonly value: number | undefined;
      readonly unit?: string;
      readonly least?: number;
      readonly most?: number;
    }
  /** In points; shown and typed in the person's own unit, or in another one that is written behind it. */
  | {
      readonly kind: 'length';
      readonly value: number | undefined;
      readonly least?: number;
      readonly most?: number;
    }
  /** An `optional` text may be left empty; one with `lines` is that high. */
  | {
      readonly kind: 'text';
      readonly value: string | undefined;
      readonly optional?: boolean;
      readonly lines?: number;
      /** What counts while it is empty. */
      readonly usual?: string;
    }
  /** A password; a new one is typed twice, and may be left out. */
  | { readonly kind: 'password'; readonly value: ''; readonly isNew?: boolean }
  /** Cells of a sheet, typed or pointed at. */
  | {
      readonly kind: 'range';
      readonly value: string;
      readonly optional?: boolean;
      /** How the field writes what was pointed at. */
      readonly written?: (reference: string) => string;
    }
  | { readonly kind: 'switch'; readonly value: boolean }
  /** As `#rrggbb`; a color of the theme that is offered is given as the document stores it. */
  | { readonly kind: 'color'; readonly value: string; readonly theme?: readonly ColorChoice[] }
  /** The name of a font's family. */
  | { readonly kind: 'font'; readonly value: string }
  | {
      readonly kind: 'choice';
      readonly value: string;
      readonly choices: readonly { readonly value: string; readonly label: string }[];
    }
  /** Drawn after what the form says now; an address. */
  | { readonly kind: 'picture'; readonly value: ''; readonly draw: (values: FormValues) => string }
  /** Something to do at once; only for panes. */
  | { readonly kind: 'button'; readonly value: '' }
  /** Only told, such as the date of the last change. */
  | { readonly kind: 'fact'; readonly value: string }
);

/** What a field offers, from pairs of a value and what a person reads for it. */
export const choicesOf = (entries: readonly (readonly [value: string, label: string, ...unknown[]])[]) =>
  entries.map(([value, label]) => ({ value, label }));

export interface FormGroup {
  readonly label?: string;
  readonly fields: readonly FormField[];
}

export interface FormTab {
  readonly label: string;
  readonly groups: readonly FormGroup[];
}

export type FormValue = string | number | boolean;
export type FormValues = Readonly<Record<string, FormValue>>;

/** What stands in a field before anybody types. */
export const shownValue = (field: FormField): string => textFor(field, field.value);

/** How a field shows a value. */
export function textFor({ kind }: FormField, value: FormValue | undefined): string {
  if (value === undefined) return '';
  if (kind === 'number') return decimalText(Number(value));
  return kind === 'length' ? lengthText(Number(value)) : String(value);
}

/** What the text of a field stands for; nothing when it can't be taken. */
export function readValue(field: FormField, text: string): string | number | boolean | undefined {
  switch (field.kind) {
    case 'switch':
      return text === 'true';
    case 'password':
      return text || (field.isNew ? '' : undefined);
    case 'text':
    case 'range':
      return text.trim() || (field.optional ? '' : undefined);
    case 'number':
    case 'length': {
      const value = readAmount(field, text);
      return value === withinBounds(field, value) ? value : undefined;
    }
    default:
      return text;
  }
}

/** As `readValue`, for fields that can't say what they refuse: an amount beyond their bounds ends at these. */
export const nearestValue = (field: FormField, text: string): string | number | boolean | undefined =>
  isAmount(field) ? withinBounds(field, readAmount(field, text)) : readValue(field, text);

type AmountField = Extract<FormField, { readonly kind: 'number' | 'length' }>;

const isAmount = (field: FormField): field is AmountField =>
  field.kind === 'number' || field.kind === 'length';

/** Who writes the unit behind the number means it; points may also be told in other lengths. */
function readAmount(field: AmountField, text: string): number | undefined {
  const unit = field.kind === 'number' ? field.unit : undefined;
  if (field.kind === 'length' || (unit === 'pt' && /[a-z"″]\s*$/i.test(text))) return readLength(text);
  const typed = text.trimEnd();
  if (unit && typed.endsWith(unit)) return readDecimal(typed.slice(0, -unit.length));
  const share = !unit && typed.endsWith('%') ? readDecimal(typed.slice(0, -1)) : undefined;
  return share === undefined ? readDecimal(text) : share / 100;
}

function withinBounds(field: AmountField, value: number | undefined): number | undefined {
  const { least = 0, most = field.kind === 'length' ? 22 * 72 : 1000 } = field;
  return value === undefined ? undefined : Math.min(Math.max(value, least), most);
}

/** Whether a form may be agreed to with this text: what nobody touched because the things differ stays as it is. */
export const isTakable = (field: FormField, text: string): boolean =>
  readValue(field, text) !== undefined || (field.value === undefined && text === '');

export const lengthField = (id: string, label: string, points: number, least = 0): FormField => ({
  id,
  label,
  kind: 'length',
  value: points,
  least,
});

/** Whether a value comes letter by letter, so that it is complete only when the person says so. */
export const isTyped = ({ kind }: FormField): boolean =>
  ['number', 'length', 'text', 'password', 'range'].includes(kind);
