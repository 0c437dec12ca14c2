// Shows how far a longer export is, and lets the person end it.
import {
  Button,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  Field,
  ProgressBar,
} from '@fluentui/react-components';
import { type Store, useStore } from '#pages/shared/store.ts';
import { tr } from '#types/tr.ts';

interface Shown {
  readonly label: string;
  /** From 0 to 1. */
  readonly progress: Store<number>;
  /**
   * Only asks the work to end. With `withProgress` it aborts the signal, and the dialog stays
   * until the work settles.
   */
  readonly cancel: () => void;
}

/**
 * The dialog is open as long as it is rendered; its owner takes it away. Escape cancels like the
 * button, while other wishes to close, such as a click beside it, do nothing.
 */
export function ProgressDialog({ label, progress, cancel }: Shown) {
  const done = useStore(progress);
  return (
    <Dialog open onOpenChange={(_, { type }) => type === 'escapeKeyDown' && cancel()}>
      <DialogSurface aria-label={label}>
        <DialogBody>
          <DialogContent>
            <Field label={label}>
              <ProgressBar value={done} />
            </Field>
          </DialogContent>
          <DialogActions>
            <Button onClick={cancel}>{tr('Cancel')}</Button>
          </DialogActions>
        </DialogBody>
      </DialogSurface>
    </Dialog>
  );
}
