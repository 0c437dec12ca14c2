// Asks for one text, such as a name.
import { Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';

/**
 * Shows a dialog with one text field and passes what was typed to the caller's `take`. `askText`
 * opens it, and `TextDialog` keeps the text until the person agrees. `first` fills the field at
 * the start and is empty when left out.
 */
interface Asked {
  readonly title: string;
  readonly label: string;
  readonly first?: string;
}

/** `take` gets the text when the person agrees; a failure is shown. */
export function askText(view: SheetEditor, asked: Asked, take: (text: string) => Promise<unknown>): void {
  view.openDialog(() => <TextDialog view={view} asked={asked} take={take} />);
}

function TextDialog({
  view,
  asked: { title, label, first = '' },
  take,
}: {
  readonly view: SheetEditor;
  readonly asked: Asked;
  readonly take: (text: string) => Promise<unknown>;
}) {
  // Blanks alone don't count as an answer, but the check trims only for itself: " a " reaches
  // `take` with its blanks.
  const [text, setText] = useState(first);
  return (
    <AskedDialog view={view} title={title} width={360} valid={text.trim() !== ''} agree={() => take(text)}>
      <Field label={label}>
        <Input autoFocus value={text} onChange={(_, { value }) => setText(value)} />
      </Field>
    </AskedDialog>
  );
}
