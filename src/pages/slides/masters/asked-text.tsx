// Asks for one text, such as a name.
import { Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { tr } from '#types/tr.ts';

/**
 * The dialog counts as valid only when something besides spaces is typed, and `agree` gets the
 * text without spaces around it.
 */
export function AskedText({
  view,
  title,
  before,
  agree,
}: {
  readonly view: AskingView;
  readonly title: string;
  readonly before: string;
  readonly agree: (text: string) => void;
}) {
  // `before` only fills the field at first; later changes to it do not overwrite what was typed.
  const [text, setText] = useState(before);
  return (
    <AskedDialog
      view={view}
      title={title}
      width={360}
      valid={text.trim() !== ''}
      agree={() => agree(text.trim())}
    >
      <Field label={tr('Name')}>
        <Input autoFocus value={text} onChange={(_, { value }) => setText(value)} />
      </Field>
    </AskedDialog>
  );
}
