// A form in a section of the Settings page. What can't be kept stays in it, with the reason.
import { Button } from '@fluentui/react-components';
import { type FormEvent, type ReactNode, useState } from 'react';
import { type FormGroup, type FormValues, isTakable } from '#pages/shared/dialogs/forms/form.ts';
import { FormFields, textsOf, valuesOf } from '#pages/shared/dialogs/forms/form-fields.tsx';
import { textForPerson } from '#shared/text-for-person.ts';
import { tr } from '#types/tr.ts';

/**
 * Keeps the typed texts by field id and derives everything else from them at each drawing: the
 * values, which fields are shown and whether it can be saved. It closes only after `save` has
 * succeeded; otherwise the texts stay and the reason is shown.
 */
export function FormEditor({
  title,
  groups,
  save,
  close,
  saveLabel = tr('Save'),
  children,
}: {
  readonly title: string;
  readonly groups: readonly FormGroup[];
  /** Gets what all fields say that are shown. */
  readonly save: (values: FormValues) => Promise<unknown>;
  readonly close: () => void;
  readonly saveLabel?: string;
  readonly children?: ReactNode;
}) {
  const fields = groups.flatMap(group => group.fields);
  // Filled once, from the first groups. Later groups don't replace what was typed, and they must
  // keep to the same field ids, as a text is expected for each shown field.
  const [texts, setTexts] = useState(() => textsOf(fields));
  const [problem, setProblem] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  const values = valuesOf(fields, texts);
  const shown = fields.filter(({ when }) => when?.(values) ?? true);
  // Hidden fields don't count: a bad number of minutes can't hold up an automation that is now
  // daily.
  const isWhole = shown.every(field => isTakable(field, texts.get(field.id)!));
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // Keeps a second submit from saving twice while the first is still under way.
    if (!isWhole || isSaving) return;
    setSaving(true);
    setProblem(undefined);
    try {
      await save(Object.fromEntries(shown.map(({ id }) => [id, values[id] ?? ''])));
      close();
    } catch (error) {
      setProblem(textForPerson(error, tr('This can’t be kept. Try again.')));
      // Reset only after a failure, since success closes the form.
      setSaving(false);
    }
  };
  return (
    <form
      className="settings-editor"
      aria-label={title}
      onSubmit={event => void submit(event)}
      onKeyDown={event => {
        if (event.key !== 'Escape') return;
        event.preventDefault();
        close();
      }}
    >
      <h3>{title}</h3>
      <FormFields
        groups={groups}
        texts={texts}
        change={(id, text) => {
          // A new map, because React wouldn't draw again for the same one changed in place.
          setTexts(new Map(texts).set(id, text));
          setProblem(undefined);
        }}
      />
      {children}
      {problem && <p role="alert">{problem}</p>}
      <div className="chat-buttons">
        <Button type="submit" appearance="primary" disabled={!isWhole || isSaving}>
          {saveLabel}
        </Button>
        <Button onClick={close}>{tr('Cancel')}</Button>
      </div>
    </form>
  );
}
