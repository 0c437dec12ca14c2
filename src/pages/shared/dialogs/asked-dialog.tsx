// Dialogs that ask for something and then do it: fields, OK and Cancel.
import { Button } from '@fluentui/react-components';
import type { ReactNode } from 'react';
import type { ViewHost } from '#pages/shared/document-view.ts';
import { tr } from '#types/tr.ts';
import { DialogFrame } from './dialog-frame.tsx';

/** The view over which the dialog is open. */
export interface AskingView {
  readonly host: ViewHost;
  openDialog(dialog: undefined): void;
  /** Has a save wait for what the person agreed to. */
  follow?<Work>(work: Work): Work;
}

/** Enter agrees as the button does; what fails is shown, and `refused` runs then. */
export function AskedDialog({
  view,
  title,
  valid = true,
  width = 480,
  agree,
  refused,
  cancelled,
  agreeLabel = tr('OK'),
  others,
  children,
}: {
  readonly view: AskingView;
  readonly title: string;
  readonly valid?: boolean;
  readonly width?: number;
  readonly agree: () => unknown;
  readonly refused?: () => void;
  readonly cancelled?: () => void;
  readonly agreeLabel?: string;
  /** Buttons for what else can be done. */
  readonly others?: ReactNode;
  readonly children: ReactNode;
}) {
  const close = () => {
    view.openDialog(undefined);
    cancelled?.();
  };
  const take = async () => {
    if (!valid) return;
    view.openDialog(undefined);
    try {
      const done = agree();
      view.follow?.(done);
      await done;
    } catch (error) {
      await view.host.showError(error);
      refused?.();
    }
  };
  const actions = (
    <>
      {others}
      <Button onClick={close}>{tr('Cancel')}</Button>
      <Button type="submit" appearance="primary" disabled={!valid}>
        {agreeLabel}
      </Button>
    </>
  );
  return (
    <DialogFrame {...{ title, width, close, actions }} look="asked-fields" submit={() => void take()}>
      {children}
    </DialogFrame>
  );
}
