// What panels have in common that open at a point.

/** Shows the panel until somebody presses elsewhere or leaves the window, or the answer is called. */
export function showPanel(host: HTMLElement, panel: HTMLElement, closed = () => {}): () => void {
  const events = new AbortController();
  const close = () => {
    events.abort();
    panel.remove();
    closed();
  };
  const options = { signal: events.signal, capture: true };
  addEventListener('pointerdown', event => !panel.contains(event.target as Node) && close(), options);
  // Of the window: fields lose the keyboard to the panel itself.
  addEventListener('blur', event => event.target === window && close(), options);
  // What lies below would take the press for its own, and lose what the panel is about.
  for (const type of ['pointerdown', 'mousedown'])
    panel.addEventListener(type, event => event.stopPropagation());
  host.append(panel);
  return close;
}

/** As near to the point as the window has room. */
export function placePanel(panel: HTMLElement, { x, y }: { readonly x: number; readonly y: number }): void {
  Object.assign(panel.style, { left: '0', top: '0' });
  // Over something that was moved into its place, lengths count from there.
  const { left, top, width, height } = panel.getBoundingClientRect();
  panel.style.left = `${Math.max(Math.min(x, innerWidth - width - 4), 0) - left}px`;
  panel.style.top = `${Math.max(Math.min(y, innerHeight - height - 4), 0) - top}px`;
}
