// Asks for one number, such as a row's height.
import { Field, Input } from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';

interface NumberProps {
  readonly label: string;
  readonly most: number;
  /** The number as it is now, for the person to change; nothing where it isn't one number. */
  readonly now: Promise<number | undefined>;
  readonly take: (value: number) => Promise<unknown>;
}

/** `take` gets the number when the person agrees; a failure is shown. */
export function askNumber(view: SheetRooms, question: NumberProps): void {
  view.openDialog(() => <NumberDialog view={view} {...question} />);
}

function NumberDialog({ view, label, most, now, take }: NumberProps & { readonly view: SheetRooms }) {
  const [text, setText] = useState('');
  const input = useRef<HTMLInputElement>(null);
  const value = Number(text.replace(',', '.'));
  const isValid = text.trim() !== '' && value >= 0 && value <= most;
  useEffect(() => {
    const show = (size: number | undefined) => {
      // Somebody who types at once knows what they want.
      if (size === undefined || input.current?.value !== '') return;
      setText(String(size));
      requestAnimationFrame(() => input.current?.select());
    };
    now.then(show, error => view.host.showError(error));
  }, [now, view]);
  return (
    <AskedDialog view={view} title={label} width={320} valid={isValid} agree={() => take(value)}>
      <Field hint={tr('From 0 to {most}', { most })}>
        <Input
          autoFocus
          ref={input}
          aria-label={label}
          value={text}
          onChange={(_, change) => setText(change.value)}
        />
      </Field>
    </AskedDialog>
  );
}
