// Opens a dialog from a command, in a line.
import { createElement } from 'react';
import type { AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { FormGroup, FormTab, FormValues } from './form.ts';
import { FormDialog, type OtherButton, type RefusedForm } from './form-dialog.tsx';

export interface OpeningView extends AskingView {
  openDialog(dialog: (() => React.ReactNode) | undefined): void;
}

/** Asks for values; `take` gets those that the person changed. Tabs are for what doesn't fit on one page. */
export function openForm(
  view: OpeningView,
  title: string,
  parts: readonly FormGroup[] | readonly FormTab[],
  take: (changed: FormValues) => unknown,
  other?: OtherButton,
): void {
  const open = (before?: RefusedForm) =>
    view.openDialog(() =>
      createElement(FormDialog, { view, title, parts, take, other, before, again: open }),
    );
  open();
}
