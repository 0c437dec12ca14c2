// The frame of dialogs that ask for something and then do it: a title, fields, OK and Cancel.
import {
  Button,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
} from '@fluentui/react-components';
import type { ReactNode } from 'react';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';

/** Enter agrees as the button does; what fails is shown. */
export function AskedDialog({
  view,
  title,
  valid = true,
  width = 480,
  agree,
  children,
}: {
  readonly view: SheetView;
  readonly title: string;
  readonly valid?: boolean;
  /**
   * In pixels, as React reads a plain number in a style.
   */
  readonly width?: number;
  /**
   * Called once the dialog is closed, and never while valid is false.
   */
  readonly agree: () => Promise<unknown>;
  readonly children: ReactNode;
}) {
  // Cancel, the dialog's own wish to close and agreeing share this way out. The view holds which
  // dialog is open, so this component keeps no state for it.
  const close = () => view.openDialog(undefined);
  // Closing comes before agree is called: the other way round, a dialog that agree opens would be
  // closed again at once. A failure reaches the user through view.do, with this dialog already
  // gone.
  const take = () => {
    if (!valid) return;
    close();
    view.do(agree());
  };
  return (
    <Dialog open onOpenChange={close}>
      <DialogSurface style={{ width }}>
        <form
          onSubmit={event => {
            // Without this the browser would send the form itself and load the page anew.
            event.preventDefault();
            take();
          }}
        >
          <DialogBody>
            <DialogTitle>{title}</DialogTitle>
            <DialogContent className="asked-fields">{children}</DialogContent>
            <DialogActions>
              <Button onClick={close}>{tr('Cancel')}</Button>
              <Button type="submit" appearance="primary" disabled={!valid}>
                {tr('OK')}
              </Button>
            </DialogActions>
          </DialogBody>
        </form>
      </DialogSurface>
    </Dialog>
  );
}
