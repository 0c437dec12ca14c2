// Asks for one number, such as a row's height.
import {
  Button,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
  Field,
  Input,
} from '@fluentui/react-components';
import { useState } from 'react';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';

/** `take` gets the number when the person agrees; a failure is shown. */
export function askNumber(
  view: SheetView,
  label: string,
  most: number,
  take: (value: number) => Promise<unknown>,
): void {
  const close = () => view.openDialog(undefined);
  view.openDialog(() => (
    <NumberDialog label={label} most={most} close={close} take={value => view.do(take(value))} />
  ));
}

function NumberDialog({
  label,
  most,
  close,
  take,
}: {
  readonly label: string;
  readonly most: number;
  readonly close: () => void;
  readonly take: (value: number) => void;
}) {
  const [text, setText] = useState('');
  const value = Number(text.replace(',', '.'));
  const isValid = text.trim() !== '' && value >= 0 && value <= most;
  const agree = () => {
    if (!isValid) return;
    take(value);
    close();
  };
  return (
    <Dialog open onOpenChange={close}>
      <DialogSurface style={{ width: 320 }}>
        <DialogBody>
          <DialogTitle>{label}</DialogTitle>
          <DialogContent>
            <Field hint={tr('From 0 to {most}', { most })}>
              <Input
                autoFocus
                aria-label={label}
                value={text}
                onChange={(_, change) => setText(change.value)}
                onKeyDown={event => event.key === 'Enter' && agree()}
              />
            </Field>
          </DialogContent>
          <DialogActions>
            <Button onClick={close}>{tr('Cancel')}</Button>
            <Button appearance="primary" disabled={!isValid} onClick={agree}>
              {tr('OK')}
            </Button>
          </DialogActions>
        </DialogBody>
      </DialogSurface>
    </Dialog>
  );
}
