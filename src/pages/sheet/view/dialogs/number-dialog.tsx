// Asks for one number, such as a row's height.
import { Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';

interface NumberProps {
  readonly view: SheetView;
  readonly label: string;
  readonly most: number;
  readonly take: (value: number) => Promise<unknown>;
}

/** `take` gets the number when the person agrees; a failure is shown. */
export function askNumber(
  view: SheetView,
  label: string,
  most: number,
  take: (value: number) => Promise<unknown>,
): void {
  view.openDialog(() => <NumberDialog view={view} label={label} most={most} take={take} />);
}

function NumberDialog({ view, label, most, take }: NumberProps) {
  const [text, setText] = useState('');
  const value = Number(text.replace(',', '.'));
  const isValid = text.trim() !== '' && value >= 0 && value <= most;
  return (
    <AskedDialog view={view} title={label} width={320} valid={isValid} agree={() => take(value)}>
      <Field hint={tr('From 0 to {most}', { most })}>
        <Input autoFocus aria-label={label} value={text} onChange={(_, change) => setText(change.value)} />
      </Field>
    </AskedDialog>
  );
}
