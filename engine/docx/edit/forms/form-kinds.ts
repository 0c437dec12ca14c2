// The edits of forms: filling them in, and making them.
import {
  isRecord,
  must,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNonNegativeInteger,
} from '#core/checks/value-checks.ts';
import { kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { type ControlChange, removeControl, setControl } from './control-properties.ts';
import type { ControlKind } from './controls.ts';
import { fillIn } from './fill-in.ts';
import { type FormFieldChange, insertFormField, setFormField } from './form-field-properties.ts';
import type { FormField } from './form-fields.ts';
import { insertControl } from './insert-control.ts';

const isText = (value: unknown) => typeof value === 'string';
/**
 * Both texts must be there, though either may be empty.
 */
const isChoice = (value: unknown) => isRecord(value) && isText(value.displayText) && isText(value.value);
/**
 * A list that is left out passes, and so does an empty one, as “every” holds for no elements. The
 * words say what was expected.
 */
const list = (isRight: (value: unknown) => boolean, words: string) =>
  optional(must(value => Array.isArray(value) && value.every(isRight), words));

/**
 * The keys are the names by which a record asks for an edit in its “op”. An entry checks the
 * record's fields, names the step, and turns the checked values into a command.
 */
export const formKinds = {
  fill_in: kind<{ readonly value: string | boolean; readonly field?: number }>({
    fields: {
      value: must(value => isText(value) || typeof value === 'boolean', 'must be a text, true or false'),
      field: optional(requireNonNegativeInteger),
    },
    // A function and not a text, so that tr runs when the name is asked for and not once while the
    // module loads.
    step: () => tr('Form Field'),
    // Without a number, “field” arrives as undefined, and fillIn has to settle which field is
    // meant.
    command: ({ value, field }) => fillIn(value, field),
    help: 'Fills in the form field or content control in the named text: a text, a date as yyyy-MM-dd, a choice, or true for a ticked box, which you read as [x], another one as [ ]. Of several form fields in a paragraph, “field” is the number of the one that is meant.',
  }),
  insert_control: kind<{ readonly control: ControlKind; readonly language?: string }>({
    fields: {
      control: oneOf('richText', 'text', 'date', 'checkbox', 'dropDown', 'comboBox', 'picture'),
      language: optionalString,
    },
    step: () => tr('Content Control'),
    // The language may be undefined here, since it is optional for every kind of control.
    command: ({ control, language }) => insertControl(control, language),
    help: 'Puts a content control for text around the text; other kinds take its place. Dates are written as in “language”, such as de-DE.',
  }),
  set_control: kind<ControlChange>({
    fields: {
      title: optionalString,
      tag: optionalString,
      appearance: optional(oneOf('boundingBox', 'tags', 'hidden')),
      contentLocked: optionalBoolean,
      deleteLocked: optionalBoolean,
      dateFormat: optionalString,
      language: optionalString,
      choices: list(isChoice, 'must be a list of records with displayText and value'),
    },
    // The record's fields are named like those of ControlChange, so setControl can stand as the
    // command without a function around it.
    step: () => tr('Control Properties'),
    command: setControl,
    help: 'Changes the content control around the text, or the first one of “paragraph”: its title, its choices, such as [{ displayText: "Large", value: "L" }], and whether it can be edited or deleted.',
  }),
  remove_control: kind({
    fields: {},
    step: () => tr('Remove Content Control'),
    // There are no values to pass on and removeControl is a command already, so the function just
    // hands it over.
    command: () => removeControl,
    help: 'Takes a content control away; its text stays.',
  }),
  insert_form_field: kind<{ readonly field: FormField['kind'] }>({
    fields: { field: oneOf('text', 'checkbox', 'dropdown') },
    step: () => tr('Form Field'),
    // Here “field” is the kind of field to make, while in fill_in it is a number that picks one.
    command: ({ field }) => insertFormField(field),
    before: true,
    help: 'Puts a form field of older documents before the text.',
  }),
  set_form_field: kind<FormFieldChange>({
    fields: {
      name: optionalString,
      enabled: optionalBoolean,
      defaultText: optionalString,
      maxLength: optional(requireNonNegativeInteger),
      textType: optional(oneOf('regular', 'number', 'date', 'currentDate', 'currentTime', 'calculated')),
      format: optionalString,
      checked: optionalBoolean,
      entries: list(isText, 'must be a list of texts'),
      calcOnExit: optionalBoolean,
      formula: optionalString,
      helpText: optionalString,
      statusText: optionalString,
    },
    // The checks above look at types alone. A maxLength of 0 passes and lifts the limit; blank
    // entries pass too and are refused in setFormField, as are settings that don't fit the field's
    // kind.
    step: () => tr('Form Field Properties'),
    command: setFormField,
    help: 'Changes the form field that begins the named text.',
  }),
};
