// The frame of dialogs: a title, what is shown, and buttons below it.
import {
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
} from '@fluentui/react-components';
import { type ReactNode, useEffect, useRef } from 'react';

/**
 * `close` is also called by Escape and by a click beside the dialog, `submit` by Enter in a field; `look` names the
 * style of the content. The field with `autoFocus` has the keyboard, else the first one.
 */
export function DialogFrame({
  title,
  width,
  look,
  close,
  submit,
  actions,
  children,
}: {
  readonly title: string;
  readonly width: number;
  readonly look: string;
  readonly close: () => void;
  readonly submit?: () => void;
  readonly actions: ReactNode;
  readonly children: ReactNode;
}) {
  const focused = useRef<Element | null>(null);
  // The dialog itself goes to its first field when it opens.
  useEffect(() => {
    if (focused.current instanceof HTMLElement) focused.current.focus();
  }, []);
  return (
    <Dialog open onOpenChange={close}>
      <DialogSurface style={{ width, maxWidth: '90vw' }}>
        <form
          ref={form => {
            if (form?.contains(document.activeElement)) focused.current ??= document.activeElement;
          }}
          onSubmit={event => {
            event.preventDefault();
            submit?.();
          }}
        >
          <DialogBody>
            <DialogTitle>{title}</DialogTitle>
            <DialogContent className={look}>{children}</DialogContent>
            <DialogActions fluid>{actions}</DialogActions>
          </DialogBody>
        </form>
      </DialogSurface>
    </Dialog>
  );
}
