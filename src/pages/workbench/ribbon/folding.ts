// The ribbon can show its tabs alone. A chosen tab then opens over the document, until something is chosen in it or
// the person goes on elsewhere.
import { useEffect } from 'react';
import { Store } from '#pages/shared/store.ts';

const place = 'ribbon-folded';

/** New windows go by the last choice. */
export const ribbonFolded = new Store(localStorage.getItem(place) === 'yes');
ribbonFolded.subscribe(() => localStorage.setItem(place, ribbonFolded.state() ? 'yes' : 'no'));

const isElsewhere = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('.workbench') !== null && !target.closest('.ribbon');

/** Calls `close` when the person goes on outside the open tab, and what it opened. */
export function useLeavingTab(isOpen: boolean, close: () => void): void {
  useEffect(() => {
    if (!isOpen) return;
    const events = new AbortController();
    const options = { signal: events.signal, capture: true };
    addEventListener('pointerdown', event => isElsewhere(event) && close(), options);
    addEventListener('keydown', event => (event.key === 'Escape' || isElsewhere(event)) && close(), options);
    return () => events.abort();
  }, [isOpen, close]);
}
