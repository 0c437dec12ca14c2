// Who types somewhere else by now keeps the keyboard there: what comes late takes it from nothing but the document.

const fields = 'input, textarea, select, [contenteditable]';

/** Whether another field than these has the keyboard. */
export function isTypedElsewhere(...own: readonly Element[]): boolean {
  const { activeElement } = document;
  return activeElement?.matches(fields) === true && !own.includes(activeElement);
}
