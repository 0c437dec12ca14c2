// Who has the keyboard after an edit: the document takes it back from the ribbon, but not from a pane, where Tab leads
// to the next field, nor from the chat.

let isAtWork = false;

/**
 * Runs an edit that was made in a pane, or in a field of the ribbon that Tab has left. On the way from field to field,
 * nothing else tells where it comes from.
 */
export function editFromPane(edit: () => void): void {
  isAtWork = true;
  try {
    edit();
  } finally {
    isAtWork = false;
  }
}

/** Runs the edit that a field makes when it is left. Until the edit is done, nothing has the keyboard, `next` gets it then. */
export function editOnLeaving(next: EventTarget | null, edit: () => void): void {
  if (keepsKeyboard(next)) editFromPane(edit);
  else edit();
}

/** Whether the document leaves the keyboard where it is. */
export const paneHasKeyboard = (): boolean => isAtWork || keepsKeyboard(document.activeElement);

const keepsKeyboard = (at: EventTarget | null): boolean =>
  at instanceof Element && at.closest('.pane, .chat-side, .inner-text') !== null;
