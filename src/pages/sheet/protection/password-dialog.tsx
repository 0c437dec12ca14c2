// Asks for a password, once to open something and twice to set one.
import { Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { PasswordAgain } from '#pages/shared/dialogs/password-again.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';

/**
 * Shows a dialog for one password and hands the typed text to the `take` function of the question.
 * `askPassword` opens it, and `PasswordDialog` holds the text in its own state until somebody
 * agrees. Whether the password is right isn't checked here; that is left to `take`.
 */
interface PasswordQuestion {
  readonly title: string;
  readonly label: string;
  /** It is set, so it is typed twice and may be left out. */
  readonly isNew?: boolean;
  /**
   * With `isNew` it may get an empty text, since two empty inputs are equal and so valid. Without
   * it, the dialog asks for at least one character.
   */
  readonly take: (password: string) => Promise<unknown>;
}

export function askPassword(view: SheetEditor, question: PasswordQuestion): void {
  view.openDialog(() => <PasswordDialog view={view} question={question} />);
}

function PasswordDialog({
  view,
  question,
}: {
  readonly view: SheetEditor;
  readonly question: PasswordQuestion;
}) {
  const { title, label, isNew = false, take } = question;
  const [password, setPassword] = useState('');
  const [again, setAgain] = useState('');
  return (
    <AskedDialog
      view={view}
      title={title}
      width={380}
      valid={isNew ? password === again : password !== ''}
      agree={() => take(password)}
    >
      <Field label={label}>
        <Input autoFocus type="password" value={password} onChange={(_, { value }) => setPassword(value)} />
      </Field>
      {isNew && <PasswordAgain password={password} again={again} set={setAgain} />}
    </AskedDialog>
  );
}
