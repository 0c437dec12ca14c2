// The second field of a new password.
import { Field, Input } from '@fluentui/react-components';
import { tr } from '#types/tr.ts';

/** A lost password can't be found again, so it is typed twice. */
export function PasswordAgain({
  password,
  again,
  set,
  size = 'medium',
}: {
  readonly password: string;
  readonly again: string;
  readonly set: (text: string) => void;
  /** That of the other fields around it. */
  readonly size?: 'small' | 'medium';
}) {
  const differs = again !== '' && again !== password;
  return (
    <Field
      label={tr('Password, once more')}
      size={size}
      {...(differs && { validationMessage: tr('The two passwords differ.') })}
    >
      <Input type="password" size={size} value={again} onChange={(_, { value }) => set(value)} />
    </Field>
  );
}
