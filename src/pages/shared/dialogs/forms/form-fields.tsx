// Draws the fields of a form in their groups.
import { Button, Checkbox, Field, Input, Select, Textarea } from '@fluentui/react-components';
import { Fragment, useEffect, useRef } from 'react';
import { PasswordAgain } from '#pages/shared/dialogs/password-again.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import { ColorField } from '#pages/shared/pickers/color-field.tsx';
import { FontPicker } from '#pages/shared/pickers/font-picker.tsx';
import {
  type FormField,
  type FormGroup,
  type FormValues,
  isTakable,
  isTyped,
  readValue,
  shownValue,
} from './form.ts';

/** What stands in the fields, by their ids. */
export type FormTexts = ReadonlyMap<string, string>;

/**
 * The starting point of each form, and what later texts are compared with to tell what was
 * changed. Ids must be unique, as the last field with an id would win.
 */
export const textsOf = (fields: readonly FormField[]): FormTexts =>
  new Map(fields.map(field => [field.id, shownValue(field)]));

/** What the form says now, for fields that depend on others. */
export function valuesOf(fields: readonly FormField[], texts: FormTexts): FormValues {
  // Goes by the fields and not by the texts, so the second typing of a password, which belongs to
  // no field, never gets among the values.
  const read = fields.map(field => [field.id, readValue(field, texts.get(field.id)!)] as const);
  // A field whose text can't be read is left out, so `when` and `draw` must cope with a missing
  // value.
  return Object.fromEntries(read.filter(([, value]) => value !== undefined)) as FormValues;
}

/**
 * A key for the texts only. `FormDialog` compares what stands under it with the password before
 * the form can be agreed to.
 */
export const againId = ({ id }: FormField) => `${id} again`;

/** `change` hears of each letter, `finish` when a person is done with a field: with Enter, or on leaving it. */
export function FormFields({
  groups,
  texts,
  change,
  finish,
}: {
  /**
   * In a dialog with tabs these are the groups of the front tab only.
   */
  readonly groups: readonly FormGroup[];
  readonly texts: FormTexts;
  readonly change: (id: string, text: string) => void;
  /**
   * Its presence also tells a pane from a dialog. Enter and then leaving the field call it twice;
   * `FormPane` forgets the typed text at the first call, so the second does nothing.
   */
  readonly finish?: (field: FormField) => void;
}) {
  // Read from the groups given here, so a field's `when` or `draw` can depend only on fields drawn
  // together with it.
  const values = valuesOf(
    groups.flatMap(group => group.fields),
    texts,
  );
  // A field without `when` is always shown. Groups left without fields stay in this list and are
  // dropped at drawing.
  const shown = groups.map(group => ({
    ...group,
    fields: group.fields.filter(({ when }) => when?.(values) ?? true),
  }));
  // A ref, since setting it must not draw the form again. It is still false during the first
  // drawing. `FormDialog` gives each tab its own key, so turning to a tab starts over and its
  // first typed field gets the keyboard.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
  }, []);
  // What is typed has the keyboard when the form opens, and not when it appears later; a pane leaves it where it is.
  const typed = finish || isOpen.current ? undefined : shown[0]?.fields.filter(isTyped);
  // Only the first group is searched. Without a typed field there, no field asks for the keyboard.
  const first = typed?.find(({ hasFocus }) => hasFocus) ?? typed?.[0];
  // Empty groups go first, because a group without a label takes its key from its first field.
  return shown
    .filter(({ fields }) => fields.length > 0)
    .map(group => (
      <fieldset className="form-group" key={group.label ?? group.fields[0]!.id}>
        {group.label && <legend>{group.label}</legend>}
        {group.fields.map(field => (
          <Fragment key={field.id}>
            <FormControl
              field={field}
              text={field.kind === 'picture' ? field.draw(values) : texts.get(field.id)!}
              isFirst={field === first}
              change={text => change(field.id, text)}
              finish={() => finish?.(field)}
            />
            {field.kind === 'password' && texts.get(field.id) !== '' && field.isNew && (
              <PasswordAgain
                size="small"
                password={texts.get(field.id)!}
                again={texts.get(againId(field)) ?? ''}
                set={text => change(againId(field), text)}
              />
            )}
          </Fragment>
        ))}
      </fieldset>
    ));
}

/** Choices with long names get a row for themselves: from so many letters on in a dialog, and in a pane. */
const [longInDialog, longInPane] = [26, 14];

/**
 * The limits themselves still fit: a longest label of 14 letters needs no class, 15 to 26 give
 * `form-long`, and 27 gives `form-wide`.
 */
function widthOf(field: FormField): string {
  const isWide = field.isWide || (field.kind === 'text' && field.lines);
  const longest = field.kind === 'choice' ? Math.max(...field.choices.map(({ label }) => label.length)) : 0;
  if (isWide || longest > longInDialog) return 'form-wide';
  return longest > longInPane ? 'form-long' : '';
}

/**
 * Controls handle texts only, even for switches and numbers; `readValue` turns them into values
 * later.
 */
interface ControlProps {
  readonly field: FormField;
  readonly text: string;
  readonly isFirst: boolean;
  readonly change: (text: string) => void;
  readonly finish: () => void;
}

function FormControl({ field, text, isFirst, change, finish }: ControlProps) {
  // Switches and buttons carry their own label, so they return before the `Field` that would add
  // another.
  if (field.kind === 'switch') {
    return (
      <Checkbox
        label={field.label}
        checked={text === 'true'}
        onChange={(_, { checked }) => change(String(checked === true))}
      />
    );
  }
  // The id is sent as the text because it differs from the button's empty value. `FormPane` passes
  // on only what differs, and as the value stays empty, each press counts.
  if (field.kind === 'button') {
    return (
      <Button size="small" className="form-button" onClick={() => change(field.id)}>
        {field.label}
      </Button>
    );
  }
  // A required field that begins empty isn't marked before somebody types, though the dialog still
  // can't be agreed to.
  const isWrong = !isTakable(field, text) && text !== shownValue(field);
  // The order matters for texts: those with `lines` must be caught before the plain input at the
  // end, which takes numbers, lengths, passwords and other texts. In the high one Enter begins a
  // new line, so only leaving it finishes it.
  return (
    <Field
      label={field.label}
      size="small"
      validationState={isWrong ? 'error' : 'none'}
      className={widthOf(field)}
    >
      {field.kind === 'font' ? (
        <FontPicker value={text} disabled={false} label={field.label} choose={change} keepsTyped />
      ) : field.kind === 'color' ? (
        <ColorField label={field.label} value={text} theme={field.theme} choose={change} />
      ) : field.kind === 'choice' ? (
        <Select size="small" value={text} onChange={(_, { value }) => change(value)}>
          {/* Where the things differ, none of the choices is theirs yet, and each can be chosen. */}
          {field.choices.every(({ value }) => value !== text) && <option value={text} hidden />}
          {field.choices.map(choice => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
        </Select>
      ) : field.kind === 'range' ? (
        <RangeInput
          size="small"
          autoFocus={isFirst}
          value={text}
          set={change}
          {...(field.written && { written: field.written })}
          onKeyDown={({ key }) => key === 'Enter' && finish()}
          onBlur={finish}
        />
      ) : field.kind === 'picture' ? (
        <img className="form-picture" src={text} alt={field.label} />
      ) : field.kind === 'fact' ? (
        <output>{text}</output>
      ) : field.kind === 'text' && field.lines ? (
        <Textarea
          rows={field.lines}
          autoFocus={isFirst}
          value={text}
          onChange={(_, { value }) => change(value)}
          onBlur={finish}
        />
      ) : (
        <Input
          size="small"
          type={field.kind === 'password' ? 'password' : 'text'}
          autoFocus={isFirst}
          onFocus={event => event.currentTarget.select()}
          value={text}
          placeholder={field.kind === 'text' ? field.usual : undefined}
          contentAfter={field.kind === 'number' ? field.unit : undefined}
          onChange={(_, { value }) => change(value)}
          onBlur={finish}
          onKeyDown={({ key }) => key === 'Enter' && finish()}
        />
      )}
    </Field>
  );
}
