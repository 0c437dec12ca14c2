// Longer work that shows how far it is, and that a person can end.
import { createElement, type ReactNode } from 'react';
import { Store } from '#pages/shared/store.ts';
import { ProgressDialog } from './progress-dialog.tsx';

/** Shows a dialog over the document, or takes it away again. */
export type ShowDialog = (dialog: (() => ReactNode) | undefined) => void;

/** `work` tells the share that is done, from 0 to 1, and looks at the signal. */
export async function withProgress<Result>(
  show: ShowDialog,
  label: string,
  work: (tell: (share: number) => void, signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const progress = new Store(0);
  const stopped = new AbortController();
  const cancel = () => stopped.abort();
  show(() => createElement(ProgressDialog, { label, progress, cancel }));
  try {
    return await work(share => progress.set(share), stopped.signal);
  } finally {
    show(undefined);
  }
}
