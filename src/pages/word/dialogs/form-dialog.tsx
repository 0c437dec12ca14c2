// Asks for a few values at once: numbers with their unit, texts, choices and switches, in groups.
import { Checkbox, Field, Input, Select } from '@fluentui/react-components';
import { Fragment, useState } from 'react';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { PasswordAgain } from '#pages/shared/dialogs/password-again.tsx';
import { ColorField } from '#pages/shared/pickers/color-field.tsx';
import { FontPicker } from '#pages/shared/pickers/font-picker.tsx';

/**
 * Shows groups of fields in one dialog and hands back the values that were changed. While the
 * dialog is open, each value is held as text under the id of its field, whatever its kind, and is
 * turned into a number, text or boolean only to check it and when the person agrees. One function
 * writes a value as text and another reads it back; the written form of the starting value also
 * tells whether a field was changed. The controls keep no state of their own but report each new
 * text upwards.
 */
export type FormField = {
  readonly id: string;
  readonly label: string;
} & (
  | {
      readonly kind: 'number';
      readonly value: number;
      readonly unit?: string;
      readonly least?: number;
      readonly most?: number;
    }
  /** An `optional` text may be left empty. */
  | { readonly kind: 'text'; readonly value: string; readonly optional?: boolean }
  /** A password; a new one is typed twice, and may be left out. */
  | { readonly kind: 'password'; readonly value: ''; readonly isNew?: boolean }
  | { readonly kind: 'switch'; readonly value: boolean }
  /** As `#rrggbb`. */
  | { readonly kind: 'color'; readonly value: string }
  /** The name of a font's family. */
  | { readonly kind: 'font'; readonly value: string }
  | {
      readonly kind: 'choice';
      readonly value: string;
      readonly choices: readonly { readonly value: string; readonly label: string }[];
    }
);

/**
 * The label is also the group's React key, with the title of the form in its place where there is
 * none. So labels must differ within a form, and only one group can go without.
 */
export interface FormGroup {
  readonly label?: string;
  readonly fields: readonly FormField[];
}

/**
 * The keys are the ids of the fields. The type of a value follows the kind of its field: a boolean
 * for a switch, a number for a number, and text for the rest.
 */
export type FormValues = Readonly<Record<string, string | number | boolean>>;

interface FormProps {
  readonly view: AskingView;
  readonly title: string;
  readonly groups: readonly FormGroup[];
  /** The person agreed; only what was changed is among the values. */
  readonly take: (changed: FormValues) => void;
}

/**
 * Numbers are rounded to two decimals: 12.3456 shows as 12.35. As changes are found by comparing
 * with this text, the rounding alone doesn't count as a change, and an untouched field never
 * replaces the finer value.
 */
const shown = (field: FormField): string =>
  field.kind === 'number' ? String(Math.round(field.value * 100) / 100) : String(field.value);

/** What the text of a field stands for; nothing when it can't be taken. */
function read(field: FormField, text: string): string | number | boolean | undefined {
  // False is a proper answer here; callers must compare with undefined rather than test for truth.
  if (field.kind === 'switch') return text === 'true';
  if (field.kind === 'choice' || field.kind === 'color' || field.kind === 'font') return text;
  // An empty new password is taken as '' and means none, while an empty existing one can't be
  // agreed to. Unlike other texts it isn't trimmed, as blanks may belong to it.
  if (field.kind === 'password') return text || (field.isNew ? '' : undefined);
  if (field.kind === 'text') return text.trim() || (field.optional ? '' : undefined);
  // A decimal comma is taken as a point, so `1,5` gives 1.5. Only the first comma is replaced:
  // `1,000,5` becomes NaN, which fails both comparisons below and is refused.
  const value = Number(text.replace(',', '.'));
  // A field that doesn't say otherwise takes 0 to 1000, both included. One that allows negative or
  // larger numbers must give its own bounds.
  const { least = 0, most = 1000 } = field;
  // `Number('')` is 0, so without the first test an emptied field would pass as zero.
  return text.trim() !== '' && value >= least && value <= most ? value : undefined;
}

export function FormDialog({ view, title, groups, take }: FormProps) {
  // The groups matter only for the layout. All fields share one map of texts, so an id must be
  // unique in the whole form, not just in its group.
  const fields = groups.flatMap(group => group.fields);
  // Filled on the first render only; fields that are passed in later don't reset what was typed.
  const [texts, setTexts] = useState(() => new Map(fields.map(field => [field.id, shown(field)])));
  // The repeated password lives in the same map under a key of its own. It has no entry until
  // somebody types it, hence the fallback to '' where it is read.
  const again = (field: FormField) => `${field.id} again`;
  // A new password left empty equals the missing repetition, so it needs no second typing.
  const isRepeated = (field: FormField) =>
    field.kind !== 'password' || !field.isNew || texts.get(field.id) === (texts.get(again(field)) ?? '');
  const isValid = fields.every(field => read(field, texts.get(field.id)!) !== undefined && isRepeated(field));
  const agree = () => {
    // Texts are compared, not values: typing something and then restoring the old text leaves the
    // field out, while `1.50` in place of `1.5` counts as changed though it reads the same.
    const changed = fields.filter(field => texts.get(field.id) !== shown(field));
    take(Object.fromEntries(changed.map(field => [field.id, read(field, texts.get(field.id)!)!])));
  };
  // React compares state by identity, so the map is copied; setting the entry in the old one would
  // not render the form again.
  const change = (id: string, text: string) => setTexts(new Map(texts).set(id, text));
  return (
    <AskedDialog view={view} title={title} width={460} valid={isValid} agree={agree}>
      {groups.map(group => (
        <fieldset className="form-group" key={group.label ?? title}>
          {group.label && <legend>{group.label}</legend>}
          {group.fields.map((field, at) => (
            <Fragment key={field.id}>
              <FormControl
                field={field}
                text={texts.get(field.id)!}
                isFirst={at === 0 && group === groups[0]}
                change={text => change(field.id, text)}
              />
              {field.kind === 'password' && texts.get(field.id) !== '' && field.isNew && (
                <PasswordAgain
                  password={texts.get(field.id)!}
                  again={texts.get(again(field)) ?? ''}
                  set={text => change(again(field), text)}
                />
              )}
            </Fragment>
          ))}
        </fieldset>
      ))}
    </AskedDialog>
  );
}

function FormControl({
  field,
  text,
  isFirst,
  change,
}: {
  readonly field: FormField;
  readonly text: string;
  readonly isFirst: boolean;
  readonly change: (text: string) => void;
}) {
  // A switch is held as the text 'true' or 'false', which `read` turns back into a boolean. Fluent
  // can also report 'mixed', which counts as off here.
  if (field.kind === 'switch') {
    return (
      <Checkbox
        label={field.label}
        checked={text === 'true'}
        onChange={(_, { checked }) => change(String(checked === true))}
      />
    );
  }
  // Fonts and colors return before the check for errors, as `read` takes whatever text they give.
  if (field.kind === 'font') {
    return (
      <Field label={field.label} size="small">
        <FontPicker value={text} disabled={false} label={field.label} choose={change} />
      </Field>
    );
  }
  if (field.kind === 'color') {
    return (
      <Field label={field.label} size="small">
        <ColorField label={field.label} value={text} choose={change} />
      </Field>
    );
  }
  // The starting text isn't marked even if it can't be taken: a required text that begins empty
  // shows no error at first, though the form can't be agreed to yet.
  const isWrong = read(field, text) === undefined && text !== shown(field);
  return (
    <Field label={field.label} size="small" validationState={isWrong ? 'error' : 'none'}>
      {field.kind === 'choice' ? (
        <Select size="small" value={text} onChange={(_, { value }) => change(value)}>
          {field.choices.map(choice => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
        </Select>
      ) : (
        <Input
          size="small"
          type={field.kind === 'password' ? 'password' : 'text'}
          autoFocus={isFirst}
          onFocus={event => event.currentTarget.select()}
          value={text}
          contentAfter={field.kind === 'number' ? field.unit : undefined}
          onChange={(_, { value }) => change(value)}
        />
      )}
    </Field>
  );
}
