// A form in a pane: each value takes effect when the person is done with its field.
import { useState } from 'react';
import {
  type FormField,
  type FormGroup,
  type FormValues,
  isTyped,
  nearestValue,
  shownValue,
} from './form.ts';
import { FormFields, textsOf } from './form-fields.tsx';

/** Typed values wait for Enter or the next field; choices, colors and switches take effect at once. */
export function FormPane({
  groups,
  disabled = false,
  take,
}: {
  /** As the selection is now: what changes outside shows at once. */
  readonly groups: readonly FormGroup[];
  readonly disabled?: boolean;
  /** Gets the one value that was changed. */
  readonly take: (changed: FormValues) => unknown;
}) {
  const fields = groups.flatMap(group => group.fields);
  const [typed, setTyped] = useState<{ readonly id: string; readonly text: string }>();
  const texts = textsOf(fields);
  const give = (field: FormField, text: string) => {
    setTyped(undefined);
    const value = nearestValue(field, text);
    if (value !== undefined && value !== field.value && text !== shownValue(field))
      take({ [field.id]: value });
  };
  // A field in which nothing is being typed has nothing of its own to take back.
  const documentKeys = typed ? undefined : 'edit.undo edit.redo';
  return (
    <fieldset className="form-pane" disabled={disabled} data-beside={documentKeys}>
      <FormFields
        groups={groups}
        texts={typed ? new Map(texts).set(typed.id, typed.text) : texts}
        change={(id, text) => {
          const field = fields.find(each => each.id === id)!;
          if (isTyped(field)) setTyped({ id, text });
          else give(field, text);
        }}
        finish={field => typed?.id === field.id && give(field, typed.text)}
      />
    </fieldset>
  );
}
