// Keys go to the dialog in front while there is one, and back to where they went before once it is closed.
import { useEffect } from 'react';

/** Not what opens from a button of the ribbon: a choice there gives the keys to the document at once. */
const modal = '.fui-DialogSurface';
const beside = '.fui-DialogSurface__backdrop';

/** A pane may show cells, too, such as those of a chart. */
const behind = '[data-document], .pane-body';

/** The dialog that has to be answered before anything else. */
export const dialogInFront = (): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(modal)].at(-1);

/** `toDocument` gives the keys to the document in front, when nothing else had them. */
export function useDialogFocus(toDocument: () => boolean): void {
  useEffect(() => {
    // Held loosely: a field of a closed document would keep all of it in memory.
    let before: WeakRef<HTMLElement> | undefined;
    // A view takes the keys back after each command, also after one that opened a dialog.
    let within: WeakRef<HTMLElement> | undefined;
    // Between two fields nothing has the keys for a moment; a list may close just then.
    let isOnTheWay = false;
    const leave = ({ relatedTarget }: FocusEvent) => {
      isOnTheWay = relatedTarget !== null;
    };
    const keepInDialog = ({ target }: FocusEvent) => {
      isOnTheWay = false;
      if (!(target instanceof HTMLElement)) return;
      const front = dialogInFront();
      if (target.closest(modal)) within = new WeakRef(target);
      else if (!front) before = new WeakRef(target);
      else if (target.closest(behind)) goBackInto(front);
    };
    const goBackInto = (dialog: HTMLElement) => {
      const last = within?.deref();
      (last && dialog.contains(last) ? last : firstControl(dialog))?.focus();
    };
    const giveBack = new MutationObserver(changes => {
      const { inert } = document.documentElement;
      const isClosed = changes.some(({ type, removedNodes }) => type === 'attributes' || removedNodes.length);
      if (!isClosed || inert || isOnTheWay || document.activeElement !== document.body) return;
      const front = dialogInFront();
      // A dialog that opens chooses its field by itself.
      if (front && changes.some(({ type }) => type === 'attributes')) goBackInto(front);
      if (front) return;
      const last = before?.deref();
      if (last?.isConnected && last.checkVisibility()) last.focus();
      else toDocument();
    });
    // A click beside a dialog that wants an answer would leave nobody to hear Escape.
    const ignoreBeside = (event: MouseEvent) => {
      if (event.target instanceof Element && event.target.matches(beside)) event.preventDefault();
    };
    addEventListener('focusout', leave, true);
    addEventListener('focusin', keepInDialog);
    addEventListener('mousedown', ignoreBeside);
    // Dialogs stand beside the page's own element.
    giveBack.observe(document.body, { childList: true });
    // The window is inert while the application asks in a window of its own.
    giveBack.observe(document.documentElement, { attributeFilter: ['inert'] });
    return () => {
      removeEventListener('focusout', leave, true);
      removeEventListener('focusin', keepInDialog);
      removeEventListener('mousedown', ignoreBeside);
      giveBack.disconnect();
    };
  }, [toDocument]);
}

/** The field or button that a dialog starts with. */
const firstControl = (dialog: HTMLElement): HTMLElement | null =>
  dialog.querySelector('input:enabled, textarea:enabled, select:enabled') ??
  dialog.querySelector('button[type=submit]:enabled, button:enabled');
